#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

class QWidget;

// Uses of the job's wait. An error that follows an "Abort" counts as told: it needs no box.

/// For whom the user sees the program wait.
QString PeerName(const VtCfgLink *link);

/// "Abort" requests the stop, and cuts off whatever keeps the engine's queue meanwhile. False after it.
bool WaitForAppliance(const QString &peer, const HandOver &done, std::stop_source stop);
/// For a window that is closed already: calls that hang are cut off unasked.
void WaitImpatiently(const HandOver &done);

/// Makes calls to an appliance, for the GUI thread beside it. An answer within the first time disturbs no
/// caller with events.
ZemRes AskAppliance(const QString &peer, const std::function<ZemRes()> &question,
                    std::chrono::milliseconds undisturbed = {});

/// The engine logs a failure, but the log lies behind the window. No second box follows one of the engine's.
void WarnIfFailed(QWidget *window, const ZemRes &result, const QString &outcome);

/// Returns when the engine is through with the command, and has reported what failed. From any thread.
ZemRes RunCmd(const VtCmdEmit &send, VtCmd *command);

/// Whether the user has been told of the last entry that has a code.
inline bool LastCodeHandled(const ZemRes &result)
{
    for (qsizetype i = result.ErrCount() - 1; i >= 0; --i)
        if (result.ErrAt(i).getErr() != 0)
            return result.ErrAt(i).getHandled();
    return false;
}
