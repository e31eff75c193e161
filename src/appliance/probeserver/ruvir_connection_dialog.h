#pragma once

#include <QDialog>

class QLabel;
class QPushButton;

/// Shows whether the USB probe is there and used, and lets the user release it and use it again.
class RuvirConnectionDialog : public QDialog
{
    Q_OBJECT

public:
    explicit RuvirConnectionDialog(bool isUsed, QWidget *parent = nullptr);

public slots:
    /// The probe is there or not, as an event or the server's first answer says.
    void UsbRuvirEvent(bool attached);
    void UsbRuvirUsed(bool isUsed);

signals:
    /// The user wants to use or to release it.
    void UseRuvirReq(bool use);

private:
    bool used = false;
    QLabel *detected_label;
    QLabel *used_label;
    QPushButton *use_pushButton;
};
