#pragma once

#include "app/main_window.h"
#include "foundation/widgets/log_window.h"
#include "scripting/tests/standins/console_user.h"

#include <QAction>
#include <QPlainTextEdit>

/// The whole program, as main makes it.
struct WholeProgram {
    /// Without a command line the window is shown at once, and not only when events are delivered.
    explicit WholeProgram(bool localServer, const QStringList &arguments = {})
        : neighbours(ForProbe(current, localServer)),
          window(std::make_unique<MainWindow>(current, log, neighbours,
                                              MainAppArgParser(QStringList{"test"} + arguments)))
    {
        if (arguments.isEmpty())
            window->show();
    }
    QAction *Action(const char *name) const { return window->findChild<QAction *>(name); }

    QString Run(const QString &line) const { return Tcl(*window->findChild<QConsole *>(), line); }
    QString Log() const
    {
        QString text;
        for (const QPlainTextEdit *view : window->findChildren<QPlainTextEdit *>())
            text += view->toPlainText();
        return text;
    }

    CurrentProject current;
    MainAppCfgDB &project = *current.Cfg();
    LogWindow log;
    Neighbours neighbours;
    std::unique_ptr<MainWindow> window;
    chMain *const root = &neighbours.scriptRoot;
    VivadoIntf *const vivado = &neighbours.vivadoIntf;
    VantelClientIntf *const vantel = &neighbours.vantelIntf;
    CaptureControl *const captures = &neighbours.captureControl;
    DesignDebugging *const debugging = &neighbours.designDebugging;

private:
    static CurrentProject &ForProbe(CurrentProject &project, bool localServer)
    {
        project.Cfg()->SetLocalServer(localServer);
        return project;
    }
};
