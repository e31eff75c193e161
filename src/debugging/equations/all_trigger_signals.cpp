#include "debugging/equations/all_trigger_signals.h"

#include "debugging/panel_parts.h"

#include <QBoxLayout>
#include <QListWidget>
#include <QPushButton>

AllTriggerSignals::AllTriggerSignals(const QList<RuvirPtr> &offered, const Add &add, QWidget *parent)
    : QDialog(parent), probes(offered), add(add), list(Named<QListWidget>("allTriggers_listWidget", this))
{
    setObjectName("AllTriggerSignals");
    setWindowTitle(tr("Trigger Signals"));
    resize(386, 493);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->setTextElideMode(Qt::ElideLeft);
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    for (int i = 0; i < probes.size(); ++i)
        (new QListWidgetItem(probes[i]->Name(), list))->setData(Qt::UserRole, i);

    auto *addSelected = Named<QPushButton>("addSelected_pushButton", this, tr("Add Selected"));
    auto *addAll = Named<QPushButton>("addAll_pushButton", this, tr("Add All"));
    auto *done = Named<QPushButton>("done_pushButton", this, tr("Done"));
    auto *buttons = new QHBoxLayout;
    buttons->addWidget(addSelected);
    buttons->addWidget(addAll);
    buttons->addStretch();
    buttons->addWidget(done);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(list);
    layout->addLayout(buttons);
    addSelected->setFocus(); // in a list with the focus the first row looks selected when it isn't

    // Queued: the list is still at work.
    connect(list, &QListWidget::doubleClicked, this, &AllTriggerSignals::AddSelected, Qt::QueuedConnection);
    connect(addSelected, &QPushButton::clicked, this, &AllTriggerSignals::AddSelected);
    connect(addAll, &QPushButton::clicked, this, [this] {
        list->selectAll();
        AddSelected();
        accept();
    });
    connect(done, &QPushButton::clicked, this, &QDialog::accept);
}

void AllTriggerSignals::AddSelected()
{
    const QList<QListWidgetItem *> items = list->selectedItems();
    QList<RuvirPtr> selected;
    for (const QListWidgetItem *item : items)
        selected += probes[item->data(Qt::UserRole).toInt()];
    if (!selected.isEmpty() && add(selected))
        qDeleteAll(items);
}
