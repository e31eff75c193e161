#pragma once

#include "waveviewer/model/waves_cfg_xml.h"

class SignalInfo;

/// A configuration names signals by their ids, and a capture or dump with one signal more has others. Gives
/// rows and bus edits the ids that the signals of their names and widths have now. What has none left, names
/// none. Returns the buses that go with it.
QStringList FindSignals(WavesCfgContent &layout, const QList<SignalInfo *> &signalList);
