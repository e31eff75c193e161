#pragma once

#include "applianceclient/records/vt_cfg_user.h"

#include <optional>

class VtCfgNic;
class VtCfgSession;
class VtCfgVantel;

/// One login of this program on an appliance, through one of its network interfaces.
class VtCfgLink
{
public:
    explicit VtCfgLink(VtCfgNic *nic) : nic(nic) {}

    VtCfgNic *getCfgNic() const { return nic; }
    /// The appliance of that interface.
    VtCfgVantel *getCfgVantel() const;

    // What outlives the program.
    /// The session that the link uses or last used; 0 for none.
    quint32 getSessionId() const { return sessionId; }
    void setSessionId(quint32 value) { sessionId = value; }
    QString getUserName() const { return userName; }
    void setUserName(const QString &value) { userName = value; }
    bool getAutoConnect() const { return autoConnect; }
    void setAutoConnect(bool value) { autoConnect = value; }

    /// Logs an administrator in for one window, maybe on a user's machine: no file gets to know it, and the
    /// user's own name and password come back at its end.
    void BeginAdministration(const VtCfgUser &administrator);
    void EndAdministration();
    bool IsAdministration() const;
    /// Of this user, where the link knows the former one.
    void UpdatePassword(const QString &userName, const QByteArray &password);

    // The state of the connection.
    /// The bytes that log in; empty for those of the login store.
    QByteArray getPassword() const { return password; }
    void setPassword(const QByteArray &value) { password = value; }
    VtCfgUser::Role getRole() const { return role; }
    void setRole(VtCfgUser::Role value) { role = value; }
    /// The number that the appliance gave to the login.
    quint32 getUuid() const { return uuid; }
    void setUuid(quint32 value) { uuid = value; }
    bool getVantelConnected() const { return vantelConnected; }
    void setVantelConnected(bool value) { vantelConnected = value; }
    quint32 getServerCapturePortNr() const { return serverCapturePortNr; }
    void setServerCapturePortNr(quint32 value) { serverCapturePortNr = value; }
    quint32 getClientIrqPort() const { return clientIrqPort; }
    void setClientIrqPort(quint32 value) { clientIrqPort = value; }
    bool getSessionConnected() const { return sessionConnected; }
    void setSessionConnected(bool value) { sessionConnected = value; }
    /// Null without one, or where the appliance's record doesn't know it.
    VtCfgSession *HeldSession() const;
    bool getSessionConnectedForIbert() const { return sessionConnectedForIbert; }
    void setSessionConnectedForIbert(bool value) { sessionConnectedForIbert = value; }
    /// Whether a script has logged in, or taken the session since. It leaves them by itself.
    bool getUsedByScript() const { return usedByScript; }
    void setUsedByScript(bool value) { usedByScript = value; }
    /// The sessions that somebody has ended with this login, and that this program hasn't taken again.
    QList<quint32> getEndedSessions() const { return endedSessions; }
    void setEndedSessions(const QList<quint32> &value) { endedSessions = value; }

    void StoreElements(QDomDocument *document, QDomElement *parent) const;
    void ReadElements(const QDomElement *element);

private:
    VtCfgNic *const nic;
    std::optional<VtCfgUser> ownLogin; // under VtCfgLock; during an administration
    Guarded<quint32> sessionId;
    Guarded<QString> userName;
    Guarded<bool> autoConnect;
    Guarded<QByteArray> password;
    Guarded<VtCfgUser::Role> role = VtCfgUser::Standard;
    Guarded<quint32> uuid;
    Guarded<bool> vantelConnected;
    Guarded<quint32> serverCapturePortNr;
    Guarded<quint32> clientIrqPort;
    Guarded<bool> sessionConnected;
    Guarded<bool> sessionConnectedForIbert;
    Guarded<bool> usedByScript;
    Guarded<QList<quint32>> endedSessions;
};
