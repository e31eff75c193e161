#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QDialog>
#include <stop_token>

class CircularProgressIndicator;
class QHBoxLayout;
class QPushButton;
class VantelClient;
class ZemLogWidget;
class ZemTableWidget;
struct RecoveryAction;

/// Restarts, reboots or shuts down an appliance through its director service, which still answers when the
/// management software doesn't.
class EmergencyDialog : public QDialog
{
    Q_OBJECT

public:
    explicit EmergencyDialog(VantelClient *client, QWidget *parent = nullptr);

    /// Takes the client's news that the list of appliances has changed.
    void Handle(ZemCmd *cmd);

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

protected:
    void showEvent(QShowEvent *event) override;

private:
    QHBoxLayout *ButtonRow();
    void UpdateControls();
    void WhileBusy(const std::function<void()> &work);
    void LogSlot(const QString &text, ZemLog::MessageType type = ZemLog::Info);

    /// With what the last scan has found.
    void PopulateVantelTable();
    void SetOnline(int row, bool online);
    bool Found(int row) const;
    void DetectVantels();
    void DiscoveredServer(const QString &address, const QString &vantelName, const QString &serialNumber);
    void Run(const RecoveryAction &action);

    VantelClient *const client;
    QList<VtCfgLink *> links; // by row
    int runningCount = 0;     // a scan that the client asks for may come during another
    std::stop_source closing; // gives the running action up

    ZemTableWidget *vantels_tableWidget;
    ZemLogWidget *zemLog_widget;
    CircularProgressIndicator *circularProgress_widget;
    QPushButton *detectVantels_pushButton = nullptr;
    QList<QPushButton *> idleButtons;
    QList<QPushButton *> actionButtons;
};
