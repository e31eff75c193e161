#pragma once

#include <QtGlobal>

/// How the link runs back from the probe to the debug core.
struct DownstreamRate {
    /// At the line rate divided by the division. Otherwise at a low rate that follows from the line rate.
    bool symmetric = true;
    quint32 division = 1;

    /// In hertz, for the line rate towards the probe.
    quint64 Of(quint64 lineRate) const;
    /// The receiver's output divider that goes with the transmitter's.
    quint32 OutDiv(quint64 lineRate, quint32 transmitterOutDiv) const;
};

/// One way to make a line rate from a reference clock.
struct PllParameters {
    quint64 RefClockFreq = 0;
    quint64 LineRate = 0;
    quint32 RefClkDiv = 1;
    bool IsQPll = false;
    quint32 PllIndex = 0; // which of the quad's PLLs, or which band of its only one
    bool UseDfe = false;  // the receiver's equaliser: DFE or LPM
    quint32 FbDiv = 1;
    quint32 FbDiv45 = 1;
    quint32 VcoOutDiv = 1;
    quint64 VcoFreq = 0;
    quint32 TxOutDiv = 1;
    quint32 RxOutDiv = 1;
};
