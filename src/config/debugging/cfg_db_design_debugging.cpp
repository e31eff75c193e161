#include "config/debugging/cfg_db_design_debugging.h"

#include "config/captureunits/cfg_db_capture_units.h"
#include "config/storage/xml_attributes.h"

namespace
{
/// Brings a list of settings in line with the things that they are for: by their ids when some of those have
/// gone, then by position.
template <class Settings>
void Follow(OwnedList<Settings> &settings, int count, auto idAt, auto exists)
{
    if (settings.Count() > count)
        settings.RemoveIf([&](const Settings &entry) { return !exists(entry.Id()); });
    while (settings.Count() > count) // ids that don't match
        settings.TakeAt(settings.Count() - 1);
    while (settings.Count() < count)
        settings.Add();
    for (int i = 0; i < count; ++i)
        settings.At(i)->SetId(idAt(i));
}

/// What became of the probes of a data group whose bits were grouped and named anew, by their former ids. A
/// bus that was made again, with the same name and bits, is the same.
QHash<int, RuvirPtr> Successors(const CfgDBDataGroup &former, const CfgDBDataGroup &edited)
{
    QHash<int, RuvirPtr> byId;
    QHash<std::pair<int, QString>, RuvirPtr> byBits; // the first one, and the name
    int bit = 0;
    for (const CfgDBCaptureUnitSignal *signal : edited.AllProbes()) {
        byId[signal->Ruvir()->Id()] = byBits[{bit, signal->Ruvir()->Name()}] = signal->Ruvir();
        bit += signal->Ruvir()->Width();
    }
    QHash<int, RuvirPtr> successors;
    bit = 0;
    for (const CfgDBCaptureUnitSignal *signal : former.AllProbes()) {
        const CfgDBRuvir &probe = *signal->Ruvir();
        const RuvirPtr same = byId.value(probe.Id(), byBits.value({bit, probe.Name()}));
        if (same && same->Width() == probe.Width())
            successors[probe.Id()] = same;
        bit += probe.Width();
    }
    return successors;
}

/// The AND and OR equations of all triggers and qualifications.
void ForEachEquation(auto &settings, auto work)
{
    auto &groups = *settings.AllDataGroupsSettings();
    for (int group = 0; group < groups.NrDataGroupsSettings(); ++group) {
        auto &triggers = *groups.DataGroupSettingsByIndex(group)->TriggerSettings();
        for (auto *equation : {triggers.TriggerEquation(), triggers.QualificationEquation()}) {
            work(*equation->AndEquation());
            work(*equation->OrEquation());
        }
    }
}

void ForEachWaveViewer(auto &settings, auto work)
{
    for (auto &unit : settings) {
        auto &groups = *unit->AllDataGroupsSettings();
        for (int group = 0; group < groups.NrDataGroupsSettings(); ++group)
            work(groups.DataGroupSettingsByIndex(group)->WaveViewer());
    }
}

} // namespace

void CfgDBDataGroupSettings::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "DataGroup", [&](auto) {
        triggerSettings.CfgToDoc(xml);
        waveViewer.CfgToDoc(xml, projectFolder);
    });
}

void CfgDBDataGroupSettings::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                                      const QString &projectFolder)
{
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "TriggerSettings")
            triggerSettings.DocToCfg(child, dictionary);
        else if (child.Name() == "WaveViewer")
            waveViewer.DocToCfg(child, projectFolder);
    }
}

CfgDBDataGroupSettings *CfgDBAllDataGroupsSettings::DataGroupSettingsByIndex(int index)
{
    while (entries.Count() <= index)
        entries.Add();
    return entries.At(index);
}

void CfgDBAllDataGroupsSettings::UpdateCfg(const CfgDBCaptureUnit &unit)
{
    Follow(
        entries, unit.NrOfDataGroups(), [&](int index) { return unit.DataGroupByIndex(index)->Id(); },
        [&](int id) { return unit.DataGroupById(id) != nullptr; });
    for (int i = 0; i < entries.Count(); ++i)
        entries.At(i)->TriggerSettings()->UpdateCfg(*unit.DataGroupByIndex(i));
}

