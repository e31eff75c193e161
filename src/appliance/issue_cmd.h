#pragma once

#include "applianceclient/commands/vt_cmd_emit.h"

// A window talks to an appliance by commands, which leave through its signal VtCmdSignal and those of its
// owners.

/// Returns when the engine is through with the command, and has reported what failed. From any thread.
template <typename Issuer>
ZemRes IssueCmd(Issuer *issuer, VtCmd *command)
{
    ZemRes result;
    command->setIssuerRes(&result);
    VtCmdEmit emitter;
    QObject::connect(&emitter, &VtCmdEmit::VtCmdSignal, issuer, &Issuer::VtCmdSignal, Qt::DirectConnection);
    emitter.EmitCmd(command, true);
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
