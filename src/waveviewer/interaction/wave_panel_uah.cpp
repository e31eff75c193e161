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

void ChangeMarker(MarkerCommands &markers, const UserActionMarker &marker)
{
    switch (marker.getChange()) {
    case UserActionMarker::Change::Add:
        return markers.MarkerAdd(marker.getColumn());
    case UserActionMarker::Change::MoveCurrent:
        return markers.MarkerMove(marker.getColumn());
    }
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
    {Action::ReloadFile, [](Tools &tools, Action &) { tools.panel->LoadAgain(); }},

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
    {Action::ChangeMarker,
     [](Tools &tools, Action &action) { ChangeMarker(tools.markers, As<UserActionMarker>(action)); }},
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
         tools.editing.SetColor(As<UserActionWaveSetColor>(action).getKind());
     }},
    {Action::SetWaveRadix,
     [](Tools &tools, Action &action) {
         tools.editing.SetRadix(As<UserActionWaveSetRadix>(action).getRadix());
     }},
    {Action::ShowLiteral, [](Tools &tools, Action &) { tools.editing.ShowLiteral(); }},
    {Action::ShowAnalog, [](Tools &tools, Action &) { tools.editing.ShowAnalog(); }},
    {Action::RenameWave,
     [](Tools &tools, Action &) { tools.editing.WaveRenameDialog(tools.selection.Current()); }},
    {Action::CopyNames, [](Tools &tools, Action &) { tools.editing.CopyTexts(true, false); }},
    {Action::CopyValues, [](Tools &tools, Action &) { tools.editing.CopyTexts(false, true); }},
    {Action::CopyNamesAndValues, [](Tools &tools, Action &) { tools.editing.CopyTexts(true, true); }},
    {Action::CopyWaves, [](Tools &tools, Action &) { tools.editing.WaveCopy(); }},
    {Action::CutWaves, [](Tools &tools, Action &) { tools.editing.WaveCut(); }},
    {Action::PasteWaves, [](Tools &tools, Action &) { tools.editing.WavePaste(); }},
    {Action::DeleteWaves, [](Tools &tools, Action &) { tools.editing.WaveDelete(); }},
    {Action::SwapWaves, [](Tools &tools, Action &) { tools.editing.SwapSignals(); }},
    {Action::CreateBus, [](Tools &tools, Action &) { tools.buses.BusCreate(); }},
    {Action::SplitBus, [](Tools &tools, Action &) { tools.buses.BusSplit(); }},
    {Action::SwapBus, [](Tools &tools, Action &) { tools.buses.BusSwap(); }},
    {Action::MakeGroup, [](Tools &tools, Action &) { tools.editing.WaveMakeGroup(); }},
    {Action::SplitGroup, [](Tools &tools, Action &) { tools.editing.WaveSplitGroup(); }},
    {Action::AddSeparator, [](Tools &tools, Action &) { tools.editing.AddSeparator(); }},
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
        mouse.Handle(As<UserActionMouse>(action));
        return true;
    case UserAction::WheelInput:
        mouse.Scroll(As<UserActionWheel>(action));
        return true;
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
