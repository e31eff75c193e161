#pragma once

#include "config/captureunits/cfg_db_capture_unit.h"

/// The probes of a capture unit in the RTL flow, where the engineer gives counts instead of nets.
///
/// They are single bits: in every data group first the trigger inputs, "cu0_dg1_Trig[2]", then the data-only
/// inputs, "cu0_dg1_Data[0]". Each operation returns whether it has changed the probes.
class GeneratedProbes
{
public:
    GeneratedProbes(CfgDBProbesDictionary &dictionary, CfgDBCaptureUnit &unit)
        : dictionary(dictionary), unit(unit)
    {
    }

    /// Makes all groups as wide as the first, and brings the widths into the limits of core and link.
    bool FitToCore();

    // Counts outside their limits are taken as the nearest inside.
    /// The last ones go. Where data-only probes are on, new ones are such, unless the unit has no trigger.
    bool SetNrOfDataProbes(int count);
    bool SetNrOfDataOnlyProbes(int count);
    // The extended-width core.
    bool SetNrOfTriggerInputs(int count);
    bool SetNrOfDataInputs(int count);
    /// What SetNrOfDataInputs() would take instead of that count, or the count itself.
    int NearestNrOfDataInputs(int count) const;

private:
    QString Stem(int group, bool trigger) const;
    void AddRuvir(int group, bool trigger, int bit);
    bool Resize(int triggers, int dataOnly);
    void SplitHeterogenousBusses(int boundary);
    void SetTriggerOrDataType(int boundary);
    void RenameProbes();

    CfgDBProbesDictionary &dictionary;
    CfgDBCaptureUnit &unit;
};
