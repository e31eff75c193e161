#include "appliance/recovery/emergency_login.h"

#include "appliance/form_parts.h"
#include "applianceclient/records/vt_cfg_user.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/zem_password_line_edit.h"

#include <QFormLayout>
#include <QLabel>

EmergencyLogin::EmergencyLogin(QWidget *parent)
    : QDialog(parent), userName_lineEdit(Named(new QLineEdit(this), "userName_lineEdit")),
      password_lineEdit(Named(new ZemPasswordLineEdit(this), "password_lineEdit"))
{
    setObjectName("EmergencyLogin");
    setWindowTitle(tr("Emergency Login"));
    auto *form = new QFormLayout;
    form->addRow(tr("Login"), userName_lineEdit);
    form->addRow(tr("Password"), password_lineEdit);
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(new QLabel(tr("Use administrator credentials to execute the selected action."), this));
    rows->addLayout(form);
    rows->addLayout(DialogButtons(this, "execute_pushButton", tr("Execute")));
    setMinimumWidth(qMax(400, sizeHint().width()));
    userName_lineEdit->setFocus();
}

QString EmergencyLogin::getUserName() const { return userName_lineEdit->text(); }

QByteArray EmergencyLogin::getPassword() const
{
    return VtCfgUser::GetHashedPassword(password_lineEdit->text());
}
