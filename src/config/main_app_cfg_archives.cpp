#include "config/main_app_cfg_archives.h"

#include "config/storage/xml_attributes.h"

namespace
{
const char dateFormat[] = "yyyy.MM.dd";
const char timeFormat[] = "hh:mm:ss";
const char replacedName[] = "Replaced";
} // namespace

void MainAppCfgArchive::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "Archive", [&](auto attribute) {
        attribute("Name", name, LeaveOutWhenZero);
        attribute("Date", date.toString(dateFormat));
        attribute("Time", Time().toString(timeFormat));
        attribute("Implemented", implemented);
        sections.CfgToDoc(xml, projectFolder);
    });
}

void MainAppCfgArchive::DocToCfg(const XmlElement &element, const QString &projectFolder)
{
    for (const XmlElement &child : element.Children())
        sections.DocToCfg(child, projectFolder);
    name = element.Attribute("Name");
    if (element.HasAttribute("Date"))
        date = QDate::fromString(element.Attribute("Date"), dateFormat);
    if (element.HasAttribute("Time"))
        time = QTime::fromString(element.Attribute("Time"), timeFormat);
    implemented = element.Attribute("Implemented").toInt() != 0;
}

MainAppCfgArchives &MainAppCfgArchives::operator=(const MainAppCfgArchives &other)
{
    archives = other.archives;
    maxArchives = other.maxArchives;
    TellListener();
    return *this;
}

void MainAppCfgArchives::TellListener()
{
    changed = true;
    if (*listener)
        (*listener)();
}

void MainAppCfgArchives::SetMaxArchives(quint32 count)
{
    maxArchives = count;
    TellListener();
}

void MainAppCfgArchives::AddArchive(const ProjectSections &state, bool implemented)
{
    archives.Add(std::make_unique<MainAppCfgArchive>(state))->SetImplemented(implemented);
    RemoveOldest();
    TellListener();
}

void MainAppCfgArchives::AnnounceCore(const ProjectSections &core)
{
    archives.Insert(0, std::make_unique<MainAppCfgArchive>(core));
    TellListener();
}

/// Null when the engineer has removed it meanwhile.
std::unique_ptr<MainAppCfgArchive> MainAppCfgArchives::TakeAnnounced(const ProjectSections &core)
{
    const int index = IndexOf([&](const MainAppCfgArchive &archive) {
        return !archive.Implemented() && *archive.CoreInsertion() == core.coreInsertion;
    });
    return index < 0 ? nullptr : archives.TakeAt(index);
}

bool MainAppCfgArchives::WithdrawCore(const ProjectSections &core)
{
    const bool found = TakeAnnounced(core) != nullptr;
    if (found)
        TellListener();
    return found;
}

void MainAppCfgArchives::AddCore(const ProjectSections &core, const ProjectSections &former, bool netsKnown)
{
    std::unique_ptr<MainAppCfgArchive> added = TakeAnnounced(core);
    const MainAppCfgArchive *const formerCore = KeepLaterUse(former, netsKnown);
    const bool same = formerCore && *formerCore->CoreInsertion() == core.coreInsertion; // from the cache
    if (!same) {
        if (!added)
            added = std::make_unique<MainAppCfgArchive>(core);
        archives.Add(std::move(added))->SetImplemented(true);
        RemoveOldest(formerCore);
    }
    TellListener();
}

const MainAppCfgArchive *MainAppCfgArchives::KeepLaterUse(const ProjectSections &state, bool netsKnown)
{
    const int index = IndexOfInserted(state.coreInsertion.Uuid(), state.coreInsertion.EcoId());
    MainAppCfgArchive *const last = Archive(index);
    if (!last)
        return nullptr;
    ProjectSections later = last->Sections();
    later.TakeLaterUse(state, netsKnown);
    if (later == last->Sections())
        return last;
    if (last->Name().isEmpty()) {
        last->SetSections(later);
    } else {
        archives.Insert(index + 1, std::make_unique<MainAppCfgArchive>(later))->SetImplemented(true);
        GrowMaximum(archives.Count());
    }
    TellListener();
    return last;
}

int MainAppCfgArchives::IndexOfInserted(const QUuid &uuid, quint16 ecoId) const
{
    int index = archives.Count();
    const auto fits = [&](const MainAppCfgArchive &archive) {
        return archive.Implemented() && archive.CoreInsertion()->Uuid() == uuid &&
               archive.CoreInsertion()->EcoId() == ecoId;
    };
    do
        --index;
    while (index >= 0 && !fits(*archives.At(index)));
    return index;
}

