#include "config/captureunits/cfg_db_capture_unit.h"

#include "config/insertion/cfg_db_core_insertion.h"
#include "config/storage/xml_attributes.h"

namespace
{
/// The width of the widest data group, as far as its signals count.
int WidestGroup(const OwnedList<CfgDBDataGroup> &groups, bool (CfgDBCaptureUnitSignal::*counts)() const)
{
    int widest = 0;
    for (const auto &group : groups) {
        int width = 0;
        for (const CfgDBCaptureUnitSignal *signal : group->AllProbes())
            width += (signal->*counts)() ? signal->Ruvir()->Width() : 0;
        widest = std::max(widest, width);
    }
    return widest;
}
} // namespace

void CfgDBCaptureUnit::SetId(int value)
{
    id = value;
    if (core.name.isEmpty())
        SetName({});
}

void CfgDBCaptureUnit::SetName(const QString &value)
{
    core.name = value.isEmpty() ? QString("Capture Unit %1").arg(Id()) : value;
}

void CfgDBCaptureUnit::CheckMinNrOfPipes()
{
    if (IpType() == CfgDBCoreInsertion::ExtendedWidthIp && core.nrOfPipes == 0)
        core.nrOfPipes = 1;
}

int CfgDBCaptureUnit::HighestCount() const
{
    constexpr int largest = std::numeric_limits<int>::max(); // that a setting can hold
    return core.counterWidth <= 0 ? 0 : core.counterWidth > 30 ? largest : 1 << core.counterWidth;
}

bool CfgDBCaptureUnit::CanQualify() const
{
    return core.storageQualification && IpType() != CfgDBCoreInsertion::ExtendedWidthIp;
}

int CfgDBCaptureUnit::IpType() const
{
    return *list && (*list)->CoreInsertion() ? int((*list)->CoreInsertion()->IpType()) : -1;
}

int CfgDBCaptureUnit::Index() const { return *list ? (*list)->CaptureUnitIndex(this) : 0; }

void CfgDBCaptureUnit::RemoveDataGroup(const CfgDBDataGroup *group)
{
    dataGroups.RemoveIf([&](const CfgDBDataGroup &item) { return &item == group; });
}

int CfgDBCaptureUnit::NrOfDataProbes() const
{
    return WidestGroup(dataGroups, &CfgDBCaptureUnitSignal::IsData);
}

int CfgDBCaptureUnit::NrOfTriggers() const
{
    return WidestGroup(dataGroups, &CfgDBCaptureUnitSignal::IsTrigger);
}

void CfgDBCaptureUnit::UpdateNrOfProbes()
{
    int dataWidth = 0;
    int triggerWidth = 0;
    for (const auto &group : dataGroups) {
        dataWidth = std::max(dataWidth, group->NrOfDataProbes());
        triggerWidth = std::max(triggerWidth, group->NrOfTriggerProbes());
    }
    core.dataWidth = dataWidth;
    core.nrOfDataOnlyProbes = dataWidth - triggerWidth;
}

int CfgDBCaptureUnit::LinkWidth() const
{
    if (!*list || !(*list)->CoreInsertion())
        return 0;
    const CfgDBLinkSettings &link = *(*list)->CoreInsertion()->LinkSettings();
    const CfgDBLinkSettingsUpstream &upstream = *link.UpstreamSettings();
    return upstream.NrTransceiverLinks() * upstream.MgtUserDataWidth(link.RefClockSettings()->LineRate());
}

int CfgDBCaptureUnit::MaxNrOfProbes() const
{
    switch (IpType()) {
    case CfgDBCoreInsertion::StandardIp:
        return core.extendedSamplingFrequency ? 1024 : 2048;
    case CfgDBCoreInsertion::ExtendedWidthIp:
        return core.nrOfDataOnlyProbes + 128 * LinkWidth() - core.dataWidth;
    default:
        return -1;
    }
}

int CfgDBCaptureUnit::MaxNrOfTriggers() const
{
    switch (IpType()) {
    case CfgDBCoreInsertion::StandardIp:
        return core.extendedSamplingFrequency ? 1024 : 2048;
    case CfgDBCoreInsertion::ExtendedWidthIp:
        return 2048;
    default:
        return -1;
    }
}

void CfgDBCaptureUnit::ExtendedWidthIpTriggerRange(int &min, int &max) const
{
    min = 1;
    max = 2048;
}

void CfgDBCaptureUnit::ExtendedWidthIpDataRange(int &min, int &max) const
{
    const int triggerWidth = core.dataWidth - core.nrOfDataOnlyProbes;
    min = std::max(0, LinkWidth() - triggerWidth);
    max = 128 * LinkWidth() - triggerWidth;
}

void CfgDBCaptureUnit::AllRuvirIds(QList<int> &ids) const
{
    for (const auto &group : dataGroups)
        group->AllRuvirIds(ids);
}

