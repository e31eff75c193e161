#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/trigger_operation.h"
#include "foundation/results/zem_res.h"
#include "zpserver/capture/pattern.h"

/// Asks something of neighbouring bits of a row.
struct Condition {
    quint32 offset = 0;
    TriggerOperation operation = TriggerOperation::Equal;
    QByteArray value1; // one of "01XRFBN" a bit, the highest first
    QByteArray value2; // only of a range
};

/// The AND or the OR part of an equation.
struct EquationPart {
    QList<Condition> conditions;
    quint64 otherUnits = 0; // bit n: the trigger equation of unit n is one more condition
    quint64 invertedUnits = 0;
    bool enabled = false;
    bool inverted = false;
};

struct Equation {
    EquationPart andPart;
    EquationPart orPart;
    bool combineWithAnd = false;
    bool inverted = false;
    bool maskWithQualification = false;
};

/// All that a capture unit is told before a start.
struct CaptureDocument {
    /// Fills in the rest, for a summary that is set. Refuses what no capture unit could do.
    ZemRes Read(const QByteArray &xml, quint32 unitIndex);

    CaptureConfigVantel config; // the summary, and the document's counts
    Pattern pattern;
    Equation trigger;
    Equation qualification;
    bool storageQualification = false;
    quint32 triggerDelay = 0;
    quint32 fifoDepth = 0;
    quint32 nrOfProbes = 0;
};
