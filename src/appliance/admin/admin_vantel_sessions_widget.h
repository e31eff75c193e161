#pragma once

#include "appliance/admin/admin_page.h"

class VtCfgSession;
class ZemTableWidget;

/// The page on which the sessions of the appliance are cloned, edited, removed and taken from their guests.
class AdminVantelSessionsWidget : public AdminPage
{
    Q_OBJECT

public:
    AdminVantelSessionsWidget(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

private:
    void Refresh() override { PopulateTableFromVantel(); }
    void PopulateTableFromVantel();
    /// Into the appliance's record, which stays as it is when a read fails.
    bool ReadSessions();
    void FillTable();
    ZemRes Issue(VtCmdVantel *command);

    void CloneSession(VtCfgSession &session);
    void EditSession(VtCfgSession &session);
    void RemoveSession(VtCfgSession &session);
    bool RemoveSessionAllowed(const VtCfgSession &session) const;
    void CloseGuestConnection(VtCfgSession &listed);
    /// That of the current row, or null.
    VtCfgSession *CurrentSession() const;

    ZemTableWidget *table;
};
