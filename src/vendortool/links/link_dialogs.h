#pragma once

#include <QDialog>

class QComboBox;

/// Asks whether to wait on for a reply that is late, and for how long. Accepted means Retry.
class VivadoTimeoutDialog : public QDialog
{
    Q_OBJECT

public:
    explicit VivadoTimeoutDialog(QWidget *parent = nullptr);

    /// In milliseconds. A value that isn't offered changes nothing.
    void SetTimeoutValue(int timeout);
    QString GetTimeoutName() const;
    /// 0 for a name that isn't offered.
    static int StringToTimeout(const QString &name);

private:
    QComboBox *timeouts;
};
