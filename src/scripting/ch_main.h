#pragma once

#include "foundation/commands/panel_script_handler.h"

#include <condition_variable>
#include <mutex>

class VantelIntf;

/// The root of the tree of handlers: every script command comes in here. It answers a few itself, and puts
/// the stored context in front of the others.
///
/// A handler may wait and deliver events meanwhile, and counts on no other command running there. So the
/// console and the automation clients take turns.
class chMain : public QObject, public ScriptCmdHandler
{
    Q_OBJECT

public:
    enum Issuer { Console, Automation };

    using QObject::QObject;

    /// For the access to registers. Null while there is none.
    void SetVantelIntf(VantelIntf *newVantelIntf) { vantelIntf = newVantelIntf; }

    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override;

    /// For the threads of the front ends. Waits for those who came before, and runs the work, which calls
    /// Handle once or several times, in the GUI thread. Automation doesn't change the context under a console
    /// line. False when the program is closing and the work didn't run.
    bool RunInTurn(Issuer issuer, const std::function<void()> &work);
    /// No turn begins any more, and who waits for one gives up.
    void Close();

    // For the console, in the GUI thread.
    bool IsTurnUnderWay() const { return turnUnderWay; }
    void setConsoleLineRuns(bool runs);

    static constexpr char closingMessage[] = "The program is closing.";

signals:
    /// What a message box would say while boxes are switched off.
    void MessageChannel(const QString &text);
    /// A script asks the program to close.
    void CloseApp(int exitCode = 0);
    /// A script is about to work with this panel, the first word of the context. Asking alone doesn't count.
    void WorksWith(const QString &panel);
    /// A script shows or hides the main window.
    void ShowGui(bool visible);
    /// What changes from now on is the line's work.
    void ConsoleLineBegins();
    /// The user can type again.
    void ConsoleLineEnded();
    /// Sent by Close.
    void Closing();

private:
    bool HandleRootCommand(ScriptCmd *cmd, ScriptCmdReply *reply);
    ScriptAnswer HandleShowGui(const QString &word);

    VantelIntf *vantelIntf = nullptr;
    QString storedContext;
    bool turnUnderWay = false;
    bool consoleLineRuns = false;

    std::mutex turnMutex;
    std::condition_variable turnChanged;
    quint64 nextTicket = 0;
    quint64 servedTicket = 0;
    bool closing = false; // written in the GUI thread only
};
