#pragma once

#include "foundation/hand_over.h"
#include "signaldb/decoder/value_type.h"
#include "waveviewer/actions/user_action.h"

#include <atomic>
#include <QPoint>
#include <QString>
#include <tuple>

// The requests that carry parameters.

class UserActionFind : public UserActionWith<UserActionFind>
{
public:
    enum class Target { AnyEdge, RisingEdge, FallingEdge, Trigger, Marker, Signal };

    explicit UserActionFind(Target target, bool forward = true, const QString &signalName = {})
        : UserActionWith(FromWavePane, Find, WorkerThread), target(target), forward(forward),
          signalName(signalName)
    {
    }

    Target getTarget() const { return target; }
    bool getForward() const { return forward; }
    /// Not compared.
    QString getSignalName() const { return signalName; }

    auto Compared() const { return std::tie(target, forward); }

private:
    Target target;
    bool forward;
    QString signalName;
};

class UserActionKeyboard : public UserActionWith<UserActionKeyboard>
{
public:
    UserActionKeyboard(Source source, int key, bool press, Qt::KeyboardModifiers modifiers)
        : UserActionWith(source, KeyInput, WorkerThread), key(key), press(press), modifiers(modifiers)
    {
    }

    /// A Qt::Key.
    int getKey() const { return key; }
    /// Pressed, not let go.
    bool getKeyPress() const { return press; }
    /// Held at that moment.
    Qt::KeyboardModifiers getModifiers() const { return modifiers; }

    auto Compared() const { return std::tie(key, press, modifiers); }

private:
    int key;
    bool press;
    Qt::KeyboardModifiers modifiers;
};

/// What becomes of a load: kept by whoever asked for it, and by the action until it is deleted.
class LoadFileResult
{
public:
    /// Returns when the load is over or was refused: whether the file is open now.
    bool Wait(WaitEvents events = WaitEvents::All) const
    {
        done.Wait(events);
        return *success;
    }
    bool IsDone() const { return done.IsDone(); }

private:
    friend class UserActionLoadFile;

    HandOver done;
    std::shared_ptr<std::atomic<bool>> success = std::make_shared<std::atomic<bool>>(false);
};

class UserActionLoadFile : public UserActionWith<UserActionLoadFile>
{
public:
    explicit UserActionLoadFile(const QString &fileName)
        : UserActionWith(FromWindow, LoadFile, WorkerThread), fileName(fileName)
    {
    }
    /// Ends the waiting, also for an action that nobody handled.
    ~UserActionLoadFile() override { result.done.MarkDone(); }

    QString getFileName() const { return fileName; }
    void setSuccess(bool value) { *result.success = value; }
    /// Who asks for the result waits for it, so the queue never takes the action for a repeat.
    LoadFileResult getResult()
    {
        awaited = true;
        return result;
    }
    bool IsAwaited() const { return awaited; }

    auto Compared() const { return std::tie(fileName); }

private:
    QString fileName;
    LoadFileResult result;
    bool awaited = false;
};

/// What happens to a marker at a column of the wave area.
class UserActionMarker : public UserActionWith<UserActionMarker>
{
public:
    enum class Change { Add, MoveCurrent };

    UserActionMarker(Change change, int column)
        : UserActionWith(FromWavePane, ChangeMarker, WorkerThread), change(change), column(column)
    {
    }

    Change getChange() const { return change; }
    int getColumn() const { return column; }

    auto Compared() const { return std::tie(change, column); }

private:
    Change change;
    int column;
};

class UserActionMouse : public UserActionWith<UserActionMouse>
{
public:
    enum class Event { Press, Move, Release };

    UserActionMouse(Source source, Event event, const QPoint &position, Qt::MouseButton button,
                    Qt::KeyboardModifiers modifiers)
        : UserActionWith(source, MouseInput,
                         event == Event::Release && button == Qt::RightButton ? GuiThread // opens a menu
                                                                              : WorkerThread),
          event(event), position(position), button(button), modifiers(modifiers)
    {
    }

    Event getEvent() const { return event; }
    QPoint getPosition() const { return position; }
    /// The one pressed or let go.
    Qt::MouseButton getButton() const { return button; }
    /// Held at that moment.
    Qt::KeyboardModifiers getModifiers() const { return modifiers; }

    auto Compared() const { return std::tie(event, position, button, modifiers); }

private:
    Event event;
    QPoint position;
    Qt::MouseButton button;
    Qt::KeyboardModifiers modifiers;
};

class UserActionWheel : public UserActionWith<UserActionWheel>
{
public:
    UserActionWheel(Source source, const QPoint &turned, Qt::KeyboardModifiers modifiers)
        : UserActionWith(source, WheelInput, WorkerThread), turned(turned), modifiers(modifiers)
    {
    }

    /// In eighths of a degree.
    QPoint getTurned() const { return turned; }
    /// Held at that moment.
    Qt::KeyboardModifiers getModifiers() const { return modifiers; }

    auto Compared() const { return std::tie(turned, modifiers); }

private:
    QPoint turned;
    Qt::KeyboardModifiers modifiers;
};

class UserActionTimeUnit : public UserAction
{
public:
    explicit UserActionTimeUnit(const QString &unit)
        : UserAction(FromWavePane, SetTimeUnit, WorkerThread), unit(unit)
    {
    }

    QString getUnit() const { return unit; }

private:
    QString unit;
};

/// Which colours of a row are meant.
enum class ColorKind { Name, Value, Wave, All, Default };

class UserActionWaveSetColor : public UserActionWith<UserActionWaveSetColor>
{
public:
    explicit UserActionWaveSetColor(ColorKind kind)
        : UserActionWith(FromWavePane, SetWaveColor, WorkerThread), kind(kind)
    {
    }

    ColorKind getKind() const { return kind; }

    auto Compared() const { return std::tie(kind); }

private:
    ColorKind kind;
};

class UserActionWaveSetRadix : public UserActionWith<UserActionWaveSetRadix>
{
public:
    explicit UserActionWaveSetRadix(ValueRadix radix)
        : UserActionWith(FromWavePane, SetWaveRadix, WorkerThread), radix(radix)
    {
    }

    ValueRadix getRadix() const { return radix; }

    auto Compared() const { return std::tie(radix); }

private:
    ValueRadix radix;
};
