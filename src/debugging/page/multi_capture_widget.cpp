#include "debugging/page/multi_capture_widget.h"

#include "config/main_app_cfg_db.h"
#include "debugging/capture/unit_capture.h"
#include "debugging/capture/unit_captures.h"
#include "debugging/panel_parts.h"
#include "debugging/settings/progress_display.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/look.h"
#include "foundation/widgets/q_progress_bar64.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QScrollArea>

MultiCaptureWidget::MultiCaptureWidget(UnitCaptures &captures, const FinishSettings &finishSettings,
                                       QWidget *parent)
    : QWidget(parent), captures(captures), finishSettings(finishSettings), allIcons(this)
{
    setObjectName("MultiCaptureWidget");
    auto *contents = new QWidget(this);
    auto *all = Named<QGroupBox>("multiCapture_groupBox", contents, tr("Multi Capture Control"));
    auto *iconRow = new QHBoxLayout(all);
    iconRow->setSpacing(8);
    for (QWidget *icon : allIcons.All())
        iconRow->addWidget(icon);
    iconRow->addStretch();
    ConnectStart(allIcons, [this] { return SelectedUnits(); });
    connect(allIcons.stopRun, &ClickableLabel::Clicked, this, [this] {
        const auto isChosen = [](const Row &row) {
            return row.selected->isChecked() && row.capture->IsRunning();
        };
        for (const CaptureTarget &target : StopTargets(UnitsWhere(isChosen)))
            this->captures.Stop(target);
    });

    auto *each = Named<QGroupBox>("captureUnitControl_groupBox", contents, tr("Capture Unit Control"));
    grid = new QGridLayout(each);
    grid->setHorizontalSpacing(0);
    grid->setVerticalSpacing(8);
    const std::pair<QString, int> columns[] = {{tr("Multi Capture"), 4},
                                               {tr("Name"), 10},
                                               {tr("Capture Control"), 4},
                                               {tr("Status"), 10},
                                               {tr("Progress"), 10}};
    for (int column = 0; const auto &[text, stretch] : columns) {
        auto *heading = SectionHeading(text, each);
        heading->setAlignment(Qt::AlignCenter);
        grid->addWidget(heading, 0, column);
        grid->setColumnStretch(column++, stretch);
    }

    auto *boxes = new QVBoxLayout(contents);
    boxes->setContentsMargins(0, 6, 0, 0);
    boxes->addWidget(all);
    boxes->addWidget(each);
    boxes->addStretch();
    auto *scrollArea = new QScrollArea(this); // sixteen rows would set the least height of the window
    scrollArea->setWidgetResizable(true);
    scrollArea->setWidget(contents);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(scrollArea);
}

void MultiCaptureWidget::ConnectStart(const RunIcons &icons, const std::function<QList<int>()> &units)
{
    for (const bool forced : {false, true}) {
        connect(forced ? icons.immediateRun : icons.triggerRun, &ClickableLabel::Clicked, this, [=, this] {
            if (const QList<int> chosen = units(); !chosen.isEmpty())
                Start(chosen, forced);
        });
    }
}

void MultiCaptureWidget::SetCfg(MainAppCfgDB *project)
{
    cfg = project;
    const CfgDBCaptureUnits *units = cfg ? cfg->Debugged().coreInsertion.CaptureUnits() : nullptr;
    const int count = units ? units->NrOfCaptureUnits() : 0;
    while (rows.size() > count)
        RemoveLastCaptureUnit();
    for (int i = 0; i < count; ++i) {
        if (i == rows.size())
            AddCaptureUnit();
        rows[i].name->setText(units->CaptureUnitByIndex(i)->Name());
        ShowCapture(i); // that of another core may be hidden now
    }
    UpdateButtons();
}

void MultiCaptureWidget::AddCaptureUnit()
{
    QWidget *const box = grid->parentWidget();
    auto *controls = new QWidget(box);
    Row row{captures.At(int(rows.size())),
            new QCheckBox(box),
            new QLabel(box),
            RunIcons(controls),
            Named<QLabel>("statusValue_label", box, QString("-")),
            new QProgressBar64(box),
            {}};
    auto *iconRow = new QHBoxLayout(controls);
    iconRow->setContentsMargins({});
    iconRow->setSpacing(8);
    for (QWidget *icon : row.icons.All())
        iconRow->addWidget(icon);
    row.name->setTextFormat(Qt::PlainText);
    row.progress->setTextVisible(false);
    row.progress->setFixedHeight(14);
    row.progress->setValue(0);

    const int index = int(rows.size());
    row.cells = {row.selected, row.name, controls, row.status, row.progress};
    for (int column = 0; QWidget * cell : std::as_const(row.cells))
        grid->addWidget(cell, index + 1, column++, cell == row.progress ? Qt::AlignVCenter : Qt::AlignCenter);
    ConnectStart(row.icons, [index] { return QList{index}; });
    connect(row.icons.stopRun, &ClickableLabel::Clicked, this,
            [this, index] { captures.Stop(rows[index].capture->Target()); });
    connect(row.capture.get(), &UnitCapture::Changed, this, [this, index] { ShowCapture(index); });
    rows += row;
}

