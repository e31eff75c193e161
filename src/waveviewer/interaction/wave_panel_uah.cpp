#include "waveviewer/interaction/wave_panel_uah.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/panel_dialog.h"
#include "waveviewer/interaction/panel_windows.h"
#include "waveviewer/triggerview/trigger_dialog.h"

namespace
{

void Find(PanelTools &tools, const UserActionFind &find)
{
    using Target = UserActionFind::Target;
    const bool forward = find.getForward();
    switch (find.getTarget()) {
    case Target::AnyEdge:
        return tools.markers.FindTransition(forward, Edge::Any);
    case Target::RisingEdge:
        return tools.markers.FindTransition(forward, Edge::Rising);
    case Target::FallingEdge:
        return tools.markers.FindTransition(forward, Edge::Falling);
    case Target::Trigger:
        return tools.markers.FindTrigger(forward);
    case Target::Marker:
        return tools.markers.FindMarker(forward);
    case Target::Signal:
        return tools.windows->SignalFound(tools.selection.Find(find.getSignalName(), forward));
    }
}

void ChangeMarker(PanelTools &tools, const UserActionMarker &marker)
{
    if (marker.getAdd())
        tools.markers.MarkerAdd(marker.getUsePos() ? std::optional(marker.getPos()) : std::nullopt);
    else if (marker.getRemove())
        tools.markers.MarkerRemove();
    else if (marker.getToggleLock())
        tools.markers.MarkerToggleLock();
    else if (marker.getMoved())
        tools.markers.MarkerMove(marker.getPos());
    else // another one is the current one now
        tools.panel->Refresh(RefreshValues);
}

void ReorderWaves(WaveEditing &editing, const UserActionWaveReorder &reorder)
{
    if (reorder.getCopyWave())
        editing.WaveCopy();
    else if (reorder.getCutWave())
        editing.WaveCut();
    else if (reorder.getPasteWave())
        editing.WavePaste();
    else if (reorder.getDeleteWave())
        editing.WaveDelete();
    else if (reorder.getSwapWaves())
        editing.SwapSignals();
}

void EditBus(BusEditing &buses, const UserActionWaveBus &bus)
{
    if (bus.getCreate())
        buses.BusCreate();
    else if (bus.getSplit())
        buses.BusSplit();
    else if (bus.getSwap())
        buses.BusSwap();
}

/// The actions of a type have this class.
template <typename Action>
Action &As(UserAction &action)
{
    return static_cast<Action &>(action);
}

struct Operation {
    UserAction::Type type;
    void (*run)(PanelTools &tools, UserAction &action);
};
using Tools = PanelTools;
using Action = UserAction;
constexpr Operation operations[] = {
    // The file.
    {Action::OpenFileDialog, [](Tools &tools, Action &) { tools.panel->LoadFileDialog(); }},
    {Action::LoadFile,
     [](Tools &tools, Action &action) {
         auto &load = As<UserActionLoadFile>(action);
         load.setSuccess(tools.panel->LoadFile(load.getFileName()) == WavePanel::Opened);
     }},
    {Action::CloseFile, [](Tools &tools, Action &) { tools.panel->CloseSdfFile(); }},
    {Action::ReloadFile, [](Tools &tools, Action &) { tools.panel->ReloadSdfFile(); }},

    // What is in view. Scroll bars have moved it already, and may be further on now.
    {Action::ZoomIn, [](Tools &tools, Action &) { tools.panel->ZoomIn(); }},
    {Action::ZoomOut, [](Tools &tools, Action &) { tools.panel->ZoomOut(); }},
    {Action::ZoomFull, [](Tools &tools, Action &) { tools.panel->ZoomFull(); }},
    {Action::ZoomPrevious, [](Tools &tools, Action &) { tools.panel->ZoomLast(); }},
    {Action::ShowRange, [](Tools &tools, Action &) { tools.panel->SamplesChanged(); }},
    {Action::ScrollVertical, [](Tools &tools, Action &) { tools.panel->Refresh(RefreshVerticalScroll); }},
    {Action::SetTimeUnit,
     [](Tools &tools, Action &action) { tools.panel->TimeUnit(As<UserActionTimeUnit>(action).getUnit()); }},
    {Action::ToggleShortNames, [](Tools &tools, Action &) { tools.editing.ToggleShortLongSignalName(); }},
    {Action::ToggleAllSignals, [](Tools &tools, Action &) { tools.windows->ToggleAllSignals(); }},

    // Markers and searches.
    {Action::AddMarker, [](Tools &tools, Action &) { tools.markers.MarkerAdd({}); }},
    {Action::RemoveMarker, [](Tools &tools, Action &) { tools.markers.MarkerRemove(); }},
    {Action::LockMarker, [](Tools &tools, Action &) { tools.markers.MarkerToggleLock(); }},
    {Action::MarkerChanged,
     [](Tools &tools, Action &action) { ChangeMarker(tools, As<UserActionMarker>(action)); }},
    {Action::Find, [](Tools &tools, Action &action) { Find(tools, As<UserActionFind>(action)); }},
    {Action::ShowFindSignal, [](Tools &tools, Action &) { tools.windows->ShowFindSignal(); }},
    {Action::ShowFindValue, [](Tools &tools, Action &) { tools.windows->ShowFindValue(); }},
    {Action::ToggleSnap, [](Tools &tools, Action &) { tools.markers.ToggleSnapTransition(); }},
    {Action::GoToSample, [](Tools &tools, Action &) { tools.markers.GoToSample(); }},
    {Action::TriggerTiming,
     [](Tools &tools, Action &) {
         ShowDialog(tools.panel, [panel = tools.panel] {
             return new TriggerDialog(TriggerRecord::Demonstration(), panel);
         });
     }},

    // The selected rows.
    {Action::SetWaveHeight, [](Tools &tools, Action &) { tools.editing.WaveSetHeight(); }},
    {Action::SetWaveColor,
     [](Tools &tools, Action &action) {
         tools.editing.SetColor(WaveEditing::ColorKind(As<UserActionWaveSetColor>(action).getType()));
     }},
    {Action::SetWaveRadix,
     [](Tools &tools, Action &action) {
         tools.editing.SetRadix(As<UserActionWaveSetRadix>(action).getRadix());
     }},
    {Action::SetWaveFormat,
     [](Tools &tools, Action &action) {
         tools.editing.SetFormat(As<UserActionWaveSetFormat>(action).getFormat() == 1);
     }},
    {Action::RenameWave,
     [](Tools &tools, Action &) { tools.editing.WaveRenameDialog(tools.selection.Current()); }},
    {Action::AddSeparator, [](Tools &tools, Action &) { tools.editing.AddSeparator(); }},
    {Action::CopyNamesValues,
     [](Tools &tools, Action &action) {
         const auto &copy = As<UserActionCopyNameValue>(action);
         tools.editing.CopyTexts(copy.getCopyName(), copy.getCopyValue());
     }},
    {Action::ReorderWaves,
     [](Tools &tools, Action &action) { ReorderWaves(tools.editing, As<UserActionWaveReorder>(action)); }},
    {Action::EditGroup,
     [](Tools &tools, Action &action) {
         As<UserActionWaveGroup>(action).getMake() ? tools.editing.WaveMakeGroup()
                                                   : tools.editing.WaveSplitGroup();
     }},
    {Action::EditBus,
     [](Tools &tools, Action &action) { EditBus(tools.buses, As<UserActionWaveBus>(action)); }},
};

} // namespace

WavePanelUah::WavePanelUah(WavePanel *panel) : panel(panel), tools(panel) {}

void WavePanelUah::Handle(UserAction *action)
{
    if (Run(*action))
        action->setHandled(true);
    else
        UserActionHandler::Handle(action);
}

/// False for an action that isn't meant for a panel.
bool WavePanelUah::Run(UserAction &action)
{
    if (const auto *later = dynamic_cast<const UserActionContinue *>(&action)) {
        later->Run();
        return true;
    }
    switch (action.getType()) {
    case UserAction::MouseInput:
        return mouse.Handle(As<UserActionMouse>(action));
    case UserAction::KeyInput:
        if (const auto &key = As<UserActionKeyboard>(action); key.getKeyPress())
            keyboard.KeyPress(key);
        else
            mouse.KeyReleased(key.getKey());
        return true;
    default:
        const auto operation = std::ranges::find(operations, action.getType(), &Operation::type);
        if (operation == std::end(operations))
            return false;
        operation->run(tools, action);
        return true;
    }
}

void WavePanelUah::ReadShortcuts()
{
    ContinueLater(panel, [this] { keyboard.ReadShortcuts(); });
}
