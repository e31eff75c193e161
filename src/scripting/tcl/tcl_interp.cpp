#include "scripting/tcl/tcl_interp.h"

#include "scripting/ch_main.h"

#include <QDateTime>
#include <QDir>

static TclResult Usage(const QStringList &words, const QString &arguments)
{
    return {TclResult::Error, "Usage: " + words.first() + arguments + '\n'};
}

static TclResult ListCurrentFolder(const QStringList &)
{
    const QDir folder = QDir::current();
    const QFileInfoList entries = folder.entryInfoList(
        QDir::Dirs | QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDir::Name | QDir::DirsFirst);
    QString text = "Directory of : " + folder.absolutePath() + "\n\n";
    for (const QFileInfo &entry : entries)
        text += QString("%1 %2 %3 %4\n")
                    .arg(entry.lastModified().toString("dd/MM/yyyy hh:mm"), entry.isDir() ? "<DIR>" : "     ",
                         QString::number(entry.size()).rightJustified(10), entry.fileName());
    return {TclResult::Ok, text + QString("total %1\n").arg(entries.size())};
}

TclInterp::TclInterp() : worker([this](commandsManager &commands) { RegisterCallBacks(commands); })
{
    connect(&worker, &TclInterpThread::OutputWaits, this, &TclInterp::ShowOutput, Qt::QueuedConnection);
}

void TclInterp::SetScriptCmdHandler(chMain *newRoot)
{
    root = newRoot;
    connect(root, &chMain::MessageChannel, this, &TclInterp::MessageChannel);
    connect(root, &chMain::Closing, &worker, &TclInterpThread::Stop);
}

TclResult TclInterp::Eval(const QString &script, bool deliverEvents)
{
    const TclResult result = worker.Eval(script, deliverEvents);
    ShowOutput();
    if (result.exitCode && root)
        emit root->CloseApp(*result.exitCode);
    return result;
}

void TclInterp::ShowOutput()
{
    const QString text = decoder(worker.TakeOutput());
    if (!text.isEmpty())
        emit Output(text);
}

void TclInterp::RegisterCallBacks(commandsManager &commands)
{
    struct BuiltIn {
        const char *name;
        const char *helpText;
        TclResult (TclInterp::*run)(const QStringList &);
    };
    static const BuiltIn builtIns[] = {
        {"clear", "Clears the Tcl console", &TclInterp::clearConsole},
        {"history", "Shows the commands history", &TclInterp::showHistory},
        {"set_property", "Set a property", &TclInterp::set_property},
        {"get_property", "Get a property", &TclInterp::get_property},
        {"execute", "Execute an action", &TclInterp::execute},
    };
    for (const BuiltIn &builtIn : builtIns)
        commands.registerFunction(builtIn.name, builtIn.helpText, std::bind_front(builtIn.run, this));
    commands.registerFunction("dir", "Shows the directory content", ListCurrentFolder);
}

TclResult TclInterp::clearConsole(const QStringList &)
{
    RunInGuiThread([this] { emit ClearConsole(); });
    return {};
}

TclResult TclInterp::showHistory(const QStringList &words)
{
    if (words.size() > 1)
        return Usage(words, "");
    QString text;
    RunInGuiThread([&] {
        for (qsizetype i = 0; history && i < history->size(); ++i)
            text += QString::number(i + 1) + '\t' + QString(history->at(i)).replace('\n', "\\n") + '\n';
    });
    return {TclResult::Ok, text};
}

TclResult TclInterp::set_property(const QStringList &words)
{
    if (words.size() < 3)
        return Usage(words, " property_name property_values");
    return generic({"set_property", words[1], words.sliced(2)});
}

TclResult TclInterp::get_property(const QStringList &words)
{
    if (words.size() != 2)
        return Usage(words, " property_name");
    return generic({"get_property", words[1]});
}

TclResult TclInterp::execute(const QStringList &words)
{
    if (words.size() < 2)
        return Usage(words, " arguments");
    const QStringList arguments = words.sliced(2);
    QStringList cited = arguments;
    for (QString &argument : cited) {
        if (argument.contains(' '))
            argument = '"' + argument + '"';
    }
    return generic({"execute", words[1], arguments, cited.join(' ')});
}

TclResult TclInterp::generic(ScriptCmd cmd)
{
    if (!root)
        return {TclResult::Error, "The console isn't connected to the program."};
    TclResult result{TclResult::Error, chMain::closingMessage};
    root->RunInTurn(chMain::Console, [&] {
        ScriptCmdReply reply;
        root->Handle(&cmd, &reply);
        result = reply.getErrCode() == 0 ? TclResult{TclResult::Ok, reply.getReply()}
                                         : TclResult{TclResult::Error, reply.getErrMsg()};
        if (const QString message = ScriptCmdReply::getDialogMessage(); !message.isEmpty())
            result.text.prepend(message + '\n');
    });
    return result;
}
