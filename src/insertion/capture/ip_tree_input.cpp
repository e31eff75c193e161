#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/zem_msg_box.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/capture/ip_tree_item.h"
#include "insertion/capture/status/confirm_remove_dialog.h"

#include <QKeyEvent>
#include <QLineEdit>

// What the user does in the tree: editing a name in its row, and removing after a question.

void IPTree::keyPressEvent(QKeyEvent *event)
{
    if (event->modifiers() != Qt::NoModifier)
        return event->ignore();
    if (event->key() == Qt::Key_Escape)
        LineEditingCancelled();
    else if (event->key() == Qt::Key_Delete)
        RemoveCurrent();
    else if (event->key() == Qt::Key_F2)
        EditItem();
}

void IPTree::mouseDoubleClickEvent(QMouseEvent *) { EditItem(); }

/// A line edit doesn't say that it has finished when it is left unchanged.
bool IPTree::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == lineEdit && event->type() == QEvent::FocusOut &&
        static_cast<QFocusEvent *>(event)->reason() != Qt::PopupFocusReason) {
        LineEditingFinished();
        return false;
    }
    return QTreeWidget::eventFilter(watched, event);
}

void IPTree::EditItem()
{
    Row *const row = currentItem();
    if (!core || !row || lineEdit)
        return;
    const QString type =
        IPTreeItem::TypeName(row->parent() ? IPTreeItem::DataGroupRow : IPTreeItem::CaptureUnitRow);
    editedRow = row;
    lineEdit = new QLineEdit(
        IsAddRow(row) ? QString("%1 %2").arg(type).arg(PositionOf(row) + 1) : NameOf(row), this);
    lineEdit->setStyleSheet("QLineEdit { padding: 0px; }");
    connect(lineEdit, &QLineEdit::editingFinished, this, &IPTree::LineEditingFinished);
    setItemWidget(row, 0, lineEdit); // the tree filters its events from now on, and deletes it later
    lineEdit->selectAll();
    lineEdit->setFocus();
}

/// Returns the row that was edited, or null.
IPTree::Row *IPTree::EndEdit()
{
    Row *const row = std::exchange(editedRow, nullptr);
    if (QLineEdit *const ended = std::exchange(lineEdit, nullptr)) {
        ended->disconnect(this);
        if (ended->hasFocus())
            setFocus();
        ended->hide();
        ShowRow(row);
    }
    return row;
}

void IPTree::LineEditingFinished()
{
    if (!lineEdit)
        return;
    const QString name = lineEdit->text();
    SetName(EndEdit(), name);
}

void IPTree::LineEditingCancelled() { EndEdit(); }

void IPTree::RemoveCurrent()
{
    LineEditingFinished();
    Row *const row = currentItem();
    if (!core || !row || IsAddRow(row))
        return;
    const bool isGroup = row->parent();
    if (IsLastOfItsKind(row)) {
        ZemMsgBox::warning(this, QString(),
                           isGroup ? tr("A capture unit shall always have at least one data group.")
                                   : tr("An Zembrel IP shall always have at least one capture unit."));
    } else if (isGroup ? ConfirmRemove("CoreInsertion/DataGroup/ConfirmRemove", tr("data group."))
                       : ConfirmRemove("CoreInsertion/CaptureUnit/ConfirmRemove", tr("capture unit."))) {
        return Change([&] { Remove(row); });
    }
    emit CfgUpdated();
}

bool IPTree::ConfirmOneGroupEach()
{
    if (!core)
        return true;
    const CfgDBCaptureUnits &units = *core->CaptureUnits();
    int groups = 0;
    for (int i = 0; i < units.NrOfCaptureUnits(); ++i)
        groups += units.CaptureUnitByIndex(i)->NrOfDataGroups();
    return groups == units.NrOfCaptureUnits() ||
           ConfirmRemove("CoreInsertion/DataGroup/ConfirmRemoveOthers",
                         tr("all data groups but the first of each capture unit."));
}

/// Whatever takes rows away meanwhile answers No.
bool IPTree::ConfirmRemove(const QString &key, const QString &what)
{
    if (!AppPersistentSettings().value(key, true).toBool())
        return true;
    ConfirmRemoveDialog dialog(window());
    dialog.SetText(dialog.Text() + what);
    confirmation = &dialog;
    const bool confirmed = dialog.exec() == QDialog::Accepted;
    if (confirmed && dialog.AutoConfirm())
        AppPersistentSettings().setValue(key, false);
    return confirmed;
}
