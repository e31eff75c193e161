#include "commands.h"
#include "open_database.h"

#include "signaldb/signal_data_base_encoder_incr.h"

/// Adds a bus of one-bit signals to a database, the first as bit 0.
int Bus(const QStringList &arguments)
{
    SignalDataBaseDecoder decoder;
    if (!OpenDatabase(decoder, arguments[0]))
        return 1;
    QHash<QString, int> bits;
    for (const SignalInfo *signal : decoder.GetSignalInfoList()) {
        if (signal->getWidthInBits() == 1)
            bits.insert(signal->getName(), int(signal->getId()));
    }
    QList<int> members;
    for (const QString &name : arguments.mid(2)) {
        if (!bits.contains(name)) {
            std::fprintf(stderr, "There is no one-bit signal %s.\n", qPrintable(name));
            return 1;
        }
        members.append(bits.value(name));
    }

    int id = 0;
    if (SignalDataBaseEncoderIncr(&decoder).RunCreateBus(members, id, arguments[1], nullptr) == 0)
        return 0;
    std::fprintf(stderr, "%s can't be changed.\n", qPrintable(arguments[0]));
    return 1;
}
