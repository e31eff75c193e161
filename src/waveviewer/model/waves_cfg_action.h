#pragma once

#include "waveviewer/model/waves_cfg.h"

/// The bus edits of the user: in the database, unless it has the result of an earlier edit, and in the rows.
///
/// They answer 0, or an error code after which nothing has changed. When something was written, the
/// database must be reloaded once the configuration is stored. Progress may be null.
namespace WavesCfgAction
{

/// A bus takes the place of the first wave, with the waves inside in their order from top to bottom; the
/// last one is bit 0. Waves that are bits of another bus stay there too.
int CreateBus(WavesCfg *wavesCfg, const QList<WaveCfg *> &bits, const QString &busName,
              SdfIntf::Percent *progress, bool &written);

/// Puts the bits inside the bus, bit 0 last. Does nothing when there are any.
int ExpandBus(WavesCfg *wavesCfg, WaveCfg *bus, SdfIntf::Percent *progress, bool &written);

/// Puts the bits after the bus, which is hidden.
int SplitBus(WavesCfg *wavesCfg, WaveCfg *bus, SdfIntf::Percent *progress, bool &written);

/// The row shows the bus with its bits in reverse from now on, and the one before is hidden.
int SwapBus(WavesCfg *wavesCfg, WaveCfg *bus, SdfIntf::Percent *progress, bool &written);

} // namespace WavesCfgAction
