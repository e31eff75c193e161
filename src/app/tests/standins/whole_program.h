#pragma once

#include "app/main_window.h"
#include "foundation/widgets/log_window.h"
#include "scripting/tests/standins/console_user.h"

#include <QPlainTextEdit>

/// The whole program, as main makes it.
struct WholeProgram {
    explicit WholeProgram(bool localServer)
    {
        project.SetLocalServer(localServer);
        Neighbours neighbours = MakeNeighbours(project);
        neighbours.initClt.reset(); // its port is the same for all programs of the user
        root = neighbours.scriptRoot.get();
        vivado = neighbours.vivadoIntf.get();
        debugging = neighbours.designDebugging.get();
        window =
            std::make_unique<MainWindow>(project, log, std::move(neighbours), MainAppArgParser({"test"}));
        window->show();
    }

    QString Run(const QString &line) const { return Tcl(*window->findChild<QConsole *>(), line); }
    QString Log() const
    {
        QString text;
        for (const QPlainTextEdit *view : window->findChildren<QPlainTextEdit *>())
            text += view->toPlainText();
        return text;
    }

    MainAppCfgDB project;
    LogWindow log;
    chMain *root;
    VivadoIntf *vivado;
    DesignDebugging *debugging;
    std::unique_ptr<MainWindow> window;
};
