/*
 * Two bar charts, their axes and rulers, a trigger list and a scroll bar are kept on the same
 * range of samples. Toolbar, wheel, drag, scroll bar and list all end up in ZoomRange(), which
 * lets the view port settle the range and then passes the result to the charts, rulers and scroll
 * bar. Hovering takes a separate path: signals between list and charts mark the same triggers in
 * each.
 */
#include "waveviewer/triggerview/trigger_dialog.h"

#include "foundation/widgets/look.h"
#include "waveviewer/display/scrollbar64.h"
#include "waveviewer/display/wave_time_scale.h"
#include "waveviewer/triggerview/events_widget.h"
#include "waveviewer/triggerview/events_widget_v_axis.h"
#include "waveviewer/triggerview/trigger_list.h"

#include <QBoxLayout>
#include <QLabel>
#include <QScreen>
#include <QToolBar>

TriggerDialog::TriggerDialog(const TriggerRecord &record, QWidget *parent)
    : QDialog(parent), record(record), scrollBar(new Scrollbar64(Qt::Horizontal, this)),
      list(new TriggerList(this->record, this))
{
    setWindowTitle(tr("Trigger View"));
    resize(QSize(1400, 600).boundedTo(screen()->availableSize()));
    viewPort.SetNrOfSamples(record.NrOfSamples());

    auto *views = new QHBoxLayout;
    views->addLayout(MakeCharts(), 3);
    views->addWidget(list, 1);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(MakeToolbar());
    layout->addLayout(views);

    connect(list, &TriggerList::HoverIndices, this, &TriggerDialog::ShowTrigger);
    // The signal carries only an int, so the position is read from the scroll bar itself.
    // Scrolling keeps the number of samples shown.
    connect(scrollBar, &QScrollBar::valueChanged, this,
            [this] { ZoomRange(qint64(scrollBar->value()), viewPort.Samples().Span() + 1); });
    // Comes last because it needs the sample count, the charts and their connections; the axes get
    // their first count through it.
    ZoomFull();
}

QWidget *TriggerDialog::MakeToolbar()
{
    auto *toolBar = new QToolBar(this);
    const auto add = [&](const char *icon, const QString &text, Qt::Key key, void (TriggerDialog::*zoom)()) {
        const QIcon picture(QString(":/images/icons/%1.png").arg(icon));
        toolBar->addAction(picture, text, this, zoom)->setShortcut(key);
    };
    add("ZoomFull", tr("Zoom full"), Qt::Key_F, &TriggerDialog::ZoomFull);
    add("ZoomIn", tr("Zoom in"), Qt::Key_I, &TriggerDialog::ZoomIn);
    add("ZoomOut", tr("Zoom out"), Qt::Key_O, &TriggerDialog::ZoomOut);
    return toolBar;
}

QLayout *TriggerDialog::MakeCharts()
{
    eventsWidgets = {new TriggerEventsWidget(record, this), new MissedTriggersEventsWidget(record, this)};
    // Without any width, all triggers share one bar.
    const ScaledTriggerInfo all = record.getScaledTriggerInfo(0, {}).largest;
    // No bar can count more than the whole record, so an axis made wide enough for this total fits
    // at every zoom level.
    const qint64 largestCount = std::max(all.timestampCount, all.missedTriggersCount);

    auto *grid = new QGridLayout;
    grid->setSpacing(0);
    for (EventsWidget *events : std::as_const(eventsWidgets)) {
        auto *title = Heading(events->windowTitle(), this);
        title->setMargin(4);
        auto *axis = new EventsWidgetVAxis(largestCount, this);
        rulers.append(new WaveTimeScaleRuler(this));
        // Each chart takes three rows below the previous one: title, axis with bars, ruler. Only
        // the middle row grows with the dialog.
        const int row = grid->rowCount();
        grid->addWidget(title, row, 0, 1, 2, Qt::AlignCenter);
        grid->addWidget(axis, row + 1, 0);
        grid->addWidget(events, row + 1, 1);
        grid->addWidget(rulers.last(), row + 2, 1);
        grid->setRowStretch(row + 1, 1);

        connect(events, &EventsWidget::LargestCountChanged, axis, &EventsWidgetVAxis::Show);
        connect(events, &EventsWidget::ZoomRangeReq, this, &TriggerDialog::ZoomRange);
        connect(events, &EventsWidget::HoverIndices, list, &TriggerList::HighlightRows);
        connect(list, &TriggerList::HoverIndices, events, &EventsWidget::HighlightEvents);
        // The loop includes the sender, which has no other way to mark the bars under its own
        // mouse.
        for (EventsWidget *other : std::as_const(eventsWidgets))
            connect(events, &EventsWidget::HoverIndices, other, &EventsWidget::HighlightEvents);
    }
    grid->addWidget(scrollBar, grid->rowCount(), 1);
    return grid;
}

