#include "waveviewer/interaction/panel_windows.h"

#include "foundation/widgets/delete_when_closed.h"
#include "waveviewer/dialogs/all_signals_dialog.h"
#include "waveviewer/dialogs/find_signal.h"
#include "waveviewer/dialogs/find_value.h"
#include "waveviewer/dialogs/progress_dialog.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/marker_commands.h"
#include "waveviewer/interaction/panel_dialog.h"

#include <QEvent>

namespace
{

void ShowOrRaise(QDialog *dialog)
{
    dialog->show();
    dialog->raise();
    dialog->activateWindow();
}

} // namespace

PanelWindows::PanelWindows(WavePanel *panel, MarkerCommands &markers) : panel(panel), markers(markers)
{
    connect(panel, &WavePanel::ShowProgressBusDialog, this, &PanelWindows::ShowProgress);
    connect(panel, &WavePanel::UpdateProgress, this, [this](int percent) {
        if (progress)
            progress->SetProgress(percent);
    });
    connect(panel, &WavePanel::DataBaseCloses, this, &PanelWindows::CloseAllSignals);
    panel->installEventFilter(this);
}

PanelWindows::~PanelWindows()
{
    // They keep what they were asked in the panel.
    delete findSignal;
    delete findValue;
    delete allSignals;
    delete progress;
}

bool PanelWindows::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Hide)
        CloseAllSignals(); // nothing is left to drag its signals to
    return QObject::eventFilter(watched, event);
}

void PanelWindows::ShowFindSignal()
{
    QMetaObject::invokeMethod(this, [this] {
        if (!findSignal) {
            findSignal = new FindSignal(panel->GetWavesCfg()->getCfgFind(), panel);
            DeleteWhenClosed(findSignal);
            connect(findSignal, &FindSignal::UserActionEvent, panel, &WavePanel::UserActionEvent);
        }
        ShowOrRaise(findSignal);
    });
}

void PanelWindows::SignalFound(bool found)
{
    QMetaObject::invokeMethod(this, [this, found] {
        if (findSignal)
            findSignal->ShowResult(found);
    });
}

void PanelWindows::ShowFindValue()
{
    QMetaObject::invokeMethod(this, [this] {
        if (!findValue) {
            if (!panel->GetMarkers()->GetCurrentSample())
                return; // it searches from the marker on
            findValue = new FindValue(panel);
            DeleteWhenClosed(findValue);
            connect(findValue, &FindValue::Found, this, [this](quint64 sample) {
                ContinueLater(panel, [this, sample] { markers.MoveTo(sample); });
            });
        }
        ShowOrRaise(findValue);
    });
}

void PanelWindows::ToggleAllSignals()
{
    QMetaObject::invokeMethod(this, [this] {
        if (allSignals)
            return CloseAllSignals();
        QStringList names;
        {
            const std::lock_guard lock(panel->getRefreshMutex());
            for (const SignalInfo *signal : panel->GetSdfIntf()->GetSignalInfoList())
                names.append(SdfIntf::OwnName(*signal));
        }
        if (names.isEmpty())
            return;
        allSignals = new AllSignalsDialog(names, panel);
        DeleteWhenClosed(allSignals);
        ShowOrRaise(allSignals);
    });
}

/// One of its signals may be on its way to the panel, so it isn't deleted here.
void PanelWindows::CloseAllSignals()
{
    if (const QPointer<AllSignalsDialog> closed = std::exchange(allSignals, nullptr))
        closed->reject();
}

void PanelWindows::ShowProgress(const QString &text, bool show)
{
    if (!show) {
        delete progress;
    } else if (progress) {
        progress->setLabelText(text);
    } else {
        progress = new ProgressDialog(text, panel);
    }
}
