#pragma once

#include "capturetypes/capture_target.h"
#include "config/debugging/cfg_db_capture_control_settings.h"
#include "config/debugging/cfg_db_trigger_settings.h"
#include "config/debugging/cfg_db_wave_viewer.h"

class CfgDBCaptureUnit;
class CfgDBCaptureUnits;
class VantelIntf;

/// How one data group is debugged.
class CfgDBDataGroupSettings
{
public:
    void SetId(int value) { id = value; }
    /// That of the data group.
    int Id() const { return id; }

    CfgDBTriggerSettings *TriggerSettings() { return &triggerSettings; }
    const CfgDBTriggerSettings *TriggerSettings() const { return &triggerSettings; }
    CfgDBWaveViewer *WaveViewer() { return &waveViewer; }
    const CfgDBWaveViewer *WaveViewer() const { return &waveViewer; }

    bool operator==(const CfgDBDataGroupSettings &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                  const QString &projectFolder);

private:
    NotCompared<int> id = -1;
    CfgDBTriggerSettings triggerSettings;
    CfgDBWaveViewer waveViewer;
};

/// One entry for each data group of a capture unit, in the same order.
class CfgDBAllDataGroupsSettings
{
public:
    int NrDataGroupsSettings() const { return entries.Count(); }
    CfgDBDataGroupSettings *AddDataGroupsSettings() { return entries.Add(); }
    /// Makes the entries up to the index when they aren't there yet.
    CfgDBDataGroupSettings *DataGroupSettingsByIndex(int index);
    /// Null when it isn't there.
    const CfgDBDataGroupSettings *DataGroupSettingsByIndex(int index) const { return entries.At(index); }

    // See CfgDBDesignDebugging.
    void UpdateCfg(const CfgDBCaptureUnit &unit);
    void UpdateProbes(const CfgDBCaptureUnit &former, const CfgDBCaptureUnit &edited);
    void Relink(const CfgDBProbesDictionary &dictionary);

    bool operator==(const CfgDBAllDataGroupsSettings &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                  const QString &projectFolder);

private:
    OwnedList<CfgDBDataGroupSettings> entries;
};

/// How one capture unit is debugged.
class CfgDBCaptureUnitSettings
{
public:
    void SetId(int value) { id = value; }
    /// That of the capture unit.
    int Id() const { return id; }
    /// The index of the data group that is selected for capture.
    void SetDataGroup(int index) { dataGroup = index; }
    int DataGroup() const { return dataGroup; }

    CfgDBAllDataGroupsSettings *AllDataGroupsSettings() { return &allDataGroupsSettings; }
    const CfgDBAllDataGroupsSettings *AllDataGroupsSettings() const { return &allDataGroupsSettings; }
    CfgDBCaptureControlSettings *CaptureControlSettings() { return &captureControlSettings; }
    const CfgDBCaptureControlSettings *CaptureControlSettings() const { return &captureControlSettings; }

    /// Renumbers the masks that name other units by their places. The list has the former place of each, or
    /// -1.
    void MoveOtherUnits(const QList<int> &formerPlaces);

    // What belongs to the session, so that no copy takes it along.
    /// Where the captures run.
    CaptureTarget *getCaptureTarget() { return &*captureTarget; }
    const CaptureTarget *getCaptureTarget() const { return &*captureTarget; }
    void SetVantelIntf(VantelIntf *value) { *vantelIntf = value; }
    VantelIntf *GetVantelIntf() const { return *vantelIntf; }

    /// Compares what the engineer sets up, not what is selected right now.
    bool operator==(const CfgDBCaptureUnitSettings &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                  const QString &projectFolder);

private:
    NotCompared<int> id = -1;
    NotCompared<int> dataGroup;
    CfgDBAllDataGroupsSettings allDataGroupsSettings;
    CfgDBCaptureControlSettings captureControlSettings;
    NotCopied<CaptureTarget> captureTarget;
    NotCopied<VantelIntf *> vantelIntf;
};

/// How the design is debugged: one entry for each capture unit of the debug core, in the same order.
class CfgDBDesignDebugging
{
public:
    CfgDBDesignDebugging() = default;
    CfgDBDesignDebugging(const CfgDBDesignDebugging &other) { *this = other; }
    /// The targets stay: they belong to the session.
    CfgDBDesignDebugging &operator=(const CfgDBDesignDebugging &other);
    /// Which the comparison leaves out.
    bool HasMemoryAndCapturesOf(const CfgDBDesignDebugging &other) const;

    void Reset() { settings.Clear(); }

    int NrOfCaptureUnits() const { return settings.Count(); }
    /// Null for an index outside the list.
    CfgDBCaptureUnitSettings *CaptureUnitSettingsByIndex(int index) { return settings.At(index); }
    const CfgDBCaptureUnitSettings *CaptureUnitSettingsByIndex(int index) const { return settings.At(index); }

    /// The names of the probes that have a condition, by the address of that.
    QHash<const CfgDBEquationSignal *, QString> Conditions() const;

    /// Follows the capture units and data groups after they were edited. New ones get an entry at the end,
    /// the entries of removed ones go, and so do the conditions whose probe has left its data group.
    void UpdateCfg(const CfgDBCaptureUnits &units);
    /// Follows the probes after the bits of these capture units were grouped and named anew. Drops the
    /// conditions whose probe has gone.
    void UpdateProbes(const CfgDBCaptureUnits &former, const CfgDBCaptureUnits &edited);
    /// Refers to the probes of this dictionary and drops the conditions whose probes it lacks.
    void Relink(const CfgDBProbesDictionary &dictionary);

    /// Of all data groups.
    QList<CfgDBWaveViewer *> WaveViewers();
    QList<const CfgDBWaveViewer *> WaveViewers() const;
    /// Those from before this time don't come back.
    void ForgetAllWaves(const QString &since = {});

    bool operator==(const CfgDBDesignDebugging &other) const { return settings == other.settings; }

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                  const QString &projectFolder);

private:
    void NumberTargets();

    OwnedList<CfgDBCaptureUnitSettings> settings;
};
