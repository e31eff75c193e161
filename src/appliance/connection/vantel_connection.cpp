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

/// The one that this program holds there, or null.
static VtCfgSession *HeldSession(const VtCfgVantel *vantel)
{
    return vantel ? vantel->ConnectedSessions().value(0) : nullptr;
}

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
    unit.setNrOfLanes(quint32(link.UpstreamSettigs()->NrTransceiverLinks()));

    const CfgDBFpgaType &fpga = *link.FpgaType();
    const char *const series = fpga.IsUltraScalePlus() ? "up" : fpga.IsUltraScale() ? "u" : "";
    unit.setTransceiverType(link.UpstreamSettigs()->MgtType().toLower() + series);
    unit.setEqualizationType(link.UsesDfe() ? VtCfgLogicalUnit::DFE : VtCfgLogicalUnit::LPM);
}

VantelConnection::VantelConnection(MainAppCfgDB *project, VantelClientIntf *vantelIntf, QObject *parent)
    : QObject(parent), project(project), vantelIntf(vantelIntf)
{
}

VantelConnection::~VantelConnection() = default;

VantelConnectionUi *VantelConnection::getVantelConnectionUi()
{
    if (!panel) {
        panel = std::make_unique<VantelConnectionUi>(*vantelIntf->getVantelClient());
        connect(panel.get(), &VantelConnectionUi::VtCmdSignal, vantelIntf, &VantelClientIntf::VtCmdSlot);
        connect(panel.get(), &VantelConnectionUi::AboutToLeaveSession, this,
                &VantelConnection::AboutToLeaveSession);
    }
    return panel.get();
}

/// A script may have connected elsewhere, but the probe's project belongs on the probe's server.
VtCfgVantel *VantelConnection::ConnectedVantel()
{
    const VtCfg &cfg = *vantelIntf->getVantelClient()->getVtCfg();
    if (vantelIntf->getLocalServer())
        return cfg.GetVantel(QHostAddress(ProbeServer::Address()));
    const QString serialNr = getVantelConnectionUi()->GetConnectedVantelSerialNr();
    return serialNr.isEmpty() ? nullptr : cfg.GetVantel(serialNr);
}

int VantelConnection::Run(bool showDialog)
{
    VantelClient *const client = vantelIntf->getVantelClient();
    getVantelConnectionUi()->setDefaultZpfFile(OpenProjectFile());
    if (showDialog)
        VantelConnectionUiDialog(*panel, QApplication::activeWindow()).exec();
    client->WriteClientCfg();
    // Who hears of a sent project has to know of its session by then.
    QCoreApplication::sendPostedEvents(vantelIntf, QEvent::MetaCall);

    VtCfgVantel *const vantel = ConnectedVantel();
    int result = 0;
    if (HeldSession(vantel) && !OpenProjectFile().isEmpty()) {
        UpdateFromSessionInfo(vantel);
        result = SendProjectFileToVantel(client, vantel, OpenProjectFile());
        if (result == 0)
            emit ProjectFileSent();
        if (result == 0) // a capture may have outlived the project that started it
            UpdateFromCaptureStates(vantel, !panel->getSessionReconnected());
    }
    MarkRemoteDatabases(HeldSession(vantel));
    return result;
}

void VantelConnection::UpdateSessionAndStateFromVantel()
{
    VtCfgVantel *const vantel = ConnectedVantel();
    UpdateFromSessionInfo(vantel);
    if (panel && panel->getSessionReconnected())
        UpdateFromCaptureStates(vantel);
}

void VantelConnection::AimAtSession()
{
    const VtCfgVantel *const vantel = ConnectedVantel();
    AimAt(vantel);
    MarkRemoteDatabases(HeldSession(vantel));
}

void VantelConnection::AimAt(const VtCfgVantel *vantel)
{
    const VtCfgLogicalUnit *const unit = FirstUnit(HeldSession(vantel));
    if (!unit)
        return;
    CfgDBDesignDebugging &debugging = *project->DesignDebugging();
    debugging.UpdateCfg(*project->CoreInsertion()->CaptureUnits());
    QString former;
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i) {
        CaptureTarget &target = *debugging.CaptureUnitSettingsByIndex(i)->getCaptureTarget();
        if (former.isEmpty())
            former = target.getDeviceSerialNr();
        target = CaptureTarget(vantel->getSerialNr(), unit->getUuid(), quint32(i));
    }
    if (!former.isEmpty() && former != vantel->getSerialNr()) // its session may last, but not for the project
        emit MovedToOtherAppliance();
}

