#pragma once

#include "config/captureunits/cfg_db_probes_dictionary.h"
#include "config/storage/identity.h"
#include "config/storage/owned_list.h"

/// A probe's place in a data group, and what it is there for.
class CfgDBCaptureUnitSignal
{
public:
    void SetRuvir(const RuvirPtr &value) { probe.SetRuvir(value); }
    const RuvirPtr &Ruvir() const { return probe.Ruvir(); }
    bool Relink(const CfgDBProbesDictionary &dictionary) { return probe.Relink(dictionary); }

    /// Whether the probe is captured.
    void SetIsData(bool value) { data = value; }
    bool IsData() const { return data; }
    /// Whether it is an input of the trigger.
    void SetIsTrigger(bool value) { trigger = value; }
    bool IsTrigger() const { return trigger; }
    bool IsDataOnly() const { return data && !trigger; }

    bool operator==(const CfgDBCaptureUnitSignal &other) const = default;

    static void VisitAttributes(auto attribute, auto &signal);

private:
    friend class CfgDBDataGroup;

    ProbeLink probe;
    bool data = true;
    bool trigger = true;
    NotCompared<QList<CfgDBRuvir>> nets; // that it takes along from one place to another
};

/// Some of a capture unit's probes, in the order of their bits. A capture takes one data group.
///
/// The data and trigger widths are recorded as signals come and go. Whoever changes the flags of a signal
/// that is in the group already calls UpdateProbesFromSignalList() afterwards.
class CfgDBDataGroup
{
public:
    void Reset() { *this = {}; }

    void SetId(int value);
    int Id() const { return id; }
    /// An empty name makes it "Data Group 1", after the id.
    void SetName(const QString &value);
    const QString &Name() const { return name; }
    NotCompared<Identity> identity;

    int NrOfProbes() const { return signalList.Count(); }
    /// Null for a position outside the group.
    CfgDBCaptureUnitSignal *Ruvir(int position) { return signalList.At(position); }
    const CfgDBCaptureUnitSignal *Ruvir(int position) const { return signalList.At(position); }
    QList<const CfgDBCaptureUnitSignal *> AllProbes() const { return signalList.All(); }
    QList<const CfgDBCaptureUnitSignal *> TriggerProbes() const;
    /// Compares name, id and width.
    bool ContainsRuvir(const CfgDBRuvir &probe) const;
    /// The place of the probe's first bit among the bits of all signals, or -1.
    int RuvirOffset(int probeId) const;
    /// Appends the ids of the probes, but none that the list has held before.
    void AllRuvirIds(QList<int> &ids) const;

    CfgDBCaptureUnitSignal *AddRuvir(std::unique_ptr<CfgDBCaptureUnitSignal> signal);
    CfgDBCaptureUnitSignal *InsertRuvir(int position, std::unique_ptr<CfgDBCaptureUnitSignal> signal);
    std::unique_ptr<CfgDBCaptureUnitSignal> SignalListTakeAt(int position);
    void RemoveRuvir(int position) { SignalListTakeAt(position); }
    /// Other names and buses for the same bits, which stay there for the same.
    void Regroup(const QList<RuvirPtr> &probes);

    /// Before the probes get other names or buses: none of that changes what they were chosen as.
    void KeepNets();
    void ForgetNets() { nets = {}; }
    /// Empty while the probes themselves tell it.
    const QList<CfgDBRuvir> &Nets() const { return nets; }
    /// Of all signals together.
    int Width() const;

    /// The summed widths of the data signals and of the trigger signals, as recorded.
    int NrOfDataProbes() const { return dataWidth; }
    int NrOfTriggerProbes() const { return triggerWidth; }
    void UpdateProbesFromSignalList();

    /// Takes over the signals of another group. This dictionary has their probes.
    void UpdateProbes(const CfgDBDataGroup &other, const CfgDBProbesDictionary &dictionary);
    /// Refers to the probes of this dictionary and drops the signals whose probes it lacks.
    void Relink(const CfgDBProbesDictionary &dictionary);

    bool operator==(const CfgDBDataGroup &other) const = default;
    /// Whether a debug core built for the other group also serves this one: only the widths matter.
    bool InsertionCompatible(const CfgDBDataGroup &other) const;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    void Record(const CfgDBCaptureUnitSignal &signal, int sign);
    qsizetype FirstNetOf(int position);

    NotCompared<int> id = -1; // a project file numbers the groups anew
    QString name;
    OwnedList<CfgDBCaptureUnitSignal> signalList;
    NotCompared<QList<CfgDBRuvir>> nets;
    int dataWidth = 0;
    int triggerWidth = 0;
};
