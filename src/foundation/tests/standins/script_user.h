#pragma once

#include "foundation/commands/script_cmd.h"
#include "foundation/work_for.h"

#include <QProcess>

/// Talks to a handler as a script does, with commands such as "set data.transfer_mode burst". The verbs are
/// "get", "set" and "do".
class ScriptUser
{
public:
    /// A command, and its text, or "[code] message", or "?" when nobody takes it.
    using Exchange = std::pair<QString, QString>;
    struct Setting {
        QString name;
        QString value; // as it is set and read
        QString confirmation;
    };

    ScriptUser(ScriptCmdHandler *handler, const QString &context) : handler(handler), context(context) {}
    ScriptUser In(const QString &levels) const { return {handler, context + '.' + levels}; }

    QString operator()(const QString &line, ScriptCmdExtension *extension = nullptr) const
    {
        const QString verb = line.section(' ', 0, 0), arguments = line.section(' ', 2);
        const bool executes = verb == "do";
        ScriptCmd cmd(executes ? "execute" : verb + "_property", context + '.' + line.section(' ', 1, 1),
                      executes ? QProcess::splitCommand(arguments) : QStringList{arguments}, arguments);
        cmd.setScriptCmdExtension(extension);
        ScriptCmdReply reply;
        const WorkFor script(WorkFor::Script);
        handler->Handle(&cmd, &reply);
        const int code = reply.getErrCode();
        if (code == 0)
            return cmd.getHandled() ? reply.getReply() : QString("?");
        const QString shown = code > -100 ? QString::number(code) : QString::number(uint(code), 16);
        return QString("[%1] %2").arg(shown, reply.getErrMsg());
    }

    // These three give the answers that weren't the expected ones.
    QString Play(const QList<Exchange> &exchanges) const
    {
        QString surprises;
        for (const auto &[command, expected] : exchanges) {
            if (const QString answer = (*this)(command); answer != expected)
                surprises += QString("\n%1\n  answers: %2\n  not:     %3").arg(command, answer, expected);
        }
        return surprises;
    }
    QString Set(const QList<Setting> &settings) const
    {
        QString surprises;
        for (const auto &[name, value, confirmation] : settings)
            surprises += Play({{"set " + name + ' ' + value, confirmation}, {"get " + name, value}});
        return surprises;
    }
    QString Get(const QList<Setting> &settings) const
    {
        QString surprises;
        for (const Setting &setting : settings)
            surprises += Play({{"get " + setting.name, setting.value}});
        return surprises;
    }

private:
    ScriptCmdHandler *handler;
    QString context;
};

#define AS_EXPECTED(...)                                                                                     \
    do {                                                                                                     \
        const QString surprises = __VA_ARGS__;                                                               \
        QVERIFY2(surprises.isEmpty(), qPrintable(surprises));                                                \
    } while (false)
