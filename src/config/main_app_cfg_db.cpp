#include "config/main_app_cfg_db.h"

#include "config/dbg_cfg_ini.h"
#include "config/storage/xml_attributes.h"
#include "foundation/files/replace_file.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/results/return_messages.h"
#include "fpga/catalogue/fpga_db.h"

#include <limits>
#include <QFileInfo>
#include <QSaveFile>

namespace
{
struct Platform {
    const char *name;
    quint64 maxLineRate;
};
constexpr Platform platforms[] = {
    {"ZP-A", 12'500'000'000},
    {"ZP-B", 16'250'000'000},
    {"ZP-C", 28'125'000'000},
    {"Vantel", 28'125'000'000},
};

const char vendor[] = "AMD";
const char formatId[] = "{6b3cc534-c6b4-4d19-8679-4218c0dff5d0}";
const char planElement[] = "Plan";

void ShowStatus(const QString &text, int milliseconds)
{
    emit UserFeedback::GetInstance()->ShowStatusMessage(text, milliseconds, true);
}

void ShowFileError(const QString &text)
{
    emit UserFeedback::GetInstance()->ShowDialogMessage("Project file error", text, UserFeedback::Critical,
                                                        true);
}

int Failure(MainAppCfgDB::FileError code, const QString &path, const QString &reason)
{
    const ReturnMessages &messages = *ReturnMessages::GetInstance();
    ShowFileError(messages.ShortMsg(code) + '\n' + path + '\n' + reason + messages.MsgId(code));
    return code;
}

/// False when the file is there and can't be kept.
bool KeepOther(const QString &path, const QSet<size_t> &known, const QByteArray &newText)
{
    QFile file(path);
    if (!file.exists())
        return true;
    if (file.open(QIODevice::ReadOnly)) {
        const QByteArray text = file.readAll();
        if (text == newText || known.contains(qHash(text)))
            return true;
    }
    const QString copy = KeepCopyOfFile(path);
    if (copy.isEmpty())
        return false;
    emit UserFeedback::GetInstance()->ShowLogMessage(
        QString("The file \"%1\" held something else. That was kept as \"%2\".")
            .arg(path, QFileInfo(copy).fileName()),
        LogMessage::Warning);
    return true;
}
} // namespace

MainAppCfgDB::MainAppCfgDB()
{
    Reset();
    lastSaved = sections; // nothing to save yet
}

void MainAppCfgDB::Reset()
{
    knownFiles.clear();
    vendorName.clear();
    platform = Undefined;
    flow = Netlist;
    sections.probes.Reset();
    sections.coreInsertion.Reset();
    // Not those of the last project: its debug core and its bitstream aren't ours.
    sections.coreInsertion.SetUuid({});
    *sections.coreInsertion.EcoFlow() = {};
    sections.designDebugging.Reset();
    plan.reset();
    archives.Reset();
}

void MainAppCfgDB::AddDefaults()
{
    if (const auto &families = FpgaDb::GetInstance()->Families(); !families.empty()) {
        const FpgaFamily &family = *families.front();
        const QString package = family.Packages().value(0);
        CfgDBFpgaType &fpga = *sections.coreInsertion.LinkSettings()->FpgaType();
        fpga.SetFamily(family.Name());
        fpga.SetPart(family.Parts(package, family.SpeedGrades(package).value(0)).value(0));
    }
    sections.coreInsertion.CaptureUnits()->AddFirstUnit();
    sections.designDebugging.UpdateCfg(*sections.coreInsertion.CaptureUnits());
}

void MainAppCfgDB::SetTargetPlatform(const QString &name)
{
    platform = Undefined;
    for (int value = 0; value < TargetPlatformCount(); ++value) {
        if (name == platforms[value].name)
            platform = TargetPlatforms(value);
    }
}

int MainAppCfgDB::TargetPlatformCount() { return int(std::size(platforms)); }

QString MainAppCfgDB::TargetPlatformName(int value)
{
    if (value == Undefined)
        return "Undefined";
    return value >= 0 && value < TargetPlatformCount() ? platforms[value].name : QString();
}

quint64 MainAppCfgDB::MaxLineRateForTargetPlatform() const
{
    const bool known = platform >= 0 && platform < TargetPlatformCount();
    if (!known || DbgCfgIni().IsOn(DbgCfgIni::IgnorePlatformLimits))
        return std::numeric_limits<quint64>::max();
    return platforms[platform].maxLineRate;
}

QString MainAppCfgDB::FlowTypeName() const
{
    return flow == Netlist ? "Netlist" : flow == Rtl ? "RTL" : QString();
}

void MainAppCfgDB::FollowCaptureUnits()
{
    const CfgDBCaptureUnits &units = *sections.coreInsertion.CaptureUnits();
    CfgDBDesignDebugging followed = sections.designDebugging;
    followed.UpdateCfg(units);
    if (!(followed == sections.designDebugging))
        archives.KeepLaterUse(sections, flow == Netlist);
    sections.designDebugging.UpdateCfg(units);
}

void MainAppCfgDB::UpdateProbes(MainAppCfgDB &edited)
{
    edited.sections.DropUnusedProbes();
    // The conditions go first, since they compare the old widths with the new ones.
    sections.designDebugging.UpdateProbes(*edited.CoreInsertion()->CaptureUnits());
    sections.probes.UpdateToDictionary(edited.sections.probes);
    sections.coreInsertion.UpdateProbes(edited.sections.coreInsertion, sections.probes);
}

QByteArray MainAppCfgDB::GetByteArray(const QString &projectFolder)
{
    sections.DropUnusedProbes();
    QByteArray text;
    QXmlStreamWriter xml(&text);
    xml.setAutoFormatting(true);
    xml.setAutoFormattingIndent(1);
    WriteElement(xml, "Cfg", [&](auto attribute) {
        attribute("VendorName", vendorName);
        if (platform != Undefined)
            attribute("TargetPlatform", TargetPlatformName());
        attribute("Flow", flow);
        attribute("Uuid", QString(formatId));
        sections.CfgToDoc(xml, projectFolder);
        if (plan)
            WriteElement(xml, planElement, [&](auto) { plan->CfgToDoc(xml, projectFolder); });
        archives.CfgToDoc(xml, projectFolder);
    });
    return text.trimmed() + '\n'; // the writer begins with an empty line
}

int MainAppCfgDB::Write(const QString &path, ForeignFile foreignFile)
{
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)) {
        ShowStatus(QString("Failed to create project file \"%1\"!").arg(path), 3000);
        return Failure(NotCreated, path, file.errorString());
    }
    // A full disk takes a part of the text without an error; the next attempt says what is wrong.
    const QByteArray text = GetByteArray(QFileInfo(path).absolutePath());
    QString problem;
    for (qint64 done = 0; done < text.size() && problem.isEmpty();) {
        const qint64 count = file.write(text.constData() + done, text.size() - done);
        if (count <= 0)
            problem = file.errorString();
        done += count;
    }
    if (problem.isEmpty() && foreignFile == KeepForeignFile && !KeepOther(path, knownFiles, text))
        problem = "The version that is there could not be copied.";
    if (!problem.isEmpty() || !file.commit())
        return Failure(NotWritten, path, problem.isEmpty() ? file.errorString() : problem);
    ShowStatus(QString("Project file \"%1\" written successfully.").arg(path), 2000);
    TakeAsSaved();
    knownFiles.insert(qHash(text));
    archives.SetChanged(false);
    return 0;
}

int MainAppCfgDB::Read(const QString &path, bool quiet, bool skipArchives,
                       const std::function<void()> &aboutToChange)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        ShowStatus(QString("Failed to open project file \"%1\".").arg(path), 3000);
        return quiet ? int(NotOpened) : Failure(NotOpened, path, file.errorString());
    }
    const auto unreadable = [&](const QString &reason) {
        ShowFileError(path + '\n' + reason);
        ShowStatus(QString("Failed to read project file \"%1\".").arg(path), 3000);
        return NotRead;
    };
    QString problem;
    const QByteArray text = file.readAll();
    const XmlElement root = XmlElement::Root(text, &problem);
    if (!problem.isEmpty())
        return unreadable(problem);
    QString givenVendor = root.Attribute("VendorName", vendor);
    if (givenVendor == "Xilinx")
        givenVendor = vendor;
    if (!givenVendor.isEmpty() && givenVendor != vendor)
        return unreadable(
            QString("The project file is targeting %1 FPGAs, but the application is targeting %2 FPGAs.")
                .arg(givenVendor, vendor));

