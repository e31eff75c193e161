#pragma once

#include <QDialog>
#include <QHostAddress>

class VtCfgNic;
class ZemIpv4LineEdit;

/// Asks for the address, the mask and the gateway of a network interface, and takes only valid ones.
class NetworkSettingsDialog : public QDialog
{
    Q_OBJECT

public:
    explicit NetworkSettingsDialog(const VtCfgNic *nic, QWidget *parent = nullptr);

    /// Whether the user has applied values that differ from the interface's.
    bool getApply() const { return result() == Accepted && ValuesChanged(); }
    /// A text that is no address gives a null one.
    void GetValues(QHostAddress &address, QHostAddress &subnet, QHostAddress &gateway) const;

    void accept() override;

private:
    /// A line for each; empty when there are none.
    QString Problems() const;
    bool ValuesChanged() const;

    const VtCfgNic *const nic;
    ZemIpv4LineEdit *ipAddress_lineEdit;
    ZemIpv4LineEdit *subnetMask_lineEdit;
    ZemIpv4LineEdit *gateway_lineEdit;
};
