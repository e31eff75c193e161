#pragma once

#include <QStringList>

/// Bit 0 of data[7..4] is data[4], that of any other bus is bus[0].
QStringList BitNames(const QString &bus, int width);

/// The bits of a bus in net names: data[7] is a bit, data[7..0] the bus.
class BusTools
{
public:
    /// What is asked for is only written when the name is a bus bit.
    static bool IsBitFromBus(const QString &name, QString *base = nullptr, int *index = nullptr);

    /// Takes the bits of one bus from the front of the list and names the bus after the last and the first of
    /// them. False, with the list as it was, when fewer than two of its first names belong together.
    static bool MakeBus(QStringList &bitList, QString &busName, QStringList &busBits);
};
