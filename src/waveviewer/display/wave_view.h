#pragma once

#include "waveviewer/display/wave_view_base.h"

#include <optional>

class QScrollBar;
class Scrollbar64;
class ViewPort;

/// The wave area.
class WaveView : public WaveViewBase
{
    Q_OBJECT

public:
    /// The view port is borrowed; scroll bars and the size of the window change it at once, and user actions
    /// make the rest follow.
    WaveView(ViewPort *viewPort, QWidget *timeScaleRuler, QWidget *parent);

    /// In the GUI thread.
    void Show(const PanelPicture &picture);

    /// Shades all but the columns between two places that the mouse marks; nothing takes the shade away. In
    /// any thread.
    void ShowZoomBand(std::optional<std::pair<int, int>> columns);

    /// Beside the rows of the markers, where the bar of the waves ends while this one is shown.
    void SetMarkerBar(QScrollBar *bar);
    void ShowMarkerBar(bool show);

private:
    class Rows;
    void UpdateScrollBars();
    void HStepped(int action);
    void ShowSamplesFrom(quint64 first);
    void VScrolled(int offset);
    void CanvasResized();

    ViewPort *viewPort;
    Rows *rows;
    Scrollbar64 *horizontalBar;
    QScrollBar *verticalBar;
    QScrollBar *markerBar = nullptr;
};
