#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QDialog>

class QComboBox;
class QLineEdit;
class QProgressBar;
class QPushButton;
class VtCfgLink;

/// Writes a file into one area of the flash of the probe behind the link, which may be null.
class FirmwareUpdateTestDialog : public QDialog
{
    Q_OBJECT

public:
    FirmwareUpdateTestDialog(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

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
    VtCfgLink *const link;
    bool updating = false;
    bool cancelled = false;

    QWidget *choices;
    QComboBox *target_comboBox;
    QLineEdit *file_lineEdit;
    QProgressBar *progressBar;
    QPushButton *update_pushButton;
};
