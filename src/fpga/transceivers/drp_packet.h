#pragma once

#include "fpga/transceivers/pll_attributes.h"

#include <QList>

/// The register writes that bring the enabled channels of a quad, and the PLL that they use, to these
/// attributes.
///
/// Each word is one write through the transceivers' reconfiguration port. From the lowest bit up it holds
///   16 bits  which bits of the register change
///   16 bits  their values
///   12 bits  the register's address
///    4 bits  the channel from 0 to 3, or 4 for what the quad shares
///    3 bits  unused
///    1 bit   whether the packet ends here (7-series GTX and GTH only)
QList<quint64> EncodeDrpPacket(const PllAttributes &attributes, const QList<bool> &channelEnable);
