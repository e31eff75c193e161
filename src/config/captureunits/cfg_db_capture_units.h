#pragma once

#include "config/captureunits/cfg_db_capture_unit.h"

class CfgDBCoreInsertion;

/// The capture units of a debug core, in the order in which the core numbers them.
class CfgDBCaptureUnits
{
public:
    explicit CfgDBCaptureUnits(const CfgDBCoreInsertion *coreInsertion) { *owner = coreInsertion; }
    CfgDBCaptureUnits(const CfgDBCaptureUnits &) = delete;
    CfgDBCaptureUnits &operator=(const CfgDBCaptureUnits &other);

    void Reset();

    const CfgDBCoreInsertion *CoreInsertion() const { return *owner; }

    int NrOfCaptureUnits() const { return units.Count(); }
    /// Null for a position outside the list.
    CfgDBCaptureUnit *CaptureUnitByIndex(int index) { return units.At(index); }
    const CfgDBCaptureUnit *CaptureUnitByIndex(int index) const { return units.At(index); }
    CfgDBCaptureUnit *CaptureUnitById(int id) { return units.ById(id); }
    const CfgDBCaptureUnit *CaptureUnitById(int id) const { return units.ById(id); }
    /// The position, or -1.
    int CaptureUnitIndexByName(const QString &name) const { return units.IndexOfName(name); }
    int CaptureUnitIndex(const CfgDBCaptureUnit *unit) const;

    CfgDBCaptureUnit *AddCaptureUnit(bool withDataGroup);
    /// The one that every project has. Returns whether there was none.
    bool AddFirstUnit();
    void RemoveCaptureUnit(const CfgDBCaptureUnit *unit);

    /// Whether the units can trigger each other, and the clock in hertz that counts the time between them.
    void SetCrossTriggeringEnable(bool enable) { crossTriggering.enable = enable; }
    bool CrossTriggeringEnable() const { return crossTriggering.enable; }
    void SetCrossTriggeringFrequency(quint64 hertz) { crossTriggering.frequency = hertz; }
    quint64 CrossTriggeringFrequency() const { return crossTriggering.frequency; }

    /// Fills the list with the ids of all probes that the units use.
    void AllRuvirIds(QList<int> &ids) const;
    // See CfgDBDataGroup.
    void KeepNets();
    void UpdateProbes(const CfgDBCaptureUnits &other, const CfgDBProbesDictionary &dictionary);
    void Relink(const CfgDBProbesDictionary &dictionary);

    bool operator==(const CfgDBCaptureUnits &other) const = default;
    /// Whether a debug core built for the other units also serves these.
    bool InsertionCompatible(const CfgDBCaptureUnits &other) const;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    struct CrossTriggering {
        bool enable = false;
        quint64 frequency = 0;
        bool operator==(const CrossTriggering &other) const = default;
    };

    NotCopied<const CfgDBCoreInsertion *> owner;
    NumberedList<CfgDBCaptureUnit> units;
    CrossTriggering crossTriggering;
};
