#pragma once

#include <QWidget>

class chMain;
class QtclConsole;

/// The page on which the user types Tcl. Its interpreter has the package of resources/tcl_scripts loaded.
class TclConsoleWidget : public QWidget
{
    Q_OBJECT

public:
    explicit TclConsoleWidget(QWidget *parent = nullptr);
    ~TclConsoleWidget() override;

    /// The root outlives the console.
    void SetScriptCmdHandler(chMain *root);

private:
    void SourceZembrelTclPackFiles();

    QtclConsole *console;
};
