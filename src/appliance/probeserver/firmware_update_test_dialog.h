#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QDialog>

class QComboBox;
class QLineEdit;
class QProgressBar;
class QPushButton;
class VtCfg;

/// Writes a file into one area of the probe's flash, through the first link that is logged in.
class FirmwareUpdateTestDialog : public QDialog
{
    Q_OBJECT

public:
    FirmwareUpdateTestDialog(const VtCmdEmit &send, VtCfg *cfg, QWidget *parent = nullptr);

    /// While an update runs, it stops that instead of closing.
    void reject() override;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

private:
    void SelectFile();
    void Update();
    /// 0 or a message code.
    int Program(const QByteArray &image);

    const VtCmdEmit send;
    VtCfg *cfg;
    bool updating = false;
    bool cancelled = false;

    QWidget *choices;
    QComboBox *target_comboBox;
    QLineEdit *file_lineEdit;
    QProgressBar *progressBar;
    QPushButton *update_pushButton;
};
