#include "waveviewer/display/wave_view_base.h"

#include <QGridLayout>
#include <QScrollBar>

WaveViewBase::WaveViewBase(QWidget *parent)
    : QWidget(parent), grid(new QGridLayout(this)), markerRows(new QVBoxLayout)
{
    grid->setContentsMargins({});
    grid->setSpacing(0);
    grid->setRowStretch(1, 1);
    grid->addLayout(markerRows, 3, 0);
    markerRows->setSpacing(0);
}

void WaveViewBase::Build(DrawingWidget *rows, QWidget *timeScaleCell, QScrollBar *scrollBar)
{
    canvas = rows;
    scrollBar->setFixedHeight(scrollBarWidth);
    grid->addWidget(canvas, 1, 0);
    grid->addWidget(timeScaleCell, 2, 0);
    grid->addWidget(scrollBar, 4, 0);
    connect(canvas, &DrawingWidget::UserActionEvent, this, &WaveViewBase::UserActionEvent);
}

void WaveViewBase::SetCapturesBand(QWidget *band) { grid->addWidget(band, 0, 0); }

void WaveViewBase::AddMarkerRow(QWidget *row) { markerRows->addWidget(row); }
