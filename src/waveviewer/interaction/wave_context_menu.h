#pragma once

#include <QMenu>

class UserAction;
class WavesCfg;
class WavePanel;

/// What can be done with the selected rows, with the keys for it.
class WaveContextMenu : public QMenu
{
    Q_OBJECT

public:
    /// Empty without a selection.
    explicit WaveContextMenu(const WavesCfg &wavesCfg, QWidget *parent = nullptr);

    /// At the mouse, in the GUI thread. Nobody waits for it.
    static void Show(WavePanel *panel);

signals:
    void UserActionEvent(UserAction *action);
};
