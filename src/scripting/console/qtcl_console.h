#pragma once

#include "scripting/console/q_console.h"
#include "scripting/tcl/tcl_interp.h"

/// The console that speaks Tcl. "!2" stands for the second line of the history.
class QtclConsole : public QConsole
{
    Q_OBJECT

public:
    QtclConsole(QWidget *parent, const QString &welcomeText);

    /// The root outlives the console.
    void SetScriptCmdHandler(chMain *newRoot);
    /// For a file that only defines procedures. No event is delivered: the program isn't wired yet.
    void LoadPackage(const QString &fileName);
    void EndInterpreter() { interp.End(); }

protected:
    bool isCommandComplete(const QString &command) override;
    QString interpretCommand(const QString &command, int *code) override;
    QStringList suggestCommand(const QString &command, QString &prefix) override;
    QStringList suggestPath(const QString &line, QString &prefix) override;

private:
    QString CommandPreProcessor(const QString &command) const;
    bool IsBusy() const;
    TclResult Eval(const QString &script);

    chMain *root = nullptr;
    bool evaluating = false;
    bool loadingPackage = false;
    TclInterp interp;
};
