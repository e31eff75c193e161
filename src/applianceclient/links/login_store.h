#pragma once

#include "applianceclient/records/vt_user_accounts.h"

#include <mutex>

/// Reads the login store, changes it, and writes it unless the change returns false. Links of different
/// threads take turns, so that none undoes what another has stored.
inline ZemRes ChangeLoginStore(const std::function<bool(VtUserAccounts &)> &change)
{
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    VtUserAccounts store;
    ZemRes result = store.Read();
    if (change(store))
        result += store.Store();
    return result;
}
