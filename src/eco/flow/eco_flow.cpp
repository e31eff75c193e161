#include "eco/flow/eco_flow.h"

#include "config/main_app_cfg_db.h"
#include "eco/flow/eco_flow_eco_id.h"
#include "eco/flow/eco_flow_net_reconnect.h"
#include "eco/flow/kept_nets.h"
#include "eco/flow/record_probes.h"
#include "eco/state/eco_error.h"
#include "eco/state/eco_ref.h"
#include "foundation/hand_over.h"
#include "foundation/results/message_code.h"
#include "foundation/settings/app_volatile_settings.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

namespace
{

/// The next one. After the archive of an older bitstream has been restored, that may be taken: by its id the
/// program tells a bitstream, and finds the names of its probes.
quint16 NextEcoId(const MainAppCfgDB &cfg, const CoreId &core)
{
    CoreId next = core;
    const auto hasId = [&](const MainAppCfgArchive &archive) {
        return archive.CoreInsertion()->Id() == next;
    };
    do {
        ++next.ecoId;
    } while (next != core && cfg.Archives()->IndexOf(hasId) >= 0);
    return next.ecoId;
}

ZemRes SaveFailure(const QString &path, const QString &reason = {})
{
    return EcoError(MessageCode::ProjectNotSaved, Shown::InBox,
                    EcoFlow::tr("Failed to save project file %1.").arg(path), reason);
}

/// The count stands between two colons: "# of nets with routing errors.... :   3 :".
ZemRes CheckRoutingReport(const QString &report)
{
    for (const QString &line : report.split('\n').filter("nets with routing errors")) {
        bool isNumber = false;
        const int count = line.section(':', 1, 1).toInt(&isNumber);
        if (!isNumber || line.count(':') < 2)
            return EcoError(MessageCode::RoutingReportNotDecoded, Shown::InBox,
                            EcoFlow::tr("Failed to decode routing report."));
        if (count != 0)
            return EcoError(MessageCode::RoutingErrors, Shown::InBox,
                            EcoFlow::tr("The netlist has %1 routing errors.\n"
                                        "See the log window or Vivado's Tcl Console for more information.")
                                .arg(count));
    }
    return {};
}

} // namespace

EcoFlow::EcoFlow(MainAppCfgDB &cfg, const ProjectSections &state, const EcoRef &reference,
                 const EcoItems &items, const QList<QStringList> &inProject, VivadoIntf &link,
                 bool &placeNeeded)
    : cfg(cfg), reference(reference), items(items), inProject(inProject), tasks(MakeTasks(reference, items)),
      former(state.coreInsertion.Id()), newId(NextEcoId(cfg, former)), projectFile(OpenProjectFile()),
      withCheckpoint(cfg.Plan().coreInsertion.EcoFlow()->getEnableDesignCheckpoint()),
      core(state, KeptNets(cfg, former), OpenDesign(*state.coreInsertion.LinkSettings()), link),
      placeNeeded(placeNeeded)
{
    if (const CfgDBEcoFlow &options = *cfg.Plan().coreInsertion.EcoFlow(); options.getGenerateBitstream())
        bitstream.emplace(options.getBitstreamFileName());
}

ZemRes EcoFlow::Run()
{
    if (!folder.isValid())
        return CatalogueError(withCheckpoint ? MessageCode::CheckpointNotWritten
                                             : MessageCode::RoutingNotChecked,
                              folder.errorString());
    ZemRes result;
    for (const auto step :
         {&EcoFlow::CheckProject, &EcoFlow::GetSeparator, &EcoFlow::CheckEcoCompatible,
          &EcoFlow::WriteCheckpoint, &EcoFlow::KeepProjectNets, &EcoFlow::DisconnectAndReconnect,
          &EcoFlow::UpdateEcoId, &EcoFlow::PlaceDesign, &EcoFlow::RouteDesign, &EcoFlow::CheckRoutingState,
          &EcoFlow::CheckTimingSummary, &EcoFlow::CheckProject, &EcoFlow::GenerateBitstream,
          &EcoFlow::UpdateProjectFile}) {
        if (!result.HasError())
            result += (this->*step)();
    }
    if (result.HasError() && !recorded)
        result += TakeBack();
    if (!checkpointFile.isEmpty() && folder.autoRemove())
        Say(tr("Deleting design checkpoint..."));
    return result;
}

