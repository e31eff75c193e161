#include "config/main_app_cfg_db.h"

#include "config/dbg_cfg_ini.h"
#include "config/storage/xml_attributes.h"
#include "foundation/complete_table.h"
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
constexpr struct {
    MainAppCfgDB::TargetPlatforms value;
    const char *name;
    quint64 maxLineRate;
} platforms[] = {
    {MainAppCfgDB::ZpA, "ZP-A", 12'500'000'000},
    {MainAppCfgDB::ZpB, "ZP-B", 16'250'000'000},
    {MainAppCfgDB::ZpC, "ZP-C", 28'125'000'000},
    {MainAppCfgDB::Vantel, "Vantel", 28'125'000'000},
};
static_assert(IsComplete(platforms, MainAppCfgDB::TargetPlatformCount), "A target platform lacks its row.");

const char vendor[] = "AMD";
const char formatId[] = "{6b3cc534-c6b4-4d19-8679-4218c0dff5d0}";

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
} // namespace

MainAppCfgDB::MainAppCfgDB()
{
    Reset();
    TakeAsSaved(); // nothing to save yet
}

void MainAppCfgDB::Reset()
{
    knownFiles.clear();
    vendorName.clear();
    platform = Undefined;
    SetFlowType(Netlist);
    states.Reset();
}

void MainAppCfgDB::AddDefaults()
{
    if (const auto &families = FpgaDb::GetInstance()->Families(); !families.empty()) {
        const FpgaFamily &family = *families.front();
        const QString package = family.Packages().value(0);
        CfgDBFpgaType &fpga = *Plan().coreInsertion.LinkSettings()->FpgaType();
        fpga.SetFamily(family.Name());
        fpga.SetPart(family.Parts(package, family.SpeedGrades(package).value(0)).value(0));
    }
    Plan().coreInsertion.CaptureUnits()->AddFirstUnit();
    FollowCaptureUnits();
}

void MainAppCfgDB::SetFlowType(FlowTypes value)
{
    flow = value;
    states.SetNetsKnown(flow == Netlist);
}

void MainAppCfgDB::SetTargetPlatform(const QString &name)
{
    platform = Undefined;
    for (const auto &row : platforms) {
        if (name == row.name)
            platform = row.value;
    }
}

QString MainAppCfgDB::TargetPlatformName(int value)
{
    if (value == Undefined)
        return "Undefined";
    return value >= 0 && value < TargetPlatformCount ? platforms[value].name : QString();
}

quint64 MainAppCfgDB::MaxLineRateForTargetPlatform() const
{
    const bool known = platform >= 0 && platform < TargetPlatformCount;
    if (!known || DbgCfgIni().IsOn(DbgCfgIni::IgnorePlatformLimits))
        return std::numeric_limits<quint64>::max();
    return platforms[platform].maxLineRate;
}

QString MainAppCfgDB::FlowTypeName() const
{
    return flow == Netlist ? "Netlist" : flow == Rtl ? "RTL" : QString();
}

void MainAppCfgDB::FollowCaptureUnits() { states.PlanIsEdited(); }

void MainAppCfgDB::UpdateProbes(ProjectSections &edited)
{
    ProjectSections &mine = states.Debugged();
    edited.DropUnusedProbes();
    if (flow == Netlist)
        mine.coreInsertion.CaptureUnits()->KeepNets();
    edited.TellProbesApart(mine.probes, ProjectSections::Names::Given, false);
    // The conditions go first, since they compare the old probes with the new ones.
    mine.designDebugging.UpdateProbes(*mine.coreInsertion.CaptureUnits(),
                                      *edited.coreInsertion.CaptureUnits());
    mine.probes.UpdateToDictionary(edited.probes);
    mine.designDebugging.Relink(mine.probes);
    mine.coreInsertion.UpdateProbes(edited.coreInsertion, mine.probes);
}

QByteArray MainAppCfgDB::GetByteArray(const QString &projectFolder)
{
    return ToXml([&](QXmlStreamWriter &xml) { states.CfgToDoc(xml, projectFolder); });
}

QByteArray MainAppCfgDB::GetByteArrayForProbe(const QString &projectFolder) const
{
    ProjectSections core = Debugged();
    *core.coreInsertion.EcoFlow() = *Plan().coreInsertion.EcoFlow(); // the project has but one
    core.DropUnusedProbes();
    return ToXml([&](QXmlStreamWriter &xml) {
        core.CfgToDoc(xml, projectFolder);
        MainAppCfgArchives().CfgToDoc(xml, projectFolder);
    });
}

QByteArray MainAppCfgDB::ToXml(const std::function<void(QXmlStreamWriter &)> &writeStates) const
{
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
        writeStates(xml);
    });
    return text.trimmed() + '\n'; // the writer begins with an empty line
}

bool MainAppCfgDB::IsForeign(const QString &file, const QString &path)
{
    QFile opened(file);
    if (!opened.open(QIODevice::ReadOnly))
        return QFileInfo(file).isFile();
    const QByteArray text = opened.readAll();
    return knownFiles.value(path) != qHash(text) && text != GetByteArray(QFileInfo(path).absolutePath());
}

int MainAppCfgDB::Write(const QString &path, ForeignFile foreignFile)
{
    if (QSaveFile file(path); !file.open(QIODevice::WriteOnly)) { // it may be write-protected
        ShowStatus(QString("Failed to create project file \"%1\"!").arg(path), 3000);
        return Failure(NotCreated, path, file.errorString());
    }
    const QByteArray text = GetByteArray(QFileInfo(path).absolutePath());
    QString former, reason;
    if (!ExchangeFile(path, text, former, reason))
        return Failure(NotWritten, path, reason);
    const bool keepsFormer = foreignFile == KeepForeignFile && IsForeign(former, path);
    ShowStatus(QString("Project file \"%1\" written successfully.").arg(path), 2000);
    TakeAsSaved();
    knownFiles[path] = qHash(text);
    Archives()->SetChanged(false);

    if (!keepsFormer) {
        QFile::remove(former);
        return 0;
    }
    GiveFreeName(former, path + ".old");
    emit UserFeedback::GetInstance()->ShowLogMessage(
        QString("The file \"%1\" held something else. That was kept as \"%2\".")
            .arg(path, QFileInfo(former).fileName()),
        LogMessage::Warning);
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
    SetFlowType(FlowTypes(root.Attribute("Flow").toInt()));
    states.DocToCfg(root, QFileInfo(path).absolutePath(), skipArchives);

    const CfgDBFpgaType &fpga = *Plan().coreInsertion.LinkSettings()->FpgaType();
    if (fpga.Part() != fpga.GivenPart())
        emit UserFeedback::GetInstance()->ShowLogMessage(
            ReturnMessages::GetInstance()->ShortMsg(MessageCode::FpgaNotFound), LogMessage::Warning);
    if (!quiet)
        ShowStatus(QString("Project file \"%1\" loaded successfully.").arg(path), 2000);
    TakeAsSaved();
    knownFiles[path] = qHash(text);
    Archives()->SetChanged(false);
    return 0;
}

bool MainAppCfgDB::ProjectChanged(int matchCriteria) const
{
    const auto changed = [&](const ProjectSections &now, const ProjectSections &saved) {
        return ((matchCriteria & MatchCoreInsertion) &&
                !(now.coreInsertion == saved.coreInsertion && now.probes == saved.probes)) ||
               ((matchCriteria & MatchDesignDebugging) && !(now.designDebugging == saved.designDebugging)) ||
               ((matchCriteria & MatchSystem) && !(now.system == saved.system));
    };
    const ProjectSections *const core = states.Core();
    return changed(states.Plan(), lastSavedPlan) ||
           ((matchCriteria & MatchSections) && (core != nullptr) != lastSavedCore.has_value()) ||
           (core && lastSavedCore && changed(*core, *lastSavedCore)) ||
           ((matchCriteria & MatchArchives) && states.Archives().IsChanged());
}

MainAppCfgArchive *MainAppCfgDB::RestoreArchive(int index)
{
    MainAppCfgArchive *const archive = Archives()->Archive(index);
    if (archive)
        states.Restore(*archive);
    return archive;
}

MainAppCfgArchive *MainAppCfgDB::RestoreArchive(const MainAppCfgArchive *archive)
{
    return RestoreArchive(Archives()->IndexOfArchive(archive));
}

void MainAppCfgDB::FollowCoreToDebug()
{
    const bool wasChanged = ProjectChanged(MatchAll);
    states.FollowCoreToDebug();
    if (!wasChanged) { // the file has it all
        TakeAsSaved();
        Archives()->SetChanged(false);
    }
}
