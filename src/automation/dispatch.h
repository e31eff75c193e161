#pragma once

#include "foundation/commands/script_cmd.h"

#include <atomic>
#include <functional>
#include <stop_token>

class chMain;
class ScriptCall;

/// The road from the server's threads to the script handlers, and what the calls on it share.
class Dispatch
{
public:
    explicit Dispatch(chMain &root) : root(root) {}

    /// Waits for the turn and runs the steps in the GUI thread, with no command of another between them. When
    /// the program is closing they run where they are, and each of their commands is refused.
    void Run(const std::function<void(ScriptCall &)> &steps);

    /// In the GUI thread.
    void Close();
    std::stop_token Closing() const { return closing.get_token(); }

private:
    friend ScriptCall;

    chMain &root;
    std::stop_source closing;
    std::atomic<bool> orEquationSelected = false;
};

/// The script commands of one call. They share one reply: an error stays until a later one replaces it.
class ScriptCall
{
public:
    explicit ScriptCall(Dispatch &dispatch) : dispatch(dispatch) {}

    /// For questions whose failure isn't this call's.
    ScriptCall Aside() const { return ScriptCall(dispatch); }

    /// Does nothing after a failure.
    void SelectContext(const QString &context);

    // Below the selected context, also after a failure. The answer is empty once the call has failed.
    QString Execute(const QString &name, const QStringList &words = {},
                    ScriptCmdExtension *extension = nullptr);
    QString Set(const QString &name, const QStringList &values)
    {
        return Handle({"set_property", name, values});
    }
    QString Set(const QString &name, const QString &value) { return Set(name, QStringList{value}); }
    QString Get(const QString &name) { return Handle({"get_property", name}); }
    void SetFlag(const QString &name, bool value) { Set(name, value ? "true" : "false"); }
    bool GetFlag(const QString &name) { return Get(name) == "true"; }

    /// Fails without a command.
    void Refuse(int code, const QString &message);

    bool Failed() const { return reply.getErrCode() != 0; }
    const ScriptCmdReply &getReply() const { return reply; }

    /// Which of a tab's two equations the calls for trigger signals mean. One choice for all clients.
    bool IsOrEquationSelected() const { return dispatch.orEquationSelected; }
    void setOrEquationSelected(bool selected) { dispatch.orEquationSelected = selected; }

private:
    QString Handle(ScriptCmd cmd);
    bool RefusedAsClosing();

    Dispatch &dispatch;
    ScriptCmdReply reply;
};