    if (aboutToChange)
        aboutToChange();
    Reset();
    vendorName = givenVendor;
    SetTargetPlatform(root.Attribute("TargetPlatform"));
    flow = FlowTypes(root.Attribute("Flow").toInt());
    const QString projectFolder = QFileInfo(path).absolutePath();
    for (const XmlElement &child : root.Children()) {
        if (child.Name() != "Archives" && child.Name() != planElement) {
            sections.DocToCfg(child, projectFolder);
        } else if (skipArchives) {
            continue;
        } else if (child.Name() == planElement) {
            plan.emplace().coreInsertion.Reset();
            for (const XmlElement &section : child.Children())
                plan->DocToCfg(section, projectFolder);
            sections.probes.KeepIdsOf(plan->probes);
        } else {
            archives.DocToCfg(child, projectFolder);
        }
    }
    // The ids tell a probe that was renamed after an insertion from one that took its place.
    for (int i = 0; i < archives.NrOfArchives(); ++i)
        sections.probes.KeepIdsOf(archives.Archive(i)->Sections().probes);

    const CfgDBFpgaType &fpga = *sections.coreInsertion.LinkSettings()->FpgaType();
    if (fpga.Part() != fpga.GivenPart())
        emit UserFeedback::GetInstance()->ShowLogMessage(
            ReturnMessages::GetInstance()->ShortMsg(MessageCode::FpgaNotFound), LogMessage::Warning);
    // An older file may lack the settings of a capture unit; that is no change of the user's.
    sections.designDebugging.UpdateCfg(*sections.coreInsertion.CaptureUnits());
    if (!quiet)
        ShowStatus(QString("Project file \"%1\" loaded successfully.").arg(path), 2000);
    TakeAsSaved();
    knownFiles.insert(qHash(text));
    archives.SetChanged(false);
    return 0;
}

