#pragma once

#include "foundation/hand_over.h"

#include <functional>
#include <mutex>
#include <optional>
#include <QtGlobal>

/// What the viewer is doing while some of its controls rest.
enum class UiFeatures : quint32 {
    Load = 0,  // a file is loaded
    Edit = 1,  // a reload, a bus edit or a change of radix
    Close = 2, // the database is closed
};

/// Lets one such operation run at a time and disables its controls meanwhile.
///
/// An operation often ends in another thread than it began in, with the refresh that follows it.
class UiLocker
{
public:
    /// Disables or enables the controls of a feature; called in the GUI thread.
    using SetControls = std::function<void(UiFeatures feature, bool locked)>;

    explicit UiLocker(SetControls setControls) : setControls(std::move(setControls)) {}

    /// Waits until the operation before is over.
    void Lock(UiFeatures feature);
    /// Does nothing when another feature, or none, holds the lock.
    void Unlock(UiFeatures feature);

private:
    SetControls setControls;

    std::mutex mutex;
    bool taken = false;
    std::optional<UiFeatures> holder; // who may free it
    HandOver freed;                   // by the current holder
};
