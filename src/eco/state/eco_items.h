#pragma once

#include <QHash>
#include <QStringList>

/// A net, a bus or some free bits on neighbouring pins of the debug core.
struct EcoItemRuvir {
    /// Follows from the pins: all that lies on the Trig input can trigger, nothing on the Data input can.
    enum Type { DataOnly = 0, DataAndTrigger = 2 };
    enum State { Undefined, Unchanged, Disconnected, Reconnected, Grounded };

    bool IsConnected() const { return state == Unchanged || state == Reconnected || state == Grounded; }
    bool operator==(const EcoItemRuvir &other) const = default;

    QString name; // empty while its bits are free
    Type type = DataAndTrigger;
    int width = -1;
    int offset = -1; // among all bits of the data group
    State state = Undefined;
};

/// The probes of a data group without a gap, in the order of the pins: first Trig, then Data.
struct EcoItemDataGroup {
    /// Behind the last probe.
    void AddRuvir(const QString &probeName, EcoItemRuvir::Type type, int width);
    int NrOfTriggerNets() const;
    /// One name for each pin.
    QStringList GetNetNames() const;
    /// Gives dragged nets other names.
    void RenameNets(const QHash<QString, QString> &newNames);
    bool operator==(const EcoItemDataGroup &other) const = default;

    QString name;
    QList<EcoItemRuvir> probes;
};

struct EcoItemCaptureUnit {
    bool operator==(const EcoItemCaptureUnit &other) const = default;

    QString name;
    QList<EcoItemDataGroup> dataGroups;
};

/// What hangs on the probe pins of the debug core, or is meant to. A value: a job takes a copy along.
struct EcoItems {
    /// Null, or empty, for an index outside the lists.
    const EcoItemDataGroup *GetDataGroup(int cu, int dg) const;
    EcoItemDataGroup *GetDataGroup(int cu, int dg);
    QList<EcoItemRuvir> GetProbes(int cu, int dg) const;
    QStringList GetCaptureUnitNames() const;
    QStringList GetDataGroupNames(int cu) const;

    /// The indices of unit and group, for all data groups in their order.
    QList<std::pair<int, int>> DataGroups() const;
    bool AllNetsConnected() const;
    /// With what the engineer has made of the probes before: edited ones stay on their pins.
    EcoItems WithEdits(const EcoItems &before, const EcoItems &edited) const;
    bool operator==(const EcoItems &other) const = default;

    QList<EcoItemCaptureUnit> captureUnits;
};
