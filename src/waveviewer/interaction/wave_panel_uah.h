#pragma once

#include "waveviewer/actions/user_action_handler.h"
#include "waveviewer/interaction/panel_keyboard.h"
#include "waveviewer/interaction/panel_mouse.h"
#include "waveviewer/interaction/panel_tools.h"

/// Carries out what the user asks of a panel.
///
/// It never waits for the user: what follows the answer of a dialog is an action of its own. So the panel's
/// UserActionEvent has to lead to the queue that this handler serves.
class WavePanelUah : public UserActionHandler
{
    Q_OBJECT

public:
    /// Made in the GUI thread. The panel is borrowed.
    explicit WavePanelUah(WavePanel *panel);

    void Handle(UserAction *action) override;

    /// To be called when the user may have changed the shortcuts; in any thread.
    void ReadShortcuts();

private:
    bool Run(UserAction &action);

    WavePanel *panel;
    PanelTools tools;
    PanelMouse mouse{tools};
    PanelKeyboard keyboard{tools, [this](UserAction *action) { Handle(action); }};
};
