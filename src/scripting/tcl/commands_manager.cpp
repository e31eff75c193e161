#include "scripting/tcl/commands_manager.h"

#include "foundation/commands/panel_script_handler.h"

#include <cerrno>
#include <QRegularExpression>
#include <tcl.h>

/// Also starts the library, when it is first asked for.
static Tcl_Encoding Utf8()
{
    static const Tcl_Encoding encoding = [] {
        Tcl_FindExecutable(nullptr);
        Tcl_SetSystemEncoding(nullptr, "utf-8"); // sourced files and file names go by it
        return Tcl_GetEncoding(nullptr, "utf-8");
    }();
    return encoding;
}

// Inside, Tcl has a variant of UTF-8 of its own.

static QString FromTcl(Tcl_Obj *object)
{
    Tcl_DString bytes;
    Tcl_UtfToExternalDString(Utf8(), Tcl_GetString(object), -1, &bytes);
    const QString text = QString::fromUtf8(Tcl_DStringValue(&bytes), Tcl_DStringLength(&bytes));
    Tcl_DStringFree(&bytes);
    return text;
}

static QByteArray ToTcl(const QString &text)
{
    const QByteArray utf8 = text.toUtf8();
    Tcl_DString bytes;
    Tcl_ExternalToUtfDString(Utf8(), utf8.constData(), int(utf8.size()), &bytes);
    const QByteArray converted(Tcl_DStringValue(&bytes), Tcl_DStringLength(&bytes));
    Tcl_DStringFree(&bytes);
    return converted;
}

static Tcl_ChannelType ConsoleChannelType()
{
    Tcl_ChannelType type{};
    type.typeName = "console";
    type.version = TCL_CHANNEL_VERSION_5;
    type.closeProc = TCL_CLOSE2PROC;
    type.close2Proc = [](void *, Tcl_Interp *, int) { return EINVAL; };
    type.watchProc = [](void *, int) {};
    type.getHandleProc = [](void *, int, void **) { return TCL_ERROR; }; // exec asks for one
    type.outputProc = [](void *output, const char *bytes, int count, int *error) {
        *error = 0;
        (*static_cast<commandsManager::Output *>(output))({bytes, count});
        return count;
    };
    return type;
}

static void ReplaceStandardChannel(int which, const char *name, commandsManager::Output *output)
{
    static const Tcl_ChannelType type = ConsoleChannelType();
    const Tcl_Channel channel = Tcl_CreateChannel(&type, name, output, TCL_WRITABLE);
    Tcl_SetChannelOption(nullptr, channel, "-translation", "lf");
    Tcl_SetChannelOption(nullptr, channel, "-buffering", "none");
    Tcl_SetChannelOption(nullptr, channel, "-encoding", "utf-8");
    Tcl_RegisterChannel(nullptr, channel);
    Tcl_SetStdChannel(channel, which);
}

/// Scripts and the programs that they start find no input, rather than wait for it at the terminal.
static void EmptyStandardInput()
{
    const Tcl_Channel nothing = Tcl_OpenFileChannel(nullptr, "/dev/null", "r", 0);
    Tcl_RegisterChannel(nullptr, nothing);
    Tcl_SetStdChannel(nothing, TCL_STDIN);
}

static int CallFunction(void *function, Tcl_Interp *interp, int count, Tcl_Obj *const *objects)
{
    QStringList words;
    for (int i = 0; i < count; ++i)
        words += FromTcl(objects[i]);
    const TclResult result = (*static_cast<commandsManager::Function *>(function))(words);
    Tcl_SetObjResult(interp, Tcl_NewStringObj(ToTcl(result.text).constData(), -1));
    return result.code;
}

/// Where the last error happened, as a line to put below its message. Empty for what was typed.
static QString PlaceInFile(Tcl_Interp *interp, const QString &message)
{
    static const QRegularExpression place(R"(^    (\(file ".*" line \d+\))$)",
                                          QRegularExpression::MultilineOption);
    Tcl_AddErrorInfo(interp, ""); // otherwise a bare return leaves the place of an earlier error there
    Tcl_Obj *const info = Tcl_GetVar2Ex(interp, "errorInfo", nullptr, TCL_GLOBAL_ONLY);
    const QString found = info ? place.match(FromTcl(info)).captured(1) : QString();
    return found.isEmpty() || message.endsWith('\n') ? found : '\n' + found;
}

commandsManager::commandsManager(Output givenOutput) : output(std::move(givenOutput))
{
    Utf8();
    EmptyStandardInput();
    ReplaceStandardChannel(TCL_STDOUT, "stdout", &output);
    ReplaceStandardChannel(TCL_STDERR, "stderr", &output);
    interp = Tcl_CreateInterp();
    Tcl_Init(interp); // without Tcl's own scripts most commands still work
    registerFunction("help", "displays this help message",
                     [this](const QStringList &words) { return help(words); });
    registerFunction("exit", "Exit Tcl interpreter",
                     [this](const QStringList &words) { return exit(words); });
}

commandsManager::~commandsManager()
{
    Tcl_DeleteInterp(interp);
    Tcl_FinalizeThread();
}

void commandsManager::registerFunction(const QString &name, const QString &helpText, Function function)
{
    Entry &entry = functions[name] = {helpText, std::move(function)};
    Tcl_CreateObjCommand(interp, ToTcl(name).constData(), CallFunction, &entry.function, nullptr);
}

TclResult commandsManager::Eval(const QString &script)
{
    exitCode.reset();
    // Unlike Tcl_EvalEx, this forgets the end that a script was put to.
    const int code = Tcl_EvalObjEx(interp, Tcl_NewStringObj(ToTcl(script).constData(), -1), 0);
    if (exitCode)
        return {TclResult::Ok, "Exiting...", exitCode};
    const QString text = FromTcl(Tcl_GetObjResult(interp));
    return {code, code == TCL_ERROR ? text + PlaceInFile(interp, text) : text};
}

void commandsManager::Cancel() { Tcl_CancelEval(interp, nullptr, nullptr, TCL_CANCEL_UNWIND); }

bool commandsManager::CommandComplete(const QString &text)
{
    return Tcl_CommandComplete(ToTcl(text).constData()) != 0;
}

TclResult commandsManager::help(const QStringList &words) const
{
    if (words.size() > 1)
        return {TclResult::Error, "Usage: help\n"};
    qsizetype width = 0;
    for (const auto &[name, entry] : functions)
        width = std::max(width, name.size());
    QString text = "Commands :\n==========\n";
    for (const auto &[name, entry] : functions)
        text += QString(name + ':').leftJustified(width + 2) + entry.helpText + '\n';
    return {TclResult::Ok, text};
}

/// Ends the script at once, as Cancel does from outside. A code that is no number is no success.
TclResult commandsManager::exit(const QStringList &words)
{
    exitCode = ScriptInt(words.value(1, "0")).value_or(1);
    Cancel();
    Tcl_AsyncInvoke(interp, TCL_OK); // otherwise Tcl would notice some commands later
    return {TclResult::Error, {}};
}
