#include "appliance/admin/edit_session_dialog.h"

#include "appliance/admin/edit_logical_unit_widget.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/notes_edit.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>

static VtCfgLogicalUnit *LastUnit(const VtCfgSession &session)
{
    return session.LogicalUnitByIndex(session.LogicalUnitCount() - 1);
}

EditSessionDialog::EditSessionDialog(const VtCmdEmit &send, Mode mode, VtCfgLink *link, VtCfgSession *session,
                                     QWidget *parent)
    : QDialog(parent), send(send), mode(mode), link(link), session(session),
      allowedUsers(session->getAllowedUsers())
{
    setObjectName("EditSessionDialog");
    setWindowTitle(tr("Session Properties"));
    // In two columns: one would be higher than a small screen.
    auto *boxes = new QGridLayout;
    boxes->addWidget(SessionBox(), 0, 0);
    boxes->addWidget(UsersBox(), 1, 0);
    logicalUnit0_widget = Named(new EditLogicalUnitWidget(this), "logicalUnit0_widget");
    boxes->addWidget(logicalUnit0_widget, 0, 1, 2, 1);
    if (const VtCfgLogicalUnit *unit = LastUnit(*session))
        logicalUnit0_widget->PopulateWidget(*unit);

    auto *rows = new QVBoxLayout(this);
    if (!session->getIsFunctional())
        rows->addWidget(StatusFrame());
    rows->addLayout(boxes, 1);
    rows->addLayout(DialogButtons(this, "apply_pushButton", tr("Apply")));
    name_lineEdit->setFocus();
    ResizeWithinScreen(*this, {860, 502});
}

QWidget *EditSessionDialog::StatusFrame()
{
    auto *frame = Named(new QFrame(this), "status_frame");
    frame->setFrameStyle(QFrame::StyledPanel | QFrame::Raised);
    frame->setStyleSheet("background: #F07B79; color: black");
    auto *icon = new QLabel(frame);
    icon->setPixmap(QIcon(":/icons/warning_exclamation.png").pixmap(64));
    QLabel *text = PlainLabel(frame, "statusText_label", session->getStatusMessage());
    text->setWordWrap(true);
    auto *row = new QHBoxLayout(frame);
    row->setSpacing(20);
    row->addWidget(icon);
    row->addWidget(text, 1);
    return frame;
}

QWidget *EditSessionDialog::SessionBox()
{
    auto *box = Named(new QGroupBox(tr("Session"), this), "session_groupBox");
    uuid_label = PlainLabel(box, "uuid_label", "-");
    name_lineEdit = Named(new QLineEdit(session->getName(), box), "name_lineEdit");
    notes_textEdit = Named(new NotesEdit(session->getNotes(), box), "notes_textEdit");
    notes_textEdit->setTabChangesFocus(true);
    auto *form = new QFormLayout(box);
    form->addRow(tr("UUID"), uuid_label);
    form->addRow(tr("Name"), name_lineEdit);
    form->addRow(tr("Logical units"),
                 PlainLabel(box, "logicalUnits_label", QString::number(session->LogicalUnitCount())));
    form->addRow(tr("Notes"), notes_textEdit);
    return box;
}

