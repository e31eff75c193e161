#include "app/updates/version_info_dialog.h"

#include "app/updates/version_reminder.h"
#include "app/web_addresses.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/look.h"

#include <iterator>
#include <QComboBox>
#include <QFormLayout>
#include <QIcon>
#include <QPushButton>

// The texts may come from the version file, so they are shown as they are.
static QLabel *ValueLabel(const QString &name, QWidget *parent)
{
    auto *label = new QLabel("-", parent);
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    return label;
}

VersionInfoDialog::VersionInfoDialog(QWidget *parent)
    : QDialog(parent), currentVersionValue(ValueLabel("currentVersionValue_label", this)),
      newVersionValue(ValueLabel("newVersionValue_label", this)), statusValue(new QLabel(this))
{
    setWindowTitle(tr("Software Updates"));
    statusValue->setObjectName("statusValue_label");
    statusValue->setTextFormat(Qt::RichText);

    auto *icon = new QLabel(this);
    icon->setPixmap(QIcon(":/images/ZembrelRuvir-PC-Icon.png").pixmap(64));
    auto *title = PageTitle(tr("Software Update"), this);
    title->setAlignment(Qt::AlignCenter);
    auto *head = new QHBoxLayout;
    head->addWidget(icon);
    head->addWidget(title, 1);

    auto *versions = new QFormLayout;
    versions->addRow(tr("Current version :"), currentVersionValue);
    versions->addRow(tr("Newest version :"), newVersionValue);
    versions->addRow(tr("Status :"), statusValue);

    auto *here = new ClickableLabel(this);
    here->setObjectName("downloadLink_label");
    here->setTextFormat(Qt::RichText);
    here->setText("<span style=\"text-decoration: underline; color:#87cdde;\">here</span>");
    here->setCursor(Qt::PointingHandCursor);
    connect(here, &ClickableLabel::Clicked, this, [] { downloadPage.Open(); });
    auto *download = new QHBoxLayout;
    download->setSpacing(0);
    download->addWidget(new QLabel(tr("The newest software version can be downloaded "), this));
    download->addWidget(here);
    download->addWidget(new QLabel(".", this));
    download->addStretch();

    auto *reminder = new QComboBox(this);
    reminder->setObjectName("reminder_comboBox");
    for (const ReminderInterval &interval : reminderIntervals)
        reminder->addItem(interval.name);
    connect(reminder, &QComboBox::currentIndexChanged, this, &VersionReminder::setInterval);
    const unsigned int interval = VersionReminder::getInterval();
    reminder->setCurrentIndex(interval < std::size(reminderIntervals) ? int(interval) : 0);
    auto *close = new QPushButton(tr("Close"), this);
    close->setObjectName("close_pushButton");
    connect(close, &QPushButton::clicked, this, &QDialog::close);
    auto *bottom = new QHBoxLayout;
    bottom->setContentsMargins(0, 10, 0, 0);
    bottom->addWidget(new QLabel(tr("Remind me in"), this));
    bottom->addWidget(reminder);
    bottom->addStretch();
    bottom->addWidget(close);

    auto *page = new QVBoxLayout(this);
    page->setSpacing(10);
    page->addLayout(head);
    page->addSpacing(10);
    page->addWidget(SectionHeading(tr("Software Versions"), this));
    page->addLayout(versions);
    page->addSpacing(10);
    page->addWidget(SectionHeading(tr("Download link"), this));
    page->addLayout(download);
    page->addStretch();
    page->addLayout(bottom);
}

VersionInfoDialog::~VersionInfoDialog() { VersionReminder::UpdateTime(); }

int VersionInfoDialog::exec()
{
    const auto showStatus = [this](const QString &text, const char *colour) {
        statusValue->setText(QString("<font color='%1'>%2</font>").arg(colour, text));
    };
    if (newRelease.isEmpty())
        showStatus(tr("Unable to retrieve version information."), "#FF5555");
    else if (upToDate)
        showStatus(tr("Up to date."), "#12DB12");
    else
        showStatus(tr("New version available."), "#87CDDE");

    currentVersionValue->setText(QString("%1 (%2)").arg(currentRelease, currentBuild));
    const QString release = newRelease.isEmpty() ? "???" : newRelease;
    newVersionValue->setText(newBuild.isEmpty() ? release : QString("%1 (%2)").arg(release, newBuild));
    return QDialog::exec();
}
