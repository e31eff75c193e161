#include "amdflow/build/ip_gen_project_xil.h"

#include "config/dbg_cfg_ini.h"
#include "vendortool/links/shell_intf.h"
#include "vendortool/links/tcl_text.h"

#include <QThread>

int IPGenProjectXil::Create()
{
    BeginStep(ioProject ? FlowStep::CreateIoProject : FlowStep::CreateCoreProject);
    StartGui();
    QString reply;
    const int code = CreateAndSave(reply);
    if (code != 0)
        EmitLog(tr("Failed to create Vivado project.") + (reply.isEmpty() ? "" : "\n") + reply,
                LogMessage::Error, true);
    else if (part.isEmpty())
        EmitLog(tr("Project %1 successfully created.").arg(projectName));
    else
        EmitLog(tr("Project %1 for part %2 successfully created.").arg(projectName, part));
    return EndStep(code);
}

int IPGenProjectXil::CreateAndSave(QString &reply)
{
    const auto answersWithName = [&](const QString &command) {
        return shell->SendCmd(command, &reply) == 0 && reply == projectName;
    };
    const QString partOption = part.isEmpty() ? QString() : " -part " + TclWord(part);
    if (!answersWithName("create_project" + partOption + " -in_memory " + projectName))
        return LinkCode::unexpectedReply;
    shell->SendCmd("set_property target_language VHDL [current_project]");
    const QString save =
        QString("save_project_as %1 %2 -force").arg(projectName, TclQuoted(folder + '/' + projectName));
    return answersWithName(save) ? 0 : LinkCode::unexpectedReply;
}

/// For a developer who wants to watch the build.
void IPGenProjectXil::StartGui()
{
    for (const int wait : DbgCfgIni().StartGuiWaits()) {
        const int seconds = std::max(wait, 0);
        EmitLog(tr("Starting Vivado GUI (and waiting for %1 seconds)...").arg(seconds));
        shell->SendCmd("start_gui");
        QThread::sleep(seconds);
    }
}

int IPGenProjectXil::Close()
{
    const int code = shell->SendCmd("close_project");
    EmitLog((code == 0 ? tr("Project %1 successfully closed.") : tr("Failed to close project %1."))
                .arg(projectName));
    return code;
}
