#pragma once

#include "foundation/results/zem_res.h"

#include <QObject>
#include <QStringList>

/// An object that the issuer of a command attaches to it, for answers that are streamed. The handler of the
/// command knows the concrete class.
class ScriptCmdExtension : public QObject
{
    Q_OBJECT

public:
    explicit ScriptCmdExtension(QObject *parent = nullptr) : QObject(parent) {}
};

/// One command of the Tcl console or an automation client: a verb ("execute", "set_property" or
/// "get_property"), a dotted context such as "project.open", and its words.
///
/// The command remembers at which level of the context its current handler stands.
class ScriptCmd
{
public:
    ScriptCmd() = default;
    /// The arguments are for answers to cite. When empty, they are the words with blanks between them.
    ScriptCmd(const QString &name, const QString &context, const QStringList &words = {},
              const QString &arguments = {});

    QString getName() const { return name; }
    void setName(const QString &newName) { name = newName; }
    /// As their issuer has them: a word may hold blanks and quotes, or be empty. Only a pair of quotes around
    /// it is gone, which names have in the lists that commands answer.
    const QStringList &Words() const { return words; }
    /// All words, for a command that takes one name or path: its blanks need no braces.
    QString Text() const { return words.join(' '); }
    /// For values that may also come as a list in one word, where blanks part them, except between quotes.
    QStringList Values() const;
    /// The words as answers cite them, with the quotes that they had. Also the value of most properties.
    QString getArguments() const { return arguments; }

    /// The current level stays the same.
    void SetContext(const QString &context) { levels = context.split('.'); }
    /// Both give 0, or -1 when there is no such level and nothing moves.
    int ContextDown(int steps);
    int ContextUp(int steps);

    /// From the current level to the last.
    QString CurrentContext() const { return levels.mid(position).join('.'); }
    /// The current level alone.
    QString LocalContext() const { return levels.value(position); }
    QString FullContext() const { return levels.join('.'); }

    bool getHandled() const { return handled; }
    void setHandled(bool value) { handled = value; }

    /// Not owned, and shared by copies.
    ScriptCmdExtension *getScriptCmdExtension() const { return extension; }
    void setScriptCmdExtension(ScriptCmdExtension *newExtension) { extension = newExtension; }

private:
    QString name;
    QStringList levels;
    int position = 0;
    QStringList words;
    QString arguments;
    bool handled = false;
    ScriptCmdExtension *extension = nullptr;
};

/// The answer to a command. The error code is 0 for success, -1 for a refusal with the handler's own message,
/// or a code of ReturnMessages with its long text.
class ScriptCmdReply
{
public:
    /// Also empties the dialog message.
    ScriptCmdReply() { Clear(); }
    void Clear();

    QString getReply() const { return reply; }
    void setReply(const QString &text) { reply = text; }
    int getErrCode() const { return errCode; }
    void setErrCode(int code) { errCode = code; }
    QString getErrMsg() const { return errMsg; }
    void setErrMsg(const QString &text) { errMsg = text; }

    /// One message for the whole process, shown ahead of a command's answer. May be touched from any thread.
    static QString getDialogMessage();
    static void setDialogMessage(const QString &text);

private:
    QString reply;
    int errCode = 0;
    QString errMsg;
};

/// One node of the tree of handlers. Subclasses answer the commands of their context and pass others on by
/// calling the Handle of this class. Works in the GUI thread.
class ScriptCmdHandler
{
public:
    virtual ~ScriptCmdHandler() = default;

    /// Children are asked in the order added. They aren't owned.
    void AddHandler(ScriptCmdHandler *handler) { children.append(handler); }

    /// Offers the command to one child after the other until one marks it handled.
    virtual void Handle(ScriptCmd *cmd, ScriptCmdReply *reply);

    /// Answers the command as not supported.
    static void UnsupportedCmdForContext(ScriptCmd *cmd, ScriptCmdReply *reply);

private:
    QList<ScriptCmdHandler *> children;
};

Q_DECLARE_METATYPE(ScriptCmd)
Q_DECLARE_METATYPE(ScriptCmdReply)
