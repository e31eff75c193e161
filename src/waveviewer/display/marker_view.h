#pragma once

#include "waveviewer/display/wave_markers.h"
#include "waveviewer/display/wave_time_scale.h"

class QScrollBar;
class WavePanel;

/// The place of the markers' rows in a column: for all of them, or for as many as the waves can spare.
class MarkerRows : public WaveTimeScaleLabel
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 20;
    using QWidget::height; // not that of the time scale

    explicit MarkerRows(QWidget *parent) : WaveTimeScaleLabel(parent) { SetCount(0); }

    void SetCount(int count);
    QSize sizeHint() const override { return {0, maximumHeight()}; }
};

/// Shows the markers of a panel: a line over the waves for each, and below them a row with its time and how
/// far away its neighbours are.
///
/// Of two markers the upper row tells the distance. The rows can be dragged, and have a menu. In a low window
/// they scroll.
class MarkerView : public MarkerRows
{
    Q_OBJECT

public:
    /// Puts itself below the waves, and plain rows below the names and values.
    explicit MarkerView(WavePanel *panel);

    /// In the GUI thread.
    void Show(const PanelPicture &picture, std::vector<WaveMarkers::Marker> newMarkers);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void resizeEvent(QResizeEvent *) override { UpdateScrollBar(); }

private:
    class Lines;

    void UpdateScrollBar();
    int Column(const WaveMarkers::Marker &marker) const;
    void DrawRow(QPainter &painter, size_t index) const;
    void SelectMarkerAt(const QPoint &position);
    void MoveMarker(int column);
    void ShowContextMenu(const QPoint &position);

    WavePanel *panel;
    std::vector<MarkerRows *> plainRows; // of the other columns
    Lines *lines;
    QScrollBar *scrollBar;

    SampleRange samples;
    TimeLabel timeLabel;
    std::vector<WaveMarkers::Marker> markers;
};
