#pragma once

#include "foundation/commands/script_cmd.h"

/// The root of the tree of handlers: every script command comes in here.
class chMain : public QObject, public ScriptCmdHandler
{
    Q_OBJECT

public:
    using QObject::QObject;

    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override;

signals:
    /// What a message box would say while boxes are switched off.
    void MessageChannel(const QString &text);
    /// A script asks the program to close.
    void CloseApp();
};
