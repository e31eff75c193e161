#pragma once

#include "waveviewer/model/waves_cfg_xml.h"

class SdfIntf;

/// A configuration names signals by their ids, and a capture or dump with one signal more has others. Gives
/// rows and bus edits the ids that their signals have in the open database. In another capture of the same
/// bits a signal is the one that has them, whatever it is called by now; else the one of its name, if need be
/// with another width. What has none left, names none. Returns the buses that go with it.
QStringList FindSignals(WavesCfgContent &layout, const SdfIntf &sdfIntf);
