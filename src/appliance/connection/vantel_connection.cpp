#include "appliance/connection/vantel_connection.h"

#include "appliance/connection/chosen_project_file.h"
#include "appliance/connection/vantel_connection_ui.h"
#include "appliance/connection/vantel_connection_ui_dialog.h"
#include "appliance/issue_cmd.h"
#include "appliance/memory/unit_link_memory_management.h"
#include "appliance/memory/vt_memory_management.h"
#include "appliance/vantel_client_intf.h"
#include "capturetypes/capture_state.h"
#include "config/main_app_cfg_db.h"
#include "foundation/results/return_messages.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/system/probe_server.h"

#include <QApplication>

static VtCfgSession *HeldSession(const VtCfgLink *link) { return link ? link->HeldSession() : nullptr; }

/// The one for which the project is; null without a session.
static const VtCfgLogicalUnit *FirstUnit(const VtCfgSession *session)
{
    return session ? session->LogicalUnitByIndex(0) : nullptr;
}

/// What the appliance needs to bring the link to the debug core up.
static void TakeLinkSettings(VtCfgLogicalUnit &unit, const CfgDBLinkSettings &link)
{
    const quint64 lineRate = link.RefClockSettings()->LineRate();
    const quint32 division = link.DownstreamSettings()->LinkRateDivision();
    unit.setRxLaneRate(lineRate);
    unit.setTxLaneRate(division ? lineRate / division : 0);
    unit.setNrOfLanes(quint32(link.UpstreamSettings()->NrTransceiverLinks()));

    const CfgDBFpgaType &fpga = *link.FpgaType();
    const char *const series = fpga.IsUltraScalePlus() ? "up" : fpga.IsUltraScale() ? "u" : "";
    unit.setTransceiverType(link.UpstreamSettings()->MgtType().toLower() + series);
    unit.setEqualizationType(link.UsesDfe() ? VtCfgLogicalUnit::DFE : VtCfgLogicalUnit::LPM);
}

VantelConnection::VantelConnection(MainAppCfgDB *project, VantelClientIntf *vantelIntf, QObject *parent)
    : QObject(parent), project(project), vantelIntf(vantelIntf)
{
}

VantelConnection::~VantelConnection() = default;

VantelConnectionUi *VantelConnection::getVantelConnectionUi()
{
    if (!panel)
        panel = std::make_unique<VantelConnectionUi>(*vantelIntf->getVantelClient());
    return panel.get();
}

/// A script may have connected elsewhere, but the probe's project belongs on the probe's server.
VtCfgLink *VantelConnection::ProjectLink() const
{
    VantelClient &client = *vantelIntf->getVantelClient();
    if (!vantelIntf->getLocalServer())
        return client.CurrentLink();
    const QHostAddress address(ProbeServer::Address());
    const VtCfgVantel *const server = client.getVtCfg()->GetVantel(address);
    return server ? server->GetLink(address) : nullptr;
}

int VantelConnection::Run(const MayLeaveSession &mayLeaveSession)
{
    VantelClient *const client = vantelIntf->getVantelClient();
    getVantelConnectionUi()->setDefaultZpfFile(OpenProjectFile());
    if (mayLeaveSession) {
        panel->setMayLeaveSession(mayLeaveSession);
        VantelConnectionUiDialog(*panel, QApplication::activeWindow()).exec();
    }
    client->WriteClientCfg();
    // Who hears of a sent project has to know of its session by then.
    QCoreApplication::sendPostedEvents(vantelIntf, QEvent::MetaCall);

    const VtCfgLink *const link = ProjectLink();
    int result = 0;
    if (HeldSession(link) && !OpenProjectFile().isEmpty())
        result = BringProject(link, panel->getSessionReconnected());
    MarkRemoteDatabases(HeldSession(link));
    return result;
}

int VantelConnection::BringProject(const VtCfgLink *link, bool reconnected)
{
    UpdateFromSessionInfo(link);
    if (const int result = SendProjectFileToVantel(link, OpenProjectFile()))
        return result;
    emit ProjectFileSent();
    UpdateFromCaptureStates(link, !reconnected);
    return 0;
}

void VantelConnection::UpdateSessionAndStateFromVantel()
{
    const VtCfgLink *const link = ProjectLink();
    UpdateFromSessionInfo(link);
    if (panel && panel->getSessionReconnected())
        UpdateFromCaptureStates(link);
}

void VantelConnection::AimAtSession()
{
    const VtCfgLink *const link = ProjectLink();
    AimAt(link);
    MarkRemoteDatabases(HeldSession(link));
}

void VantelConnection::AimAt(const VtCfgLink *link)
{
    const VtCfgSession *const session = HeldSession(link);
    const VtCfgLogicalUnit *const unit = FirstUnit(session);
    if (!unit)
        return;
    vantelIntf->getVantelClient()->NoteUsed(link); // a script may come back to a session that it has kept
    const QString serialNr = link->getCfgVantel()->getSerialNr();
    CfgDBDesignDebugging &debugging = *project->DesignDebugging();
    debugging.UpdateCfg(*project->Debugged().coreInsertion.CaptureUnits());
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i)
        *debugging.CaptureUnitSettingsByIndex(i)->getCaptureTarget() =
            CaptureTarget(serialNr, unit->getUuid(), quint32(i), session->getUuid());
}

