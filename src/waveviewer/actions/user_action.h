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
    enum Source : quint32 {
        FromWindow = 0x10000000,   // menu, tool bar, settings dialogs, the program around the viewer
        FromNamePane = 0x40000000, // also time-scale buttons
        FromValuePane = 0x50000000,
        FromWavePane = 0x60000000, // also markers, rulers, find dialogs and the context menu
    };

    enum Type : quint32 {
        NoType = 0,
        OpenFileDialog = 1,
        LoadFile = 2, // UserActionLoadFile
        CloseFile = 3,
        ReloadFile = 4,
        ExportWaves = 5,
        EditSettings = 6,
        ExportSettings = 7,
        ImportSettings = 8,
        ResetSettings = 9,
        CloseWindow = 10,
        AddMarker = 32,
        RemoveMarker = 33,
        LockMarker = 35,
        ZoomIn = 48,
        ZoomOut = 49,
        ZoomFull = 50,
        ZoomPrevious = 54,
        ToggleAllSignals = 65,
        ScrollVertical = 81,
        MouseInput = 96, // UserActionMouse
        KeyInput = 112,  // UserActionKeyboard
        SetWaveHeight = 128,
        SetWaveColor = 129,  // UserActionWaveSetColor
        SetWaveRadix = 130,  // UserActionWaveSetRadix
        SetWaveFormat = 131, // UserActionWaveSetFormat
        RenameWave = 132,
        ShowRange = 133,
        MarkerChanged = 134, // UserActionMarker
        ReorderWaves = 136,  // UserActionWaveReorder
        EditBus = 137,       // UserActionWaveBus
        ToggleShortNames = 138,
        AddSeparator = 139,
        EditGroup = 140,       // UserActionWaveGroup
        CopyNamesValues = 141, // UserActionCopyNameValue
        Find = 144,            // UserActionFind
        ShowFindSignal = 145,
        ShowFindValue = 146,
        ToggleSnap = 147, // of markers to transitions
        GoToSample = 160,
        TriggerTiming = 176,
        SetTimeUnit = 192, // UserActionTimeUnit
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
