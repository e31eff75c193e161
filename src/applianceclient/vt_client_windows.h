#pragma once

#include "foundation/results/zem_res.h"

#include <functional>

class VtCfgLink;

/// The windows that the client opens. They stand in a library above it, which fills these in.
///
/// Each is called in the GUI thread and returns when its window is closed. One that isn't set opens nothing.
struct VtClientWindows {
    std::function<void()> addDialog;
    std::function<void(VtCfgLink *link)> connectionDialog;
    std::function<void(VtCfgLink *link)> adminPanel;

    /// Downloads a file of that link straight into the folder, shows the progress and tells of a cancel.
    /// When it isn't set, the copy runs without a window.
    std::function<ZemRes(VtCfgLink *link, const QString &remotePath, const QString &folder, bool &cancelled)>
        copyWithProgress;
};
