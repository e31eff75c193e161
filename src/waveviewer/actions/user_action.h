#pragma once

#include "foundation/work_for.h"

#include <QtGlobal>

/// One thing that the user asks of the viewer, by a menu, a key, the mouse or a dialog.
///
/// Whoever notices the request makes an action with `new` and emits it as UserActionEvent(UserAction *).
/// From then on it belongs to the viewer's UserActionQueue, which offers it to the handlers in turn and
/// deletes it.
class UserAction
{
public:
    /// Who noticed the request.
    enum Source {
        FromWindow,   // menu, tool bar, settings dialogs, the program around the viewer
        FromNamePane, // also time-scale buttons
        FromValuePane,
        FromWavePane, // also markers, rulers, find dialogs and the context menu
    };

    enum Type {
        NoType,

        // The file, the settings and the window.
        OpenFileDialog,
        LoadFile, // UserActionLoadFile
        CloseFile,
        ReloadFile,
        ExportWaves,
        EditSettings,
        ExportSettings,
        ImportSettings,
        ResetSettings,
        CloseWindow,

        // What is in view.
        ZoomIn,
        ZoomOut,
        ZoomFull,
        ZoomPrevious,
        ShowRange,
        ScrollVertical,
        SetTimeUnit, // UserActionTimeUnit
        ToggleAllSignals,
        ToggleShortNames,

        // Markers and searches.
        AddMarker, // in the middle of the view
        RemoveMarker,
        LockMarker,
        ChangeMarker, // UserActionMarker
        Find,         // UserActionFind
        ShowFindSignal,
        ShowFindValue,
        ToggleSnap, // of markers to transitions
        GoToSample,
        TriggerTiming,

        // The selected rows.
        SetWaveHeight,
        SetWaveColor, // UserActionWaveSetColor
        SetWaveRadix, // UserActionWaveSetRadix
        ShowLiteral,
        ShowAnalog,
        RenameWave,
        CopyNames,
        CopyValues,
        CopyNamesAndValues,
        CopyWaves,
        CutWaves,
        PasteWaves,
        DeleteWaves,
        SwapWaves,
        CreateBus,
        SplitBus,
        SwapBus,
        MakeGroup,
        SplitGroup,
        AddSeparator,

        MouseInput, // UserActionMouse
        WheelInput, // UserActionWheel
        KeyInput,   // UserActionKeyboard
    };

    enum ThreadType {
        WorkerThread = 1, // the queue's own
        GuiThread = 2,    // for all that opens a dialog or touches widgets
    };

    UserAction(Source source, Type type, ThreadType threadType)
        : source(source), type(type), threadType(threadType)
    {
    }
    virtual ~UserAction() = default;

    Source getSource() const { return source; }
    Type getType() const { return type; }
    ThreadType getThreadType() const { return threadType; }
    /// Whether a click or a script has led to it.
    WorkFor::Cause getCause() const { return cause; }
    /// Set by the handler that dealt with the request.
    bool getHandled() const { return handled; }
    void setHandled(bool value) { handled = value; }

    /// Whether this one asks for the same again. Actions of different classes are told apart by source and
    /// type alone.
    virtual bool operator==(const UserAction &other) const
    {
        return source == other.source && type == other.type;
    }

private:
    Source source;
    Type type;
    ThreadType threadType;
    WorkFor::Cause cause = WorkFor::Now();
    bool handled = false;
};

/// The base of an action with parameters: two of its class are equal when their Compared() are.
template <typename Action>
class UserActionWith : public UserAction
{
public:
    using UserAction::UserAction;

    bool operator==(const UserAction &other) const override
    {
        if (!UserAction::operator==(other))
            return false;
        const auto *sameClass = dynamic_cast<const Action *>(&other);
        return !sameClass || static_cast<const Action *>(this)->Compared() == sameClass->Compared();
    }
};
