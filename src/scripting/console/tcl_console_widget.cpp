#include "scripting/console/tcl_console_widget.h"

#include "foundation/app_version.h"
#include "scripting/console/qtcl_console.h"

#include <QDir>
#include <QTemporaryDir>
#include <QVBoxLayout>

TclConsoleWidget::TclConsoleWidget(QWidget *parent)
    : QWidget(parent), console(new QtclConsole(
                           this, QString("Welcome to %1-A Tcl console v%2<br>").arg(appName, AppVersion())))
{
    setObjectName("tclConsole_Widget");
    setFocusProxy(console);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(console);
    SourceZembrelTclPackFiles();
}

/// That delivers events, which must find page and console still whole.
TclConsoleWidget::~TclConsoleWidget() { console->EndInterpreter(); }

void TclConsoleWidget::SetScriptCmdHandler(chMain *root) { console->SetScriptCmdHandler(root); }

/// Tcl reads only real files.
void TclConsoleWidget::SourceZembrelTclPackFiles()
{
    const QTemporaryDir folder(QDir::tempPath() + "/ZembrelRuvirClient");
    if (folder.isValid()) {
        for (const QFileInfo &file : QDir(":/tcl_scripts/tcl_scripts").entryInfoList())
            QFile::copy(file.filePath(), folder.filePath(file.fileName()));
    }
    // Without a folder this names no file at all, rather than one in the current folder.
    console->LoadPackage(folder.isValid() ? folder.filePath("ZembrelTclPack.tcl") : QString());
}
