#pragma once

#include "applianceclient/records/vt_cfg_user.h"
#include "foundation/results/zem_res.h"

#include <vector>

/// The logins that have succeeded on this machine, in a file that only its owner can read. One person may
/// have another password on each appliance, so each entry belongs to one; only old ones count for every
/// appliance that has none of that name.
class VtUserAccounts
{
public:
    /// For the logins on this appliance. The entries of others stay as they are.
    explicit VtUserAccounts(const QString &vantelSerialNr = {}) : vantelSerialNr(vantelSerialNr) {}

    static QString StoreFile();

    /// A missing file is an empty store, and clears the flag. A damaged one is read from its backup.
    ZemRes Read(bool *opened = nullptr);
    ZemRes Store() const;

    /// Of all appliances.
    QStringList UserNames() const;
    /// An error and null for an unknown name.
    ZemResV<VtCfgUser *> GetAccount(const QString &userName) const;
    bool AccountExists(const QString &userName) const { return GetAccount(userName).getValue(); }

    // These give false when nothing has changed.
    /// From now on this password counts for this name.
    bool Add(const VtCfgUser &account);
    /// The same for a name that is known.
    bool UpdatePassword(const VtCfgUser &account, const QByteArray &password);
    bool Delete(const VtCfgUser &account);

private:
    /// The appliance's own account of that name; null when it has none.
    VtCfgUser *Own(const QString &userName) const;

    const QString vantelSerialNr;
    std::vector<std::unique_ptr<VtCfgUser>> accounts; // of all appliances
};