bool MainAppCfgDB::ProjectChanged(int matchCriteria) const
{
    return ((matchCriteria & MatchCoreInsertion) &&
            !(sections.coreInsertion == lastSaved.coreInsertion && sections.probes == lastSaved.probes &&
              plan == lastSavedPlan)) ||
           ((matchCriteria & MatchDesignDebugging) &&
            !(sections.designDebugging == lastSaved.designDebugging)) ||
           ((matchCriteria & MatchSystem) && !(sections.system == lastSaved.system)) ||
           ((matchCriteria & MatchArchives) && archives.IsChanged());
}

MainAppCfgArchive *MainAppCfgDB::RestoreArchive(int index)
{
    MainAppCfgArchive *const archive = archives.Archive(index);
    if (archive)
        sections = archive->Sections();
    return archive;
}

MainAppCfgArchive *MainAppCfgDB::RestoreArchive(const MainAppCfgArchive *archive)
{
    return RestoreArchive(archives.IndexOfArchive(archive));
}

int MainAppCfgDB::GetArchiveIndex(const QUuid &uuid, quint16 ecoId) const
{
    return archives.IndexOfInserted(uuid, ecoId);
}

void MainAppCfgDB::ArchiveReplaced(const MainAppCfgArchive &restored)
{
    archives.AddReplaced(sections, restored);
    if (plan)
        archives.AddReplaced(*plan, restored);
    plan.reset();
}

/// Its last archive gets what was set up since. To the user all this is no change that asks for saving.
void MainAppCfgDB::LeaveCore(const std::function<void()> &change)
{
    const bool wasChanged = ProjectChanged(MatchAll);
    if (!archives.KeepLaterUse(sections, flow == Netlist) && plan) // the engineer has removed it
        ArchiveCore(sections, *plan);
    change();
    if (!wasChanged) { // the file has it all
        TakeAsSaved();
        archives.SetChanged(false);
    }
}

void MainAppCfgDB::DebugWith(const MainAppCfgArchive &archive)
{
    const QUuid uuid = archive.CoreInsertion()->Uuid();
    const quint16 ecoId = archive.CoreInsertion()->EcoId();
    LeaveCore([&] {
        if (!plan) {
            plan = sections;
            plan->DropUnusedProbes();
        }
        RestoreArchive(GetArchiveIndex(uuid, ecoId));
        if (plan->coreInsertion == sections.coreInsertion) // the FPGA has what was planned
            plan.reset();
    });
}

void MainAppCfgDB::ReturnToPlan()
{
    LeaveCore([this] {
        if (!plan)
            return;
        const CfgDBCoreInsertion &planned = plan->coreInsertion;
        if (planned.Uuid() == sections.coreInsertion.Uuid() &&
            planned.EcoId() == sections.coreInsertion.EcoId())
            plan->TakeLaterUse(sections, flow == Netlist);
        sections = *plan;
        plan.reset();
    });
}
