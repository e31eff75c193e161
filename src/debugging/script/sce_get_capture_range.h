#pragma once

#include "capturetypes/capture_ranges.h"
#include "foundation/commands/script_cmd.h"

/// Rides on "get_capture_range", and takes home what the settings of the capture unit may be.
class SceGetCaptureRange : public ScriptCmdExtension
{
public:
    using Range = std::pair<quint64, quint64>; // minimum, maximum

    ZemRes Run(const CaptureRangesReply *reply)
    {
        ranges = *reply;
        return {};
    }

    Range getNrOfCapturesRange() const
    {
        return {ranges.getNrOfCapturesRangeMin(), ranges.getNrOfCapturesRangeMax()};
    }
    Range getSamplesPerCaptureRange() const
    {
        return {ranges.getSamplesPerCaptureRangeMin(), ranges.getSamplesPerCaptureRangeMax()};
    }
    Range getTriggerPositionRange() const
    {
        return {ranges.getTriggerPositionRangeMin(), ranges.getTriggerPositionRangeMax()};
    }
    quint64 getNrOfCaptures() const { return ranges.getNrOfCaptures(); }
    quint64 getSamplesPerCapture() const { return ranges.getSamplesPerCapture(); }
    quint64 getTriggerPosition() const { return ranges.getTriggerPosition(); }

    quint32 getSamplesPerCaptureListLength() const
    {
        return quint32(ranges.getSamplesPerCaptureList().size());
    }
    /// All bits are set for an index beyond the list.
    quint64 samplesPerCaptureListAt(quint32 index) const
    {
        return ranges.getSamplesPerCaptureList().value(index, ~quint64(0));
    }

private:
    CaptureRangesReply ranges;
};
