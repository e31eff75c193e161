#include "config/captureunits/cfg_db_probes_dictionary.h"

#include "capturetypes/netlist_signal.h"
#include "config/storage/xml_attributes.h"

namespace
{
// More bits than any debug core has. A width beyond it comes from a damaged file.
constexpr int maxWidth = 1 << 17;
} // namespace

void CfgDBRuvir::VisitAttributes(auto attribute, auto &probe)
{
    attribute("Name", probe.name);
    attribute("Id", probe.id);
    attribute("Width", probe.width, KeepWhenMissing);
}

CfgDBProbesDictionary &CfgDBProbesDictionary::operator=(const CfgDBProbesDictionary &other)
{
    UpdateToDictionary(other);
    return *this;
}

bool CfgDBProbesDictionary::operator==(const CfgDBProbesDictionary &other) const
{
    return std::ranges::equal(probes, other.probes,
                              [](auto &mine, auto &theirs) { return *mine.second == *theirs.second; });
}

void CfgDBProbesDictionary::Reset()
{
    probes.clear();
    idsByName.clear();
    nextId = 0;
}

/// In place of the one with its id, which somebody may refer to already.
void CfgDBProbesDictionary::Put(const CfgDBRuvir &probe)
{
    std::shared_ptr<CfgDBRuvir> &known = probes[probe.Id()];
    if (known)
        *known = probe;
    else
        known = std::make_shared<CfgDBRuvir>(probe);
}

void CfgDBProbesDictionary::Enter(const CfgDBRuvir &probe)
{
    idsByName[probe.Name()] = probe.Id();
    nextId = std::max(nextId, qint64(probe.Id()) + 1);
}

void CfgDBProbesDictionary::ForgetName(const CfgDBRuvir &probe)
{
    if (idsByName.value(probe.Name(), -1) != probe.Id())
        return;
    idsByName.remove(probe.Name());
    for (const auto &[id, other] : probes) { // the highest id wins
        if (id != probe.Id() && other->Name() == probe.Name())
            idsByName[probe.Name()] = id;
    }
}

RuvirPtr CfgDBProbesDictionary::AddRuvir(CfgDBRuvir probe)
{
    while (probes.contains(int(nextId))) // a damaged file has the highest id, behind which the lowest comes
        ++nextId;
    probe.SetId(int(nextId));
    Put(probe);
    Enter(probe);
    return Ruvir(probe.Id());
}

RuvirPtr CfgDBProbesDictionary::AddNetlistSignal(const NetlistSignal &net)
{
    if (const RuvirPtr known = Ruvir(net.Name(), net.Width()))
        return known;
    CfgDBRuvir probe;
    probe.SetName(net.Name());
    probe.SetWidth(net.Width());
    return AddRuvir(probe);
}

RuvirPtr CfgDBProbesDictionary::Ruvir(int id) const
{
    const auto found = probes.find(id);
    return found == probes.end() ? nullptr : found->second;
}

RuvirPtr CfgDBProbesDictionary::Ruvir(const QString &name, int width) const
{
    const auto id = idsByName.find(name);
    const RuvirPtr probe = id == idsByName.end() ? nullptr : Ruvir(*id);
    return probe && probe->Name() == name && (width == 0 || width == probe->Width()) ? probe : nullptr;
}

RuvirPtr CfgDBProbesDictionary::TakeRuvir(int id)
{
    const RuvirPtr probe = Ruvir(id);
    if (probe) {
        probes.erase(id);
        ForgetName(*probe);
    }
    return probe;
}

void CfgDBProbesDictionary::Rename(int id, const QString &name)
{
    if (const auto found = probes.find(id); found != probes.end()) {
        CfgDBRuvir &probe = *found->second;
        ForgetName(probe);
        probe.SetName(name);
        Enter(probe);
    }
}

void CfgDBProbesDictionary::CleanUp(const QSet<int> &idsInUse)
{
    if (!std::erase_if(probes, [&](auto &entry) { return !idsInUse.contains(entry.first); }))
        return;
    const QHash<QString, int> before = std::exchange(idsByName, {});
    for (const auto &[id, probe] : probes) {
        const auto enteredLast = before.find(probe->Name());
        const bool stays = enteredLast != before.end() && probes.contains(*enteredLast);
        idsByName[probe->Name()] = stays ? *enteredLast : id;
    }
}

void CfgDBProbesDictionary::UpdateToDictionary(const CfgDBProbesDictionary &other)
{
    std::erase_if(probes, [&](auto &entry) { return !other.probes.contains(entry.first); });
    for (const auto &[id, theirs] : other.probes)
        Put(*theirs);
    idsByName = other.idsByName;
    nextId = std::max(nextId, other.nextId);
}

void CfgDBProbesDictionary::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "ProbesDictionary", [&](auto) {
        for (const auto &[id, probe] : probes)
            WriteAttributes(xml, "Ruvir", *probe);
    });
}

void CfgDBProbesDictionary::DocToCfg(const XmlElement &element)
{
    for (const XmlElement &child : element.Children()) {
        if (!child.Name().contains("Ruvir"))
            continue;
        CfgDBRuvir probe;
        probe.SetWidth(1);
        ReadAttributes(child, probe);
        if (probe.Width() < 0 || probe.Width() > maxWidth)
            probe.SetWidth(0);
        Put(probe);
        Enter(probe);
    }
}

bool ProbeLink::Relink(const CfgDBProbesDictionary &dictionary)
{
    const RuvirPtr counterpart = dictionary.Ruvir(probe->Id());
    if (counterpart)
        probe = counterpart;
    return counterpart != nullptr;
}