bool MainAppCfgArchives::IsInserted(const CfgDBCoreInsertion &core) const
{
    return std::ranges::any_of(archives, [&](const auto &archive) {
        return archive->Implemented() && *archive->CoreInsertion() == core;
    });
}

void MainAppCfgArchives::AddReplaced(const ProjectSections &state, const MainAppCfgArchive &restored)
{
    const CfgDBCoreInsertion &core = state.coreInsertion;
    const bool inserted = IsInserted(core);
    auto kept = std::make_unique<MainAppCfgArchive>(state);
    kept->SetName(replacedName);
    const int same =
        IndexOf([&](const MainAppCfgArchive &archive) { return archive.Sections() == kept->Sections(); });
    if (same >= 0) {
        MainAppCfgArchive &there = *archives.At(same);
        if (&there != &restored && there.Name().isEmpty() && *restored.CoreInsertion() == core)
            Rename(there, replacedName); // or the restored state's later use would go there
        if (!inserted || same == IndexOfInserted(core.Uuid(), core.EcoId()))
            return;
        kept = archives.TakeAt(same); // as the last one it is the core's latest state
    } else if (const int former = IndexOf([&](const MainAppCfgArchive &archive) {
                   return &archive != &restored && archive.Name() == replacedName &&
                          *archive.CoreInsertion() == core;
               });
               former >= 0) {
        archives.TakeAt(former);
    }
    GrowMaximum(archives.Count() + 1);
    archives.Add(std::move(kept))->SetImplemented(inserted);
    TellListener();
}

void MainAppCfgArchives::Rename(MainAppCfgArchive &archive, const QString &name)
{
    archive.SetName(name);
    TellListener();
}

void MainAppCfgArchives::RemoveArchive(int index)
{
    if (!Archive(index))
        return;
    archives.TakeAt(index);
    TellListener();
}

const MainAppCfgArchive *MainAppCfgArchives::ArchiveInFpga() const
{
    const auto &[uuid, ecoId] = *coreInFpga;
    return uuid.isNull() ? nullptr : Archive(IndexOfInserted(uuid, ecoId));
}

void MainAppCfgArchives::RemoveOldest(const MainAppCfgArchive *needed)
{
    const MainAppCfgArchive *const inFpga = ArchiveInFpga();
    const MainAppCfgArchive *const newest = maxArchives == 0 ? nullptr : Archive(archives.Count() - 1);
    int oldest = 0;
    while (quint32(archives.Count()) > maxArchives) {
        const MainAppCfgArchive *const archive = Archive(oldest);
        if (!archive || archive == needed || archive == newest)
            GrowMaximum(archives.Count());
        else if (archive == inFpga)
            ++oldest;
        else
            archives.TakeAt(oldest);
    }
}

void MainAppCfgArchives::GrowMaximum(int count)
{
    if (quint32(count) <= maxArchives)
        return;
    const auto *next = std::ranges::lower_bound(maximums, quint32(count));
    maxArchives = next != std::end(maximums) ? *next : quint32(count);
}

void MainAppCfgArchives::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "Archives", [&](auto attribute) {
        attribute("MaxArchives", maxArchives);
        if (ArchiveInFpga()) {
            attribute("UuidInFpga", coreInFpga->first.toString());
            attribute("EcoIdInFpga", coreInFpga->second, LeaveOutWhenZero);
        }
        for (const auto &archive : archives)
            archive->CfgToDoc(xml, projectFolder);
    });
}

void MainAppCfgArchives::DocToCfg(const XmlElement &element, const QString &projectFolder)
{
    maxArchives = quint32(element.Attribute("MaxArchives", "1").toLongLong()); // a negative one is no limit
    // An archive without the vendor tool's folder has the account's. That is looked up once for all of them.
    ProjectSections fresh;
    fresh.coreInsertion.Reset();
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Archive")
            archives.Add(std::make_unique<MainAppCfgArchive>(fresh))->DocToCfg(child, projectFolder);
    }
    if (!ArchiveInFpga()) // the probe hasn't told of any core of this project
        SetCoreInFpga(QUuid(element.Attribute("UuidInFpga")),
                      quint16(element.Attribute("EcoIdInFpga").toUInt()));
    RemoveOldest();
}