ZemRes EcoFlow::CheckProject()
{
    bool same = false;
    RunInGuiThread([&] { same = reference.Describes(cfg.States().StateOf(former)); });
    return same ? ZemRes() : SaveFailure(projectFile, tr("The project was changed or closed meanwhile."));
}

ZemRes EcoFlow::GetSeparator()
{
    QString separator;
    return core.Link().GetSeparator(separator) == 0
               ? ZemRes()
               : CatalogueError(MessageCode::SeparatorNotRead, separator);
}

ZemRes EcoFlow::CheckEcoCompatible()
{
    Say(tr("Checking ECO compatibility..."));
    EcoFlowEcoId ecoId(core);
    const ZemRes result = ecoId.EcoCompatible();
    // After 65535 comes 0. A failed run leaves the design ahead of the project.
    if (const auto id = ecoId.InDesign(); id && qint16(former.ecoId - *id) > 0)
        Say(tr("The design in Vivado is older than the project: its ECO id is %1, the project's %2. "
               "Another ECO takes the project back to the probes of this design.")
                .arg(*id)
                .arg(former.ecoId),
            LogMessage::Warning);
    return result;
}

ZemRes EcoFlow::WriteCheckpoint()
{
    if (!withCheckpoint)
        return {};
    Say(tr("Creating design checkpoint..."));
    // The tool answers with the file's name, which is without links.
    const QString path = QFileInfo(folder.path()).canonicalFilePath() + "/before_eco.dcp";
    const ToolReply reply = SendToTool(core.Link(), "write_checkpoint -force " + TclQuoted(path));
    if (!reply.ok || reply.text != path)
        return CatalogueError(MessageCode::CheckpointNotWritten, reply.text);
    checkpointFile = path;
    return {};
}

/// The next run needs them: this one may fail or end with the program, when the design has other nets
/// already, and a probe may get a name of its own before the next.
ZemRes EcoFlow::KeepProjectNets()
{
    ZemRes result;
    RunInGuiThread([&] {
        if (!cfg.Archives()->OfCore(former) || !KeptNets(cfg, former).isEmpty())
            return;
        KeepNets(cfg, former, inProject);
        if (cfg.Write(OpenProjectFile()) != 0)
            result = SaveFailure(OpenProjectFile());
    });
    return result;
}

ZemRes EcoFlow::DisconnectAndReconnect()
{
    Say(tr("Reconnecting probes..."));
    EcoFlowNetReconnect reconnect(core);
    ZemRes result;
    for (const auto &[cu, dg] : items.DataGroups()) {
        const int before = reconnect.NrOfTouchedPins();
        result += reconnect.Run(items, cu, dg);
        if (reconnect.NrOfTouchedPins() > before && !HasTasks(tasks, cu, dg))
            Say(tr("Data group \"%1\" had other nets in the design than the page shows. It is reconnected "
                   "too.")
                    .arg(items.GetDataGroup(cu, dg)->name),
                LogMessage::Warning);
        if (result.HasError() && !core.Link().IsLinked())
            break;
    }
    designChanged = reconnect.NrOfTouchedPins() > 0;
    placeNeeded |= reconnect.PlaceNeeded();
    return result;
}

ZemRes EcoFlow::UpdateEcoId()
{
    Say(tr("Updating ECO identification number..."));
    designChanged = true;
    return EcoFlowEcoId(core).SetEcoId(newId);
}

ZemRes EcoFlow::PlaceDesign()
{
    if (!placeNeeded)
        return {};
    Say(tr("Placing design..."));
    const ZemRes result = Send("place_design", MessageCode::NotPlaced);
    placeNeeded = result.HasError();
    return result;
}

ZemRes EcoFlow::RouteDesign()
{
    Say(tr("Routing nets..."));
    return Send("route_design", MessageCode::NotRouted);
}

ZemRes EcoFlow::CheckRoutingState()
{
    Say(tr("Checking rerouting status..."));
    QString report;
    ZemRes result = ReadReport("report_route_status", MessageCode::RoutingNotChecked, report);
    if (result.HasError())
        return result;
    result = CheckRoutingReport(report);
    Say(report, result.HasError() ? LogMessage::Error : LogMessage::Info);
    return result;
}

