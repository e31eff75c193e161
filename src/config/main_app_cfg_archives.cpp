#include "config/main_app_cfg_archives.h"

#include "config/storage/xml_attributes.h"

namespace
{
const char dateFormat[] = "yyyy.MM.dd";
const char timeFormat[] = "hh:mm:ss";
const char recordAttribute[] = "Record";
} // namespace

void MainAppCfgArchive::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "Archive", [&](auto attribute) {
        attribute("Name", name, LeaveOutWhenZero);
        attribute("Date", date.toString(dateFormat));
        attribute("Time", Time().toString(timeFormat));
        attribute("Implemented", implemented);
        attribute(recordAttribute, bool(record));
        attribute("Nets", Nets(), LeaveOutWhenZero);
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
    record = element.Attribute(recordAttribute).toInt() != 0;
    nets = element.Attribute("Nets");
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

void MainAppCfgArchives::AddArchive(std::unique_ptr<MainAppCfgArchive> archive)
{
    archives.Add(std::move(archive));
    TellListener();
}

void MainAppCfgArchives::AddRecord(std::unique_ptr<MainAppCfgArchive> archive)
{
    MarkRecord(*archives.Add(std::move(archive)));
    TellListener();
}

int MainAppCfgArchives::IndexOfRecord(const CoreId &core) const
{
    int snapshot = -1;
    for (int index = archives.Count() - 1; index >= 0; --index) {
        const MainAppCfgArchive &archive = *archives.At(index);
        if (!archive.Implemented() || archive.CoreInsertion()->Id() != core)
            continue;
        if (archive.IsRecord())
            return index;
        if (snapshot < 0)
            snapshot = index;
    }
    return snapshot;
}

const MainAppCfgArchive *MainAppCfgArchives::LastRecord() const
{
    int index = archives.Count() - 1;
    while (index >= 0 && !archives.At(index)->IsRecord())
        --index;
    return Archive(index);
}

bool MainAppCfgArchives::IsInserted(const CfgDBCoreInsertion &core) const
{
    return std::ranges::any_of(archives, [&](const auto &archive) {
        return archive->Implemented() && *archive->CoreInsertion() == core;
    });
}

/// A core has one.
void MainAppCfgArchives::MarkRecord(MainAppCfgArchive &archive)
{
    for (const auto &other : archives) {
        if (other->CoreInsertion()->Id() == archive.CoreInsertion()->Id())
            other->SetIsRecord(false);
    }
    archive.SetImplemented(true);
    archive.SetIsRecord(true);
}

void MainAppCfgArchives::SetRecord(const ProjectSections &state)
{
    const int index = IndexOfRecord(state.coreInsertion.Id());
    MainAppCfgArchive *const record = Archive(index);
    const bool same = record && record->Sections() == state;
    const bool hasMemory = same && record->DesignDebugging()->HasMemoryOf(state.designDebugging);
    if (record && record->IsRecord() && (hasMemory || record->Name().isEmpty())) {
        record->SetSections(state);
        if (same)
            return;
    } else {
        auto added = std::make_unique<MainAppCfgArchive>(state);
        if (record)
            added->SetNets(record->Nets());
        // One whose record had been removed comes back, but isn't the core inserted last.
        const MainAppCfgArchive *const last = LastRecord();
        const int end = last ? IndexOfArchive(last) : archives.Count();
        MarkRecord(*archives.Insert(record ? index + 1 : end, std::move(added)));
        GrowMaximum(archives.Count());
    }
    TellListener();
}

void MainAppCfgArchives::MoveRecordToEnd(const CoreId &core)
{
    archives.Add(archives.TakeAt(IndexOfRecord(core)));
    TellListener();
}

void MainAppCfgArchives::RemoveOldest(const CoreId &debugged)
{
    const QSet<const MainAppCfgArchive *> needed = {Archive(archives.Count() - 1), LastRecord(),
                                                    Record(coreInFpga), Record(debugged)};
    const int before = archives.Count();
    for (int oldest = 0; quint32(archives.Count()) > maxArchives && oldest < archives.Count();) {
        if (needed.contains(Archive(oldest)))
            ++oldest;
        else
            archives.TakeAt(oldest);
    }
    GrowMaximum(archives.Count());
    if (archives.Count() != before)
        TellListener();
}

void MainAppCfgArchives::GrowMaximum(int count)
{
    if (quint32(count) <= maxArchives)
        return;
    const auto *next = std::ranges::lower_bound(maximums, quint32(count));
    maxArchives = next != std::end(maximums) ? *next : quint32(count);
}

void MainAppCfgArchives::AnnounceCore(const ProjectSections &core)
{
    archives.Insert(0, std::make_unique<MainAppCfgArchive>(core));
    TellListener();
}

std::unique_ptr<MainAppCfgArchive> MainAppCfgArchives::WithdrawCore(const ProjectSections &core)
{
    const int index = IndexOf([&](const MainAppCfgArchive &archive) {
        return !archive.Implemented() && *archive.CoreInsertion() == core.coreInsertion;
    });
    if (index < 0)
        return nullptr;
    std::unique_ptr<MainAppCfgArchive> archive = archives.TakeAt(index);
    TellListener();
    return archive;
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

void MainAppCfgArchives::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "Archives", [&](auto attribute) {
        attribute("MaxArchives", maxArchives);
        if (!coreInFpga.IsNull()) {
            attribute("UuidInFpga", coreInFpga.uuid.toString());
            attribute("EcoIdInFpga", coreInFpga.ecoId, LeaveOutWhenZero);
        }
        for (const auto &archive : archives)
            archive->CfgToDoc(xml, projectFolder);
    });
}

bool MainAppCfgArchives::DocToCfg(const XmlElement &element, const QString &projectFolder)
{
    maxArchives = quint32(element.Attribute("MaxArchives", "1").toLongLong()); // a negative one is no limit
    coreInFpga = {QUuid(element.Attribute("UuidInFpga")), quint16(element.Attribute("EcoIdInFpga").toUInt())};
    // An archive without the vendor tool's folder has the account's. That is looked up once for all of them.
    ProjectSections fresh;
    fresh.coreInsertion.Reset();
    bool marked = false;
    for (const XmlElement &child : element.Children()) {
        if (child.Name() != "Archive")
            continue;
        MainAppCfgArchive &archive = *archives.Add(std::make_unique<MainAppCfgArchive>(fresh));
        archive.DocToCfg(child, projectFolder);
        marked |= child.HasAttribute(recordAttribute);
        if (archive.Implemented() && !child.HasAttribute(recordAttribute))
            MarkRecord(archive);
    }
    return marked;
}
