#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QDialog>

class EditLogicalUnitWidget;
class QCheckBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QListWidgetItem;
class QPlainTextEdit;
class VtCfgSession;

/// The properties of a session: who may use it, and its last logical unit.
///
/// The record changes only when the appliance has taken the change, so a failed Apply can be tried again.
class EditSessionDialog : public QDialog
{
    Q_OBJECT

public:
    enum Mode {
        Edit,
        Add, // the record is a pattern: it gets a new id, and the appliance's record a copy of it
    };

    EditSessionDialog(const VtCmdEmit &send, Mode mode, VtCfgLink *link, VtCfgSession *session,
                      QWidget *parent = nullptr);

    void accept() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    QWidget *StatusFrame();
    QWidget *SessionBox();
    QWidget *UsersBox();
    /// Closes the dialog when the appliance doesn't answer.
    void PopulateDialog();
    void PopulateUsers();
    void UserChanged(QListWidgetItem *item);
    void UpdateConfiguration(VtCfgSession &record) const;
    ZemRes Send(VtCfgSession &changed);

    const VtCmdEmit send;
    const Mode mode;
    VtCfgLink *const link;
    VtCfgSession *const session;
    QStringList allowedUsers; // also those that the filter hides

    QLabel *uuid_label = nullptr;
    QLineEdit *name_lineEdit = nullptr;
    QPlainTextEdit *notes_textEdit = nullptr;
    QCheckBox *allowAllUsers_checkBox = nullptr;
    QLineEdit *allowedUsersFilter_lineEdit = nullptr;
    QListWidget *allowedUsers_listView = nullptr;
    EditLogicalUnitWidget *logicalUnit0_widget = nullptr;
};