void TriggerDialog::ZoomFull() { ZoomRange(0, viewPort.NrOfSamples()); }

void TriggerDialog::ZoomIn()
{
    const SampleRange samples = viewPort.Samples();
    // 100 samples become the middle 50, starting 25 later. With fewer than four, the quarter is 0
    // and the range stays as it is.
    const quint64 quarter = (samples.Span() + 1) / 4;
    ZoomRange(qint64(samples.first + quarter), samples.Span() + 1 - 2 * quarter);
}

void TriggerDialog::ZoomOut()
{
    const SampleRange samples = viewPort.Samples();
    const quint64 shown = samples.Span() + 1;
    // Near the start the unsigned subtraction wraps, and the cast turns it into a negative number:
    // 10 - 50 arrives as -40.
    ZoomRange(qint64(samples.first - shown / 2), 2 * shown);
}

void TriggerDialog::ZoomRange(qint64 firstSample, quint64 nrOfSamples)
{
    // The length is set first, then the position. What follows uses the range read back from the
    // view port, not the one asked for.
    viewPort.SetSamples({0, nrOfSamples - 1});
    viewPort.MoveSamplesTo(quint64(firstSample));

    const SampleRange samples = viewPort.Samples();
    for (EventsWidget *events : std::as_const(eventsWidgets))
        events->ZoomRange(samples);
    PanelPicture picture;
    // The axis ends where the last sample begins.
    picture.samples = {samples.first, std::max(samples.first + 1, samples.last) - 1};
    for (WaveTimeScaleRuler *ruler : std::as_const(rulers))
        ruler->Show(picture);

    const quint64 shown = samples.Count();
    // Setting the range or value would otherwise emit valueChanged and call this method again from
    // within itself.
    const QSignalBlocker quiet(scrollBar);
    // With 1000 samples and 200 shown, the last start is 800. The larger of both numbers is used
    // so that the unsigned difference can't wrap when more is shown than recorded.
    scrollBar->setRange(0, std::max(record.NrOfSamples(), shown) - shown);
    scrollBar->setPageStep(shown);
    scrollBar->setSingleStep(std::max<quint64>(1, shown / 8));
    scrollBar->setValue(samples.first);
}

void TriggerDialog::ShowTrigger(const TriggerRange &trigger)
{
    // An end of 0 means that no trigger is pointed at, so there is no timestamp to look up.
    if (trigger.end == 0)
        return;
    const SampleRange samples = viewPort.Samples();
    const quint64 sampleNr = record.Timestamps()[trigger.first].sampleNr;
    // Scrolls only if the trigger is out of sight. The last sample counts as such, since the axis
    // ends where it begins. With 100 shown, sample 500 moves the view to start at 451, which puts
    // it in the middle.
    if (sampleNr < samples.first || sampleNr >= samples.last)
        ZoomRange(qint64(sampleNr - samples.Span() / 2), samples.Span() + 1);
}
