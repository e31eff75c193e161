#pragma once

#include "waveviewer/model/korvan_persistent_settings.h"

class WavesCfg;

/// The settings that say how the viewer looks, as they were at one moment.
struct DisplaySettings {
    KorvanPersistentSettings::ColorPreset colorPreset;
    QColor backGround; // as the preset shows it
    QFont font;
    // Of rows that the user hasn't given a look of their own.
    quint32 waveHeight; // spacing included
    quint32 waveSpacing;
    QColor waveColor;

    static DisplaySettings Current();
    bool operator==(const DisplaySettings &) const = default;
};

/// Gives the current look to the rows that still look as the settings of before said. To be called with the
/// refresh lock held.
void ApplyNewSettings(WavesCfg *wavesCfg, const DisplaySettings &before);
