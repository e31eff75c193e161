#pragma once

#include "signaldb/decoder/value_type.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/interaction/wave_editing.h"

#include <algorithm>
#include <string_view>

namespace PanelCommands
{

/// An action with one or two parameters set.
template <typename Action, typename... Parameters>
std::unique_ptr<UserAction> Make(UserAction::Type type, const Parameters &...set)
{
    std::unique_ptr<Action> action;
    if constexpr (std::is_constructible_v<Action, UserAction::Source, UserAction::Type,
                                          UserAction::ThreadType>)
        action = std::make_unique<Action>(UserAction::FromWavePane, type, UserAction::WorkerThread);
    else
        action = std::make_unique<Action>(UserAction::FromWavePane, type);
    (set(*action), ...);
    return action;
}

template <UserAction::Type type>
std::unique_ptr<UserAction> Plain()
{
    return Make<UserAction>(type);
}

template <UserActionFind::Target target, bool forward = true>
std::unique_ptr<UserAction> Find()
{
    return std::make_unique<UserActionFind>(target, forward);
}

template <UserAction::Type type, typename Action, void (Action::*what)(bool)>
std::unique_ptr<UserAction> Flag()
{
    return Make<Action>(type, [](Action &action) { (action.*what)(true); });
}

template <ValueRadix radix>
std::unique_ptr<UserAction> Radix()
{
    return Make<UserActionWaveSetRadix>(UserAction::SetWaveRadix,
                                        [](UserActionWaveSetRadix &action) { action.setRadix(radix); });
}

template <quint8 format>
std::unique_ptr<UserAction> Format()
{
    return Make<UserActionWaveSetFormat>(UserAction::SetWaveFormat,
                                         [](UserActionWaveSetFormat &action) { action.setFormat(format); });
}

template <WaveEditing::ColorKind kind>
std::unique_ptr<UserAction> Color()
{
    return Make<UserActionWaveSetColor>(UserAction::SetWaveColor,
                                        [](UserActionWaveSetColor &action) { action.setType(kind); });
}

template <bool name, bool value>
std::unique_ptr<UserAction> CopyTexts()
{
    return Make<UserActionCopyNameValue>(UserAction::CopyNamesValues, [](UserActionCopyNameValue &action) {
        action.setCopyName(name);
        action.setCopyValue(value);
    });
}

constexpr auto editBus = UserAction::EditBus;
constexpr auto reorder = UserAction::ReorderWaves;
constexpr auto group = UserAction::EditGroup;
using Bus = UserActionWaveBus;
using Rows = UserActionWaveReorder;
using Group = UserActionWaveGroup;
using Target = UserActionFind::Target;

struct Command {
    const char *id;
    std::unique_ptr<UserAction> (*make)();
};
inline constexpr Command commands[] = {
    {"SC_ZOOM_IN", Plain<UserAction::ZoomIn>},
    {"SC_ZOOM_OUT", Plain<UserAction::ZoomOut>},
    {"SC_ZOOM_FULL", Plain<UserAction::ZoomFull>},
    {"SC_ZOOM_LAST", Plain<UserAction::ZoomPrevious>},
    {"SC_FIND_MARKER_FORWARDS", Find<Target::Marker>},
    {"SC_FIND_MARKER_BACKWARDS", Find<Target::Marker, false>},
    {"SC_FIND_TRIGGER_FORWARDS", Find<Target::Trigger>},
    {"SC_FIND_TRIGGER_BACKWARDS", Find<Target::Trigger, false>},
    {"SC_FIND_TRANSITION_ANY_EDGE_FORWARDS", Find<Target::AnyEdge>},
    {"SC_FIND_TRANSITION_ANY_EDGE_BACKWARDS", Find<Target::AnyEdge, false>},
    {"SC_FIND_TRANSITION_RISING_EDGE_FORWARDS", Find<Target::RisingEdge>},
    {"SC_FIND_TRANSITION_RISING_EDGE_BACKWARDS", Find<Target::RisingEdge, false>},
    {"SC_FIND_TRANSITION_FALLING_EDGE_FORWARDS", Find<Target::FallingEdge>},
    {"SC_FIND_TRANSITION_FALLING_EDGE_BACKWARDS", Find<Target::FallingEdge, false>},
    {"SC_FIND_SIGNAL", Plain<UserAction::ShowFindSignal>},
    {"SC_FIND_VALUE", Plain<UserAction::ShowFindValue>},
    {"SC_GO_TO_SAMPLE", Plain<UserAction::GoToSample>},
    {"SC_BUS_CREATE", Flag<editBus, Bus, &Bus::setCreate>},
    {"SC_BUS_SPLIT", Flag<editBus, Bus, &Bus::setSplit>},
    {"SC_BUS_SWAP", Flag<editBus, Bus, &Bus::setSwap>},
    {"SC_COLOR_NAME", Color<WaveEditing::NameColor>},
    {"SC_COLOR_VALUE", Color<WaveEditing::ValueColor>},
    {"SC_COLOR_WAVE", Color<WaveEditing::WaveColor>},
    {"SC_COLOR_ALL", Color<WaveEditing::AllColors>},
    {"SC_COLOR_DEFAULT", Color<WaveEditing::DefaultColors>},
    {"SC_COPY_NAME", CopyTexts<true, false>},
    {"SC_COPY_VALUE", CopyTexts<false, true>},
    {"SC_COPY_NAME_AND_VALUE", CopyTexts<true, true>},
    {"SC_GROUP_CREATE", Flag<group, Group, &Group::setMake>},
    {"SC_GROUP_SPLIT", Flag<group, Group, &Group::setSplit>},
    {"SC_SEPRATOR_ADD", Plain<UserAction::AddSeparator>},
    {"SC_RADIX_BIN", Radix<RadixBin>},
    {"SC_RADIX_HEX", Radix<RadixHex>},
    {"SC_RADIX_UNSIGNED", Radix<RadixUnsigned>},
    {"SC_RADIX_TWOS_COMPLEMENT", Radix<RadixTwosComplement>},
    {"SC_RADIX_SIGN_BIT", Radix<RadixSigBit>},
    {"FORMAT_LITERAL", Format<0>},
    {"FORMAT_ANALOG", Format<1>},
    {"SC_WAVE_COPY", Flag<reorder, Rows, &Rows::setCopyWave>},
    {"SC_WAVE_CUT", Flag<reorder, Rows, &Rows::setCutWave>},
    {"SC_WAVE_PASTE", Flag<reorder, Rows, &Rows::setPasteWave>},
    {"SC_WAVE_DELETE", Flag<reorder, Rows, &Rows::setDeleteWave>},
    {"SC_WAVE_SWAP", Flag<reorder, Rows, &Rows::setSwapWaves>},
    {"SC_WAVE_RENAME", Plain<UserAction::RenameWave>},
    {"SC_WAVE_HEIGHT", Plain<UserAction::SetWaveHeight>},
};

} // namespace PanelCommands

/// Whether a command has a user action.
constexpr bool IsCommand(std::string_view id)
{
    return std::ranges::find(PanelCommands::commands, id, &PanelCommands::Command::id) !=
           std::end(PanelCommands::commands);
}

/// The user action that a command stands for: one of the ids of the shortcut sets, or one that only the
/// context menu has. Null for those that have no action, and for unknown ones.
inline std::unique_ptr<UserAction> MakeCommand(const QString &id)
{
    const auto command = std::ranges::find(PanelCommands::commands, id, &PanelCommands::Command::id);
    return command == std::end(PanelCommands::commands) ? nullptr : command->make();
}
