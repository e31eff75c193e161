#pragma once

#include "foundation/commands/script_cmd.h"

#include <QDir>

class MainWindow;

/// The script commands for the open project.
class chProject : public ScriptCmdHandler
{
public:
    explicit chProject(MainWindow *window) : window(window) {}

    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override;

private:
    QString Found(const QString &path) const;

    MainWindow *window;
    const QString startFolder = QDir::currentPath();
};
