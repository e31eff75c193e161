#include "insertion/capture/status/capture_unit_status.h"

#include "fpga/catalogue/frequency_units.h"
#include "insertion/capture/status/performance_table.h"
#include "insertion/capture/status/progress_line.h"
#include "insertion/capture/status/status_line.h"
#include "insertion/form_parts.h"

#include <QGridLayout>
#include <QGroupBox>

namespace
{
using Config = CfgDBStreaming::Config;

int ColumnOf(Config config) { return config.Index() + PerformanceTable::firstConfigColumn; }

Config ConfigOf(int column)
{
    return CfgDBStreaming::ConfigFromIndex(column - PerformanceTable::firstConfigColumn);
}

QWidget *MakeList(const char *name, QWidget *parent)
{
    auto *frame = Named<QGroupBox>(name, parent);
    auto *lines = new QVBoxLayout(frame);
    lines->setSpacing(2);
    lines->setContentsMargins(9, 4, 9, 4);
    return frame;
}

/// The lines go later: the click that ended an edit may be on its way to one of them.
void Empty(QWidget *list)
{
    while (const std::unique_ptr<QLayoutItem> line{list->layout()->takeAt(0)}) {
        line->widget()->hide();
        line->widget()->deleteLater();
    }
}

/// Call it for the warnings first, then for the hints, then for the rest.
void AddMessage(QWidget *list, StatusLine::StatusType type, const QString &text)
{
    auto *line = new StatusLine(list);
    line->SetType(type);
    line->SetText(text);
    list->layout()->addWidget(line);
    line->show(); // now, or the list would collapse for a moment
}
} // namespace

CaptureUnitStatus::CaptureUnitStatus(QWidget *parent)
    : QWidget(parent), table(Named<PerformanceTable>("samplingPerformance_frame", this)),
      samplingClockFrame(MakeList("samplingClock_frame", this)),
      dataGroupsFrame(MakeList("dataGroups_frame", this))
{
    setObjectName("CaptureUnitStatus");
    auto *box = Named<QGroupBox>("groupBox", this, tr("Capture Unit Status"));
    auto *grid = new QGridLayout(box);
    const auto addRow = [&](int row, const char *name, const QString &title, QWidget *contents) {
        auto *label = Named<QLabel>(name, box, title);
        label->setContentsMargins(0, 6, 6, 0);
        grid->addWidget(label, row, 0, Qt::AlignTop);
        grid->addWidget(contents, row, 1);
        return QWidgetList{label, contents};
    };
    addRow(0, "samplingClock_label", tr("Sampling clock"), samplingClockFrame);
    standardIpOnly += addRow(1, "samplingPerformance_label", tr("Streaming capabilities"), table);
    standardIpOnly += addRow(2, "dataGroups_label", tr("Data groups efficiency"), dataGroupsFrame);
    grid->setColumnMinimumWidth(0, 140);
    grid->setColumnStretch(1, 1);

    auto *page = new QVBoxLayout(this);
    page->setContentsMargins(0, 0, 0, 0);
    page->addWidget(box);

    connect(table, &PerformanceTable::ColumnPicked, this, [this](int column) {
        table->SetPickedColumn(ValidColumn(column));
        emit VsEsfrChanged();
    });
}

void CaptureUnitStatus::UpdateWidgets(CfgDBCoreInsertion::IpTypes type)
{
    for (QWidget *widget : std::as_const(standardIpOnly))
        widget->setVisible(type != CfgDBCoreInsertion::ExtendedWidthIp);
}

void CaptureUnitStatus::UpdateStatus(const CfgDBLinkSettings *newLink, CfgDBCaptureUnit *newUnit)
{
    link = newLink;
    unit = newUnit;
    unit->GetCfgDBStreaming()->Zero();
    unit->CalcStreamingLimits(link->UpstreamSettings()->NrTransceiverLinks(),
                              link->RefClockSettings()->LineRate(), unit->NrOfDataProbes(),
                              quint32(std::min<quint64>(unit->SamplingFrequency(), UINT32_MAX)));
    UpdateSamplingClock();
    UpdateDataGroupEfficiency();
    if (unit->IpType() == CfgDBCoreInsertion::StandardIp)
        UpdatePerformanceTable();
}

/// The extended-width core has only the plain one, whatever the unit remembers of the standard core.
Config CaptureUnitStatus::UnitConfig() const
{
    if (unit->IpType() == CfgDBCoreInsertion::ExtendedWidthIp)
        return {};
    return {unit->LinkBandwidthOptimization(), unit->ExtendedSamplingFrequency()};
}

Config CaptureUnitStatus::PickedConfig() const { return ConfigOf(table->PickedColumn()); }

void CaptureUnitStatus::ShowUnitConfig() { table->SetPickedColumn(ColumnOf(UnitConfig())); }

qint64 CaptureUnitStatus::MaxProbesForStreaming() const
{
    return unit->GetCfgDBStreaming()->getMaxProbes(UnitConfig());
}

