#pragma once

#include <functional>
#include <map>
#include <optional>
#include <QStringList>

struct Tcl_Interp;

struct TclResult {
    enum { Ok, Error };

    int code = Ok; // Tcl's own
    QString text;
    std::optional<int> exitCode = {}; // given when the script has ended with `exit`
};

/// A Tcl interpreter, and the commands that the program adds to it, which `help` lists. It belongs to the
/// thread that made it.
class commandsManager
{
public:
    /// The first word is the name under which it was called.
    using Function = std::function<TclResult(const QStringList &words)>;
    using Output = std::function<void(QByteArrayView utf8)>;

    /// Standard output and standard error both go to the output, unbuffered.
    explicit commandsManager(Output output);
    ~commandsManager();
    Q_DISABLE_COPY_MOVE(commandsManager)

    /// Replaces what Tcl has of that name.
    void registerFunction(const QString &name, const QString &helpText, Function function);

    /// An error in a file names the place below its message.
    TclResult Eval(const QString &script);
    /// Ends the running script, whatever it catches. For any thread.
    void Cancel();

    /// Whether all braces, brackets and quotes are closed. For any thread.
    static bool CommandComplete(const QString &text);

private:
    struct Entry {
        QString helpText;
        Function function;
    };

    TclResult help(const QStringList &words) const;
    TclResult exit(const QStringList &words);

    Output output;
    Tcl_Interp *interp = nullptr;
    std::map<QString, Entry> functions;
    std::optional<int> exitCode;
};
