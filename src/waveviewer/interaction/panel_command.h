#pragma once

#include "waveviewer/actions/user_actions.h"

#include <algorithm>
#include <string_view>

namespace PanelCommands
{

template <UserAction::Type type>
std::unique_ptr<UserAction> Plain()
{
    return std::make_unique<UserAction>(UserAction::FromWavePane, type, UserAction::WorkerThread);
}

template <UserActionFind::Target target, bool forward = true>
std::unique_ptr<UserAction> Find()
{
    return std::make_unique<UserActionFind>(target, forward);
}

template <ValueRadix radix>
std::unique_ptr<UserAction> Radix()
{
    return std::make_unique<UserActionWaveSetRadix>(radix);
}

template <ColorKind kind>
std::unique_ptr<UserAction> Color()
{
    return std::make_unique<UserActionWaveSetColor>(kind);
}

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
    {"SC_BUS_CREATE", Plain<UserAction::CreateBus>},
    {"SC_BUS_SPLIT", Plain<UserAction::SplitBus>},
    {"SC_BUS_SWAP", Plain<UserAction::SwapBus>},
    {"SC_COLOR_NAME", Color<ColorKind::Name>},
    {"SC_COLOR_VALUE", Color<ColorKind::Value>},
    {"SC_COLOR_WAVE", Color<ColorKind::Wave>},
    {"SC_COLOR_ALL", Color<ColorKind::All>},
    {"SC_COLOR_DEFAULT", Color<ColorKind::Default>},
    {"SC_COPY_NAME", Plain<UserAction::CopyNames>},
    {"SC_COPY_VALUE", Plain<UserAction::CopyValues>},
    {"SC_COPY_NAME_AND_VALUE", Plain<UserAction::CopyNamesAndValues>},
    {"SC_GROUP_CREATE", Plain<UserAction::MakeGroup>},
    {"SC_GROUP_SPLIT", Plain<UserAction::SplitGroup>},
    {"SC_SEPRATOR_ADD", Plain<UserAction::AddSeparator>},
    {"SC_RADIX_BIN", Radix<RadixBin>},
    {"SC_RADIX_HEX", Radix<RadixHex>},
    {"SC_RADIX_UNSIGNED", Radix<RadixUnsigned>},
    {"SC_RADIX_TWOS_COMPLEMENT", Radix<RadixTwosComplement>},
    {"SC_RADIX_SIGN_BIT", Radix<RadixSigBit>},
    {"FORMAT_LITERAL", Plain<UserAction::ShowLiteral>},
    {"FORMAT_ANALOG", Plain<UserAction::ShowAnalog>},
    {"SC_WAVE_COPY", Plain<UserAction::CopyWaves>},
    {"SC_WAVE_CUT", Plain<UserAction::CutWaves>},
    {"SC_WAVE_PASTE", Plain<UserAction::PasteWaves>},
    {"SC_WAVE_DELETE", Plain<UserAction::DeleteWaves>},
    {"SC_WAVE_SWAP", Plain<UserAction::SwapWaves>},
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
