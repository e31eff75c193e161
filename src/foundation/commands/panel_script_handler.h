#pragma once

#include "foundation/commands/script_cmd.h"

#include <functional>
#include <limits>
#include <optional>
#include <vector>

/// What a script command comes to: a text, or a code other than 0 with a message.
struct ScriptAnswer {
    ScriptAnswer(const QString &text = {}) : text(text) {}
    ScriptAnswer(const char *text) : text(text) {}

    static ScriptAnswer Flag(bool value) { return value ? "true" : "false"; }
    static ScriptAnswer Refusal(const QString &message, int code = -1);
    /// For a word that doesn't parse.
    static ScriptAnswer InvalidParameter(const QString &word);
    /// A code of ReturnMessages with its long text. Code 0 is success.
    static ScriptAnswer CatalogueError(int code);
    /// For a command that makes sense only with an extension, and came without.
    static ScriptAnswer MissingExtension();
    /// All that a failed result says, with its last code; else the text.
    static ScriptAnswer Of(const ZemRes &result, const QString &text = {});

    bool Failed() const { return code != 0; }
    /// Marks the command handled. Success leaves an earlier error in the reply: one may serve many commands.
    void Give(ScriptCmd *cmd, ScriptCmdReply *reply) const;

    QString text;
    int code = 0;
    QString message;
};

/// The place of a word among those that a command knows, in whatever letter case; -1 for any other.
int KnownWord(const QString &word, const QStringList &known);
/// "true" or "false", in whatever letter case.
std::optional<bool> ScriptFlag(const QString &word);
/// A whole number within these limits. Tcl may also write it as 0x100, 256.0 or 1e3; 010 is ten.
std::optional<qint64> ScriptNumber(const QString &word, qint64 least = std::numeric_limits<qint64>::min(),
                                   qint64 most = std::numeric_limits<qint64>::max());
/// The same for a setting that is an int.
std::optional<int> ScriptInt(const QString &word, int least = std::numeric_limits<int>::min());

// What many commands need. Each answers the refusal when it is missing, else success.
ScriptAnswer RequireProject();
ScriptAnswer RequireDebugCore();

/// The script commands of a panel, as a table that the constructor of a subclass fills:
///
///     Get("data.transfer_mode", [panel] { return panel->Streams() ? "stream" : "burst"; });
///     Execute("stop", [panel](const ScriptCmd &) -> ScriptAnswer { ... });
///
/// A name counts from below the handler's own word; levels beyond it are ignored. The first entry that fits
/// answers. What fits none is passed on, and the command always leaves at the level at which it came.
class PanelScriptHandler : public ScriptCmdHandler
{
public:
    /// The word may have several levels. Without one, names count from the level that the parent has chosen.
    explicit PanelScriptHandler(const QString &contextWord = {}) : contextWord(contextWord) {}

    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override;

protected:
    using Getter = std::function<ScriptAnswer()>;
    using Setter = std::function<ScriptAnswer(const QString &value)>;
    using Command = std::function<ScriptAnswer(const ScriptCmd &cmd)>;

    void Get(const QString &name, Getter get);
    void Set(const QString &name, Setter set);
    void Execute(const QString &name, Command execute);
    /// For a setter with several values. An empty verb stands for all.
    void Add(const QString &verb, const QString &name, Command command);

    /// Asked first for all that is addressed to this handler or its children. A failure is the answer.
    virtual ScriptAnswer Precondition() const { return {}; }
    /// Gets what fits no entry, at the level below the handler's word. Offers it to the children.
    virtual void PassOn(ScriptCmd *cmd, ScriptCmdReply *reply) { ScriptCmdHandler::Handle(cmd, reply); }

private:
    struct Entry {
        QString verb;
        QString name;
        Command command;
    };

    QString contextWord;
    std::vector<Entry> entries;
};
