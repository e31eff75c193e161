#pragma once

#include "appliance/admin/admin_page.h"

class QPushButton;
class VtCfgNic;
class ZemTableWidget;

/// The page with the network interfaces of the appliance, on which their addresses are changed.
class NetworkInterfaces : public AdminPage
{
    Q_OBJECT

public:
    NetworkInterfaces(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

private:
    void Refresh() override { UpdateTable(); }
    void UpdateTable();
    void UpdateButton();
    void ChangeNetworkSettings();

    QList<VtCfgNic *> nics; // by row
    QPushButton *changeNetworkSettings_pushButton;
    ZemTableWidget *table;
};
