#pragma once

#include "foundation/results/zem_res.h"

/// The codes with which a remapping is refused. They aren't in the catalogue of messages.
namespace RemapError
{
enum : int {
    NoCaptureUnit = int(0x80010701),
    NoDataGroup,
    AlreadyInBus,
    InvalidRow,
    NotABus,
    UnknownDataGroup,

    // Of a remapping file.
    InvalidJson = NotABus,
    FileNotFound = int(0x80010781),
    FileFormat = int(0x80010783),
    UnknownAction,
    ResetValue,
    KeyCount,
    NotAnObject,
    NotAString,
    UnknownKey,
    MissingValue,
    ProbeNotFound,
    LastBeforeFirst,
    CaptureUnitNotFound,
    DataGroupNotFound = int(0x8001078F),
    MixedBus,
};

inline ZemRes Failure(int code, const QString &text)
{
    ZemRes result;
    result.AddErr(code, text, ZemResErr::Error, false, false);
    return result;
}

/// The words for a code up to NotABus. Several rows: it came from making a bus.
inline QString Text(int code, bool severalRows, const QString &rowName = {})
{
    switch (code) {
    case NoCaptureUnit:
        return "No valid capture unit is selected.";
    case NoDataGroup:
        return "No valid data group is selected.";
    case AlreadyInBus:
        return "One or more selected probes are already part of a bus.";
    case InvalidRow:
        return severalRows ? "One or more selected probes are not valid."
                           : "The selected probe is not valid.";
    case NotABus:
        return QString("The selected probe %1 is not a bus.").arg(rowName);
    }
    return {};
}
} // namespace RemapError
