#pragma once

#include "appliance/connection/vantel_connection.h"
#include "applianceclient/commands/vt_cmd.h"
#include "foundation/commands/panel_script_handler.h"

class QHostAddress;

/// The script commands for the appliance: login, session, project and files.
class chVantelConnection : public PanelScriptHandler
{
public:
    /// The project and the interface outlive it.
    chVantelConnection(MainAppCfgDB *project, VantelClientIntf *vantelIntf);

    /// Brings the project to the appliance. Its failures are the commands' own.
    VantelConnection *Sender() { return &sender; }

private:
    enum SessionStep { Connect, Reconnect, Disconnect };

    ScriptAnswer HandleVantelConnect(const ScriptCmd &cmd);
    ScriptAnswer HandleVantelDisconnect(const ScriptCmd &cmd);
    ScriptAnswer HandleSession(SessionStep step, const ScriptCmd &cmd);
    ScriptAnswer RequireUsed(quint32 session);
    ScriptAnswer HandleIpConnect(const ScriptCmd &cmd);
    QString Appliance() const;
    QString FileOf(const QString &name) const;
    ScriptAnswer HandleVantelGetFile(const ScriptCmd &cmd);
    ScriptAnswer HandleVantelRemoveFile(const QStringList &paths);
    ScriptAnswer HandleGetDirInfo(const ScriptCmd &cmd);
    void PassOn(ScriptCmd *cmd, ScriptCmdReply *reply) override;

    VtCfgLink *FindLink(const QHostAddress &address, const QString &userName);

    MainAppCfgDB *project;
    VantelClientIntf *vantelIntf;
    VantelConnection sender;
    const VtCmdEmit send;
    VtCfgLink *link = nullptr;   // of the last "connect"
    quint32 sessionOfFolder = 0; // whose target folder the project holds
    bool reconnected = false;    // to that session
};
