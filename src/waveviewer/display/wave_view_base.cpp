#include "waveviewer/display/wave_view_base.h"

#include <QGridLayout>
#include <QScrollBar>

WaveViewBase::WaveViewBase(QWidget *parent) : QWidget(parent), grid(new QGridLayout(this))
{
    grid->setContentsMargins({});
    grid->setSpacing(0);
    grid->setRowStretch(1, 1);
}

void WaveViewBase::Build(DrawingWidget *rows, QWidget *timeScaleCell, QScrollBar *scrollBar)
{
    constexpr int usualRowHeight = 18;
    canvas = rows;
    canvas->setMinimumHeight(2 * usualRowHeight); // the markers scroll where there is no place for all
    scrollBar->setFixedHeight(scrollBarWidth);
    grid->addWidget(canvas, 1, 0);
    grid->addWidget(timeScaleCell, 2, 0);
    grid->addWidget(scrollBar, 4, 0);
    connect(canvas, &DrawingWidget::UserActionEvent, this, &WaveViewBase::UserActionEvent);
}

void WaveViewBase::SetCapturesBand(QWidget *band) { grid->addWidget(band, 0, 0); }

void WaveViewBase::SetMarkerRows(QWidget *markerRows) { grid->addWidget(markerRows, 3, 0); }
