#include "scripting/console/qtcl_console.h"

#include "scripting/ch_main.h"

#include <QDir>
#include <QRegularExpression>

/// The longest end of the text that names a folder; empty when none does. Where the path begins in a line of
/// Tcl can't be told otherwise, since it may hold blanks.
static QString FolderAtEnd(const QString &text)
{
    for (qsizetype start = 0; start < text.size(); ++start) {
        if (QFileInfo(text.sliced(start)).isDir())
            return text.sliced(start);
    }
    return {};
}

QtclConsole::QtclConsole(QWidget *parent, const QString &welcomeText) : QConsole(parent, welcomeText)
{
    interp.SetHistory(&getHistory());
    connect(&interp, &TclInterp::ClearConsole, this, &QConsole::ClearConsole);
    connect(&interp, &TclInterp::Output, this, &QConsole::AppendText);
    connect(&interp, &TclInterp::MessageChannel, this, &QConsole::MessageChannel);
    setPrompt("tcl> ", false);
}

void QtclConsole::SetScriptCmdHandler(chMain *newRoot)
{
    root = newRoot;
    interp.SetScriptCmdHandler(root);
}

void QtclConsole::LoadPackage(const QString &fileName)
{
    loadingPackage = true;
    sourceScript(fileName, false, true);
    loadingPackage = false;
    ClearHistory();
}

bool QtclConsole::isCommandComplete(const QString &command)
{
    return commandsManager::CommandComplete(command + '\n'); // a backslash may end the line
}

/// A line begun inside a client's command would wait for that command, which waits for the line.
bool QtclConsole::IsBusy() const { return evaluating || (root && root->IsTurnUnderWay()); }

TclResult QtclConsole::Eval(const QString &script)
{
    const auto setEvaluating = [this](bool value) {
        evaluating = value;
        if (root)
            root->setConsoleLineRuns(value);
    };
    setEvaluating(true);
    const TclResult result = interp.Eval(script, !loadingPackage);
    setEvaluating(false);
    return result;
}

QString QtclConsole::interpretCommand(const QString &command, int *code)
{
    if (IsBusy()) {
        *code = TclResult::Error;
        return "Command cannot be executed!";
    }
    if (command.isEmpty())
        return {};
    const QString script = CommandPreProcessor(command);
    const TclResult result = Eval(script);
    *code = result.code;
    QConsole::interpretCommand(script, code);
    return result.text;
}

QString QtclConsole::CommandPreProcessor(const QString &command) const
{
    const qsizetype number = command.startsWith('!') ? command.sliced(1).toInt() : 0;
    return getHistory().value(number - 1, command);
}

QStringList QtclConsole::suggestCommand(const QString &command, QString &prefix)
{
    static const QRegularExpression lastWord(R"((?:^|[\[{;\n])\s*([\w:]*)$)");
    const QRegularExpressionMatch match = lastWord.match(command);
    if (IsBusy() || !match.hasMatch())
        return {};
    prefix = command.first(match.capturedStart(1));
    const TclResult names = Eval(QString("info commands %1*").arg(match.captured(1)));
    QStringList candidates = names.code == 0 ? names.text.split(' ', Qt::SkipEmptyParts) : QStringList();
    candidates.sort();
    return candidates;
}

QStringList QtclConsole::suggestPath(const QString &line, QString &prefix)
{
    if (IsBusy())
        return {};
    prefix = line;
    QString folder = FolderAtEnd(line);
    QString namePart;
    if (folder.isEmpty() && line.contains('/')) {
        prefix = line.first(line.lastIndexOf('/') + 1);
        namePart = line.sliced(prefix.size());
        folder = FolderAtEnd(prefix);
    }
    if (!folder.isEmpty() && !prefix.endsWith('/'))
        prefix += '/';
    const QString beginning = folder.isEmpty() ? "/" : "";

    const auto kinds = QDir::Dirs | QDir::Files | QDir::Hidden | QDir::NoDotAndDotDot | QDir::CaseSensitive;
    QStringList candidates;
    for (const QFileInfo &entry :
         QDir(beginning + folder).entryInfoList({namePart + '*'}, kinds, QDir::Name | QDir::DirsFirst))
        candidates += beginning + entry.fileName() + (entry.isDir() ? "/" : "");
    return candidates;
}
