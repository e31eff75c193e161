#include "app/ch_project.h"

#include "app/main_window.h"
#include "foundation/commands/script_setters.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/results/message_code.h"
#include "scripting/sce_transfer_project_file.h"

#include <QDir>
#include <QSaveFile>

namespace
{
/// What the user is told while this lives: for a script that fails, it is the reason.
class Told
{
public:
    Told()
    {
        QObject::connect(UserFeedback::GetInstance(), &UserFeedback::ShowDialogMessage, &receiver,
                         [this](const QString &, const QString &message) { text = message.trimmed(); });
    }

    QString text;

private:
    QObject receiver;
};
} // namespace

static ScriptAnswer HandleNew(MainWindow &window, const QStringList &words)
{
    if (words.size() != 4 || words[1].isEmpty())
        return ScriptAnswer::Refusal(
            "Missing parameters.\n"
            "The command new requires these four parameters:\n"
            "   project_type       : possible values are netlist or rtl\n"
            "   project_name       : project name without spaces or special characters\n"
            "   destination_folder : folder where the project file will be created\n"
            "   platform_name      : possible values are ZP-A, ZP-B, ZP-C or Vantel");
    const QString &type = words[0], &name = words[1], &folder = words[2], &platform = words[3];
    if (type != "netlist" && type != "rtl")
        return ScriptAnswer::Refusal("Error: project_type must be netlist or rtl");
    if (!QStringList{"ZP-A", "ZP-B", "ZP-C", "Vantel"}.contains(platform))
        return ScriptAnswer::Refusal("Error: platform_name must be ZP-A, , ZP-B, ZP-C or Vantel");
    if (name.contains(' '))
        return ScriptAnswer::Refusal("Error: project_name must not contain spaces");
    if (!QFileInfo(folder).isDir())
        return ScriptAnswer::Refusal(QString("Error: destination_folder '%1' does not exist.").arg(folder));

    const QString project = QString("%1 project '%2' in folder %3").arg(type, name, folder);
    Told told;
    if (window.CreateProject(type, name, folder, platform) != 0)
        return ScriptAnswer::Refusal(WithReason("Failed to create " + project, told.text));
    return QString("Created " + project);
}

static ScriptAnswer HandleOpen(MainWindow &window, const QString &path)
{
    Told told;
    const int code = window.LoadProjectFile(path, MainWindow::Quiet | MainWindow::SendNow);
    if (code != 0) {
        QFile file(path); // a quiet load doesn't tell why it can't be opened
        const QString reason = file.open(QIODevice::ReadOnly) ? told.text : file.errorString();
        return ScriptAnswer::Refusal(
            WithReason(QString("Failed to load project file '%1'").arg(path), reason), code);
    }
    return QString("Successfully loaded project file '%1'").arg(path);
}

/// To choose no name is no error for the window, but nothing is written then.
static ScriptAnswer SaveAnswer(int code, bool written, const QString &path, const QString &reason)
{
    if (written)
        return QString("Successfully saved project file '%1'").arg(path);
    return ScriptAnswer::Refusal(WithReason(QString("Failed to save project file '%1'").arg(path), reason),
                                 code ? code : MessageCode::ProjectNotSaved);
}

static ScriptAnswer HandleSave(MainWindow &window)
{
    Told told;
    bool written = false;
    const int code = window.SaveProjectFile(&written);
    const QString path = window.GetProjectFile();
    return SaveAnswer(code, written, path, path.isEmpty() ? "No project is open." : told.text);
}

static ScriptAnswer HandleSaveAs(MainWindow &window, const QString &path)
{
    Told told;
    bool written = false;
    const int code = window.SaveProjectFileAs(path, &written);
    return SaveAnswer(code, written, path, path.isEmpty() ? "It has no name." : told.text);
}

static ScriptAnswer HandleTransfer(const QString &folder, ScriptCmdExtension *extension)
{
    auto *const upload = dynamic_cast<SceTransferProjectFile *>(extension);
    if (!upload)
        return ScriptAnswer::MissingExtension();
    const QString path = QDir::cleanPath(folder + '/' + upload->getFileName());
    upload->setFileName(path);

    // The name is the client's.
    const bool belowFolder = !folder.isEmpty() && path.startsWith(QDir::cleanPath(folder) + '/');
    QSaveFile file(path);
    if (!belowFolder || !file.open(QIODevice::WriteOnly))
        return ScriptAnswer::Refusal(
            WithReason(QString("Failed to open project file '%1' for write").arg(path),
                       belowFolder ? file.errorString() : "It isn't below the folder of an open session."),
            MessageCode::ProjectNotCreated);
    const QByteArray content = upload->getFileContent();
    const bool written = file.write(content) == content.size() && file.flush() && file.commit();
    return written ? ScriptAnswer() : SaveAnswer(0, false, path, file.errorString());
}

/// The current folder follows the project. What isn't there counts from where the program was started.
QString chProject::Found(const QString &path) const
{
    const QString fromStart = QDir(startFolder).filePath(path);
    return !QFile::exists(path) && QFileInfo(fromStart).isFile() ? fromStart : path;
}

void chProject::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    if (cmd->LocalContext() != "project")
        return;
    cmd->ContextDown(1);

    const QString command = cmd->getName() + ' ' + cmd->LocalContext();
    ScriptAnswer answer;
    if (command == "execute new") {
        answer = HandleNew(*window, cmd->Words());
    } else if (command == "execute open") {
        answer = HandleOpen(*window, Found(cmd->Text()));
    } else if (command == "execute save") {
        answer = HandleSave(*window);
    } else if (command == "execute save_as") {
        // The name by which the project was opened still means it.
        const QString path = cmd->Text();
        const QString open = window->GetProjectFile();
        answer = HandleSaveAs(*window, QFileInfo(Found(path)) == QFileInfo(open) ? open : path);
    } else if (command == "execute close") {
        window->CloseProject(false);
        answer = "Project closed.";
    } else if (command == "execute transfer") {
        answer = HandleTransfer(window->VantelTargetFolder(), cmd->getScriptCmdExtension());
    } else if (command == "get_property changed") {
        answer = ScriptAnswer::Flag(window->ProjectFileChanged());
    } else {
        return UnsupportedCmdForContext(cmd, reply);
    }
    answer.Give(cmd, reply);
}
