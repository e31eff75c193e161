#pragma once

#include <QWidget>

class ScriptCmdHandler;

/// Where the user types script commands.
class TclConsoleWidget : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    /// The handler outlives the console.
    virtual void SetScriptCmdHandler(ScriptCmdHandler *root) = 0;
};