QWidget *EditSessionDialog::UsersBox()
{
    auto *box = Named(new QGroupBox(tr("Users"), this), "users_groupBox");
    allowAllUsers_checkBox = Named(new QCheckBox(box), "allowAllUsers_checkBox");
    allowedUsersFilter_lineEdit = Named(new QLineEdit(box), "allowedUsersFilter_lineEdit");
    allowedUsersFilter_lineEdit->setPlaceholderText(tr("filter names"));
    allowedUsers_listView = Named(new QListWidget(box), "allowedUsers_listView");
    allowedUsers_listView->setSelectionMode(QAbstractItemView::NoSelection);
    allowedUsers_listView->setIconSize({16, 16});
    QLabel *allowedLabel = PlainLabel(box, "allowedUsers_label", tr("Allowed users"));
    auto *form = new QFormLayout(box);
    form->addRow(tr("Allow all users"), allowAllUsers_checkBox);
    form->addRow(allowedLabel, allowedUsersFilter_lineEdit);
    form->addRow(QString(), allowedUsers_listView);

    connect(allowAllUsers_checkBox, &QCheckBox::toggled, allowedLabel, &QWidget::setDisabled);
    connect(allowAllUsers_checkBox, &QCheckBox::toggled, allowedUsers_listView, &QWidget::setDisabled);
    connect(allowedUsersFilter_lineEdit, &QLineEdit::textChanged, this, &EditSessionDialog::PopulateUsers);
    connect(allowedUsers_listView, &QListWidget::itemClicked, this, &EditSessionDialog::UserChanged);
    allowAllUsers_checkBox->setChecked(session->getAllowAllUsers());
    return box;
}

void EditSessionDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    if (!event->spontaneous())
        QMetaObject::invokeMethod(this, &EditSessionDialog::PopulateDialog, Qt::QueuedConnection);
}

void EditSessionDialog::PopulateDialog()
{
    const auto failed = [this](VtCmd *command) {
        const ZemRes result = RunCmd(send, command);
        WarnIfFailed(this, result, tr("Failed to read from the Vantel."));
        return result.HasError() || !isVisible();
    };
    if (mode == Add) {
        quint32 uuid = 0;
        auto *ask = new VtCmdSessionNewUuid;
        ask->setCfgLink(link);
        ask->setNewUuid(&uuid);
        if (failed(ask))
            return reject();
        session->setUuid(uuid);
    }
    auto *readUsers = new VtCmdUsersManagement(ZemCmd::QueueThread);
    readUsers->setGetUsersInfo(true);
    readUsers->setCfgVantel(link->getCfgVantel());
    if (failed(readUsers))
        return reject();
    uuid_label->setText(QString::number(session->getUuid()));
    PopulateUsers();
}

void EditSessionDialog::PopulateUsers()
{
    allowedUsers_listView->clear();
    for (const VtCfgUser *user : link->getCfgVantel()->getUsers()) {
        const QString name = user->getUserName();
        if (name.contains(allowedUsersFilter_lineEdit->text()))
            new QListWidgetItem(LampPicture(GreenIf(allowedUsers.contains(name))), name,
                                allowedUsers_listView);
    }
}

void EditSessionDialog::UserChanged(QListWidgetItem *item)
{
    const bool allow = allowedUsers.removeAll(item->text()) == 0;
    if (allow)
        allowedUsers += item->text();
    item->setIcon(LampPicture(GreenIf(allow)));
}

void EditSessionDialog::UpdateConfiguration(VtCfgSession &record) const
{
    record.setName(name_lineEdit->text());
    record.setNotes(notes_textEdit->toPlainText());
    record.setAllowAllUsers(allowAllUsers_checkBox->isChecked());
    record.setAllowedUser(allowedUsers);
    if (VtCfgLogicalUnit *unit = LastUnit(record))
        logicalUnit0_widget->UpdateConfiguration(*unit);
}

ZemRes EditSessionDialog::Send(VtCfgSession &changed)
{
    const auto sendChange = [&](auto *command) {
        command->setCfgLink(link);
        command->setSession(&changed);
        return RunCmd(send, command);
    };
    if (mode == Edit)
        return sendChange(new VtCmdSessionUpdate);
    auto *add = new VtCmdSessionAddRemove;
    add->setAddSession(true);
    return sendChange(add);
}

void EditSessionDialog::accept()
{
    auto changed = std::make_unique<VtCfgSession>(*session);
    UpdateConfiguration(*changed);
    if (const ZemRes result = Send(*changed); result.HasError())
        return WarnIfFailed(this, result, tr("The Vantel did not take the session."));
    if (mode == Add)
        link->getCfgVantel()->UpdateSessionInfo(std::move(changed));
    else
        UpdateConfiguration(*session);
    QDialog::accept();
}
