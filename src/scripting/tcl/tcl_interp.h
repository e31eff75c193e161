#pragma once

#include "foundation/commands/script_cmd.h"
#include "scripting/tcl/tcl_interp_thread.h"

#include <QStringDecoder>

class chMain;

/// The Tcl interpreter as the GUI thread sees it, and its built-in commands, of which set_property,
/// get_property and execute lead to the root of the handlers.
class TclInterp : public QObject
{
    Q_OBJECT

public:
    TclInterp();

    /// Both outlive the interpreter, and are set while no script runs.
    void SetScriptCmdHandler(chMain *newRoot);
    void SetHistory(const QStringList *newHistory) { history = newHistory; }

    /// Returns when the script has ended, or the program closes. Events but user input are delivered
    /// meanwhile; a script that goes without must need nothing of the GUI thread. After `exit` the program is
    /// asked to close.
    TclResult Eval(const QString &script, bool deliverEvents);
    /// Cancels what runs, and delivers events until the interpreter is gone.
    void End() { worker.End(); }

signals:
    void ClearConsole();
    /// What a script writes, in pieces that needn't be whole lines.
    void Output(const QString &text);
    void MessageChannel(const QString &msg);

private:
    void ShowOutput();

    // These run in the interpreter's thread.
    void RegisterCallBacks(commandsManager &commands);
    TclResult clearConsole(const QStringList &words);
    TclResult showHistory(const QStringList &words);
    TclResult set_property(const QStringList &words);
    TclResult get_property(const QStringList &words);
    TclResult execute(const QStringList &words);
    TclResult generic(ScriptCmd cmd);

    chMain *root = nullptr;
    const QStringList *history = nullptr;
    QStringDecoder decoder{QStringDecoder::Utf8}; // a piece may end inside a letter
    TclInterpThread worker;                       // last: it works with the rest until it is gone
};
