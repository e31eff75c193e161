#include "app/ch_project.h"

#include "app/main_window.h"

/// A code other than 0 is that of the failure.
static void Answer(ScriptCmdReply *reply, int code, const char *done, const char *failed, const QString &path)
{
    if (code == 0)
        reply->setReply(QString("Successfully %1 project file '%2'").arg(done, path));
    else
        reply->setErrMsg(QString("Failed to %1 project file '%2'").arg(failed, path));
    reply->setErrCode(code);
}

void chProject::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    if (cmd->LocalContext() != "project")
        return;
    cmd->ContextDown(1);
    cmd->setHandled(true);

    const QString command = cmd->getName() + ' ' + cmd->LocalContext();
    const QString path = cmd->getArguments();
    if (command == "execute open") {
        const int code = window->LoadProjectFile(path, MainWindow::AddToRecentFiles | MainWindow::Quiet |
                                                           MainWindow::SendNow);
        Answer(reply, code, "loaded", "load", path);
    } else if (command == "execute save") {
        const int code = window->SaveProjectFile();
        Answer(reply, code, "saved", "save", window->GetProjectFile());
    } else if (command == "execute save_as") {
        Answer(reply, window->SaveProjectFileAs(path), "saved", "save", path);
    } else if (command == "execute close") {
        window->CloseProject(false);
        reply->setReply("Project closed.");
    } else if (command == "get_property changed") {
        reply->setReply(window->ProjectFileChanged() ? "true" : "false");
    } else {
        UnsupportedCmdForContext(cmd, reply);
    }
}
