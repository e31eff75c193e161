#include "commands.h"
#include "open_database.h"

#include <QTextStream>

/// Writes all values, a line each, for comparison with what other programs know of the same signals.
int Dump(const QStringList &arguments)
{
    SignalDataBaseDecoder decoder;
    if (!OpenDatabase(decoder, arguments[0]))
        return 1;
    const auto level = quint8(arguments.value(1).toUInt());

    QTextStream out(stdout);
    for (const SignalInfo *signal : decoder.GetSignalInfoList()) {
        out << "signal " << signal->getName() << ' ' << signal->getWidthInBits() << '\n';

        QList<ValueType> facets = {ValueCurrent};
        if (level > 0 && signal->getWidthInBits() == 1)
            facets = {ValueFirst, ValueLast, ValueToggle};
        else if (level > 0)
            facets = {ValueFirst, ValueLast, ValueMin, ValueMax};

        const SignalValue *value = decoder.FindSignalValue({signal->getId(), 0, level});
        for (; value; value = decoder.NextSignalValue()) {
            out << value->getTimestamp();
            for (const ValueType facet : facets)
                out << ' ' << value->toStr(facet, RadixBin);
            out << '\n';
        }
        if (decoder.Unreadable())
            return 1; // its log has said why
    }
    out.flush();
    return out.status() == QTextStream::Ok ? 0 : 1;
}