void MultiCaptureWidget::RemoveLastCaptureUnit()
{
    const Row row = rows.takeLast();
    row.capture->disconnect(this);
    qDeleteAll(row.cells);
    firstProgress.Forget(int(rows.size()));
    freed.Forget(int(rows.size()));
}

QList<int> MultiCaptureWidget::UnitsWhere(bool (*holds)(const Row &)) const
{
    QList<int> units;
    for (int i = 0; i < rows.size(); ++i) {
        if (holds(rows[i]))
            units += i;
    }
    return units;
}

QList<int> MultiCaptureWidget::SelectedUnits() const
{
    return UnitsWhere([](const Row &row) { return row.selected->isChecked(); });
}

QList<int> MultiCaptureWidget::RunningUnits() const
{
    return UnitsWhere([](const Row &row) { return row.capture->IsRunning(); });
}

ZemRes MultiCaptureWidget::Start(const QList<int> &units, bool forced)
{
    const CaptureTarget target = StartTarget(units);
    ZemRes result = finishSettings(units);
    if (!result.HasError())
        return captures.Start(target, forced);
    ReportErrors(result, [this](auto... line) { emit Log(line...); });
    return result;
}

/// Where the project captures now: in one session.
CaptureTarget MultiCaptureWidget::StartTarget(const QList<int> &units) const
{
    const auto targetOf = [this](int unit) {
        return *cfg->DesignDebugging()->CaptureUnitSettingsByIndex(unit)->getCaptureTarget();
    };
    CaptureTarget target = targetOf(units.first());
    for (const int unit : units.sliced(1))
        target.AddCaptureUnitIndex(targetOf(unit).CaptureUnitIndexAt(0));
    return target;
}

/// Where they run. Between their starts, the project may have gone to another session.
QList<CaptureTarget> MultiCaptureWidget::StopTargets(const QList<int> &units) const
{
    QList<CaptureTarget> targets;
    for (const int unit : units) {
        const CaptureTarget own = rows[unit].capture->Target();
        const auto beside = std::ranges::find_if(targets, [&](const CaptureTarget &other) {
            return other.getDeviceSerialNr() == own.getDeviceSerialNr() &&
                   other.getSession() == own.getSession();
        });
        if (beside == targets.end())
            targets += own;
        else
            beside->AddCaptureUnitIndex(own.CaptureUnitIndexAt(0));
    }
    return targets;
}

int MultiCaptureWidget::StartCapture(const QStringList &names, bool immediate)
{
    refusal.clear();
    if (AnyRunning())
        return -1;
    QStringList unmatched = names;
    for (const Row &row : std::as_const(rows))
        unmatched.removeOne(row.name->text());
    if (names.isEmpty() || !unmatched.isEmpty()) {
        refusal = names.isEmpty() ? tr("No capture unit was named.")
                                  : tr("There is no capture unit \"%1\".").arg(unmatched.first());
        return -2;
    }
    for (const Row &row : std::as_const(rows))
        row.selected->setChecked(names.contains(row.name->text()));

    const QList<int> units = SelectedUnits();
    const ZemRes started = Start(units, immediate);
    refusal = ReasonOf(started);
    if (started.HasError())
        return -2;
    firstProgress.Expect(units);
    if (!firstProgress.Wait())
        emit Log(ReportWait::timeOutText, LogMessage::Error, false);
    return 0;
}

int MultiCaptureWidget::StopCapture(const CaptureFilter &filter)
{
    refusal.clear();
    QList<int> running = RunningUnits();
    running.removeIf([&](int unit) { return !filter(rows[unit].capture->Target()); });
    if (running.isEmpty())
        return 0;
    freed.Expect(running);
    for (const CaptureTarget &target : StopTargets(running)) {
        const ZemRes stopped = captures.Stop(target);
        refusal = ReasonOf(stopped);
        if (stopped.HasError())
            return -1;
    }
    freed.Wait();
    return 0;
}

void MultiCaptureWidget::ShowCapture(int index)
{
    const Row &row = rows[index];
    if (const std::optional<CaptureProgress> &progress = row.capture->LastReport()) {
        ShowStatus(row.status, *progress);
        ShowProgress(row.progress, *progress, row.capture->Size());
        firstProgress.Forget(index);
    } else {
        ClearStatus(row.status);
        row.progress->setValue(0);
    }
    if (!row.capture->IsRunning())
        freed.Forget(index);
    UpdateButtons();
}

void MultiCaptureWidget::UpdateButtons()
{
    const bool valid = ValidIp();
    allIcons.Update(valid, AnyRunning());
    for (const Row &row : std::as_const(rows))
        row.icons.Update(valid, row.capture->IsRunning());
}
