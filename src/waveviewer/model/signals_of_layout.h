#pragma once

#include "waveviewer/model/waves_cfg_xml.h"

class SdfIntf;

/// A configuration names signals by their ids, and a capture or dump with one signal more has others. Gives
/// rows and bus edits the ids that their signals have in the open database; SameSignals() tells what makes
/// them the same, and the same edit of the same signals has the same result, however else the two databases
/// were edited. Probes that were joined or split since stand where their bits stood.
///
/// A row whose signal is gone names none. Returns the buses that go with it.
QStringList FindSignals(WavesCfgContent &layout, const SdfIntf &sdfIntf);
