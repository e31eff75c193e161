#include "waveviewer/interaction/wave_context_menu.h"

#include "waveviewer/actions/user_action.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/panel_command.h"
#include "waveviewer/settings/keyboard_actions_sets.h"

#include <algorithm>

namespace
{

/// What an entry asks of the selected rows.
enum Needs {
    Anything,
    Waves,
    TwoWaves, // or more, none of them a bit of a bus
    TwoBits,  // or more
    OneBus,
    BusesAlike, // of the same width
    OneGroup,
};

struct Entry {
    const char *menu; // null in the main one
    const char *text; // null for a line
    const char *command = nullptr;
    Needs needs = Anything;
};
constexpr const char *radix = QT_TRANSLATE_NOOP("WaveContextMenu", "Radix");
constexpr const char *format = QT_TRANSLATE_NOOP("WaveContextMenu", "Format");
constexpr const char *colors = QT_TRANSLATE_NOOP("WaveContextMenu", "Colors");
constexpr const char *bus = QT_TRANSLATE_NOOP("WaveContextMenu", "Bus");
constexpr const char *nameAndValue = QT_TRANSLATE_NOOP("WaveContextMenu", "Name && Value");
constexpr const char *group = QT_TRANSLATE_NOOP("WaveContextMenu", "Group");
constexpr const char *find = QT_TRANSLATE_NOOP("WaveContextMenu", "Find");
constexpr Entry entries[] = {
    {radix, QT_TRANSLATE_NOOP("WaveContextMenu", "Binary"), "SC_RADIX_BIN", Waves},
    {radix, QT_TRANSLATE_NOOP("WaveContextMenu", "Hex"), "SC_RADIX_HEX", Waves},
    {radix, QT_TRANSLATE_NOOP("WaveContextMenu", "Unsigned"), "SC_RADIX_UNSIGNED", Waves},
    {radix, QT_TRANSLATE_NOOP("WaveContextMenu", "Signed (two's complement)"), "SC_RADIX_TWOS_COMPLEMENT",
     Waves},
    {radix, QT_TRANSLATE_NOOP("WaveContextMenu", "Signed (sign bit)"), "SC_RADIX_SIGN_BIT", Waves},
    {format, QT_TRANSLATE_NOOP("WaveContextMenu", "Literal / Logic"), "FORMAT_LITERAL", Waves},
    {format, QT_TRANSLATE_NOOP("WaveContextMenu", "Analog"), "FORMAT_ANALOG", BusesAlike},
    {colors, QT_TRANSLATE_NOOP("WaveContextMenu", "All"), "SC_COLOR_ALL"},
    {colors, nullptr},
    {colors, QT_TRANSLATE_NOOP("WaveContextMenu", "Name"), "SC_COLOR_NAME"},
    {colors, QT_TRANSLATE_NOOP("WaveContextMenu", "Value"), "SC_COLOR_VALUE", Waves},
    {colors, QT_TRANSLATE_NOOP("WaveContextMenu", "Wave"), "SC_COLOR_WAVE", Waves},
    {colors, nullptr},
    {colors, QT_TRANSLATE_NOOP("WaveContextMenu", "Default"), "SC_COLOR_DEFAULT"},
    {nullptr, nullptr},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Rename"), "SC_WAVE_RENAME"},
    {nullptr, nullptr},
    {bus, QT_TRANSLATE_NOOP("WaveContextMenu", "Create Bus"), "SC_BUS_CREATE", TwoBits},
    {bus, QT_TRANSLATE_NOOP("WaveContextMenu", "Split Bus"), "SC_BUS_SPLIT", OneBus},
    {bus, QT_TRANSLATE_NOOP("WaveContextMenu", "Swap Bus"), "SC_BUS_SWAP", OneBus},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Swap Signals"), "SC_WAVE_SWAP", TwoWaves},
    {nullptr, nullptr},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Set Height"), "SC_WAVE_HEIGHT"},
    {nullptr, nullptr},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Copy"), "SC_WAVE_COPY"},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Cut"), "SC_WAVE_CUT"},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Paste"), "SC_WAVE_PASTE"},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Delete"), "SC_WAVE_DELETE"},
    {nullptr, nullptr},
    {nameAndValue, QT_TRANSLATE_NOOP("WaveContextMenu", "Copy Name"), "SC_COPY_NAME"},
    {nameAndValue, QT_TRANSLATE_NOOP("WaveContextMenu", "Copy Value"), "SC_COPY_VALUE"},
    {nameAndValue, QT_TRANSLATE_NOOP("WaveContextMenu", "Copy Name && Value"), "SC_COPY_NAME_AND_VALUE"},
    {nullptr, nullptr},
    {nullptr, QT_TRANSLATE_NOOP("WaveContextMenu", "Add Separator"), "SC_SEPRATOR_ADD"},
    {group, QT_TRANSLATE_NOOP("WaveContextMenu", "Make Group"), "SC_GROUP_CREATE"},
    {group, QT_TRANSLATE_NOOP("WaveContextMenu", "Split Group"), "SC_GROUP_SPLIT", OneGroup},
    {nullptr, nullptr},
    {find, QT_TRANSLATE_NOOP("WaveContextMenu", "Find Signal"), "SC_FIND_SIGNAL"},
    {find, QT_TRANSLATE_NOOP("WaveContextMenu", "Find Signal Value"), "SC_FIND_VALUE"},
};
static_assert(std::ranges::all_of(entries,
                                  [](const Entry &entry) {
                                      return !entry.text || (entry.command && IsCommand(entry.command));
                                  }),
              "A menu entry lacks its command.");

