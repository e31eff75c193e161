#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QDialog>

class CircularProgressIndicator;
class QComboBox;
class QHBoxLayout;
class QLabel;
class QLineEdit;
class QPushButton;
class VantelClient;

/// Logs an administrator in on one of the known appliances, and has the client open the panel for it.
class AdminConnectionDialog : public QDialog
{
    Q_OBJECT

public:
    explicit AdminConnectionDialog(VantelClient *client, QWidget *parent = nullptr);

    /// Takes the client's news that the list of appliances has changed.
    void Handle(ZemCmd *cmd);

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

protected:
    void showEvent(QShowEvent *event) override;

private:
    QHBoxLayout *ButtonRow();
    void UpdateControls();
    void PopulateVantelComboBox();
    /// Null when the entry has none, or no longer.
    VtCfgLink *CurrentLink() const;
    void ScanNetwork();
    void RemoveVantel();
    void Connect();
    bool MayEndSession(const VtCfgLink &link);
    void Apply(VtCfgLink *link);

    VantelClient *const client;
    QList<VtCfgLink *> links; // by entry
    bool selectLastEntry = false;
    int scanCount = 0; // one that the client asks for may come during another

    QComboBox *vantels_comboBox;
    QLineEdit *userName_lineEdit;
    QLineEdit *password_lineEdit;
    CircularProgressIndicator *circularProgress_widget;
    QLabel *state_label;
    QPushButton *scanAgain_pushButton = nullptr;
    QPushButton *connect_pushButton = nullptr;
    QList<QPushButton *> idleButtons;
};
