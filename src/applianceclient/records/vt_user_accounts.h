#pragma once

#include "applianceclient/records/vt_cfg_user.h"
#include "foundation/results/zem_res.h"

#include <vector>

/// The logins that have succeeded on this machine, in a file that only its owner can read.
class VtUserAccounts
{
public:
    static QString StoreFile();

    /// A missing file is an empty store, and clears the flag. A damaged one is read from its backup.
    ZemRes Read(bool *opened = nullptr);
    ZemRes Store() const;

    int Count() const { return int(accounts.size()); }
    /// Null for an index outside the list.
    VtCfgUser *GetAccount(int index) const;
    /// An error and null for an unknown name.
    ZemResV<VtCfgUser *> GetAccount(const QString &userName) const;
    bool AccountExists(const QString &userName) const { return GetAccount(userName).getValue(); }

    /// Adds a copy, unless an account has this name and this password.
    bool Add(const VtCfgUser &account);
    // These two change every account of that name.
    void Update(const VtCfgUser &account);
    void UpdatePassword(const VtCfgUser &account, const QByteArray &password);
    /// The first account of that name.
    void Delete(const VtCfgUser &account);

private:
    std::vector<std::unique_ptr<VtCfgUser>> accounts;
};
