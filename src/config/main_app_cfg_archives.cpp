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

void MainAppCfgArchives::MarkTakenOut(const CfgDBCoreInsertion &core)
{
    if (MainAppCfgArchive *archive = Archive(IndexOfInserted(core.Uuid(), core.EcoId()))) {
        archive->SetImplemented(false);
        TellListener();
    }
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
    if (const quint32 count = quint32(archives.Count()); count >= maxArchives) {
        const auto *next = std::ranges::upper_bound(maximums, count);
        maxArchives = next != std::end(maximums) ? *next : count + 1;
    }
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

void MainAppCfgArchives::RemoveOldest()
{
    while (quint32(archives.Count()) > maxArchives)
        archives.TakeAt(0);
}

void MainAppCfgArchives::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "Archives", [&](auto attribute) {
        attribute("MaxArchives", maxArchives);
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
    RemoveOldest();
}
