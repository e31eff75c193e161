#pragma once

class WavesCfg;

/// Gives all settings of the viewer their first values again, and sets the waves configuration of the open
/// database aside. To be called with the refresh lock held; then the database is to be read again.
///
/// The user's shortcut sets stay, but the program's own is chosen.
void ResetSettings(WavesCfg *wavesCfg);
