#include "appliance/connection/vantel_connection_dialog.h"

#include "appliance/connection/link_commands.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/zem_password_line_edit.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>

VantelConnectionDialog::VantelConnectionDialog(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : QDialog(parent), send(send), link(link), accounts(link->getCfgVantel()->getSerialNr()),
      userName_comboBox(new QComboBox(this)), password_lineEdit(new ZemPasswordLineEdit(this))
{
    setObjectName("VantelConnectionDialog");
    setWindowTitle(tr("Vantel Connection"));
    const VtCfgVantel &vantel = *link->getCfgVantel();
    auto *name = new QLabel(this);
    name->setTextFormat(Qt::PlainText);
    name->setText(
        QString("%1\n%2\n%3")
            .arg(vantel.getName(), vantel.getSerialNr(), link->getCfgNic()->getAddress().toString()));
    userName_comboBox->setObjectName("userName_comboBox");
    userName_comboBox->setEditable(true);
    userName_comboBox->setCompleter(nullptr); // it would take "Ann" for "ann"
    password_lineEdit->setObjectName("password_lineEdit");

    auto *form = new QFormLayout;
    form->addRow(tr("Vantel"), name);
    form->addRow(tr("Username"), userName_comboBox);
    form->addRow(tr("Password"), password_lineEdit);
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(form);
    rows->addStretch();
    rows->addLayout(DialogButtons(this, "ok_pushButton", tr("OK")));
    setMinimumWidth(400);
    userName_comboBox->setFocus();

    accounts.Read(); // without the store the password is typed
    AddUsers();
    OfferSavedPassword();
    connect(userName_comboBox, &QComboBox::currentTextChanged, this,
            &VantelConnectionDialog::OfferSavedPassword);
    connect(this, &QDialog::accepted, this, &VantelConnectionDialog::Apply);
}

void VantelConnectionDialog::AddUsers()
{
    QStringList names;
    for (const VtCfgLink *other : link->getCfgVantel()->getLinks())
        names += other->getUserName();
    names += accounts.UserNames();
    names.removeAll(QString());
    names.removeDuplicates();
    userName_comboBox->addItems(names);
    if (!link->getUserName().isEmpty())
        userName_comboBox->setCurrentIndex(int(names.indexOf(link->getUserName())));
}

QByteArray VantelConnectionDialog::SavedPassword() const
{
    const VtCfgUser *const account = accounts.GetAccount(userName_comboBox->currentText()).getValue();
    return account ? account->getPassword() : QByteArray();
}

/// That of the name in the box, unless the user has typed one.
void VantelConnectionDialog::OfferSavedPassword()
{
    if (!password_lineEdit->getSavedPassword() && !password_lineEdit->text().isEmpty())
        return;
    const QByteArray saved = SavedPassword();
    const QSignalBlocker notTyped(password_lineEdit);
    password_lineEdit->setDisplaySavedPassword(false);
    password_lineEdit->setText(QString::fromUtf8(saved));
    password_lineEdit->setSavedPassword(!saved.isEmpty());
}

void VantelConnectionDialog::Apply()
{
    link->setUserName(userName_comboBox->currentText());
    // Not the field's text, which is set aside while it has the focus.
    link->setPassword(password_lineEdit->getSavedPassword()
                          ? SavedPassword()
                          : VtCfgUser::GetHashedPassword(password_lineEdit->text()));

    auto *logIn = LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setConnectUser);
    logIn->setIgnoreOnError(true);
    auto *readUsers = new VtCmdUsersManagement(ZemCmd::QueueThread);
    readUsers->setGetUsersInfo(true);
    readUsers->setCfgVantel(link->getCfgVantel());
    readUsers->setIgnoreOnError(true);
    send(logIn);
    send(readUsers);
    send(UpdateUiCommand(link));
}
