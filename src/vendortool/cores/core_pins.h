#pragma once

#include "config/main_app_cfg_db.h"

/// The probe pins of the debug core that a project or one of its archives describes, and the net on each.
///
/// The pins of a data group are numbered through: those of "cu0_dg1_Trig", then those of "cu0_dg1_Data".
class CorePins
{
public:
    /// In the RTL flow only the engineer's own HDL tells the nets.
    CorePins(const CfgDBCaptureUnits &units, MainAppCfgDB::FlowTypes flow);

    struct Difference {
        int unit;
        QString bit;    // as this project calls it
        QString inCore; // the net that the other core has there, if any
    };
    /// The first bit for which the other core has another net, or no pin. A probe may have got another name
    /// since, and may have become a bus, or a part of one.
    std::optional<Difference>
    FirstDifference(const CorePins &core,
                    const std::function<bool(int unit, int group)> &concerns = {}) const;

private:
    struct Pin {
        QString chosenBit; // see CfgDBCaptureUnitSignal::ChosenBits()
        QString net;
    };
    struct Group {
        QList<Pin> pins; // those with a probe
        int width;       // of all
    };

    bool netsKnown;
    QList<QList<Group>> units;
    QHash<QString, QString> netsOfBits;
};

/// For the log: the first bit of a project for which the core that it has inserted last has another net, so
/// that waves carry a false name. Empty when there is none, or no archive tells what was inserted.
QString FalseWaveName(MainAppCfgDB &project, const std::function<bool(int unit, int group)> &concerns = {});
