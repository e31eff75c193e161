#pragma once

#include "fpga/transceivers/pll_model.h"
#include "fpga/transceivers/pll_parameters.h"

/// What the registers of a transceiver hold to run at a line rate, in the vendor's encodings.
///
/// Each kind of transceiver uses the fields that it has; the others stay 0.
struct PllAttributes {
    PllAttributes(TransceiverKind transceiver, const PllParameters &parameters,
                  const DownstreamRate &downstream);

    TransceiverKind Transceiver;
    bool IsQPll;
    quint32 PllIndex;
    double LineRateMHz; // of the link back to the debug core

    quint16 RefClkDiv = 0; // of whichever PLL is in use
    quint16 CPllFbDiv = 0;
    quint16 CPllFbDiv45 = 0;
    quint16 QPllCfgLow = 0;
    quint16 QPllCfgHigh = 0;
    quint16 QPllFbDiv = 0;
    quint16 QPllFbDivRatio = 0;
    quint16 Clk25Div = 0; // for the transmitter and the receiver
    quint16 TxOutDivCode = 0;
    quint16 RxOutDivCode = 0;
    quint16 RxIntDataWidth = 0;
    quint16 RxDataWidth = 0;
    std::array<quint16, 6> RxCdrCfgWords{}; // the lowest first
    QString RxCdrCfgHdl;                    // the setting for the link's own rate, as a VHDL literal
};

/// By how much the transceiver divides a reference clock to get about 25 MHz: from 1 to 32.
int Clk25Div(double refClockHertz);

/// Whether developers have chosen the wide data path in "DbgCfg.ini". A change of the file takes effect at
/// once.
bool HasWideLink();
