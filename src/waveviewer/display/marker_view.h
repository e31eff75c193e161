#pragma once

#include "waveviewer/display/panel_picture.h"
#include "waveviewer/display/wave_markers.h"

#include <QWidget>

class WavePanel;
class WaveTimeScaleLabel;

/// Shows the markers of a panel: a line over the waves for each, and below them a row with its time and how
/// far away its neighbours are.
///
/// Of two markers the upper row tells the distance. The rows can be dragged, and have a menu.
class MarkerView : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 20;

    /// Puts itself below the waves, and plain rows below the names and values.
    explicit MarkerView(WavePanel *panel);

    /// In the GUI thread.
    void Show(const PanelPicture &picture, std::vector<WaveMarkers::Marker> newMarkers);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    class Lines;

    int Column(const WaveMarkers::Marker &marker) const;
    void DrawRow(QPainter &painter, size_t index) const;
    void Moved(int column);
    void ShowContextMenu(const QPoint &position);

    WavePanel *panel;
    std::vector<WaveTimeScaleLabel *> plainRows; // of the other columns
    Lines *lines;

    SampleRange samples;
    TimeLabel timeLabel;
    std::vector<WaveMarkers::Marker> markers;
};
