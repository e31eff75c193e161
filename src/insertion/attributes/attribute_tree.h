#pragma once

#include "insertion/attributes/attribute_flow_messages.h"

#include <QStringList>

/// A net, or the bus that its bits were joined into.
struct AttribRuvir {
    enum Kind { KindBit = 1, KindBus = 2, KindMixedBus = 3 }; // the bits of the last have several clocks

    Kind kind = KindBit;
    QString path;
    QString clock = {}; // empty when there is not exactly one
    int width = 1;
};

struct AttibDG {
    /// None that the group has already.
    void AddProbes(const QStringList &nets);
    /// Sorts the probes, and joins the bits that follow each other.
    void MakeBusses();
    int SamplingWidth() const;

    int id = 0;
    QList<AttribRuvir> probes = {};
};

struct AttibCU {
    /// Made when there is none.
    AttibDG &DataGroup(int groupId);

    int id = -1; // until it is numbered
    QString clock = {};
    QList<AttibDG> dataGroups = {};
};

/// A probe as a row of a table.
struct AttributeRuvir {
    enum RuvirType { DataAndTrigger = 0, DataOnly = 1 };

    QString net;
    int width = -1;
    QString clock;
    int captureUnit = -1;
    int dataGroup = -1;
    RuvirType ruvirType = DataAndTrigger;
};

using AttributeRuvirList = QList<AttributeRuvir>;

/// The capture units, data groups and probes that the attributes of a design ask for.
class AttributeTree
{
public:
    /// The id for probes whose unit is chosen by their clock.
    static constexpr int unassigned = -1;

    /// The most signals that a data group may have.
    explicit AttributeTree(int maxSignals) : maxSignals(maxSignals) {}

    // These make the unit when there is none.
    void AddClock(int unitId, const QString &clock) { Unit(unitId).clock = clock; }
    void AddProbes(int unitId, int groupId, const QStringList &nets)
    {
        Unit(unitId).DataGroup(groupId).AddProbes(nets);
    }
    QList<AttibCU> &CaptureUnits() { return captureUnits; }

    // The steps after reading, in their order.
    /// Replaces the unit by one for each clock of its probes.
    void DistributeProbes(int unitId);
    /// Splits those units until each fits. Warns where there is no room for another.
    ZemRes SplitCaptureUnitsSizeBased();
    /// Numbers the units by their positions.
    void ReIndex();
    void MakeBusses();

    /// Finds groups that are too wide, and probes with another clock than their unit's.
    void CheckErrors(AttributeFlowMessages &messages, ZemRes &result) const;
    AttributeRuvirList MakeList() const;

private:
    AttibCU &Unit(int unitId);
    void ForEachGroup(const std::function<void(int unit, int group, const AttibDG &)> &visit) const;

    int maxSignals;
    QList<AttibCU> captureUnits;
};
