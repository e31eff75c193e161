#pragma once

#include "config/captureunits/cfg_db_data_group.h"
#include "config/captureunits/cfg_db_streaming.h"

class CfgDBCaptureUnits;

/// One capture unit of the debug core: it samples its probes with one clock, triggers on some of them and
/// stores or streams the others.
class CfgDBCaptureUnit
{
public:
    enum TriggerUnitTypes : qint8 { LevelsAndEdges = 0, WithComparisons = 1 };
    static constexpr int maxDataGroups = 16;

    void Reset() { *this = {}; }

    void SetId(int value);
    int Id() const { return id; }
    /// An empty name makes it "Capture Unit 1", after the id.
    void SetName(const QString &value);
    const QString &Name() const { return core.name; }
    NotCompared<Identity> identity;

    // Triggering.
    void SetNrOfTriggerUnits(int value) { core.nrOfTriggerUnits = value; }
    int NrOfTriggerUnits() const { return core.nrOfTriggerUnits; }
    void SetTriggerUnitType(qint8 value) { core.triggerUnitType = value; }
    qint8 TriggerUnitType() const { return core.triggerUnitType; }
    int SequencerDepth() const { return core.sequencerDepth; }
    /// Of the event counter; 0 for none.
    void SetCounterWidth(int value) { core.counterWidth = value; }
    int CounterWidth() const { return core.counterWidth; }
    /// Up to which it counts; 0 without one.
    int HighestCount() const;
    void SetStorageQualification(bool value) { core.storageQualification = value; }
    bool StorageQualification() const { return core.storageQualification; }
    /// Whether the core has it: the extended-width one doesn't, whatever was chosen.
    bool CanQualify() const;
    void SetNrOfPipes(int value) { core.nrOfPipes = value; }
    int NrOfPipes() const { return core.nrOfPipes; }
    /// The extended-width core needs one.
    void CheckMinNrOfPipes();

    // Data.
    void SetFifoDepth(int value) { core.fifoDepth = value; }
    int FifoDepth() const { return core.fifoDepth; }
    void SetDataOnlyProbesEnable(bool value) { core.dataOnlyProbesEnable = value; }
    bool DataOnlyProbesEnable() const { return core.dataOnlyProbesEnable; }
    void SetNrOfDataOnlyProbes(int value) { core.nrOfDataOnlyProbes = value; }
    int NrOfDataOnlyProbes() const { return core.nrOfDataOnlyProbes; }
    void SetDataResync(bool value) { core.dataResync = value; }
    bool DataResync() const { return core.dataResync; }
    void SetExtendedSamplingFrequency(bool value) { core.extendedSamplingFrequency = value; }
    bool ExtendedSamplingFrequency() const { return core.extendedSamplingFrequency; }
    void SetLinkBandwidthOptimization(bool value) { core.linkBandwidthOptimization = value; }
    bool LinkBandwidthOptimization() const { return core.linkBandwidthOptimization; }
    void SetTimeStamping(bool value) { core.timeStamping = value; }
    bool TimeStamping() const { return core.timeStamping; }
    void SetLostTriggers(bool value) { core.lostTriggers = value; }
    bool LostTriggers() const { return core.lostTriggers; }

    // Sampling.
    /// The clock's net in the design.
    void SetSamplingClock(const QString &net) { core.samplingClock = net; }
    const QString &SamplingClock() const { return core.samplingClock; }
    /// In hertz; 0 when the engineer hasn't said.
    void SetSamplingFrequency(quint64 hertz) { samplingFrequency = hertz; }
    quint64 SamplingFrequency() const { return samplingFrequency; }

    // The core insertion that the unit belongs to.
    /// -1 without one.
    int IpType() const;
    /// The position among the capture units.
    int Index() const;

    // Data groups.
    int NrOfDataGroups() const { return dataGroups.Count(); }
    CfgDBDataGroup *AddDataGroup() { return dataGroups.AddNumbered(); }
    void RemoveDataGroup(const CfgDBDataGroup *group);
    /// Null for a position outside the list.
    CfgDBDataGroup *DataGroupByIndex(int index) { return dataGroups.At(index); }
    const CfgDBDataGroup *DataGroupByIndex(int index) const { return dataGroups.At(index); }
    CfgDBDataGroup *DataGroupById(int id) { return dataGroups.ById(id); }
    const CfgDBDataGroup *DataGroupById(int id) const { return dataGroups.ById(id); }
    /// The position, or -1.
    int DataGroupByName(const QString &name) const { return dataGroups.IndexOfName(name); }
    int DataGroupIndex(const QString &name) const { return dataGroups.IndexOfName(name); }

    // Probes.
    /// The widest data group, by the present flags of its signals.
    int NrOfDataProbes() const;
    int NrOfTriggers() const;
    /// Records the widths of the widest data group, on which the limits depend.
    void UpdateNrOfProbes();
    int MaxNrOfProbes() const;
    int MaxNrOfTriggers() const;
    void ExtendedWidthIpTriggerRange(int &min, int &max) const;
    void ExtendedWidthIpDataRange(int &min, int &max) const;
    void AllRuvirIds(QList<int> &ids) const;

    /// What the link lets the unit stream, as of the last calculation.
    CfgDBStreaming *GetCfgDBStreaming() { return &*streaming; }
    void CalcStreamingLimits(int lanes, quint64 lineRate, int probes, quint32 samplingFrequency);

    // See CfgDBDataGroup.
    void UpdateProbes(const CfgDBCaptureUnit &other, const CfgDBProbesDictionary &dictionary);
    void Relink(const CfgDBProbesDictionary &dictionary);

    bool operator==(const CfgDBCaptureUnit &other) const = default;
    /// Whether a debug core built for the other unit also serves this one.
    bool InsertionCompatible(const CfgDBCaptureUnit &other) const;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    friend CfgDBCaptureUnits; // sets itself as the list

    struct Core { // what the debug core is built from
        QString name;
        int nrOfTriggerUnits = 1;
        qint8 triggerUnitType = LevelsAndEdges;
        int sequencerDepth = 0;
        int counterWidth = 0;
        bool storageQualification = false;
        int nrOfPipes = 0;
        int fifoDepth = 1024;
        int dataWidth = -1; // recorded by UpdateNrOfProbes()
        bool dataOnlyProbesEnable = false;
        int nrOfDataOnlyProbes = 0;
        bool dataResync = false;
        bool extendedSamplingFrequency = false;
        bool linkBandwidthOptimization = false;
        bool timeStamping = false;
        bool lostTriggers = false;
        QString samplingClock;

        bool operator==(const Core &other) const = default;
    };

    static void VisitTriggering(auto attribute, auto &unit);
    static void VisitData(auto attribute, auto &unit);
    static void VisitSampling(auto attribute, auto &unit);
    /// The bits that the upstream link takes at once.
    int LinkWidth() const;

    NotCompared<int> id = -1; // a project file numbers the units anew
    Core core;
    quint64 samplingFrequency = 0;
    NumberedList<CfgDBDataGroup> dataGroups;
    NotCopied<CfgDBStreaming> streaming;
    NotCopied<const CfgDBCaptureUnits *> list;
};