void VantelConnection::UpdateFromSessionInfo(const VtCfgLink *link)
{
    const VtCfgLogicalUnit *const unit = FirstUnit(HeldSession(link));
    if (!unit)
        return;
    AimAt(link);
    if (UnitLinkMemoryManagement(project).ShareOut(int(unit->getMemory())))
        emit SaveProjectFile();
}

void VantelConnection::TellCaptureMemory()
{
    const VtCfgLink *const link = ProjectLink();
    const VtCfgSession *const session = HeldSession(link);
    const VtCfgLogicalUnit *const unit = FirstUnit(session);
    if (!unit)
        return;
    UnitLinkMemoryManagement memory(project);
    memory.ShareOut(int(unit->getMemory()));
    if (unit->getProjectFileContent().isEmpty())
        return; // what is sent with the project needs no message of its own
    VantelClient &client = *vantelIntf->getVantelClient();
    AskAppliance(PeerName(link), [&, sizes = memory.GetMemConfigInMBytes(), uuid = unit->getUuid()] {
        return client.LinkMemoryAllocation(link->getCfgVantel(), session, uuid,
                                           sizes); // which reports a failure
    });
}

int VantelConnection::SendProjectFileToVantel(const VtCfgLink *link, const QString &path)
{
    if (!link)
        return Report(MessageCode::NoVantelDefined);
    if (link->getCfgVantel()->SessionCount() == 0)
        return Report(MessageCode::NoVantelSessions);
    const VtCfgSession *const session = HeldSession(link);
    if (!session)
        return Report(MessageCode::VantelNotConnected);

    for (VtCfgLogicalUnit *unit : session->getLogicalUnits()) {
        const QString chosen = ChosenProjectFile(*session, *unit);
        const QString file = chosen.isEmpty() ? path : chosen;
        if (const int result = SendToUnit(*link, *session, *unit, file, file == path))
            return result;
    }
    return 0;
}

/// Only a project that has its file is sent. Of the open one goes the core that is debugged now: the file may
/// have been written with another one.
int VantelConnection::SendToUnit(const VtCfgLink &link, const VtCfgSession &session, VtCfgLogicalUnit &unit,
                                 const QString &path, bool isOpenProject)
{
    MainAppCfgDB stored;
    if (const int result = stored.Read(path, true, true))
        return result == MainAppCfgDB::NotOpened ? Report(result, '\n' + path) : result;
    MainAppCfgDB &described = isOpenProject ? *project : stored;
    const CfgDBCoreInsertion &core = described.Debugged().coreInsertion;
    if (ChosenProjectFile(session, unit).isEmpty())
        unit.setProjectFileName(QFileInfo(path).fileName());
    unit.setProjectFileContent(described.GetByteArrayForProbe(QFileInfo(path).absolutePath()));
    TakeLinkSettings(unit, *core.LinkSettings());

    VantelClient &client = *vantelIntf->getVantelClient();
    const ZemRes result = AskAppliance(
        PeerName(&link),
        [&, memory = UnitLinkMemoryManagement(&described).GetMemConfigInMBytes(),
         uuid = core.Uuid().toString(QUuid::WithoutBraces), ecoId = core.EcoId(), ipType = core.IpType()] {
            return client.SendProjectFile(link.getCfgVantel(), &session, &unit, memory, uuid, ecoId, ipType);
        });
    if (!result.HasError())
        return 0;
    unit.setProjectFileContent({});         // there is nothing to close
    return MessageCode::VantelNotConnected; // the client has told why
}

void VantelConnection::UpdateFromCaptureStates(const VtCfgLink *link, bool keepSettings)
{
    // Debugging may go over to another core while the appliance is asked.
    for (int i = 0; HeldSession(link) && i < project->DesignDebugging()->NrOfCaptureUnits(); ++i) {
        const CaptureTarget target =
            *project->DesignDebugging()->CaptureUnitSettingsByIndex(i)->getCaptureTarget();
        CaptureConfigVantel configuration;
        bool found = false;
        VantelClient &client = *vantelIntf->getVantelClient();
        ZemRes result = AskAppliance(PeerName(link),
                                     [&] { return client.GetCaptureConfig(target, configuration, found); });
        ReportErrors(result, [this](auto... line) { emit Log(line...); });
        if (result.HasError())
            return;
        CaptureInfo info;
        if (found && keepSettings)
            found = !vantelIntf->CaptureState(target, info).HasError() &&
                    info.getState() != CaptureInfo::Idle && info.getState() != CaptureInfo::Done;
        if (found)
            emit StartStateTracking(target, configuration, keepSettings);
    }
}

int VantelConnection::Report(int code, const QString &detail)
{
    const ReturnMessages &messages = *ReturnMessages::GetInstance();
    emit Log(messages.ShortMsg(code) + detail + messages.MsgId(code), ZemLog::Error, true);
    return code;
}

/// The viewers can open a database on the appliance only while a session is held.
void VantelConnection::MarkRemoteDatabases(bool openable)
{
    CfgDBDesignDebugging &debugging = *project->DesignDebugging();
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i) {
        CfgDBAllDataGroupsSettings &groups =
            *debugging.CaptureUnitSettingsByIndex(i)->AllDataGroupsSettings();
        for (int group = 0; group < groups.NrDataGroupsSettings(); ++group) {
            CfgDBWaveViewer &viewer = *groups.DataGroupSettingsByIndex(group)->WaveViewer();
            if (viewer.IsRemoteFile())
                viewer.SetOpenSdfFile(openable);
        }
    }
}
