#include "appliance/connection/context_menus.h"

#include "appliance/connection/link_commands.h"
#include "appliance/issue_cmd.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/records/vt_cfg_vantel.h"

VantelConnectionContextMenu::VantelConnectionContextMenu(const VtCmdEmit &send, VtCfgLink *link, bool started,
                                                         QWidget *parent)
    : QMenu(parent)
{
    const VtCfgNic &nic = *link->getCfgNic();
    const bool loggedIn = link->getVantelConnected();
    addAction(tr("Connect to Vantel"), this, [send, link] {
        send(LinkCommand(link, ZemCmd::GuiThread, &VtCmdVantelConnection::setShowConnectionDialog));
    })->setEnabled(started && nic.getOnline() && nic.getAccessible() && !loggedIn);
    addAction(tr("Disconnect from Vantel"), this, [send, link] {
        send(LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setDisconnectUser));
        send(UpdateUiCommand(link));
    })->setEnabled(loggedIn);
    addSeparator();
    addAction(tr("Remove Vantel connection"), this, [send, link] {
        send(
            LinkCommand(link, ZemCmd::GuiThread, &VtCmdVantelAddRemove::setShowRemoveVantelConnectionDialog));
    })->setEnabled(!loggedIn);
}

VtCfgLink *HolderOf(const VtCfgSession &session, const VtCfgLink &link)
{
    const VtCfgSessionState &state = session.getState();
    VtCfgLink *holder = nullptr;
    for (VtCfgLink *const login : link.getCfgVantel()->getLinks()) {
        if (login->getSessionConnected() && login->getSessionId() == session.getUuid())
            return login;
        if (state.IsOwn() && login->getVantelConnected() && login->getUserName() == state.getUser())
            holder = login; // who has taken another one since
    }
    return holder;
}

SessionContextMenu::SessionContextMenu(const VtCmdEmit &send, VtCfgLink *link, const VtCfgSession *session,
                                       QWidget *parent)
    : QMenu(parent), send(send), link(link), holder(HolderOf(*session, *link)), sessionId(session->getUuid())
{
    const bool inUse = session->getState().getInUse();
    const bool isCurrent = holder && holder->getSessionConnected() && holder->getSessionId() == sessionId;
    // The appliance keeps a session for its user to take it up again, and refuses that while another program
    // has it.
    const bool kept = inUse && !isCurrent && session->getState().getUser() == link->getUserName();
    const auto add = [this](const QString &text, bool enabled, auto setFlag) {
        addAction(text, this, [this, setFlag] { Send(setFlag); })->setEnabled(enabled);
    };
    add(tr("Connect to Session"), !inUse || kept,
        kept ? &VtCmdSessionConnection::setReconnect : &VtCmdSessionConnection::setConnect);
    add(tr("Connect to Session for IBERT / Eye Scan"), !inUse, &VtCmdSessionConnection::setConnectForIbert);
    add(tr("Disconnect from Session"), holder, &VtCmdSessionConnection::setDisconnect);
    addSeparator();
    add(tr("Close Session"), inUse && !holder, &VtCmdSessionConnection::setDisconnect);
}

/// It waits, or the panel could be closed before it has the session.
void SessionContextMenu::Send(void (VtCmdSessionConnection::*setFlag)(bool))
{
    auto *command = new VtCmdSessionConnection;
    command->setCfgLink(holder ? holder : link);
    command->setUuid(sessionId);
    (command->*setFlag)(true);
    RunCmd(send, command);
    send(UpdateUiCommand(link));
}
