#pragma once

#include "applianceclient/commands/vt_cmd_emit.h"

class QWidget;

// A window talks to an appliance by commands, which leave through its signal VtCmdSignal and those of its
// owners.

/// When the appliance is slow, the user may close the modal window meanwhile, which ends a call that hangs.
void WaitForAnswer(const HandOver &done);
/// For a window that is closed already.
void WaitImpatiently(const HandOver &done);

/// The engine logs a failure, but the log lies behind the window. No second box follows one of the engine's.
void WarnIfFailed(QWidget *window, const ZemRes &result, const QString &outcome);

/// Returns when the engine is through with the command, and has reported what failed. From any thread.
template <typename Issuer>
ZemRes IssueCmd(Issuer *issuer, VtCmd *command)
{
    ZemRes result;
    command->setIssuerRes(&result);
    const HandOver done;
    command->setDone(done);
    command->setGuiThreadWaits(InGuiThread());
    VtCmdEmit emitter;
    QObject::connect(&emitter, &VtCmdEmit::VtCmdSignal, issuer, &Issuer::VtCmdSignal, Qt::DirectConnection);
    emitter.EmitCmd(command, false);
    WaitForAnswer(done);
    return result;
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