void CfgDBCaptureUnit::CalcStreamingLimits(int lanes, quint64 lineRate, int probes, quint32 samplingFrequency)
{
    const int ipType = IpType();
    if (ipType == CfgDBCoreInsertion::StandardIp) {
        streaming->CalcDefaultIp(lanes, lineRate, probes, samplingFrequency, MaxNrOfProbes());
    } else if (ipType == CfgDBCoreInsertion::ExtendedWidthIp) {
        const CfgDBLinkSettings &link = *(*list)->CoreInsertion()->LinkSettings();
        streaming->CalcExtendedWidthIp(lanes, lineRate, link.UpstreamSettings()->MgtUserDataWidth(lineRate),
                                       probes, samplingFrequency);
    }
}

void CfgDBCaptureUnit::UpdateProbes(const CfgDBCaptureUnit &other, const CfgDBProbesDictionary &dictionary)
{
    for (int i = 0; i < std::min(NrOfDataGroups(), other.NrOfDataGroups()); ++i)
        DataGroupByIndex(i)->UpdateProbes(*other.DataGroupByIndex(i), dictionary);
}

void CfgDBCaptureUnit::Relink(const CfgDBProbesDictionary &dictionary)
{
    for (auto &group : dataGroups)
        group->Relink(dictionary);
}

bool CfgDBCaptureUnit::InsertionCompatible(const CfgDBCaptureUnit &other) const
{
    return core == other.core &&
           std::ranges::equal(dataGroups, other.dataGroups,
                              [](auto &mine, auto &theirs) { return mine->InsertionCompatible(*theirs); });
}

void CfgDBCaptureUnit::VisitTriggering(auto attribute, auto &unit)
{
    attribute("NrOfTriggerUnits", unit.core.nrOfTriggerUnits);
    attribute("TriggerUnitType", unit.core.triggerUnitType);
    attribute("CounterWidth", unit.core.counterWidth);
    attribute("SequencerDepth", unit.core.sequencerDepth);
    attribute("StorageQualification", unit.core.storageQualification);
    attribute("NrOfPipes", unit.core.nrOfPipes);
}

void CfgDBCaptureUnit::VisitData(auto attribute, auto &unit)
{
    attribute("FifoDepth", unit.core.fifoDepth);
    attribute("DataOnlyProbesEnable", unit.core.dataOnlyProbesEnable, Optional);
    attribute("DataResync", unit.core.dataResync);
    attribute("ExtendedSamplingFrequency", unit.core.extendedSamplingFrequency);
    attribute("LinkBandwidthOptimization", unit.core.linkBandwidthOptimization);
    attribute("TimeStamping", unit.core.timeStamping, Optional);
    attribute("LostTriggers", unit.core.lostTriggers, Optional);
}

void CfgDBCaptureUnit::VisitSampling(auto attribute, auto &unit)
{
    attribute("SamplingClock", unit.core.samplingClock);
    attribute("SamplingFrequency", unit.samplingFrequency, Optional);
}

void CfgDBCaptureUnit::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "CaptureUnit", [&](auto attribute) {
        attribute("Name", core.name);
        attribute("Id", identity->Text(), LeaveOutWhenZero);
        WriteElement(xml, "Triggering", [&](auto attribute) { VisitTriggering(attribute, *this); });
        WriteElement(xml, "Data", [&](auto attribute) {
            attribute("NrOfDataGroups", NrOfDataGroups());
            VisitData(attribute, *this);
        });
        WriteElement(xml, "Sampling", [&](auto attribute) { VisitSampling(attribute, *this); });
        WriteElement(xml, "DataGroups", [&](auto) {
            for (const auto &group : dataGroups)
                group->CfgToDoc(xml);
        });
    });
}

void CfgDBCaptureUnit::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    SetName(element.Attribute("Name"));
    identity = Identity(element.Attribute("Id"));
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Triggering") {
            VisitTriggering(AttributeReader(child), *this);
        } else if (child.Name() == "Data") {
            VisitData(AttributeReader(child), *this);
            // A damaged number mustn't fill the memory.
            const int count = std::clamp(child.Attribute("NrOfDataGroups").toInt(), 0, maxDataGroups);
            while (NrOfDataGroups() < count)
                AddDataGroup();
            while (NrOfDataGroups() > count)
                dataGroups.TakeAt(NrOfDataGroups() - 1);
        } else if (child.Name() == "Sampling") {
            VisitSampling(AttributeReader(child), *this);
        } else if (child.Name() == "DataGroups") {
            int index = 0;
            for (const XmlElement &group : child.Children()) {
                if (group.Name() == "DataGroup" && index < NrOfDataGroups())
                    DataGroupByIndex(index++)->DocToCfg(group, dictionary);
            }
        }
    }
    CheckMinNrOfPipes();
    UpdateNrOfProbes();
}
