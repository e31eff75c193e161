#pragma once

#include <QObject>
#include <QPointer>

class AllSignalsDialog;
class FindSignal;
class FindValue;
class MarkerCommands;
class ProgressDialog;
class WavePanel;

/// The windows that stay open beside a panel. Any thread may ask for them.
class PanelWindows : public QObject
{
    Q_OBJECT

public:
    /// Both are borrowed.
    PanelWindows(WavePanel *panel, MarkerCommands &markers);
    ~PanelWindows() override;

    void ShowFindSignal();
    /// What became of the search.
    void SignalFound(bool found);
    void ShowFindValue();
    /// Opens or closes the list of all signals.
    void ToggleAllSignals();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void CloseAllSignals();
    void ShowProgress(const QString &text, bool show);

    WavePanel *panel;
    MarkerCommands &markers;
    QPointer<FindSignal> findSignal;
    QPointer<FindValue> findValue;
    QPointer<AllSignalsDialog> allSignals;
    QPointer<ProgressDialog> progress;
};
