#pragma once

#include "foundation/hand_over.h"
#include "waveviewer/display/panel_picture.h"
#include "waveviewer/display/view_port.h"
#include "waveviewer/display/wave_drawing.h"
#include "waveviewer/model/waves_cfg.h"

#include <functional>
#include <optional>
#include <QThreadPool>
#include <unordered_map>

/// What a wave shows at a sample, as text; empty when there is no value. The database has to be open.
QString ValueAt(SdfIntf *sdfIntf, const WaveCfg &wave, quint64 sample);

/// Makes the pictures of a panel, and keeps of each row in view what the next picture can use again.
///
/// Used with the refresh lock held.
class PanelPainter
{
public:
    /// Hears in any thread when the next picture will show more, though nothing else has changed.
    explicit PanelPainter(WavesCfg *wavesCfg, std::function<void()> changed = nullptr)
        : wavesCfg(wavesCfg), changed(std::move(changed))
    {
    }

    /// To be called when rows got another height or name, or the settings changed. Other changes show by
    /// themselves.
    void MeasureAgain() { measuredRows.reset(); }
    /// Tells the view port how high they are. Returns the width of the widest name.
    int MeasureRows(ViewPort &viewPort);

    /// Values are those at the marker, if there is one.
    PanelPicture Paint(ViewPort &viewPort, std::optional<quint64> marker);

    /// Returns when all that the last picture lacks is read. In any thread, without the lock.
    void WaitForExactValues();
    /// To be called before the database goes.
    void ForgetValues();

private:
    /// What a row's values become when the finer levels are read.
    struct ExactValues {
        std::vector<WaveStretch> values;
        HandOver done;
    };
    struct ShownValue {
        quint32 signalId = 0;
        quint32 radix = 0;
        std::optional<quint64> sample;
        bool operator==(const ShownValue &) const = default;
    };
    struct Row {
        WaveLook look;
        std::vector<WaveStretch> values;    // held, so that their blocks stay loaded
        bool hasGap = false;                // in them; to be read again
        std::shared_ptr<ExactValues> exact; // being read for as long as it is held
        QImage image;
        QImage imageBefore; // no longer on the screen: its memory serves the next picture
        ShownValue value;
    };

    QList<CfgObject *> FindVisible(int top, int height) const;
    void PaintWaves(const SampleRange &samples, int width, double pixelRatio, std::optional<quint64> marker);
    void ReadExact(Row &row);

    WavesCfg *wavesCfg;
    std::function<void()> changed;
    std::optional<QList<CfgObject *>> measuredRows; // to be compared, they may be gone
    bool measuredShortNames = false;
    int nameWidth = 0; // of the widest row
    QThreadPool reading;
    std::unordered_map<quint32, Row> rows; // by object id; only those in view. They go before the pool waits
};
