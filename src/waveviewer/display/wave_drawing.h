#pragma once

#include "signaldb/decoder/value_run.h"
#include "waveviewer/display/sample_range.h"
#include "waveviewer/model/cfg_row.h"

#include <QImage>

class WaveCfg;

/// All that the picture of a wave depends on, beside the values of its signal.
struct WaveLook {
    enum Kind : quint8 { Bit, Bus, Analog };

    Kind kind = Bit;
    quint32 signalId = 0;
    quint32 widthInBits = 1;
    quint32 radix = 0;
    CfgAnalogWave analog;

    SampleRange samples;
    /// 0 for stored values, else the values summarise windows of time.
    quint8 foldingLevel = 0;

    double pixelRatio = 1; // what follows counts the screen's own pixels
    QSize size;
    int top = 0; // of the drawing
    int bottom = 0;
    QRgb background = 0;
    QRgb line = 0;
    QRgb text = 0;

    WaveLook() = default;
    /// As the settings and the row have it now.
    WaveLook(const WaveCfg &wave, const SampleRange &samples, int width, double pixelRatio);

    int LineThickness() const { return std::max(1, int(pixelRatio)); }

    bool operator==(const WaveLook &) const = default;
    /// Whether both are drawn from the same values.
    bool SharesValues(const WaveLook &other) const
    {
        return signalId == other.signalId && samples == other.samples && foldingLevel == other.foldingLevel &&
               kind == other.kind && radix == other.radix;
    }
};

/// Values without a gap, and the sample from which on the next ones can't be read.
struct WaveStretch {
    QList<ValueRun> runs;
    quint64 end = ~0ULL;
};

/// Draws one row over an old picture, whose memory is used again unless somebody else still looks at it.
/// Where there are no values the row is empty.
void DrawWave(QImage &image, const WaveLook &look, const std::vector<WaveStretch> &stretches);

/// The number as the user reads it in a radix; hexadecimal when a file gives none of the known ones.
QString ValueText(const uchar *value, quint32 widthInBits, quint32 radix);
