#pragma once

#include "foundation/hand_over.h"
#include "waveviewer/actions/user_action.h"

#include <atomic>
#include <QPoint>
#include <QString>
#include <tuple>

// The requests that carry parameters. All flags start as false.

class UserActionCopyNameValue : public UserActionWith<UserActionCopyNameValue>
{
public:
    using UserActionWith::UserActionWith;

    bool getCopyName() const { return copyName; }
    void setCopyName(bool value) { copyName = value; }
    bool getCopyValue() const { return copyValue; }
    void setCopyValue(bool value) { copyValue = value; }

    auto Compared() const { return std::tie(copyName, copyValue); }

private:
    bool copyName = false;
    bool copyValue = false;
};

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
    UserActionKeyboard(Source source, Type type) : UserActionWith(source, type, WorkerThread) {}

    /// A Qt::Key.
    int getKey() const { return key; }
    void setKey(int value) { key = value; }
    /// Pressed, not let go.
    bool getKeyPress() const { return keyPress; }
    void setKeyPress(bool value) { keyPress = value; }
    /// Held at that moment.
    Qt::KeyboardModifiers getModifiers() const { return modifiers; }
    void setModifiers(Qt::KeyboardModifiers value) { modifiers = value; }

    auto Compared() const { return std::tie(key, keyPress, modifiers); }

private:
    int key = 0;
    bool keyPress = false;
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
    UserActionLoadFile(Source source, Type type, ThreadType threadType, const QString &fileName)
        : UserActionWith(source, type, threadType), fileName(fileName)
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

class UserActionMarker : public UserActionWith<UserActionMarker>
{
public:
    UserActionMarker(Source source, Type type) : UserActionWith(source, type, WorkerThread) {}

    bool getUsePos() const { return usePos; }
    void setUsePos(bool value) { usePos = value; }
    int getPos() const { return pos; }
    void setPos(int value) { pos = value; }
    bool getAdd() const { return add; }
    void setAdd(bool value) { add = value; }
    bool getRemove() const { return remove; }
    void setRemove(bool value) { remove = value; }
    bool getToggleLock() const { return toggleLock; }
    void setToggleLock(bool value) { toggleLock = value; }
    bool getMoved() const { return moved; }
    void setMoved(bool value) { moved = value; }

    auto Compared() const { return std::tie(usePos, pos, add, remove, toggleLock, moved); }

private:
    bool usePos = false;
    int pos = 0;
    bool add = false;
    bool remove = false;
    bool toggleLock = false;
    bool moved = false;
};

class UserActionMouse : public UserActionWith<UserActionMouse>
{
public:
    using UserActionWith::UserActionWith;

    Qt::MouseButton getButton() const { return button; }
    void setButton(Qt::MouseButton value) { button = value; }
    QPoint getPosition() const { return position; }
    void setPosition(const QPoint &value) { position = value; }
    bool getPress() const { return press; }
    void setPress(bool value) { press = value; }
    bool getRelease() const { return release; }
    void setRelease(bool value) { release = value; }
    bool getMove() const { return move; }
    void setMove(bool value) { move = value; }
    bool getScroll() const { return scroll; }
    void setScroll(bool value) { scroll = value; }
    QPoint getScrollAngleDelta() const { return scrollAngleDelta; }
    void setScrollAngleDelta(const QPoint &value) { scrollAngleDelta = value; }
    /// Held at that moment.
    Qt::KeyboardModifiers getModifiers() const { return modifiers; }
    void setModifiers(Qt::KeyboardModifiers value) { modifiers = value; }

    auto Compared() const
    {
        return std::tie(button, position, press, release, move, scroll, scrollAngleDelta, modifiers);
    }

private:
    Qt::MouseButton button = Qt::NoButton;
    QPoint position;
    bool press = false;
    bool release = false;
    bool move = false;
    bool scroll = false;
    QPoint scrollAngleDelta;
    Qt::KeyboardModifiers modifiers;
};

class UserActionTimeUnit : public UserAction
{
public:
    UserActionTimeUnit() : UserAction(FromWavePane, SetTimeUnit, WorkerThread) {}

    QString getUnit() const { return unit; }
    void setUnit(const QString &value) { unit = value; }

private:
    QString unit;
};

class UserActionWaveBus : public UserActionWith<UserActionWaveBus>
{
public:
    UserActionWaveBus(Source source, Type type) : UserActionWith(source, type, WorkerThread) {}

    bool getCreate() const { return create; }
    void setCreate(bool value) { create = value; }
    bool getSplit() const { return split; }
    void setSplit(bool value) { split = value; }
    bool getSwap() const { return swap; }
    void setSwap(bool value) { swap = value; }

    auto Compared() const { return std::tie(create, split, swap); }

private:
    bool create = false;
    bool split = false;
    bool swap = false;
};

class UserActionWaveGroup : public UserActionWith<UserActionWaveGroup>
{
public:
    using UserActionWith::UserActionWith;

    bool getMake() const { return make; }
    void setMake(bool value) { make = value; }
    bool getSplit() const { return split; }
    void setSplit(bool value) { split = value; }

    auto Compared() const { return std::tie(make, split); }

private:
    bool make = false;
    bool split = false;
};

class UserActionWaveReorder : public UserActionWith<UserActionWaveReorder>
{
public:
    using UserActionWith::UserActionWith;

    bool getCutWave() const { return cutWave; }
    void setCutWave(bool value) { cutWave = value; }
    bool getCopyWave() const { return copyWave; }
    void setCopyWave(bool value) { copyWave = value; }
    bool getPasteWave() const { return pasteWave; }
    void setPasteWave(bool value) { pasteWave = value; }
    bool getDeleteWave() const { return deleteWave; }
    void setDeleteWave(bool value) { deleteWave = value; }
    bool getSwapWaves() const { return swapWaves; }
    void setSwapWaves(bool value) { swapWaves = value; }

    auto Compared() const { return std::tie(cutWave, copyWave, pasteWave, deleteWave, swapWaves); }

private:
    bool cutWave = false;
    bool copyWave = false;
    bool pasteWave = false;
    bool deleteWave = false;
    bool swapWaves = false;
};

class UserActionWaveSetColor : public UserActionWith<UserActionWaveSetColor>
{
public:
    UserActionWaveSetColor(Source source, UserAction::Type type) : UserActionWith(source, type, WorkerThread)
    {
    }

    /// Which colours are meant, not the type of the action.
    quint32 getType() const { return colorType; }
    void setType(quint32 value) { colorType = value; }

    auto Compared() const { return std::tie(colorType); }

private:
    quint32 colorType = 0;
};

class UserActionWaveSetFormat : public UserActionWith<UserActionWaveSetFormat>
{
public:
    using UserActionWith::UserActionWith;

    /// 0 literal, 1 analog.
    quint8 getFormat() const { return format; }
    void setFormat(quint8 value) { format = value; }

    auto Compared() const { return std::tie(format); }

private:
    quint8 format = 0;
};

class UserActionWaveSetRadix : public UserActionWith<UserActionWaveSetRadix>
{
public:
    UserActionWaveSetRadix(Source source, Type type) : UserActionWith(source, type, WorkerThread) {}

    /// A ValueRadix.
    quint8 getRadix() const { return radix; }
    void setRadix(quint8 value) { radix = value; }

    auto Compared() const { return std::tie(radix); }

private:
    quint8 radix = 2;
};