void CfgDBAllDataGroupsSettings::UpdateProbes(const CfgDBCaptureUnit &former, const CfgDBCaptureUnit &edited)
{
    for (int i = 0; i < std::min(entries.Count(), edited.NrOfDataGroups()); ++i)
        entries.At(i)->TriggerSettings()->UpdateProbes(
            Successors(*former.DataGroupByIndex(i), *edited.DataGroupByIndex(i)));
}

void CfgDBAllDataGroupsSettings::Relink(const CfgDBProbesDictionary &dictionary)
{
    for (auto &entry : entries)
        entry->TriggerSettings()->Relink(dictionary);
}

void CfgDBAllDataGroupsSettings::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "DataGroups", [&](auto) {
        for (const auto &entry : entries)
            entry->CfgToDoc(xml, projectFolder);
    });
}

void CfgDBAllDataGroupsSettings::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                                          const QString &projectFolder)
{
    for (const XmlElement &child : element.Children()) {
        if (child.Name() != "DataGroup")
            continue;
        CfgDBDataGroupSettings *const entry = entries.Add();
        entry->SetId(entries.Count()); // as the data groups of the same file are numbered
        entry->DocToCfg(child, dictionary, projectFolder);
    }
}

void CfgDBCaptureUnitSettings::MoveOtherUnits(const QList<int> &formerPlaces)
{
    constexpr int bitsOfMask = 32;
    const auto moved = [&](quint32 mask) {
        quint32 result = 0;
        for (int place = 0; place < std::min(int(formerPlaces.size()), bitsOfMask); ++place) {
            const int former = formerPlaces[place];
            if (former >= 0 && former < bitsOfMask && (mask >> former & 1))
                result |= 1u << place;
        }
        return int(result);
    };
    captureControlSettings.SetOtherCaptureUnitsCommonClock(
        moved(captureControlSettings.OtherCaptureUnitsCommonClock()));
    ForEachEquation(*this, [&](CfgDBAndOrEquation &equation) {
        CfgDBOtherCaptureUnits &others = *equation.OtherCaptureUnits();
        others.SetCaptureUnitEnable(moved(others.CaptureUnitEnable()));
        others.SetCaptureUnitInvert(moved(others.CaptureUnitInvert()));
    });
}

void CfgDBCaptureUnitSettings::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "CaptureUnitSettings", [&](auto attribute) {
        attribute("DataGroup", int(dataGroup));
        allDataGroupsSettings.CfgToDoc(xml, projectFolder);
        captureControlSettings.CfgToDoc(xml);
    });
}

void CfgDBCaptureUnitSettings::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                                        const QString &projectFolder)
{
    if (element.HasAttribute("DataGroup")) {
        const int index = element.Attribute("DataGroup").toInt();
        dataGroup = index >= 0 && index < CfgDBCaptureUnit::maxDataGroups ? index : 0;
    }
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "DataGroups")
            allDataGroupsSettings.DocToCfg(child, dictionary, projectFolder);
        else if (child.Name() == "CaptureUnit")
            captureControlSettings.DocToCfg(child);
    }
}

CfgDBDesignDebugging &CfgDBDesignDebugging::operator=(const CfgDBDesignDebugging &other)
{
    while (settings.Count() > other.settings.Count())
        settings.TakeAt(settings.Count() - 1);
    while (settings.Count() < other.settings.Count())
        settings.Add();
    for (int i = 0; i < settings.Count(); ++i)
        *settings.At(i) = *other.settings.At(i);
    NumberTargets();
    return *this;
}

bool CfgDBDesignDebugging::HasMemoryAndCapturesOf(const CfgDBDesignDebugging &other) const
{
    const auto memory = [](const auto &unit) { return unit->CaptureControlSettings()->CaptureMemory(); };
    return std::ranges::equal(settings, other.settings, {}, memory, memory) &&
           std::ranges::equal(WaveViewers(), other.WaveViewers(), {}, &CfgDBWaveViewer::SdfFile,
                              &CfgDBWaveViewer::SdfFile);
}

