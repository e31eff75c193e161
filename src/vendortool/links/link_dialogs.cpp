#include "vendortool/links/link_dialogs.h"

#include "vendortool/vivado_timeouts.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>

VivadoTimeoutDialog::VivadoTimeoutDialog(QWidget *parent) : QDialog(parent), timeouts(new QComboBox(this))
{
    setWindowTitle(tr("Vivado Timeout"));
    auto *picture = new QLabel(this);
    picture->setPixmap(QIcon(":/styles/warning.png").pixmap(32));
    auto *grid = new QGridLayout(this);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->setHorizontalSpacing(16);
    grid->setVerticalSpacing(10);
    grid->addWidget(picture, 0, 0, 2, 1, Qt::AlignTop);
    auto *title = new QLabel("<b>" + tr("Vivado hasn't answered in time.") + "</b>", this);
    title->setTextFormat(Qt::RichText);
    grid->addWidget(title, 0, 1);
    grid->addWidget(new QLabel(tr("It may still be working on the command.\n"
                                  "Retry waits on for the answer; nothing is sent again."),
                               this),
                    1, 1);

    for (const VivadoTimeout &timeout : vivadoTimeouts)
        timeouts->addItem(timeout.name, timeout.milliseconds);
    auto *choice = new QHBoxLayout;
    choice->setSpacing(8); // a grid with two different spacings hands none down
    choice->addWidget(new QLabel(tr("Timeout from now on:"), this));
    choice->addWidget(timeouts, 1);
    grid->addLayout(choice, 2, 1);

    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Retry | QDialogButtonBox::Cancel, this);
    buttons->button(QDialogButtonBox::Retry)->setDefault(true);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    grid->addWidget(buttons, 3, 0, 1, 2);
}

void VivadoTimeoutDialog::SetTimeoutValue(int timeout)
{
    if (const int index = timeouts->findData(timeout); index >= 0)
        timeouts->setCurrentIndex(index);
}

QString VivadoTimeoutDialog::GetTimeoutName() const { return timeouts->currentText(); }

int VivadoTimeoutDialog::StringToTimeout(const QString &name)
{
    for (const VivadoTimeout &timeout : vivadoTimeouts) {
        if (name == timeout.name)
            return timeout.milliseconds;
    }
    return 0;
}
