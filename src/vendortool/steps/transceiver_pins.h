#pragma once

#include "fpga/catalogue/fpga_db.h"

class CfgDBLinkSettings;

/// The package pins of the link's transceivers. Every answer is empty where the catalogue has no such pin.
class TransceiverPins
{
public:
    enum Leg { Positive = 0, Negative = 1 };

    explicit TransceiverPins(const CfgDBLinkSettings &link, const FpgaDb *catalogue = FpgaDb::GetInstance());

    /// Of the core's lane, which is the k-th enabled one of the quad.
    QString Transmit(int k, Leg leg = Positive) const;
    /// The quad's lane that receives: the downstream lane; with I2C, the first upstream lane. -1 for none.
    int ReceivingLane() const;
    QString Receive(Leg leg = Positive) const;
    QString RefClock(Leg leg = Positive) const;

private:
    QString Find(const QString &bank, int type, int index, Leg leg) const;

    const CfgDBLinkSettings &link;
    const Fpga *part = nullptr;
};
