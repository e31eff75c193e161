#pragma once

#include "applianceclient/links/vt_link_calls.h"
#include "applianceclient/records/vt_cfg_user.h"

#include <optional>

class VantelClient;
class VtCfgLink;
class VtCmdHandlerVantel;
class VtGrpcIrqHandler;
class VtUserAccounts;

/// The live connection of one link record: the login on the control channel, the way by which the appliance's
/// events arrive, and a capture channel for each session that it holds. It keeps the record and the login
/// store up to date. The calls that it only passes on stand in VtLinkCalls.
///
/// One thread at a time starts it, stops it and changes its session; everything else may be called from any
/// thread at any time. Its signals come in the thread of the call or of the event.
class VtVantelLink : public LoggingQObject, public VtLinkCalls
{
    Q_OBJECT

public:
    VtVantelLink(VantelClient *client, VtCfgLink *cfg, LoggingQObject *parent = nullptr);
    ~VtVantelLink() override;

    VtCfgLink *getCfg() const { return cfg; }
    VtCmdHandlerVantel *getCmdHandler() const { return cmdHandler.get(); }
    QString VantelSerialNr() const;
    /// The greater one is later. 0 for a mere login.
    int getLastUse() const { return lastUse; }
    void setLastUse(int value) { lastUse = value; }

    // The login.
    /// Logs the record's user in; without a password, with that of the login store. Stop follows a failure
    /// too.
    ZemRes Start();
    /// Cancels the calls that run and logs out.
    ZemRes Stop();
    /// From a Start that succeeded until Stop.
    bool IsStarted() const;
    /// The user who logged in. The record may name another by now.
    QString getUserName() const { return Login().getUserName(); }
    /// Compares the record's name and password with those that logged in. Others are tried on a channel of
    /// their own: the value is true when the appliance accepts them, and the caller then logs out and in
    /// anew. When it doesn't, the record gets its former name, password and role back.
    ZemResV<bool> CheckChangedLogin();
    /// For the end of the program, and for an appliance that is lost: cancels the calls that run, and all
    /// later ones end by the deadline.
    void BeginShutDown(QDeadlineTimer deadline);

    // Accounts. A change that the appliance took also reaches its record and the login store.
    ZemRes GetUsersInfo(VtCfgVantel *vantel);
    static void UpdateLinkRoles(VtCfgVantel *vantel);
    /// The appliance record gets a copy of the account.
    ZemRes AddUser(VtCfgVantel *vantel, const VtCfgUser *user);
    ZemRes EditUser(VtCfgVantel *vantel, const VtCfgUser *user);
    ZemRes DeleteUser(VtCfgVantel *vantel, const VtCfgUser *user);
    ZemRes ChangePassword(VtCfgVantel *vantel, const VtCfgUser *user, const QByteArray &password);

    /// For the link's own NIC it logs in again at the new address, and is stopped when that fails.
    ZemRes SetNicAddress(VtCfgNic *nic, const QHostAddress &address, const QHostAddress &subnet,
                         const QHostAddress &gateway);

    // The session.
    ZemRes ConnectSession(const QString &userName, unsigned sessionUuid, const QString &clientName,
                          const QUuid &clientUuid, unsigned irqPort, QString &targetFolder);
    ZemRes ReconnectSession(const QString &userName, unsigned sessionUuid, const QString &clientName,
                            const QUuid &clientUuid, unsigned irqPort, QString &targetFolder);
    /// It may be another link's session. A link holds its own ones until it leaves them.
    ZemRes DisconnectSession(const QString &userName, unsigned sessionUuid, bool force, bool closeClient);
    /// Those that this link holds. The latest is the first, and has all calls but those about captures.
    QList<unsigned> getSessions() const;
    /// For calls about the captures in one of them. Null as soon as that is being left.
    Channel CaptureOf(unsigned sessionUuid) const;

    ZemRes SendProjectFile(ProjectFileTransfer project);
    /// Without a capture channel there is nothing to close.
    ZemRes CloseProjectFile(unsigned sessionUuid, unsigned logicalUnitUuid);

signals:
    /// An event of the appliance. The receiver owns the command.
    void VtCmdSignal(VtCmd *command);
    void SdfExportProgress(short percent);
    void Progress(VtProgress progress);

private:
    /// One that isn't started yet, and that BeginShutDown reaches.
    Channel NewChannel();
    /// For a login.
    ZemRes StartChannel(VtGrpcClient &channel) const;
    QHostAddress Address() const;

    /// The account that logged in.
    VtCfgUser Login() const;
    /// The name and password that the record stands for now.
    ZemRes ReadLogin(VtCfgUser &account) const;
    ZemRes ConnectUser(VtCfgUser account);
    /// Writes the store unless the change returns false. What the appliance has accepted holds without it, so
    /// a failure is only worth a warning.
    void UpdateLoginStore(const std::function<bool(VtUserAccounts &)> &change);
    /// Not in an administration window: that may have been opened on a user's machine.
    void StoreLogin(const VtCfgUser &account);
    ZemRes FollowToNewAddress();

    ZemRes StartMsgChannel(bool &implemented);
    ZemRes StartGrpcIrq();
    ZemRes StopEvents();
    void PassEventOn(VtCmd *command);

    /// Opens the capture channel of a session that the appliance has granted, or gives the session back.
    ZemRes OpenSession(const ZemResV<unsigned> &capturePort, const QString &userName, unsigned sessionUuid);
    /// The value is the port of the channel; none when the link doesn't hold the session.
    std::optional<unsigned> CloseCapture(unsigned sessionUuid);

    VtCfgLink *const cfg;
    const std::unique_ptr<VtCmdHandlerVantel> cmdHandler;
    std::unique_ptr<VtGrpcIrqHandler> irqHandler; // only for an appliance without the message stream
    std::atomic<int> lastUse = 0;

    // Under the mutex.
    QList<std::weak_ptr<VtGrpcClient>> channels;
    QDeadlineTimer shutDownDeadline = QDeadlineTimer::Forever;
    bool started = false;
    VtCfgUser login;
};
