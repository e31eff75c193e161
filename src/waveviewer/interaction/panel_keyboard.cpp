#include "waveviewer/interaction/panel_keyboard.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/panel_command.h"
#include "waveviewer/interaction/panel_tools.h"

/// A shortcut, and what it does when it stands for no user action.
struct PanelKeyboard::Key {
    const char *id;
    void (*run)(PanelTools &tools, Qt::KeyboardModifiers modifiers) = nullptr;
};

void PanelKeyboard::KeyPress(const UserActionKeyboard &key)
{
    constexpr auto selectUp = [](PanelTools &tools, Qt::KeyboardModifiers modifiers) {
        tools.selection.SelectNeighbour(true, modifiers);
    };
    constexpr auto selectDown = [](PanelTools &tools, Qt::KeyboardModifiers modifiers) {
        tools.selection.SelectNeighbour(false, modifiers);
    };
    static constexpr Key onWaves[] = {
        {"SC_ZOOM_IN"},
        {"SC_ZOOM_OUT"},
        {"SC_ZOOM_FULL"},
        {"SC_ZOOM_LAST"},
        {"SC_FIND_MARKER_FORWARDS"},
        {"SC_FIND_MARKER_BACKWARDS"},
        {"SC_FIND_TRIGGER_FORWARDS"},
        {"SC_FIND_TRIGGER_BACKWARDS"},
        {"SC_FIND_TRANSITION_ANY_EDGE_FORWARDS"},
        {"SC_FIND_TRANSITION_ANY_EDGE_BACKWARDS"},
        {"SC_FIND_TRANSITION_RISING_EDGE_FORWARDS"},
        {"SC_FIND_TRANSITION_RISING_EDGE_BACKWARDS"},
        {"SC_FIND_TRANSITION_FALLING_EDGE_FORWARDS"},
        {"SC_FIND_TRANSITION_FALLING_EDGE_BACKWARDS"},
        {"SC_MOVE_LEFT", [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->HScroll(true, 1); }},
        {"SC_MOVE_RIGHT", [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->HScroll(false, 1); }},
        {"SC_MOVE_UP", [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->VScroll(true, false); }},
        {"SC_MOVE_DOWN",
         [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->VScroll(false, false); }},
        {"SC_MOVE_PAGE_UP",
         [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->VScroll(true, true); }},
        {"SC_MOVE_PAGE_DOWN",
         [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->VScroll(false, true); }},
        {"SC_MOVE_TOP", [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->VScrollTop(); }},
        {"SC_MOVE_BOTTOM", [](PanelTools &tools, Qt::KeyboardModifiers) { tools.panel->VScrollBottom(); }},
    };
    static constexpr Key onNamesAndValues[] = {
        {"SC_MOVE_UP", selectUp},
        {"SC_MOVE_UP_AND_SELECT", selectUp},
        {"SC_MOVE_DOWN", selectDown},
        {"SC_MOVE_DOWN_AND_SELECT", selectDown},
    };
    static constexpr Key everywhere[] = {
        {"SC_BUS_CREATE"},
        {"SC_BUS_SPLIT"},
        {"SC_BUS_SWAP"},
        {"SC_COLOR_NAME"},
        {"SC_COLOR_VALUE"},
        {"SC_COLOR_WAVE"},
        {"SC_COLOR_ALL"},
        {"SC_COLOR_DEFAULT"},
        {"SC_COPY_NAME"},
        {"SC_COPY_VALUE"},
        {"SC_COPY_NAME_AND_VALUE"},
        {"SC_GROUP_CREATE"},
        {"SC_GROUP_SPLIT"},
        {"SC_FIND_SIGNAL"},
        {"SC_FIND_VALUE"},
        {"SC_RADIX_BIN"},
        {"SC_RADIX_HEX"},
        {"SC_RADIX_UNSIGNED"},
        {"SC_RADIX_TWOS_COMPLEMENT"},
        {"SC_RADIX_SIGN_BIT"},
        {"SC_SEPRATOR_ADD"},
        {"SC_SELECT_ALL", [](PanelTools &tools, Qt::KeyboardModifiers) { tools.selection.SelectAll(); }},
        {"SC_WAVE_COPY"},
        {"SC_WAVE_CUT"},
        {"SC_WAVE_PASTE"},
        {"SC_WAVE_DELETE"},
        {"SC_WAVE_RENAME"},
        {"SC_WAVE_HEIGHT"},
        {"SC_WAVE_SWAP"},
        {"SC_GO_TO_SAMPLE"},
    };
    constexpr auto works = [](const Key &key) { return key.run || IsCommand(key.id); };
    static_assert(std::ranges::all_of(onWaves, works) && std::ranges::all_of(onNamesAndValues, works) &&
                      std::ranges::all_of(everywhere, works),
                  "A key lacks its command.");
    if (key.getSource() == UserAction::FromWavePane)
        RunFirst(onWaves, key);
    else
        RunFirst(onNamesAndValues, key);
    RunFirst(everywhere, key);
}

template <size_t count>
void PanelKeyboard::RunFirst(const Key (&keys)[count], const UserActionKeyboard &pressed)
{
    for (const Key &key : keys) {
        if (!sets.Selected().Match(key.id, pressed.getKey(), pressed.getModifiers()))
            continue;
        if (key.run)
            return key.run(tools, pressed.getModifiers());
        return handle(MakeCommand(key.id).get());
    }
}
