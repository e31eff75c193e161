#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QMenu>

class VtCfgSession;
class VtCmdSessionConnection;

/// The menu of an appliance's row in the connection panel.
class VantelConnectionContextMenu : public QMenu
{
    Q_OBJECT

public:
    /// One can only log in on an appliance that has started.
    VantelConnectionContextMenu(const VtCmdEmit &send, VtCfgLink *link, bool started,
                                QWidget *parent = nullptr);
};

/// The menu of a session's row in the connection panel.
class SessionContextMenu : public QMenu
{
    Q_OBJECT

public:
    SessionContextMenu(const VtCmdEmit &send, VtCfgLink *link, const VtCfgSession *session,
                       QWidget *parent = nullptr);

private:
    void Send(void (VtCmdSessionConnection::*setFlag)(bool));

    const VtCmdEmit send;
    VtCfgLink *const link;
    VtCfgLink *const holder; // which alone can leave the session; null when another program has it
    const quint32 sessionId;
};

/// The login of this program that holds the session of the link's appliance, or null.
VtCfgLink *HolderOf(const VtCfgSession &session, const VtCfgLink &link);
