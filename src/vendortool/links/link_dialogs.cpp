#include "vendortool/links/link_dialogs.h"

#include "foundation/widgets/circular_progress_indicator.h"
#include "vendortool/vivado_timeouts.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>

static constexpr int pictureSize = 32;

/// As in a message box: the picture on the left, and rows beside it that begin with these two texts.
static QGridLayout *BoxLayout(QDialog *dialog, QWidget *picture, const QString &headline, const QString &text)
{
    auto *grid = new QGridLayout(dialog);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->setHorizontalSpacing(16);
    grid->setVerticalSpacing(10);
    picture->setFixedSize(pictureSize, pictureSize);
    grid->addWidget(picture, 0, 0, 2, 1, Qt::AlignTop);
    grid->addWidget(new QLabel("<b>" + headline + "</b>", dialog), 0, 1);
    grid->addWidget(new QLabel(text, dialog), 1, 1);
    return grid;
}

VivadoTimeoutDialog::VivadoTimeoutDialog(QWidget *parent) : QDialog(parent), timeouts(new QComboBox(this))
{
    setWindowTitle(tr("Vivado Timeout"));
    auto *picture = new QLabel(this);
    picture->setPixmap(QIcon(":/styles/warning.png").pixmap(pictureSize));
    QGridLayout *grid = BoxLayout(this, picture, tr("Vivado hasn't answered in time."),
                                  tr("It may still be working on the command.\n"
                                     "Retry waits on for the answer; nothing is sent again."));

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

int VivadoTimeoutDialog::StringToTimout(const QString &name)
{
    for (const VivadoTimeout &timeout : vivadoTimeouts) {
        if (name == timeout.name)
            return timeout.milliseconds;
    }
    return 0;
}

VivadoWaitingDialog::VivadoWaitingDialog(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(tr("Linking to Vivado"));
    auto *spinner = new CircularProgressIndicator(this);
    spinner->setColor(palette().color(QPalette::WindowText));
    spinner->startAnimation();
    QGridLayout *grid = BoxLayout(this, spinner, tr("Waiting for Vivado..."),
                                  tr("The link comes up as soon as Vivado answers.\n"
                                     "It doesn't while it is busy with a command."));

    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Abort, this);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    grid->addWidget(buttons, 2, 0, 1, 2);
}
