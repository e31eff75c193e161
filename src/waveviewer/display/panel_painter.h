#pragma once

#include "waveviewer/display/panel_picture.h"
#include "waveviewer/display/view_port.h"
#include "waveviewer/display/wave_drawing.h"
#include "waveviewer/model/waves_cfg.h"

#include <optional>
#include <unordered_map>

/// What a wave shows at a sample, as text; empty when there is no value. The database has to be open.
QString ValueAt(SdfIntf *sdfIntf, const WaveCfg &wave, quint64 sample);

/// Makes the pictures of a panel, and keeps of each row in view what the next picture can use again.
///
/// Used with the refresh lock held.
class PanelPainter
{
public:
    explicit PanelPainter(WavesCfg *wavesCfg) : wavesCfg(wavesCfg) {}

    /// To be called when rows got another height or name, or the settings changed. Other changes show by
    /// themselves.
    void MeasureAgain() { measuredRows.reset(); }
    /// Tells the view port how high they are. Returns the width of the widest name.
    int MeasureRows(ViewPort &viewPort);

    /// Values are those at the marker, if there is one.
    PanelPicture Paint(ViewPort &viewPort, std::optional<quint64> marker);

private:
    struct ShownValue {
        quint32 signalId = 0;
        quint32 radix = 0;
        std::optional<quint64> sample;
        bool operator==(const ShownValue &) const = default;
    };
    struct Row {
        WaveLook look;
        std::vector<WaveStretch> values; // held, so that their blocks stay loaded
        QImage image;
        QImage imageBefore; // no longer on the screen: its memory serves the next picture
        ShownValue value;
    };

    QList<CfgObject *> FindVisible(int top, int height) const;
    void PaintWaves(const SampleRange &samples, int width, double pixelRatio, std::optional<quint64> marker);

    WavesCfg *wavesCfg;
    std::optional<QList<CfgObject *>> measuredRows; // to be compared, they may be gone
    bool measuredShortNames = false;
    int nameWidth = 0;                     // of the widest row
    std::unordered_map<quint32, Row> rows; // by object id; only those in view
};
