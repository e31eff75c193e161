#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "applianceclient/records/vt_cfg_user.h"

class VtCfgVantel;

/// Reads or changes the accounts of an appliance. Of several flags, the first one counts.
class VtCmdUsersManagement : public VtCmd
{
public:
    explicit VtCmdUsersManagement(ThreadType threadType) : VtCmd(UsersManagement, threadType) {}

    bool getGetUsersInfo() const { return getUsersInfo; }
    void setGetUsersInfo(bool value) { getUsersInfo = value; }
    bool getAddUser() const { return addUser; }
    void setAddUser(bool value) { addUser = value; }
    bool getEditUser() const { return editUser; }
    void setEditUser(bool value) { editUser = value; }
    bool getDeleteUser() const { return deleteUser; }
    void setDeleteUser(bool value) { deleteUser = value; }
    bool getChangePassword() const { return changePassword; }
    void setChangePassword(bool value) { changePassword = value; }

    VtCfgVantel *getCfgVantel() const { return cfgVantel; }
    void setCfgVantel(VtCfgVantel *value) { cfgVantel = value; }
    /// The account to delete.
    VtCfgUser *getCfgUser() const { return cfgUser; }
    void setCfgUser(VtCfgUser *value) { cfgUser = value; }
    /// The account to add or edit, or whose password changes.
    VtCfgUser *getNewCfgUser() const { return newCfgUser.get(); }
    void setNewCfgUser(std::unique_ptr<VtCfgUser> value) { newCfgUser = std::move(value); }
    QByteArray getNewPassword() const { return newPassword; }
    void setNewPassword(const QByteArray &value) { newPassword = value; }

    void Dump(QString &text) const override;

private:
    bool getUsersInfo = false;
    bool addUser = false;
    bool editUser = false;
    bool deleteUser = false;
    bool changePassword = false;
    VtCfgVantel *cfgVantel = nullptr;
    VtCfgUser *cfgUser = nullptr;
    QByteArray newPassword;
    std::unique_ptr<VtCfgUser> newCfgUser;
};
