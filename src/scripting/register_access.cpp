#include "scripting/register_access.h"

#include "capturetypes/vantel_intf.h"

#include <algorithm>
#include <QRegularExpression>

namespace
{

enum AccessType : quint32 { Read, Write, MaskedWrite };

/// The words as typed, and their values with the mask behind them, given or not.
struct Access {
    QStringList words;
    QList<quint32> values;
};

QString ValueRead(quint32 value) { return QString("%1").arg(value, 4, 16, QChar('0')); }

/// For the accesses whose words end in type, mode, address, data and mask.
QString Outcome(const Access &access, const char *owner)
{
    const qsizetype at = access.values.size() - 5;
    const quint32 type = access.values[at];
    if (type == Read)
        return ValueRead(access.values[at + 3]);
    const QString written =
        QString("Write %1 register %2 with value %3").arg(owner, access.words[at + 2], access.words[at + 3]);
    if (type == MaskedWrite)
        return written + " and mask " + access.words.value(at + 4);
    return type == Write ? written : QString();
}

struct RegisterCommand {
    const char *name;
    int leastWords;
    int mostWords;
    int addressWord;
    const char *direction;
    const char *usage;
    ZemRes (*send)(VantelIntf &vantel, QList<quint32> &values);
    QString (*reply)(const Access &access);
};

const RegisterCommand commands[] = {
    {"mmr_wr", 2, 3, 0, "write",
     "This command take 2 to 3 arguments: register address, value and optionally mask.",
     [](VantelIntf &vantel, QList<quint32> &v) { return vantel.MmrWrite(v[0], v[1], v[2]); },
     [](const Access &access) -> QString {
         const QStringList &words = access.words;
         return QString("Write register %1 with value %2").arg(words[0], words[1]) +
                (words.size() == 3 ? QString(" and mask %1").arg(words[2]) : QString());
     }},
    {"mmr_rd", 1, 1, 0, "read", "This command takes exactly 1 argument : the register address.",
     [](VantelIntf &vantel, QList<quint32> &v) { return vantel.MmrRead(v[0], v[1] = 0); },
     [](const Access &access) { return ValueRead(access.values[1]); }},
    {"mmr_access_ruvir", 6, 7, 4, "write",
     "This command take 6 to 7 arguments: bank, index, type, mode, address, data and optionally mask.",
     [](VantelIntf &vantel, QList<quint32> &v) {
         return vantel.MmrAccessRuvir(v[0], v[1], v[2], v[3], v[4], v[5], v[6]);
     },
     [](const Access &access) { return Outcome(access, "probe"); }},
    {"mmr_access_ip", 5, 6, 3, "write",
     "This command takes 5 to 6 arguments: linkIndex, type, mode, address, data and optionally mask.",
     [](VantelIntf &vantel, QList<quint32> &v) {
         return vantel.MmrAccessIp(v[0], v[1], v[2], v[3], v[4], v[5]);
     },
     [](const Access &access) { return Outcome(access, "IP"); }},
};

const RegisterCommand *CommandNamed(const QString &name)
{
    return std::ranges::find_if(commands,
                                [&](const RegisterCommand &command) { return name == command.name; });
}

} // namespace

bool IsRegisterAccess(const QString &name) { return CommandNamed(name) != std::end(commands); }

ScriptAnswer AccessRegister(VantelIntf *vantelIntf, const QString &name, const QStringList &words)
{
    static const QRegularExpression hexadecimal("\\A(0[xX])?[0-9a-fA-F]+\\z");
    constexpr quint32 defaultMask = 0xFFFF;

    const RegisterCommand &command = *CommandNamed(name);
    Access access{words, {}};
    if (access.words.size() < command.leastWords || access.words.size() > command.mostWords)
        return ScriptAnswer::Refusal(command.usage);
    for (const QString &word : std::as_const(access.words)) {
        bool fits = false;
        access.values += word.toUInt(&fits, 16);
        if (!fits || !hexadecimal.match(word).hasMatch())
            return ScriptAnswer::InvalidParameter(word);
    }
    if (access.words.size() == command.leastWords)
        access.values += defaultMask;

    if (!vantelIntf || command.send(*vantelIntf, access.values).HasError())
        return ScriptAnswer::Refusal(QString("Failed to %1 register at address %2")
                                         .arg(command.direction, access.words[command.addressWord]));
    return command.reply(access);
}
