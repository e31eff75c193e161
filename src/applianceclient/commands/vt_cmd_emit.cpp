/*
 * Hands a command to the engine, or records an error in it and deletes it when nothing is
 * connected, so no caller waits in vain.
 */
#include "applianceclient/commands/vt_cmd_emit.h"

#include <QMetaMethod>

void VtCmdEmit::EmitCmd(VtCmd *cmd, bool wait, bool)
{
    if (!isSignalConnected(QMetaMethod::fromSignal(&VtCmdEmit::VtCmdSignal))) {
        ZemRes lost;
        lost.AddErr("The command was not carried out, since nothing leads it to the engine.",
                    ZemResErr::Error, false);
        cmd->setRes(lost);
        delete cmd;
        return;
    }
    const HandOver done;
    if (wait) {
        // Must precede the emit, after which the engine may have deleted cmd.
        cmd->setDone(done);
        cmd->setGuiThreadWaits(InGuiThread());
    }
    emit VtCmdSignal(cmd);
    if (wait)
        done.Wait();
}
