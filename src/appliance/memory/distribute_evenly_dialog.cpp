#include "appliance/memory/distribute_evenly_dialog.h"

#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

DistributeEvenlyDialog::DistributeEvenlyDialog(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(tr("Distribute Memory Evenly"));

    auto *ways = new QFormLayout;
    ways->setContentsMargins(16, 0, 0, 0);
    ways->addRow(tr("By size :"), new QLabel(tr("The memory is distributed with an equal size."), this));
    ways->addRow(
        tr("By samples : "),
        new QLabel(tr("The memory is distributed with an (roughly) equal number of samples."), this));

    auto *buttons = new QHBoxLayout;
    const auto addButton = [&](const char *name, const QString &text, bool *choice) {
        auto *button = new QPushButton(text, this);
        button->setObjectName(name);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, [this, choice] {
            if (choice)
                *choice = true;
            done(choice ? Accepted : Rejected);
        });
    };
    addButton("cancel_pushButton", tr("Cancel"), nullptr);
    buttons->addStretch();
    addButton("bySize_pushButton", tr("Distribute by Size"), &bySize);
    addButton("bySamples_pushButton", tr("Distribute by Samples"), &bySamples);

    auto *rows = new QVBoxLayout(this);
    rows->setSpacing(12);
    rows->addWidget(new QLabel(
        tr("The memory can be distrbuted evenly accross all capture units in two different ways:"), this));
    rows->addLayout(ways);
    rows->addStretch();
    rows->addLayout(buttons);
    resize(591, 154);
}
