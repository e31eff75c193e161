#pragma once

#include <QHash>
#include <QList>
#include <QStringList>
#include <QUuid>

class CfgDBLinkSettings;
class VivadoIntf;

/// A debug core in the engineer's design. It has no probe pins while a Versal wrapper still waits for it.
struct DesignCore {
    QString cell;             // "u0_zmi_top"
    QStringList probePins;    // its inputs "cu0_dg1_Trig[3]" and so on, without the cell
    QStringList transmitPins; // the package pin of each lane, or the port where that has no place yet
    QUuid uuid = {};          // null unless the insertion has put the core there
};

/// What a project's debug core meets in the design that the vendor tool has open: the design's part, the
/// debug cores that it holds, and the ports on the package pins that the project's core needs.
class OpenDesign
{
public:
    /// In the GUI thread, or with a job's copy. It keeps nothing of the project, so that any thread may ask.
    explicit OpenDesign(const CfgDBLinkSettings &link);

    /// One exchange with the tool, without a time limit. Returns 0 or the link's code; then the error tells
    /// why.
    int Read(VivadoIntf &link, QString &error);

    /// Empty where the tool doesn't tell.
    const QString &Part() const { return part; }
    const QList<DesignCore> &Cores() const { return cores; }
    /// The package pins of the link's lanes, reference clock and I2C wires.
    const QStringList &NeededPins() const { return neededPins; }
    /// The design's port on a package pin that the project's core needs, or nothing.
    QString PortOn(const QString &packagePin) const { return ports.value(packagePin); }

private:
    QStringList neededPins;
    QString question;
    QString part;
    QList<DesignCore> cores;
    QHash<QString, QString> ports;
};
