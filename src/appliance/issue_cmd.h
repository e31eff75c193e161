#pragma once

#include "applianceclient/commands/vt_cmd_emit.h"

class QWidget;
class VantelClient;

/// When the appliance is slow, the user may close the window meanwhile: a modal one, which ends a command's
/// call that hangs, or the main window, which ends all of them.
void WaitForAnswer(const HandOver &done);
/// For a window that is closed already.
void WaitImpatiently(const HandOver &done);

/// Does work that calls an appliance, beside the GUI thread, which waits for it as above. Events are
/// delivered only when the answer takes longer than that time.
void AskAppliance(const std::function<void()> &question, std::chrono::milliseconds undisturbed = {});

/// The engine logs a failure, but the log lies behind the window. No second box follows one of the engine's.
void WarnIfFailed(QWidget *window, const ZemRes &result, const QString &outcome);

/// Returns when the engine is through with the command, and has reported what failed. From any thread.
ZemRes RunCmd(VtCmdEmit &emitter, std::unique_ptr<VtCmd> command);
ZemRes RunCmd(VantelClient &client, std::unique_ptr<VtCmd> command);

template <typename Issuer>
ZemRes IssueCmd(Issuer *issuer, VtCmd *command)
{
    VtCmdEmit emitter;
    QObject::connect(&emitter, &VtCmdEmit::VtCmdSignal, issuer, &Issuer::VtCmdSignal, Qt::DirectConnection);
    return RunCmd(emitter, std::unique_ptr<VtCmd>(command));
}

template <typename Issuer, typename Owner>
void PassCommandsOn(const Issuer *issuer, const Owner *owner)
{
    QObject::connect(issuer, &Issuer::VtCmdSignal, owner, &Owner::VtCmdSignal, Qt::DirectConnection);
}

/// Whether the user has been told of the last entry that has a code.
inline bool LastCodeHandled(const ZemRes &result)
{
    for (qsizetype i = result.ErrCount() - 1; i >= 0; --i)
        if (result.ErrAt(i).getErr() != 0)
            return result.ErrAt(i).getHandled();
    return false;
}
