#pragma once

#include "waveviewer/settings/keyboard_actions_sets.h"

#include <functional>

struct PanelTools;
class UserAction;
class UserActionKeyboard;

/// Makes commands of the keys pressed on the columns of a panel, by the shortcut set that the user has
/// chosen.
class PanelKeyboard
{
public:
    using Handle = std::function<void(UserAction *)>;

    /// The tools are borrowed. Commands that have a user action are handled as such, at once.
    PanelKeyboard(PanelTools &tools, Handle handle) : tools(tools), handle(std::move(handle)) {}

    void KeyPress(const UserActionKeyboard &key);
    /// To be called when the user may have changed the shortcuts.
    void ReadShortcuts() { sets.ReadCfg(); }

private:
    struct Key;
    template <size_t count>
    void RunFirst(const Key (&keys)[count], const UserActionKeyboard &pressed);

    PanelTools &tools;
    Handle handle;
    KeyboardActionsSets sets;
};
