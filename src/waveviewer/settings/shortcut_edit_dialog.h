#pragma once

#include <QDialog>
#include <QKeySequence>

class QListWidget;

/// Edits the key combinations of one action. Accepted by "Apply".
class ShortcutEditDialog : public QDialog
{
    Q_OBJECT

public:
    ShortcutEditDialog(const QList<QKeySequence> &shortcuts, QWidget *parent);

    QList<QKeySequence> GetShortcuts() const;

private:
    void Add(const QKeySequence &shortcut);

    QListWidget *list;
};
