#include "config/main_app_cfg_archives.h"

#include "config/capture_files.h"
#include "config/storage/xml_attributes.h"
#include "foundation/logging/user_feedback.h"

namespace
{
const char recordAttribute[] = "Record";

using enum MainAppCfgArchive::Kind;

std::shared_ptr<MainAppCfgArchive> CopyOf(const MainAppCfgArchive &archive, const QString &name,
                                          MainAppCfgArchive::Kind kind)
{
    auto copy = std::make_shared<MainAppCfgArchive>(archive);
    copy->SetName(name);
    copy->SetKind(kind);
    return copy;
}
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
        attribute("Inserted", Inserted(), LeaveOutWhenZero);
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
    inserted = element.Attribute("Inserted");
    nets = element.Attribute("Nets");
}

void MainAppCfgArchives::TellListener()
{
    changed = true;
    if (listener)
        listener();
}

void MainAppCfgArchives::SetMaxArchives(quint32 count)
{
    maxArchives = count;
    TellListener();
}

void MainAppCfgArchives::AddArchive(std::shared_ptr<MainAppCfgArchive> archive)
{
    if (archive->IsRecord())
        archive->SetInserted(CaptureTime(QDateTime::currentDateTime()));
    archives.Add(std::move(archive));
    TellListener();
}

int MainAppCfgArchives::LastIndexOf(auto fits) const
{
    int index = archives.Count() - 1;
    while (index >= 0 && !fits(*archives.At(index)))
        --index;
    return index;
}

int MainAppCfgArchives::IndexOfCore(const CoreId &core) const
{
    const auto last = [&](MainAppCfgArchive::Kind kind) {
        return LastIndexOf([&](const MainAppCfgArchive &archive) {
            return archive.GetKind() == kind && archive.CoreInsertion()->Id() == core;
        });
    };
    const int record = last(Record);
    return record < 0 ? last(Snapshot) : record;
}

const MainAppCfgArchive *MainAppCfgArchives::LastRecord() const
{
    return Archive(LastIndexOf(std::mem_fn(&MainAppCfgArchive::IsRecord)));
}

std::shared_ptr<MainAppCfgArchive> MainAppCfgArchives::RecordToEdit(const CoreId &core)
{
    const int index = IndexOfCore(core);
    if (index < 0)
        return nullptr;
    const std::shared_ptr<MainAppCfgArchive> &found = archives.Owner(index);
    if (found->IsRecord() && found->Name().isEmpty())
        return found;
    const std::shared_ptr<MainAppCfgArchive> next = CopyOf(*found, {}, Record);
    archives.Insert(index + 1, next);
    TellListener();
    return next;
}

void MainAppCfgArchives::KeepCopy(const MainAppCfgArchive &record, const QString &name)
{
    archives.Add(CopyOf(record, name, Snapshot));
    TellListener();
}

void MainAppCfgArchives::PutBack(std::shared_ptr<MainAppCfgArchive> record)
{
    const MainAppCfgArchive *const last = LastRecord(); // that of the core inserted last stays so
    archives.Insert(last ? IndexOfArchive(last) : archives.Count(), std::move(record));
    TellListener();
}

void MainAppCfgArchives::MoveRecordToEnd(const CoreId &core)
{
    archives.Add(archives.TakeAt(IndexOfCore(core)));
    TellListener();
}

void MainAppCfgArchives::RemoveOldest(const CoreId &debugged)
{
    const QSet<const MainAppCfgArchive *> needed = {LastRecord(), OfCore(coreInFpga), OfCore(debugged)};
    QList<const MainAppCfgArchive *> formerCores;
    for (const auto &archive : archives) {
        const bool isRecord = archive->IsRecord() || archive->GetKind() == Announced;
        if (isRecord && archive->Name().isEmpty() && !needed.contains(archive.get()))
            formerCores += archive.get();
    }
    if (formerCores.size() <= qsizetype(maxArchives))
        return;
    formerCores.resize(formerCores.size() - qsizetype(maxArchives));
    for (const MainAppCfgArchive *oldest : std::as_const(formerCores)) {
        emit UserFeedback::GetInstance()->ShowLogMessage(
            QString("The archive %1 was removed: \"Max. archives\" is %2.")
                .arg(oldest->Description())
                .arg(maxArchives));
        archives.TakeAt(IndexOfArchive(oldest));
    }
    TellListener();
}

void MainAppCfgArchives::AnnounceCore(const ProjectSections &core)
{
    archives.Insert(0, std::make_shared<MainAppCfgArchive>(core, Announced));
    TellListener();
}

std::shared_ptr<MainAppCfgArchive> MainAppCfgArchives::WithdrawCore(const ProjectSections &core,
                                                                    bool isInserted)
{
    const int index = IndexOf([&](const MainAppCfgArchive &archive) {
        return archive.GetKind() == Announced && *archive.CoreInsertion() == core.coreInsertion;
    });
    if (index < 0)
        return nullptr;
    std::shared_ptr<MainAppCfgArchive> archive = archives.TakeAt(index);
    if (!archive->Name().isEmpty()) {
        archive->SetKind(isInserted ? Snapshot : Idea);
        archives.Add(std::exchange(archive, {}));
    }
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
        if (!archive.Implemented() || child.HasAttribute(recordAttribute))
            continue;
        OfCore(archive.CoreInsertion()->Id())->SetKind(Snapshot);
        archive.SetKind(Record);
    }
    return marked;
}
