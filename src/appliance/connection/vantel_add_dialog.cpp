#include "appliance/connection/vantel_add_dialog.h"

#include "applianceclient/commands/vt_cmd_connection.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/zem_ipv4_line_edit.h"

#include <QFormLayout>
#include <QPushButton>

VantelAddDialog::VantelAddDialog(const VtCmdEmit &send, QWidget *parent) : QDialog(parent)
{
    setObjectName("VantelAddDialog");
    setWindowTitle(tr("Add Vantel"));
    auto *address = new ZemIpv4LineEdit(this);
    address->setObjectName("ipAddress_lineEdit");
    address->setMinimumWidth(150);

    auto *form = new QFormLayout;
    form->addRow(tr("IP address"), address);
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(form);
    rows->addLayout(DialogButtons(this, "add_pushButton", tr("Add")));

    auto *add = findChild<QPushButton *>("add_pushButton");
    add->setEnabled(false);
    address->setFocus();
    // Not only keys change it: the mouse can paste.
    connect(address, &QLineEdit::textChanged, this,
            [add, address] { add->setEnabled(address->ValidAddress()); });
    connect(this, &QDialog::accepted, this, [send, address] {
        auto *command = new VtCmdVantelAddRemove(ZemCmd::QueueThread);
        command->setAddress(QHostAddress(address->text()));
        command->setAddVantel(true);
        send(command);
    });
}