void VantelConnection::UpdateFromSessionInfo(VtCfgVantel *vantel)
{
    const VtCfgLogicalUnit *const unit = FirstUnit(HeldSession(vantel));
    if (!unit)
        return;
    AimAt(vantel);
    bool saved = false;
    if (UnitLinkMemoryManagement(project).ShareOut(int(unit->getMemory())))
        emit SaveProjectFile(&saved);
}

void VantelConnection::TellCaptureMemory()
{
    VtCfgVantel *const vantel = ConnectedVantel();
    const VtCfgSession *const session = HeldSession(vantel);
    const VtCfgLogicalUnit *const unit = FirstUnit(session);
    if (!unit)
        return;
    UnitLinkMemoryManagement memory(project);
    memory.ShareOut(int(unit->getMemory()));
    if (unit->getProjectFileContent().isEmpty())
        return; // what is sent with the project needs no message of its own
    VantelClient &client = *vantelIntf->getVantelClient();
    AskAppliance(
        PeerName(client.CurrentLink()), [&, sizes = memory.GetMemConfigInMBytes(), uuid = unit->getUuid()] {
            return client.LinkMemoryAllocation(vantel, session, uuid, sizes); // the client reports a failure
        });
}

int VantelConnection::SendProjectFileToVantel(VantelClient *client, VtCfgVantel *vantel, const QString &path)
{
    if (!vantel)
        return Report(MessageCode::NoVantelDefined);
    if (vantel->SessionCount() == 0)
        return Report(MessageCode::NoVantelSessions);
    const VtCfgSession *const session = HeldSession(vantel);
    if (!session)
        return Report(MessageCode::VantelNotConnected);

    for (VtCfgLogicalUnit *unit : session->getLogicalUnits()) {
        const QString chosen = ChosenProjectFile(*session, *unit);
        const QString file = chosen.isEmpty() ? path : chosen;
        if (const int result = SendToUnit(*client, *vantel, *session, *unit, file, file == path))
            return result;
    }
    return 0;
}

/// The project comes from the disk. Of the open one goes the core that is debugged now.
int VantelConnection::SendToUnit(VantelClient &client, VtCfgVantel &vantel, const VtCfgSession &session,
                                 VtCfgLogicalUnit &unit, const QString &path, bool isOpenProject)
{
    MainAppCfgDB stored;
    if (const int result = stored.Read(path, true, true))
        return result == MainAppCfgDB::NotOpened ? Report(result, '\n' + path) : result;
    MainAppCfgDB &described = isOpenProject ? *project : stored;
    if (isOpenProject) // the file may have been written while another core was debugged
        stored.Plan().TakeWhole(project->States().Debugged());
    const CfgDBCoreInsertion &core = *described.CoreInsertion();
    if (ChosenProjectFile(session, unit).isEmpty())
        unit.setProjectFileName(QFileInfo(path).fileName());
    unit.setProjectFileContent(stored.GetByteArray(QFileInfo(path).absolutePath()));
    TakeLinkSettings(unit, *core.LinkSettings());

    const ZemRes result = AskAppliance(
        PeerName(client.CurrentLink()),
        [&, memory = UnitLinkMemoryManagement(&described).GetMemConfigInMBytes(),
         uuid = core.Uuid().toString(QUuid::WithoutBraces), ecoId = core.EcoId(), ipType = core.IpType()] {
            return client.SendProjectFile(&vantel, &session, &unit, memory, uuid, ecoId, ipType);
        });
    if (!result.HasError())
        return 0;
    unit.setProjectFileContent({});         // there is nothing to close
    return MessageCode::VantelNotConnected; // the client has told why
}

void VantelConnection::UpdateFromCaptureStates(VtCfgVantel *vantel, bool keepSettings)
{
    // Debugging may go over to another core while the appliance is asked.
    for (int i = 0; HeldSession(vantel) && i < project->DesignDebugging()->NrOfCaptureUnits(); ++i) {
        const CaptureTarget target =
            *project->DesignDebugging()->CaptureUnitSettingsByIndex(i)->getCaptureTarget();
        CaptureConfigVantel configuration;
        bool found = false;
        VantelClient &client = *vantelIntf->getVantelClient();
        ZemRes result = AskAppliance(PeerName(client.CurrentLink()),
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
    const CfgDBDesignDebugging &debugging = *project->DesignDebugging();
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
