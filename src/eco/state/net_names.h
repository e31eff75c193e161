#pragma once

#include <QStringList>

// From the name of a probe to the nets of its bits, and back.

/// In the order of the pins, which begins at the bound written second: data[7..4] begins with data[4].
QStringList NetsFromRuvir(const QString &name, int width);
/// The name for the bits from one to another of the same bus.
QString RuvirFromNets(const QString &first, const QString &last);

/// One net, or the bits of a bus.
struct NetRun {
    QString name;
    QStringList bits;
};
/// Keeps the order. Only neighbours whose indices rise by 1 become a bus, so that its name tells its bits.
QList<NetRun> GroupNets(const QStringList &nets);

bool IsGroundNet(const QString &name);
/// The same net, or both ground.
bool SameNet(const QString &a, const QString &b);

/// The pin of a data group's bit: the first triggerWidth bits lie on the Trig input, the others on Data.
QString MakePinLabel(int cu, int dg, int offset, int triggerWidth);
/// The name of a probe that is tied to 0, after its pins: const0_cu0_dg1_Trig[7..5].
QString MakeGroundLabel(int cu, int dg, int offset, int width, int triggerWidth);
