#pragma once

#include "appliance/admin/admin_page.h"
#include "appliance/remotefiles/file_commands.h"

class QChart;
class QFormLayout;
class QLabel;

/// The page that shows how full the appliance's disk is, and who fills it.
class DiskUsageWidget : public AdminPage
{
    Q_OBJECT

public:
    DiskUsageWidget(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

    static QString FormatUsage(qint64 bytes);

private:
    struct Disk {
        qint64 size = 0;
        qint64 used = 0;
        qint64 free = 0;
        qint8 usage = 0; // percent
    };

    QWidget *Figures();
    QWidget *MakeChart();
    void Refresh() override;
    void UpdateGlobal(const Disk &disk);
    /// Each entry of HOME is a user.
    void UpdateUsers(const FileCommands::Entries &users);
    void UpdateChart(const Disk &disk, const FileCommands::Entries &users);

    FileCommands files;
    QLabel *diskSizeValue_label = nullptr;
    QLabel *usedSpaceValue_label = nullptr;
    QLabel *freeSpaceValue_label = nullptr;
    QLabel *usageValue_label = nullptr;
    QFormLayout *userRows = nullptr;
    QChart *chart = nullptr;
};
