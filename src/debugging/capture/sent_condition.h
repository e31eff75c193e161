#pragma once

#include "config/debugging/cfg_db_trigger_settings.h"

/// A condition as the probe gets it.
///
/// The probe knows no sign: a signed comparison or range becomes the unsigned one that holds for the same
/// values. It may be a range where a comparison was typed, and the other way round.
struct SentCondition {
    explicit SentCondition(const CfgDBEquationSignal &condition);

    bool IsRange() const { return RowOf(operation).IsRange(); }
    /// Whether the probe can have a value for which this is the result.
    bool CanBe(bool result) const;

    const CfgDBRuvir *probe;
    int offset = 0; // among the inputs of the trigger, which the data-only probes are not
    TriggerOperation operation;
    QString value1; // a character for each bit
    QString value2;

private:
    void DropSign(quint64 first, quint64 second);
};

/// The enabled conditions of an equation, in the order of the data group.
QList<SentCondition> SentConditions(const CfgDBAndOrEquation &equation, const CfgDBDataGroup &group);

/// A trigger has one comparator for ranges. When only their signs make more conditions need it, these are the
/// names of their probes; else empty.
QString ClashingRanges(const CfgDBTriggerEquation &equation, const CfgDBDataGroup &group);
