#pragma once

#include "foundation/logging/log_message_type.h"

#include <QStringList>

class CfgDBLinkSettings;
class Clocking;
class Fpga;

/// What a part offers to a link with the choices made so far.
struct LinkOffer {
    /// Null when the device database lacks it. The lists then hold only what the link has stored.
    const Fpga *part = nullptr;
    QStringList banks;
    QStringList clockBanks;
    // Package pins, by lane or input; empty where the quad has none.
    QStringList transmitPins = QStringList(4);
    QStringList receivePins = QStringList(4);
    QStringList clockPins = QStringList(2);
    QList<double> lineRates; // in Gb/s, from the highest down
    QString pllName;
    bool choiceOfPll = true;

    /// Without them there is no link.
    bool HasTransceivers() const { return part && !banks.isEmpty(); }

    /// For the log, when the line rate had to change.
    QString complaint;
    LogMessage::Type complaintType = LogMessage::Warning;
};

/// Replaces what the link's part can't do by what it can, and fills in what follows from the choices. The
/// link of an unknown part stays as it is.
LinkOffer FitLinkToPart(CfgDBLinkSettings &link, const Clocking &clocking, quint64 maxLineRate);

/// The pins that may carry I2C, sorted.
QStringList OrdinaryPins(const Fpga &part);
