#include "config/main_app_cfg_archives.h"

#include "config/storage/xml_attributes.h"
#include "foundation/logging/user_feedback.h"

namespace
{
const char recordAttribute[] = "Record";

using enum MainAppCfgArchive::Kind;
} // namespace

QString MainAppCfgArchive::Description() const
{
    const CoreId core = CoreInsertion()->Id();
    return QString("dated %1 - %2 with IP uuid %3")
               .arg(date.toString(dateFormat), Time().toString(timeFormat),
                    core.uuid.toString(QUuid::WithoutBraces)) +
           (core.ecoId == 0 ? QString() : QString(" and ECO ID %1").arg(core.ecoId));
}

void MainAppCfgArchive::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "Archive", [&](auto attribute) {
        attribute("Name", name, LeaveOutWhenZero);
        attribute("Date", date.toString(dateFormat));
        attribute("Time", Time().toString(timeFormat));
        attribute("Implemented", Implemented());
        attribute(recordAttribute, kind == Record || kind == Announced);
        attribute("Inserted", insertionTime, LeaveOutWhenZero);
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
    const bool implemented = element.Attribute("Implemented").toInt() != 0;
    if (element.Attribute(recordAttribute).toInt() != 0)
        kind = implemented ? Record : Announced;
    else
        kind = implemented ? Snapshot : Idea;
    insertionTime = element.Attribute("Inserted");
    nets = element.Attribute("Nets");
}

void MainAppCfgArchives::TellListener()
{
    changed = true;
    if (listener)
        listener();
}

void MainAppCfgArchives::Reset()
{
    debugged = nullptr;
    archives.Clear();
    coreInFpga = {};
    capturesOfRemoved.clear();
}

void MainAppCfgArchives::SetMaxArchives(quint32 count)
{
    maxArchives = count;
    TellListener();
}

int MainAppCfgArchives::IndexOfCore(const CoreId &core, MainAppCfgArchive::Kind kind) const
{
    return LastIndexOf([&](const MainAppCfgArchive &archive) {
        return archive.GetKind() == kind && archive.CoreInsertion()->Id() == core;
    });
}

int MainAppCfgArchives::IndexOfCore(const CoreId &core) const
{
    const int record = IndexOfCore(core, Record);
    return record < 0 ? IndexOfCore(core, Snapshot) : record;
}

const MainAppCfgArchive *MainAppCfgArchives::LastRecord() const
{
    return Archive(LastIndexOf(std::mem_fn(&MainAppCfgArchive::IsRecord)));
}

MainAppCfgArchive &MainAppCfgArchives::AddArchive(const ProjectSections &state, MainAppCfgArchive::Kind kind,
                                                  const QString &name)
{
    const int place = kind == Announced ? 0 : archives.Count();
    MainAppCfgArchive &archive = *archives.Insert(place, std::make_unique<MainAppCfgArchive>(state, kind));
    archive.name = name;
    TellListener();
    return archive;
}

void MainAppCfgArchives::MoveToEnd(const MainAppCfgArchive &record)
{
    archives.Add(archives.TakeAt(IndexOfArchive(&record)));
    TellListener();
}

void MainAppCfgArchives::Rename(MainAppCfgArchive &archive, const QString &name)
{
    archive.name = name;
    TellListener();
}

void MainAppCfgArchives::RemoveArchive(int index)
{
    if (!Archive(index) || Archive(index) == debugged)
        return;
    const auto archive = archives.TakeAt(index);
    for (const CfgDBWaveViewer *const waves : archive->Sections().designDebugging.WaveViewers()) {
        if (waves->IsCapture())
            capturesOfRemoved += waves->SdfFile();
    }
    TellListener();
}

void MainAppCfgArchives::RemoveOldest()
{
    const QSet<const MainAppCfgArchive *> needed = {debugged, OfCore(coreInFpga), LastRecord()};
    const auto mayGo = [&](const MainAppCfgArchive &archive) {
        return (archive.IsRecord() || archive.GetKind() == Announced) && archive.Name().isEmpty() &&
               !needed.contains(&archive);
    };
    const auto count = std::ranges::count_if(archives, [&](const auto &archive) { return mayGo(*archive); });
    for (auto left = count; left > qint64(maxArchives); --left) {
        const int oldest = IndexOf(mayGo);
        emit UserFeedback::GetInstance()->ShowLogMessage(
            QString("The archive %1 was removed: \"Max. archives\" is %2.")
                .arg(Archive(oldest)->Description())
                .arg(maxArchives));
        RemoveArchive(oldest);
    }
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
        MainAppCfgArchive &archive = *archives.Add(std::make_unique<MainAppCfgArchive>(fresh, Idea));
        archive.DocToCfg(child, projectFolder);
        marked |= child.HasAttribute(recordAttribute);
        if (archive.Implemented() && !child.HasAttribute(recordAttribute)) {
            if (MainAppCfgArchive *const former = RecordOf(archive.CoreInsertion()->Id()))
                former->SetKind(Snapshot);
            if (archive.Name().isEmpty())
                archive.SetKind(Record);
        }
    }
    return marked;
}
