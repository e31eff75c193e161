#include "appliance/admin/disk_usage_widget.h"

#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"

#include <QChartView>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPieSeries>
#include <QScrollArea>

DiskUsageWidget::DiskUsageWidget(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : AdminPage("DiskUsageWidget", tr("Disk Usage"), send, link, parent), files(send, link)
{
    auto *body = new QWidget(this);
    auto *row = new QHBoxLayout(body);
    row->setContentsMargins({});
    row->addWidget(Figures());
    row->addWidget(MakeChart(), 1);
    AddBody(body);
}

QWidget *DiskUsageWidget::Figures()
{
    auto *figures = new QWidget(this);
    auto *column = new QVBoxLayout(figures);
    column->setContentsMargins({});
    const auto addBox = [&](const char *name, const QString &title) {
        auto *form = new QFormLayout(Named(new QGroupBox(title, figures), name));
        column->addWidget(form->parentWidget());
        return form;
    };
    QFormLayout *overview = addBox("overview_groupBox", tr("Overview"));
    overview->addRow(tr("Disk size"), diskSizeValue_label = PlainLabel(figures, "diskSizeValue_label", "?"));
    overview->addRow(tr("Used Space"),
                     usedSpaceValue_label = PlainLabel(figures, "usedSpaceValue_label", "?"));
    overview->addRow(tr("Free space"),
                     freeSpaceValue_label = PlainLabel(figures, "freeSpaceValue_label", "?"));
    overview->addRow(tr("Usage"), usageValue_label = PlainLabel(figures, "usageValue_label", "?"));
    userRows = addBox("users_groupBox", tr("Users"));
    column->addStretch();

    auto *scrolled = new QScrollArea(this); // there may be more users than lines
    scrolled->setFrameShape(QFrame::NoFrame);
    scrolled->setWidgetResizable(true);
    scrolled->setWidget(figures);
    scrolled->setFixedWidth(280);
    return scrolled;
}

QWidget *DiskUsageWidget::MakeChart()
{
    auto *view = new QChartView(this);
    view->setRenderHint(QPainter::Antialiasing);
    chart = view->chart();
    chart->setTitle(tr("Vantel Disk Usage"));
    chart->setTitleBrush(palette().text());
    chart->setBackgroundVisible(false);
    chart->legend()->hide();
    return view;
}

QString DiskUsageWidget::FormatUsage(qint64 bytes)
{
    static const char *const units[] = {"B", "KB", "MB", "GB", "TB"};
    int unit = 0;
    while (unit < 4 && bytes >= qint64(1024) << 10 * unit)
        ++unit;
    return QString("%1 %2")
        .arg(double(bytes) / double(qint64(1) << 10 * unit), 0, 'f', unit ? 3 : 0)
        .arg(units[unit]);
}

void DiskUsageWidget::Refresh()
{
    Disk disk;
    auto *command = LinkCommand(link, ZemCmd::QueueThread, &VtCmdFileManagement::setGetDiskUsage);
    command->setDiskUsageValues(&disk.size, &disk.used, &disk.free, &disk.usage);
    ZemRes result = RunCmd(send, command);
    FileCommands::Entries users;
    if (!result.HasError())
        result += files.List("HOME", users);
    if (result.HasError())
        return WarnIfFailed(this, result, tr("Failed to read the disk usage."));
    UpdateGlobal(disk);
    UpdateUsers(users);
    UpdateChart(disk, users);
}

void DiskUsageWidget::UpdateGlobal(const Disk &disk)
{
    diskSizeValue_label->setText(FormatUsage(disk.size));
    usedSpaceValue_label->setText(FormatUsage(disk.used));
    freeSpaceValue_label->setText(FormatUsage(disk.free));
    usageValue_label->setText(QString("%1 %").arg(int(disk.usage)));
}

void DiskUsageWidget::UpdateUsers(const FileCommands::Entries &users)
{
    while (userRows->rowCount() > 0)
        userRows->removeRow(0);
    for (const auto &user : users)
        userRows->addRow(PlainLabel(this, "user_label", user->getFileName()),
                         PlainLabel(this, "userValue_label", FormatUsage(user->getAttributes().getSize())));
}

void DiskUsageWidget::UpdateChart(const Disk &disk, const FileCommands::Entries &users)
{
    auto *pie = new QPieSeries(chart);
    const auto add = [&](const QString &label, qint64 bytes, QColor colour) {
        QPieSlice *slice = pie->append(label.toHtmlEscaped(), double(bytes));
        slice->setPen(QPen(palette().window(), 2));
        slice->setBrush(colour);
        slice->setLabelBrush(palette().text());
    };
    qint64 remaining = disk.used;
    for (const auto &user : users) {
        add(user->getFileName(), user->getAttributes().getSize(), "#ff531f");
        remaining -= user->getAttributes().getSize();
    }
    if (remaining > 0)
        add(tr("other"), remaining, "#8c9bab");
    add(tr("free"), disk.free, "#2fae60");
    for (QPieSlice *slice : pie->slices()) // the labels of slivers would lie on top of each other
        slice->setLabelVisible(slice->percentage() >= 0.01);
    chart->removeAllSeries();
    chart->addSeries(pie);
}