bool Fits(const QList<CfgObject *> &selected, const QList<WaveCfg *> &waves, Needs needs)
{
    const bool allWaves = waves.size() == selected.size();
    const auto isBus = [](const WaveCfg *wave) { return wave->getWidthInBits() > 1; };
    switch (needs) {
    case Anything:
        return true;
    case Waves:
        return allWaves;
    case TwoWaves:
        return allWaves && waves.size() > 1 && std::ranges::none_of(waves, [](const WaveCfg *wave) {
                   return wave->getParent()->getObjectType() == CfgObject::Wave;
               });
    case TwoBits:
        return allWaves && waves.size() > 1 && std::ranges::none_of(waves, isBus);
    case OneBus:
        return allWaves && waves.size() == 1 && isBus(waves.first());
    case BusesAlike:
        return allWaves && std::ranges::all_of(waves, [&](const WaveCfg *wave) {
                   return isBus(wave) && wave->getWidthInBits() == waves.first()->getWidthInBits();
               });
    case OneGroup:
        return selected.size() == 1 && selected.first()->getObjectType() == CfgObject::Group;
    }
    return false;
}

} // namespace

WaveContextMenu::WaveContextMenu(const WavesCfg &wavesCfg, QWidget *parent) : QMenu(parent)
{
    const QList<CfgObject *> selected = wavesCfg.SelectedObjects();
    if (selected.isEmpty())
        return;
    const QList<WaveCfg *> waves = wavesCfg.SelectedWaves();
    const KeyboardActionsSets sets;
    QHash<QString, QMenu *> menus;
    for (const Entry &entry : entries) {
        QMenu *menu = this;
        if (entry.menu) {
            QMenu *&known = menus[entry.menu];
            if (!known)
                known = addMenu(tr(entry.menu));
            menu = known;
        }
        if (!entry.text) {
            menu->addSeparator();
            continue;
        }
        QAction *action = menu->addAction(tr(entry.text));
        action->setObjectName(entry.command);
        action->setShortcuts(sets.Selected().getShortcuts(entry.command));
        action->setShortcutVisibleInContextMenu(true);
        action->setEnabled(Fits(selected, waves, entry.needs));
        connect(action, &QAction::triggered, this,
                [this, command = entry.command] { emit UserActionEvent(MakeCommand(command).release()); });
    }
}

void WaveContextMenu::Show(WavePanel *panel)
{
    WaveContextMenu *menu;
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        menu = new WaveContextMenu(*panel->GetWavesCfg(), panel);
    }
    menu->setAttribute(Qt::WA_DeleteOnClose);
    connect(menu, &WaveContextMenu::UserActionEvent, panel, &WavePanel::UserActionEvent);
    menu->popup(QCursor::pos());
}
