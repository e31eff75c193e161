#include "appliance/admin/network_settings_dialog.h"

#include "appliance/form_parts.h"
#include "applianceclient/records/vt_cfg_nic.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/zem_ipv4_line_edit.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QFormLayout>

namespace
{

/// Four decimal numbers. QHostAddress alone would read "10.1" as 10.0.0.1, and "010" as 8.
QHostAddress Parsed(const QLineEdit &field)
{
    const QHostAddress address(field.text().trimmed());
    const bool plain =
        address.protocol() == QAbstractSocket::IPv4Protocol && address.toString() == field.text().trimmed();
    return plain ? address : QHostAddress();
}

/// Ones, and then only zeros.
bool ValidSubnet(const QHostAddress &mask)
{
    const quint32 hostBits = ~mask.toIPv4Address();
    return !mask.isNull() && (hostBits & (hostBits + 1)) == 0;
}

} // namespace

NetworkSettingsDialog::NetworkSettingsDialog(const VtCfgNic *nic, QWidget *parent) : QDialog(parent), nic(nic)
{
    setObjectName("NetworkSettingsDialog");
    setWindowTitle(tr("Network Settings"));
    auto *form = new QFormLayout;
    const auto add = [&](const char *name, const QString &label, const QHostAddress &value) {
        auto *field = Named(new ZemIpv4LineEdit(this), name);
        field->setAddress(value.toString());
        form->addRow(label, field);
        return field;
    };
    ipAddress_lineEdit = add("ipAddress_lineEdit", tr("IP address"), nic->getAddress());
    subnetMask_lineEdit = add("subnetMask_lineEdit", tr("Subnet mask"), nic->getSubnet());
    gateway_lineEdit = add("gateway_lineEdit", tr("Gateway"), nic->getGateway());
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(form);
    rows->addStretch();
    rows->addLayout(DialogButtons(this, "apply_pushButton", tr("Apply")));
    ipAddress_lineEdit->setFocus();
    resize(340, 166);
}

void NetworkSettingsDialog::GetValues(QHostAddress &address, QHostAddress &subnet,
                                      QHostAddress &gateway) const
{
    address = Parsed(*ipAddress_lineEdit);
    subnet = Parsed(*subnetMask_lineEdit);
    gateway = Parsed(*gateway_lineEdit);
}

QString NetworkSettingsDialog::Problems() const
{
    QString problems;
    if (Parsed(*ipAddress_lineEdit).toIPv4Address() == 0) // also what a cleared field shows
        problems += tr("IP address %1 is not valid.\n").arg(ipAddress_lineEdit->text());
    if (!ValidSubnet(Parsed(*subnetMask_lineEdit)))
        problems += tr("Subnet mask %1 is not valid.\n").arg(subnetMask_lineEdit->text());
    if (!gateway_lineEdit->text().isEmpty() && Parsed(*gateway_lineEdit).isNull())
        problems += tr("Gateway %1 is not a valid IP address.").arg(gateway_lineEdit->text());
    return problems;
}

bool NetworkSettingsDialog::ValuesChanged() const
{
    return Parsed(*ipAddress_lineEdit) != nic->getAddress() ||
           Parsed(*subnetMask_lineEdit) != nic->getSubnet() ||
           Parsed(*gateway_lineEdit).toIPv4Address() != nic->getGateway().toIPv4Address();
}

void NetworkSettingsDialog::accept()
{
    if (const QString problems = Problems(); !problems.isEmpty())
        ZemMsgBox::critical(this, problems);
    else
        QDialog::accept();
}
