#pragma once

#include "capturetypes/capture_target.h"
#include "debugging/settings/report_wait.h"
#include "debugging/settings/run_icons.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/results/zem_res.h"

#include <functional>
#include <QWidget>

class MainAppCfgDB;
class QCheckBox;
class QGridLayout;
class QLabel;
class QProgressBar64;
class UnitCapture;
class UnitCaptures;

/// The tab that lists all capture units, and starts and stops several of them together.
class MultiCaptureWidget : public QWidget
{
    Q_OBJECT

public:
    /// Asked before capture units start, which have settings of their own elsewhere.
    using FinishSettings = std::function<ZemRes(const QList<int> &units)>;

    MultiCaptureWidget(UnitCaptures &captures, const FinishSettings &finishSettings,
                       QWidget *parent = nullptr);

    /// Lists the project's capture units; none for null.
    void SetCfg(MainAppCfgDB *project);

    bool AnyRunning() const { return !RunningUnits().isEmpty(); }
    /// Ticks the units of these names, starts them and waits for their first reports. Gives -1 while a
    /// capture runs, and -2 without names, for those that no row has, and when the appliance refuses.
    int StartCapture(const QStringList &names, bool immediate);
    /// Stops all units that run there, and waits until they are free. -1 when the appliance refuses.
    int StopCapture(const CaptureFilter &filter = AllCaptures);
    /// Why the appliance has refused the last of these two requests, if it has.
    const QString &Refusal() const { return refusal; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    struct Row {
        std::shared_ptr<UnitCapture> capture;
        QCheckBox *selected;
        QLabel *name;
        RunIcons icons;
        QLabel *status;
        QProgressBar64 *progress;
        QList<QWidget *> cells;
    };

    void AddCaptureUnit();
    void RemoveLastCaptureUnit();
    void ConnectStart(const RunIcons &icons, const std::function<QList<int>()> &units);
    QList<int> UnitsWhere(bool (*holds)(const Row &)) const;
    QList<int> SelectedUnits() const;
    QList<int> RunningUnits() const;
    ZemRes Start(const QList<int> &units, bool forced);
    CaptureTarget StartTarget(const QList<int> &units) const;
    QList<CaptureTarget> StopTargets(const QList<int> &units) const;
    void ShowCapture(int index);
    void UpdateButtons();

    UnitCaptures &captures;
    const FinishSettings finishSettings;
    MainAppCfgDB *cfg = nullptr;
    RunIcons allIcons;
    QGridLayout *grid;
    QList<Row> rows; // by the index of the capture unit
    QString refusal;
    ReportWait firstProgress;
    ReportWait freed;
};
