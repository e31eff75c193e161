#include "appliance/vantel_client_intf.h"

#include "appliance/admin/admin_windows.h"
#include "appliance/connection/link_commands.h"
#include "appliance/connection/vantel_add_dialog.h"
#include "appliance/connection/vantel_connection_dialog.h"
#include "appliance/issue_cmd.h"
#include "appliance/probeserver/vantel_server_admin.h"
#include "foundation/post_work.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <QApplication>

VantelClientIntf::VantelClientIntf(bool localServer, QObject *parent)
    : VantelIntf(parent), client(std::make_unique<VantelClient>())
{
    connect(client.get(), &VantelClient::Log, this, &VantelClientIntf::PassOn, Qt::DirectConnection);
    connect(client.get(), &VantelClient::VantelConnected, this, &VantelIntf::VantelConnected);
    connect(client.get(), &VantelClient::SessionConnected, this, [this](bool connected) {
        // A script may leave one of several.
        emit SessionConnected(connected || std::ranges::any_of(client->getVtCfg()->getVantels(),
                                                               &VtCfgVantel::SessionConnected));
    });
    connect(client.get(), &VantelClient::SdfExportProgress, this, &VantelIntf::SdfExportProgress);
    connect(client.get(), &VantelClient::ReqAppClose, this, &VantelIntf::ReqAppClose);
    connect(client.get(), &VantelClient::PreCloseConnection, this,
            [this](const QString &serialNr, quint32 logicalUnit) {
                const auto tell = [&] { emit PreCloseConnection(serialNr, logicalUnit); };
                serverAdmin ? serverAdmin->WhileMachineWaits(tell) : tell();
            });
    FillInWindows();
    if (!localServer)
        return;

    serverAdmin = std::make_unique<VantelServerAdmin>(*client);
    connect(serverAdmin.get(), &VantelServerAdmin::Log, this, &VantelClientIntf::PassOn,
            Qt::DirectConnection);
    connect(serverAdmin.get(), &VantelServerAdmin::UsbRuvirState, this, &VantelIntf::UsbRuvirState);
    connect(serverAdmin.get(), &VantelServerAdmin::UsbRuvirUsed, this, &VantelIntf::UsbRuvirUsed);
    connect(serverAdmin.get(), &VantelServerAdmin::SendProjectFile, this, &VantelIntf::SendProjectFile);
}

VantelClientIntf::~VantelClientIntf()
{
    VantelClientIntf::ProgramEnds();
    // Both deliver events while they end, and nobody shall hear of an object that is half gone.
    disconnect();
    client->disconnect(this);
    serverAdmin.reset();
}

void VantelClientIntf::ProgramEnds()
{
    if (std::exchange(ending, true))
        return;
    if (serverAdmin)
        serverAdmin->ProgramEnds();
    client->BeginShutDown(std::chrono::seconds(2));
}

void VantelClientIntf::FillInWindows()
{
    FillInAdminWindows(*client);
    VtClientWindows &windows = client->getWindows();
    windows.addDialog = [this] {
        VantelAddDialog(client->Emitter(), QApplication::activeModalWidget()).exec();
    };
    windows.connectionDialog = [this](VtCfgLink *link) {
        VantelConnectionDialog(client->Emitter(), link, QApplication::activeModalWidget()).exec();
    };
}

/// Not what an "Abort" has cut off. A question that the program asked by itself raises no box.
void VantelClientIntf::PassOn(const QString &text, ZemLog::MessageType type, bool msgBox)
{
    const bool complains = type != ZemLog::Info && type != ZemLog::Debug;
    if (complains && WorkStop().stop_requested())
        return;
    const bool withBox = msgBox && WorkFor::IsAwaited();
    const auto tell = [=, this] { emit Log(text, type, withBox); };
    if (InGuiThread())
        tell();
    else
        PostWork(this, tell); // whoever has clicked is still there
}

/// For whom the user sees the program wait. Of several, none is named.
QString VantelClientIntf::Peer() const
{
    QList<VtCfgLink *> links;
    client->getVtCfg()->GetLinks(links);
    links.removeIf(std::not_fn(&VtCfgLink::getVantelConnected));
    return PeerName(links.size() == 1 ? links.first() : nullptr);
}

ZemRes VantelClientIntf::Ask(const std::function<ZemRes()> &call)
{
    const ZemRes result = AskAppliance(Peer(), call, std::chrono::milliseconds(20));
    if (result.HasError() && InGuiThread()) // the client's own report comes before the answer
        QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
    return result;
}

void VantelClientIntf::WaitFor(const std::function<void()> &work)
{
    AskAppliance(Peer(), [&] {
        work();
        return ZemRes();
    });
}

QString VantelClientIntf::SerialNr() const
{
    const VtCfgLink *const link = client->CurrentLink();
    return link ? link->getCfgVantel()->getSerialNr() : QString();
}

/// A script keeps its sessions until it leaves them, or closes the project in one.
ZemRes VantelClientIntf::Disconnect()
{
    ZemRes result;
    QList<VtCfgLink *> links;
    client->getVtCfg()->GetLinks(links);
    const VtCfgLink *const current = client->CurrentLink();
    const bool scriptCloses = WorkFor::Now() == WorkFor::Script;
    for (VtCfgLink *const link : std::as_const(links)) {
        if (!link->getVantelConnected())
            continue;
        if (!link->getUsedByScript() || (scriptCloses && link == current)) {
            result += RunCmd(client->Emitter(), LinkCommand(link, ZemCmd::QueueThread,
                                                            &VtCmdVantelConnection::setDisconnectUser));
        } else if (link == current) {
            result += CloseProjectOn(*link);
        }
    }
    return result;
}

ZemRes VantelClientIntf::CloseProjectOn(const VtCfgLink &link)
{
    const VtCfgSession *const session = link.HeldSession();
    if (!session)
        return {};
    return AskAppliance(PeerName(&link), [&] {
        ZemRes closed;
        for (VtCfgLogicalUnit *unit : session->getLogicalUnits()) {
            closed += client->CloseProjectFile(link.getCfgVantel(), session, unit->getUuid());
            unit->setProjectFileContent({});
        }
        return closed;
    });
}

void VantelClientIntf::ProjectFileLoaded(const QString &path, bool atOnce)
{
    if (serverAdmin)
        serverAdmin->ProjectFileLoaded(path, atOnce);
}

ZemRes VantelClientIntf::CloseProjectFile()
{
    if (serverAdmin)
        serverAdmin->GiveUpProbe(true);
    return {};
}

ZemRes VantelClientIntf::ReleaseRuvir()
{
    if (serverAdmin)
        serverAdmin->GiveUpProbe(false);
    return {};
}

bool VantelClientIntf::IsRuvirUsed() { return serverAdmin && serverAdmin->IsRuvirUsed(); }

ZemRes VantelClientIntf::UsbRuvirEvent(bool attached, bool detached)
{
    if (serverAdmin)
        serverAdmin->UsbRuvirEvent(attached, detached);
    return {};
}

ZemRes VantelClientIntf::UsbRuvirStartIbert()
{
    if (serverAdmin)
        serverAdmin->StartIbert();
    return {};
}
