#pragma once

#include "fpga/transceivers/pll_model.h"

/// How the vendor wants a 7-series receiver to recover the clock from the data: the text of RXCDR_CFG, such
/// as "72'h03_0000_23FF_1020_0020". The tolerance is that of the reference clocks of both ends, in ppm. Null
/// where the receiver can't run.
const char *FindRxCdrCfg(TransceiverKind transceiver, quint32 outDiv, quint64 lineRate, const char *equaliser,
                         quint32 tolerance);

/// The value in the words of the registers, the lowest first. All 0 for null.
std::array<quint16, 6> RxCdrWords(const char *rxCdrCfg);