/// The column itself, or that of the next configuration that can stream.
int CaptureUnitStatus::ValidColumn(int column) const
{
    if (!unit)
        return column;
    Config config = ConfigOf(column);
    unit->GetCfgDBStreaming()->ValidConfig(config.linkBandwidthOptimization, config.extendedSamplingFrequency,
                                           &config);
    return ColumnOf(config);
}

QString CaptureUnitStatus::MakeMaxUserClockString(qint64 hertz, quint8 precision)
{
    if (hertz == 0)
        return tr("n/a");
    if (hertz == -1)
        return "?";
    return tr("%1 MHz").arg(precision == 0 ? QString::number(hertz / 1'000'000)
                                           : QString::number(double(hertz) / 1e6, 'g', precision));
}

void CaptureUnitStatus::UpdatePerformanceTable()
{
    const auto write = [this](int row, int column, const QString &text, const QString &toolTip) {
        table->item(row, column)->setText(text);
        table->item(row, column)->setToolTip(toolTip);
    };
    const QString clockTitle = tr("Max. user clock for %1 probes").arg(unit->NrOfDataProbes());
    const QString probesTitle =
        tr("Max. probes at %1 MHz").arg(HzReal2MHzStr(double(unit->SamplingFrequency())));
    write(PerformanceTable::MaxUserClock, 0, clockTitle, clockTitle);
    write(PerformanceTable::MaxProbes, 0, probesTitle, probesTitle);

    const CfgDBStreaming &limits = *unit->GetCfgDBStreaming();
    for (int column = PerformanceTable::firstConfigColumn; column < table->columnCount(); ++column) {
        const qint64 clock = limits.getMaxUserClock(ConfigOf(column));
        const qint64 probes = limits.getMaxProbes(ConfigOf(column));
        write(PerformanceTable::MaxUserClock, column, MakeMaxUserClockString(clock, 0), {});
        if (probes == -1)
            write(PerformanceTable::MaxProbes, column, "?",
                  tr("Enter the sampling clock to calculate the maximum number of probes for streaming."));
        else
            write(PerformanceTable::MaxProbes, column, probes == 0 ? tr("n/a") : QString::number(probes), {});
    }

    const int column = ValidColumn(ColumnOf(UnitConfig()));
    table->SetPickedColumn(column);
    if (column != ColumnOf(UnitConfig()))
        emit VsEsfrChanged();
}

void CaptureUnitStatus::UpdateSamplingClock()
{
    QWidget *const list = samplingClockFrame;
    Empty(list);
    if (MaxProbesForStreaming() < unit->NrOfDataProbes())
        AddMessage(list, StatusLine::StatusWarning,
                   tr("Streaming is not possible with the current configuration."));
    if (unit->IpType() == CfgDBCoreInsertion::ExtendedWidthIp)
        AddMessage(list, StatusLine::StatusHint,
                   tr("The maximum user clock frequency for streaming is %1.")
                       .arg(MakeMaxUserClockString(unit->GetCfgDBStreaming()->getMaxUserClock({}), 5)));
    if (link->UpstreamSettings()->NrTransceiverLinks() < CfgDBTransceiverLink::laneCount)
        AddMessage(list, StatusLine::StatusHint,
                   tr("The upstream bandwidth can be increased by enabling more upstream transceiver lanes "
                      "in the link configuration."));
    if (unit->IpType() == CfgDBCoreInsertion::StandardIp)
        AddMessage(list, StatusLine::StatusInfo, tr("Capturing in burst to probe  is always possible."));
}

void CaptureUnitStatus::UpdateDataGroupEfficiency()
{
    QWidget *const list = dataGroupsFrame;
    Empty(list);
    const int unitWidth = unit->NrOfDataProbes();
    QList<ProgressLine *> lines;
    QStringList narrowGroups;
    int textWidth = 0;
    for (int i = 0; i < unit->NrOfDataGroups(); ++i) {
        const CfgDBDataGroup &group = *unit->DataGroupByIndex(i);
        ProgressLine *const line = lines.emplaceBack(new ProgressLine(list));
        line->SetLeftText(group.Name());
        line->SetRightText(QString("(%1 / %2)").arg(group.NrOfDataProbes()).arg(unitWidth));
        line->SetRange(0, unitWidth);
        line->SetValue(group.NrOfDataProbes());
        list->layout()->addWidget(line);
        line->show();
        textWidth = qMax(textWidth, line->TextWidth());
        if (group.NrOfDataProbes() < unitWidth)
            narrowGroups += '"' + group.Name() + '"';
    }
    for (ProgressLine *line : std::as_const(lines))
        line->SetTextWidth(textWidth);

    if (narrowGroups.isEmpty())
        return AddMessage(list, StatusLine::StatusInfo, tr("All data groups are optimally used."));
    const bool one = narrowGroups.size() == 1;
    AddMessage(
        list, StatusLine::StatusHint,
        (one ? tr("Data group %1 is not optimally used.") : tr("Data groups %1 are not optimally used."))
            .arg(narrowGroups.join(", ")));
    AddMessage(list, StatusLine::StatusHint,
               tr("Consider adding probes to %1 to use the link bandwidth optimally.")
                   .arg(one ? tr("this data group") : tr("these data groups")));
}
