#pragma once

#include "applianceclient/commands/vt_cmd.h"

// Taking, leaving, reading and editing the sessions of an appliance.

class VtCfgSession;
class VtCfgVantel;

class VtCmdSessionConnection : public VtCmdVantel
{
public:
    VtCmdSessionConnection() : VtCmdVantel(SessionConnection) {}

    bool getConnect() const { return connect; }
    void setConnect(bool value) { connect = value; }
    bool getConnectForIbert() const { return connectForIbert; }
    void setConnectForIbert(bool value) { connectForIbert = value; }
    bool getReconnect() const { return reconnect; }
    void setReconnect(bool value) { reconnect = value; }
    bool getDisconnect() const { return disconnect; }
    void setDisconnect(bool value) { disconnect = value; }
    bool getDisconnectForce() const { return disconnectForce; }
    void setDisconnectForce(bool value) { disconnectForce = value; }
    /// Asks the program that holds the session to close.
    bool getCloseClient() const { return closeClient; }
    void setCloseClient(bool value) { closeClient = value; }
    quint32 getUuid() const { return uuid; }
    void setUuid(quint32 value) { uuid = value; }
    /// Gets the session's folder on the appliance. May stay null.
    QString *getVantelTargetFolder() const { return vantelTargetFolder; }
    void setVantelTargetFolder(QString *value) { vantelTargetFolder = value; }

    void Dump(QString &text) const override;

private:
    bool connect = false;
    bool connectForIbert = false;
    bool reconnect = false;
    bool disconnect = false;
    bool disconnectForce = false;
    bool closeClient = false;
    quint32 uuid = 0;
    QString *vantelTargetFolder = nullptr;
};

class VtCmdSessionUpdate : public VtCmdVantel
{
public:
    VtCmdSessionUpdate() : VtCmdVantel(SessionUpdate) {}

    VtCfgSession *getSession() const { return session; }
    void setSession(VtCfgSession *value) { session = value; }

private:
    VtCfgSession *session = nullptr;
};

class VtCmdSessionCount : public VtCmdVantel
{
public:
    VtCmdSessionCount() : VtCmdVantel(SessionCount) {}

    int *getCount() const { return count; }
    void setCount(int *value) { count = value; }

private:
    int *count = nullptr;
};

class VtCmdSessionGetInfo : public VtCmdVantel
{
public:
    VtCmdSessionGetInfo() : VtCmdVantel(SessionGetInfo) {}

    bool getByIndex() const { return byIndex; }
    void setByIndex(bool value) { byIndex = value; }
    quint32 getIndex() const { return index; }
    void setIndex(quint32 value) { index = value; }
    bool getByUuid() const { return byUuid; }
    void setByUuid(bool value) { byUuid = value; }
    quint32 getUuid() const { return uuid; }
    void setUuid(quint32 value) { uuid = value; }
    /// Gets a copy of the session.
    VtCfgSession *getVtCfgSession() const { return vtCfgSession; }
    void setVtCfgSession(VtCfgSession *value) { vtCfgSession = value; }

private:
    bool byIndex = false;
    quint32 index = 0;
    bool byUuid = false;
    quint32 uuid = 0;
    VtCfgSession *vtCfgSession = nullptr;
};

class VtCmdSessionAddRemove : public VtCmdVantel
{
public:
    VtCmdSessionAddRemove() : VtCmdVantel(SessionAddRemove) {}

    bool getAddSession() const { return addSession; }
    void setAddSession(bool value) { addSession = value; }
    bool getRemoveSesion() const { return removeSesion; }
    void setRemoveSesion(bool value) { removeSesion = value; }
    VtCfgSession *getSession() const { return session; }
    void setSession(VtCfgSession *value) { session = value; }

private:
    bool addSession = false;
    bool removeSesion = false;
    VtCfgSession *session = nullptr;
};

class VtCmdSessionNewUuid : public VtCmdVantel
{
public:
    VtCmdSessionNewUuid() : VtCmdVantel(SessionNewUuid) {}

    quint32 *getNewUuid() const { return newUuid; }
    void setNewUuid(quint32 *value) { newUuid = value; }

private:
    quint32 *newUuid = nullptr;
};

/// Reads all sessions into the record of the appliance.
class VtCmdSessionsInfoForVantel : public VtCmdVantel
{
public:
    VtCmdSessionsInfoForVantel() : VtCmdVantel(SessionsInfoForVantel) {}

    VtCfgVantel *getCfgVantel() const { return cfgVantel; }
    void setCfgVantel(VtCfgVantel *value) { cfgVantel = value; }

private:
    VtCfgVantel *cfgVantel = nullptr;
};