/// The place in the list is the capture unit's index in the debug core.
void CfgDBDesignDebugging::NumberTargets()
{
    for (int i = 0; i < settings.Count(); ++i) {
        CaptureTarget &target = *settings.At(i)->getCaptureTarget();
        target = CaptureTarget(target.getDeviceSerialNr(), target.getLogicalUnit(), i, target.getSession());
    }
}

QHash<const CfgDBEquationSignal *, QString> CfgDBDesignDebugging::Conditions() const
{
    QHash<const CfgDBEquationSignal *, QString> names;
    for (const auto &unit : settings) {
        ForEachEquation(*unit, [&](const CfgDBAndOrEquation &equation) {
            for (const CfgDBEquationSignal *condition : equation.EquationSignals())
                names[condition] = condition->Ruvir()->Name();
        });
    }
    return names;
}

void CfgDBDesignDebugging::UpdateCfg(const CfgDBCaptureUnits &units)
{
    if (settings.Count() > units.NrOfCaptureUnits()) {
        QList<int> staying;
        for (int place = 0; place < settings.Count(); ++place) {
            if (units.CaptureUnitById(settings.At(place)->Id()))
                staying += place;
        }
        for (auto &unit : settings)
            unit->MoveOtherUnits(staying);
    }
    Follow(
        settings, units.NrOfCaptureUnits(), [&](int index) { return units.CaptureUnitByIndex(index)->Id(); },
        [&](int id) { return units.CaptureUnitById(id) != nullptr; });
    NumberTargets();
    for (int i = 0; i < settings.Count(); ++i) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(i);
        settings.At(i)->AllDataGroupsSettings()->UpdateCfg(unit);
        if (settings.At(i)->DataGroup() >= unit.NrOfDataGroups())
            settings.At(i)->SetDataGroup(0);
    }
}

void CfgDBDesignDebugging::UpdateProbes(const CfgDBCaptureUnits &former, const CfgDBCaptureUnits &edited)
{
    for (int i = 0; i < std::min(settings.Count(), edited.NrOfCaptureUnits()); ++i)
        settings.At(i)->AllDataGroupsSettings()->UpdateProbes(*former.CaptureUnitByIndex(i),
                                                              *edited.CaptureUnitByIndex(i));
}

void CfgDBDesignDebugging::Relink(const CfgDBProbesDictionary &dictionary)
{
    for (auto &unit : settings)
        unit->AllDataGroupsSettings()->Relink(dictionary);
}

QList<CfgDBWaveViewer *> CfgDBDesignDebugging::WaveViewers()
{
    QList<CfgDBWaveViewer *> all;
    ForEachWaveViewer(settings, [&](CfgDBWaveViewer *waves) { all += waves; });
    return all;
}

QList<const CfgDBWaveViewer *> CfgDBDesignDebugging::WaveViewers() const
{
    QList<const CfgDBWaveViewer *> all;
    ForEachWaveViewer(settings, [&](const CfgDBWaveViewer *waves) { all += waves; });
    return all;
}

void CfgDBDesignDebugging::ForgetAllWaves(const QString &since)
{
    ForEachWaveViewer(settings, [&](CfgDBWaveViewer *waves) {
        waves->Reset();
        waves->SetSince(since);
    });
}

void CfgDBDesignDebugging::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "DesignDebugging", [&](auto) {
        for (const auto &unit : settings)
            unit->CfgToDoc(xml, projectFolder);
    });
}

void CfgDBDesignDebugging::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary,
                                    const QString &projectFolder)
{
    settings.Clear();
    for (const XmlElement &child : element.Children()) {
        if (child.Name() != "CaptureUnitSettings")
            continue;
        CfgDBCaptureUnitSettings *const unit = settings.Add();
        unit->SetId(settings.Count()); // as the capture units of the same file are numbered
        unit->DocToCfg(child, dictionary, projectFolder);
    }
    NumberTargets();
}
