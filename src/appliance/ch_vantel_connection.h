#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "foundation/commands/panel_script_handler.h"

class MainAppCfgDB;
class VantelClientIntf;
class VantelConnection;
class QHostAddress;

/// The script commands for the appliance: login, session, project and files. What they need of the rest of
/// the program leaves as a signal.
class chVantelConnection : public QObject, public PanelScriptHandler
{
    Q_OBJECT

public:
    /// The project and the interface outlive it.
    chVantelConnection(MainAppCfgDB *project, VantelClientIntf *vantelIntf);

signals:
    /// The project has changed, and has to be written.
    void SaveProjectFile();
    /// The appliance holds the project file now.
    void ProjectFileSent();
    /// A capture was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                            bool keepSettings = false);

private:
    enum SessionStep { Connect, Reconnect, Disconnect };

    ScriptAnswer HandleVantelConnect(const ScriptCmd &cmd);
    ScriptAnswer HandleVantelDisconnect(const ScriptCmd &cmd);
    ScriptAnswer HandleSession(SessionStep step, const ScriptCmd &cmd);
    ScriptAnswer RequireUsed(quint32 session);
    ScriptAnswer HandleIpConnect(const ScriptCmd &cmd);
    ScriptAnswer HandleIpDisconnect(const ScriptCmd &cmd);
    QString Appliance() const;
    QString FileOf(const QString &name) const;
    ScriptAnswer HandleVantelGetFile(const ScriptCmd &cmd);
    ScriptAnswer HandleVantelRemoveFile(const QStringList &paths);
    ScriptAnswer HandleGetDirInfo(const ScriptCmd &cmd);
    void PassOn(ScriptCmd *cmd, ScriptCmdReply *reply) override;

    VtCfgLink *FindLink(const QHostAddress &address, const QString &userName);
    std::unique_ptr<VantelConnection> ProjectSender();

    MainAppCfgDB *project;
    VantelClientIntf *vantelIntf;
    const VtCmdEmit send;
    VtCfgLink *link = nullptr;   // of the last "connect"
    quint32 sessionOfFolder = 0; // whose target folder the project holds
    bool reconnected = false;    // to that session
};
