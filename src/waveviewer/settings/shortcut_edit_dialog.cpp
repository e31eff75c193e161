#include "waveviewer/settings/shortcut_edit_dialog.h"

#include "waveviewer/settings/shortcut_line_edit.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QPushButton>

ShortcutEditDialog::ShortcutEditDialog(const QList<QKeySequence> &shortcuts, QWidget *parent)
    : QDialog(parent), list(new QListWidget(this))
{
    setObjectName("ShortcutEditDialog");
    setWindowTitle(tr("Shortcuts"));
    resize(600, 200);

    list->setObjectName("currentShortcuts_listWidget");
    list->setFocusPolicy(Qt::NoFocus);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (const QKeySequence &shortcut : shortcuts)
        Add(shortcut);
    auto *remove = new QPushButton(tr("Remove"), this);
    remove->setObjectName("removepushButton");
    remove->setAutoDefault(false);
    connect(remove, &QPushButton::clicked, this, [this] { qDeleteAll(list->selectedItems()); });

    auto *current = new QGroupBox(tr("Current Shortcuts"), this);
    auto *currentLayout = new QVBoxLayout(current);
    currentLayout->addWidget(list);
    currentLayout->addWidget(remove);

    auto *added = new QGroupBox(tr("Add New Shortcuts"), this);
    auto *recorder = new ShortcutLineEdit(added);
    recorder->setObjectName("newShortcut_lineEdit");
    connect(recorder, &ShortcutLineEdit::NewShortcut, this, &ShortcutEditDialog::Add);
    (new QVBoxLayout(added))->addWidget(recorder);

    auto *cancel = new QPushButton(tr("Cancel"), this);
    cancel->setObjectName("cancel_pushButton");
    cancel->setAutoDefault(false);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    auto *apply = new QPushButton(tr("Apply"), this);
    apply->setObjectName("apply_pushButton");
    apply->setDefault(true);
    connect(apply, &QPushButton::clicked, this, &QDialog::accept);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(apply);

    auto *right = new QVBoxLayout;
    right->addWidget(added);
    right->addStretch();
    right->addLayout(buttons);
    auto *page = new QHBoxLayout(this);
    page->addWidget(current);
    page->addLayout(right);

    setTabOrder(recorder, apply);
    setTabOrder(apply, cancel);
    setTabOrder(cancel, remove);
    recorder->setFocus();
}

void ShortcutEditDialog::Add(const QKeySequence &shortcut)
{
    if (list->findItems(shortcut.toString(), Qt::MatchExactly | Qt::MatchCaseSensitive).isEmpty())
        list->addItem(shortcut.toString());
}

QList<QKeySequence> ShortcutEditDialog::GetShortcuts() const
{
    QList<QKeySequence> shortcuts;
    for (int row = 0; row < list->count(); ++row)
        shortcuts.append(QKeySequence(list->item(row)->text()));
    return shortcuts;
}