ZemRes EcoFlow::CheckTimingSummary()
{
    Say(tr("Checking timing status..."));
    const QString missed = "Timing constraints are not met";
    QString report;
    const ZemRes read =
        ReadReport("report_timing_summary -no_detailed_paths", MessageCode::TimingNotChecked, report);
    if (!report.contains(missed))
        return read;
    Say(missed, LogMessage::Error);
    ZemRes result = EcoError(MessageCode::TimingErrors, Shown::InLog, tr("The netlist has timing errors."));
    return result += ReportFirstTimingErrors();
}

ZemRes EcoFlow::ReportFirstTimingErrors()
{
    constexpr int paths = 50;
    Say(tr("Finding first %1 timing violations...").arg(paths));
    QString report;
    const ZemRes result = ReadReport(
        QString("report_design_analysis -max_paths %1 -setup -name design_analysis_postRoute").arg(paths),
        MessageCode::TimingViolationsNotReported, report);
    if (!result.HasError())
        Say(report);
    return result;
}

ZemRes EcoFlow::GenerateBitstream()
{
    if (!bitstream)
        return {};
    Say(tr("Generating bitstream..."));
    const ZemRes freed = bitstream->SetAside();
    return freed.HasError() ? freed
                            : Send("write_bitstream -force " + TclWord(bitstream->Path()),
                                   MessageCode::BitstreamNotGenerated);
}

ZemRes EcoFlow::UpdateProjectFile()
{
    Say(tr("Updating project file..."));
    ZemRes result = SaveFailure(projectFile);
    bool planFollows = true;
    RunInGuiThread([&] { // in one go: no event may come between the check and the change
        result = CheckProject();
        if (result.HasError())
            return;
        const bool netsKnown = cfg.FlowType() == MainAppCfgDB::Netlist;
        const auto change = [&](ProjectSections &state) {
            state.coreInsertion.SetEcoId(newId);
            RecordProbes(state, items, inProject, netsKnown);
        };
        planFollows = cfg.States().HadEco(former, change);
        QList<QStringList> nets;
        for (const auto &[cu, dg] : items.DataGroups())
            nets += items.GetDataGroup(cu, dg)->GetNetNames();
        KeepNets(cfg, {former.uuid, newId}, nets);
        recorded = true;
        emit CfgUpdated();
        const QString path = OpenProjectFile();
        if (cfg.Write(path) != 0)
            result = SaveFailure(path);
    });
    if (!planFollows)
        Say(tr("The next debug core is planned with other probes than this one has. The plan keeps its own "
               "nets."));
    return result;
}

/// After a failure, bitstream and design shall agree with the project again, or the engineer is told.
ZemRes EcoFlow::TakeBack()
{
    ZemRes result = bitstream ? bitstream->PutBack() : ZemRes();
    if (!checkpointFile.isEmpty())
        result += RestoreCheckpoint();
    if (designChanged)
        result.AddErr(tr("The design in Vivado is left changed. Run the ECO again, or open the design anew."),
                      ZemResErr::Error, true);
    return result;
}

ZemRes EcoFlow::RestoreCheckpoint()
{
    Say(tr("Restoring design checkpoint..."));
    const ToolReply reply = SendToTool(core.Link(), "read_checkpoint " + TclQuoted(checkpointFile));
    if (reply.ok) {
        designChanged = false;
        return {};
    }
    folder.setAutoRemove(false); // it may be the only copy of the design
    return EcoError(MessageCode::CheckpointNotRead, Shown::InLog,
                    tr("Failed to read design checkpoint file '%1'.").arg(checkpointFile), reply.text);
}

void EcoFlow::Say(const QString &text, LogMessage::Type type)
{
    RunInGuiThread([&] { emit Log(text, type, false); });
}

ZemRes EcoFlow::Send(const QString &command, int errorCode)
{
    const ToolReply reply = SendToTool(core.Link(), command);
    return reply.ok ? ZemRes() : CatalogueError(errorCode, reply.text);
}

ZemRes EcoFlow::ReadReport(const QString &command, int errorCode, QString &report)
{
    QFile file(QDir(folder.path()).absoluteFilePath(command.section(' ', 0, 0) + ".rpt"));
    if (ZemRes sent = Send(command + " -file " + TclQuoted(file.fileName()), errorCode); sent.HasError())
        return sent;
    if (file.open(QIODevice::ReadOnly | QIODevice::Text))
        report = QString::fromUtf8(file.readAll()).trimmed();
    // One that says nothing would pass every check.
    return report.isEmpty() ? CatalogueError(errorCode, tr("Vivado's report is empty or missing."))
                            : ZemRes();
}
