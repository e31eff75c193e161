#pragma once

#include "waveviewer/display/wave_view_base.h"

#include <atomic>

class QScrollBar;

/// The column of the names or that of the values at the current marker.
class WaveLabelView : public WaveViewBase
{
    Q_OBJECT

public:
    static constexpr int spaceBehindText = 10;

    /// The source tells which of the two it is.
    WaveLabelView(UserAction::Source source, QWidget *timeScaleCell, QWidget *parent);

    /// In the GUI thread: rows and the width of the widest of them.
    void Show(const QList<LabelRow> &rows, int width);

    /// How far the texts are scrolled sideways, in any thread.
    int HorizontalOffset() const { return horizontalOffset; }
    /// In the GUI thread: rows as they look now, such as for dragging them. Rows out of view are left out.
    QList<QPixmap> GetImages(const QList<quint32> &objectIds) const;

private:
    class Rows;
    void UpdateScrollBar();

    Rows *rows;
    QScrollBar *scrollBar;
    int widestRow = 0;
    std::atomic<int> horizontalOffset = 0;
};
