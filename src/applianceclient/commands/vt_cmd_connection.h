/*
 * Turns finding, adding, logging in on and readdressing appliances into commands. The issuer
 * creates one, sets the link where the action concerns a single appliance, sets a flag with the
 * fields that go with it, and hands the command over; from then on the engine owns it. Some flags
 * ask for an action and others tell windows to refresh, so one class can serve both directions.
 * Setting a flag does not clear another, which is why their precedence matters.
 */
#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QHostAddress>

// Finding appliances, and logging in on them. Of several flags, the first one counts.

class VtCfgNic;

// Derives from VtCmd and not from VtCmdVantel, because a search is not bound to one link.
class VtCmdDiscoverServers : public VtCmd
{
public:
    VtCmdDiscoverServers() : VtCmd(DiscoverServers) {}

    // A fixed answer, as for getEnableLogging: no field or setter stands behind it, so an issuer
    // cannot change it.
    bool getEmergency() const { return false; }
    bool getEnableLogging() const { return false; }
};

class VtCmdVantelConnection : public VtCmdVantel
{
public:
    // The caller picks the thread type here, while commands such as VtCmdKeepAlive leave it at the
    // default QueueThread.
    explicit VtCmdVantelConnection(ThreadType threadType) : VtCmdVantel(VantelConnection, threadType) {}

    bool getShowConnectionDialog() const { return showConnectionDialog; }
    void setShowConnectionDialog(bool value) { showConnectionDialog = value; }
    // Independent of getDisconnectUser: after setting both, both read true, and the precedence of
    // the flags decides.
    bool getConnectUser() const { return connectUser; }
    void setConnectUser(bool value) { connectUser = value; }
    /// The login fails unless the user is an administrator.
    bool getAdminConnection() const { return adminConnection; }
    void setAdminConnection(bool value) { adminConnection = value; }
    bool getDisconnectUser() const { return disconnectUser; }
    void setDisconnectUser(bool value) { disconnectUser = value; }
    /// With DisconnectUser: the appliance asks the program to close.
    bool getCloseClient() const { return closeClient; }
    void setCloseClient(bool value) { closeClient = value; }
    bool getMsgStreamFailure() const { return msgStreamFailure; }
    void setMsgStreamFailure(bool value) { msgStreamFailure = value; }
    /// For the windows: show the state of the link.
    bool getUpdateUi() const { return updateUi; }
    void setUpdateUi(bool value) { updateUi = value; }

    void Dump(QString &text) const override;

private:
    bool showConnectionDialog = false;
    bool connectUser = false;
    bool adminConnection = false;
    bool disconnectUser = false;
    bool closeClient = false;
    bool msgStreamFailure = false;
    bool updateUi = false;
};

// Covers both ways of changing the list of appliances, each with one flag for showing the dialog
// and one for doing the work. An issuer that already knows the address can therefore skip the
// dialog.
class VtCmdVantelAddRemove : public VtCmdVantel
{
public:
    explicit VtCmdVantelAddRemove(ThreadType threadType) : VtCmdVantel(VantelAddRemove, threadType) {}

    bool getShowAddVantelDialog() const { return showAddVantelDialog; }
    void setShowAddVantelDialog(bool value) { showAddVantelDialog = value; }
    bool getAddVantel() const { return addVantel; }
    void setAddVantel(bool value) { addVantel = value; }
    QHostAddress getAddress() const { return address; }
    void setAddress(const QHostAddress &value) { address = value; }
    bool getShowRemoveVantelConnectionDialog() const { return showRemoveVantelConnectionDialog; }
    void setShowRemoveVantelConnectionDialog(bool value) { showRemoveVantelConnectionDialog = value; }
    bool getRemoveVantelConnection() const { return removeVantelConnection; }
    void setRemoveVantelConnection(bool value) { removeVantelConnection = value; }
    /// For the windows: list the appliances anew, with ScanNetwork after a discovery.
    bool getUpdateUi() const { return updateUi; }
    void setUpdateUi(bool value) { updateUi = value; }
    bool getScanNetwork() const { return scanNetwork; }
    void setScanNetwork(bool value) { scanNetwork = value; }

    void Dump(QString &text) const override;

private:
    bool showAddVantelDialog = false;
    bool addVantel = false;
    // Null until set, since a default QHostAddress holds no address. The flags do not check it, so
    // an issuer has to set it along with addVantel.
    QHostAddress address;
    bool showRemoveVantelConnectionDialog = false;
    bool removeVantelConnection = false;
    bool updateUi = false;
    bool scanNetwork = false;
};

class VtCmdVantelNicManagement : public VtCmdVantel
{
public:
    explicit VtCmdVantelNicManagement(ThreadType threadType) : VtCmdVantel(VantelNicManagement, threadType) {}

    // Null until set. The command keeps only the pointer, so the card's record remains the
    // issuer's and must still exist when the command is carried out.
    VtCfgNic *getCfgNic() const { return cfgNic; }
    void setCfgNic(VtCfgNic *value) { cfgNic = value; }
    bool getChangeNicAddress() const { return changeNicAddress; }
    void setChangeNicAddress(bool value) { changeNicAddress = value; }
    QHostAddress getNewIpAddress() const { return newIpAddress; }
    void setNewIpAddress(const QHostAddress &value) { newIpAddress = value; }
    QHostAddress getNewSubnetMask() const { return newSubnetMask; }
    void setNewSubnetMask(const QHostAddress &value) { newSubnetMask = value; }
    QHostAddress getNewGateway() const { return newGateway; }
    void setNewGateway(const QHostAddress &value) { newGateway = value; }

    void Dump(QString &text) const override;

private:
    VtCfgNic *cfgNic = nullptr;
    bool changeNicAddress = false;
    // The three addresses are set one by one and start out null; nothing here checks that they fit
    // together or that none was left out.
    QHostAddress newIpAddress;
    QHostAddress newSubnetMask;
    QHostAddress newGateway;
};

/// A heartbeat doesn't wait for the commands before it.
class VtCmdKeepAlive : public VtCmdVantel
{
public:
    VtCmdKeepAlive() : VtCmdVantel(KeepAlive) {}

    KeepAliveKind getKind() const { return kind; }
    void setKind(KeepAliveKind value) { kind = value; }

private:
    // A command on which setKind was never called counts as a heartbeat, so Start and Stop have to
    // be set explicitly.
    KeepAliveKind kind = KeepAliveKind::HeartBeat;
};

// With both flags false, as after construction, it asks for neither action.
class VtCmdIpConnection : public VtCmdVantel
{
public:
    VtCmdIpConnection() : VtCmdVantel(IpConnection) {}

    bool getConnect() const { return connect; }
    void setConnect(bool value) { connect = value; }
    bool getDisconnect() const { return disconnect; }
    void setDisconnect(bool value) { disconnect = value; }

private:
    bool connect = false;
    bool disconnect = false;
};

// Needs no fields of its own: the command's type says what to do, and the link from VtCmdVantel
// says where.
class VtCmdStartAdminConsole : public VtCmdVantel
{
public:
    VtCmdStartAdminConsole() : VtCmdVantel(StartAdminConsole) {}
};
