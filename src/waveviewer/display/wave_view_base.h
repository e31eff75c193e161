#pragma once

#include "waveviewer/display/drawing_widget.h"
#include "waveviewer/display/panel_picture.h"

class QGridLayout;
class QScrollBar;

/// The frame that the three columns share, so that their rows stand in one line. From top to bottom: a band
/// of the captures, the rows, a cell of the time scale, one row for each marker, and a scroll bar.
class WaveViewBase : public QWidget
{
    Q_OBJECT

public:
    /// In the GUI thread. The widgets go to the column.
    void SetCapturesBand(QWidget *band);
    void SetMarkerRows(QWidget *markerRows);

    /// Where the rows are drawn.
    DrawingWidget *Canvas() const { return canvas; }

signals:
    void UserActionEvent(UserAction *action);

protected:
    static constexpr int scrollBarWidth = 18;

    explicit WaveViewBase(QWidget *parent);
    /// The widgets go to the column.
    void Build(DrawingWidget *rows, QWidget *timeScaleCell, QScrollBar *scrollBar);

    QGridLayout *grid;

private:
    DrawingWidget *canvas = nullptr;
};
