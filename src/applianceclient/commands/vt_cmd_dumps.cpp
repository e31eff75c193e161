// The commands as text, for diagnostics.

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/commands/vt_cmd_events.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/records/vt_cfg_vantel.h"

// Gives one line that already ends in a line break. Both texts go into a single arg call, so a
// "%1" inside a value is left as it is and not taken for a place to fill.
static QString Field(const char *name, const QString &value) { return QString("%1 : %2\n").arg(name, value); }
// The flags come through here too, because bool converts to quint32: linkUp set to true gives
// "linkUp : 1". Numbers appear in decimal, so an ecoId of 0x10 reads 16.
static QString Field(const char *name, quint32 value) { return Field(name, QString::number(value)); }
// A null address has an empty text, so its line ends right after the colon and space.
static QString Field(const char *name, const QHostAddress &value) { return Field(name, value.toString()); }

void VtCmdVantelAddRemove::Dump(QString &text) const
{
    // The base part comes first. VtCmdVantel adds no Dump, so the link of the command does not
    // show up in the text.
    VtCmd::Dump(text);
    // Field has ended the line already, so the extra break leaves a blank line that separates the
    // groups.
    text += Field("showAddVantelDialog", showAddVantelDialog) + '\n';
    text += Field("addVantel", addVantel) + Field("address", address) + '\n';
    // The label is shorter than the field's name, and so is the next one; search the logs for the
    // label.
    text += Field("showRemoveVantelDialog", showRemoveVantelConnectionDialog);
    text += Field("removeVantel", removeVantelConnection) + '\n';
    text += Field("updateUi", updateUi) + '\n';
    text += Field("scanNetwork", scanNetwork);
}

void VtCmdVantelConnection::Dump(QString &text) const
{
    VtCmd::Dump(text);
    text += Field("showConnectionDialog", showConnectionDialog) + '\n';
    text += Field("connectUser", connectUser) + Field("disconnectUser", disconnectUser) + '\n';
    text += Field("updateUi", updateUi) + Field("adminConnection", adminConnection);
    text += Field("msgStreamFailure", msgStreamFailure);
}

void VtCmdVantelIrq::Dump(QString &text) const
{
    VtCmd::Dump(text);
    text += Field("ipAddress", ipAddress) + Field("portNr", portNr) + Field("irqSource", irqSource) + '\n';
}

void VtCmdVantelNicManagement::Dump(QString &text) const
{
    VtCmd::Dump(text);
    // No field stands behind useNic, so its line reads 0 in every dump.
    text += Field("useNic", false) + Field("changeNicAddress", changeNicAddress);
    text += Field("newIpAddress", newIpAddress) + Field("newSubnetMask", newSubnetMask);
    text += Field("newGateway", newGateway) + '\n';
}

void VtCmdIpInfo::Dump(QString &text) const
{
    VtCmd::Dump(text);
    // Goes through the getter because the uuid is private in VtCmdCoreNews.
    text += Field("logicalUnitUuid", getLogicalUnitUuid());
    text += Field("matchingIpUuid", matchingIpUuid) + Field("ipUuid", ipUuid);
    text +=
        Field("ecoCompatible", ecoCompatible) + Field("matchingEcoId", matchingEcoId) + Field("ecoId", ecoId);
    text += Field("projectUuid", projectIpUuid) + Field("projectEcoId", projectEcoId);
}

void VtCmdIpLinkState::Dump(QString &text) const
{
    VtCmd::Dump(text);
    text += Field("logicalUnitUuid", getLogicalUnitUuid()) + Field("linkUp", linkUp);
}

void VtCmdSessionConnection::Dump(QString &text) const
{
    VtCmd::Dump(text);
    text += Field("connect", connect) + '\n';
    text += Field("connectForIbert", connectForIbert) + '\n';
    text += Field("disconnect", disconnect) + Field("disconnectForce", disconnectForce);
    text += Field("closeClient", closeClient) + Field("reconnect", reconnect) + '\n';
    text += Field("uuid", uuid) + '\n';
}

void VtCmdUsersManagement::Dump(QString &text) const
{
    VtCmd::Dump(text);
    text += Field("getUserInfo", getUsersInfo) + '\n';
    text += Field("addUser", addUser) + Field("editUser", editUser) + Field("deleteUser", deleteUser);
    text += Field("changePassword", changePassword) + '\n';
    // For a deletion neither user is looked at and both lines are missing. Otherwise a null
    // pointer is printed as the word nullptr.
    if (!deleteUser) {
        text += Field("cfgUser->getUserName()", cfgUser ? cfgUser->getUserName() : "nullptr");
        text += Field("newCfgUser->getUserName()", newCfgUser ? newCfgUser->getUserName() : "nullptr");
    }
    // Printed for a deletion as well, so a cfgVantel that isn't null must still point to a living
    // object.
    text += Field("cfgVantel->getName()", cfgVantel ? cfgVantel->getName() : "nullptr") + '\n';
}
