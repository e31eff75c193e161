#include "waveviewer/display/wave_view.h"

#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/scrollbar64.h"
#include "waveviewer/display/view_port.h"

#include <QGridLayout>
#include <QPainter>
#include <QtMath>

class WaveView::Rows : public DrawingWidget
{
public:
    using DrawingWidget::DrawingWidget;

    QList<WaveRow> rows;
    QList<LabelRow> names; // of all rows, also of those without a wave
    std::optional<std::pair<int, int>> zoomBand;
    QString failure;       // in place of all
    double pixelRatio = 1; // that the rows are made for

protected:
    void paintEvent(QPaintEvent *) override
    {
        if (devicePixelRatio() != pixelRatio) // the window has moved to another screen
            QMetaObject::invokeMethod(this, &DrawingWidget::Resized, Qt::QueuedConnection);
        QPainter painter(this);
        DrawRows(painter);
        if (zoomBand)
            DrawZoomBand(painter);
        painter.setPen(RulerColor());
        painter.drawText(rect().adjusted(10, 10, -10, -10), Qt::AlignCenter | Qt::TextWrapAnywhere, failure);
    }

private:
    /// In the screen's own pixels, so that no picture is stretched.
    void DrawRows(QPainter &painter) const
    {
        const auto onScreen = [this](int top, int height) {
            return QRect(0, qRound(top * pixelRatio), qCeil(width() * pixelRatio) + 1,
                         qCeil(height * pixelRatio));
        };
        painter.save();
        painter.scale(1 / pixelRatio, 1 / pixelRatio);
        QRegion bare = onScreen(0, height() + 1);
        for (const WaveRow &row : rows) {
            const QPoint corner = onScreen(row.top, 0).topLeft();
            painter.drawImage(corner, row.image);
            bare -= QRect(corner, row.image.size());
        }
        for (const QRect &place : bare)
            painter.fillRect(place, RowBackground(false));
        for (const LabelRow &row : names) {
            if (!row.selected)
                continue;
            for (const QRect &place : bare &onScreen(row.top, row.height))
                painter.fillRect(place, RowBackground(true));
        }
        painter.restore();
    }

    void DrawZoomBand(QPainter &painter) const
    {
        const auto [from, to] = *zoomBand;
        const int left = std::clamp(std::min(from, to), 0, width() - 1);
        const int right = std::clamp(std::max(from, to), 0, width() - 1);
        const QColor shade(6, 128, 128, 96);
        painter.fillRect(0, 0, left, height(), shade);
        painter.fillRect(right + 1, 0, width() - right - 1, height(), shade);
        painter.setPen(QPen(Qt::darkCyan, 2));
        painter.drawLine(left, 0, left, height());
        painter.drawLine(right, 0, right, height());
    }
};

WaveView::WaveView(ViewPort *viewPort, QWidget *timeScaleRuler, QWidget *parent)
    : WaveViewBase(parent), viewPort(viewPort), rows(new Rows(UserAction::FromWavePane, this)),
      horizontalBar(new Scrollbar64(Qt::Horizontal, this)), verticalBar(new QScrollBar(Qt::Vertical, this))
{
    Build(rows, timeScaleRuler, horizontalBar);
    verticalBar->setFixedWidth(scrollBarWidth);
    grid->addWidget(verticalBar, 0, 1, 4, 1);
    connect(horizontalBar, &QScrollBar::valueChanged, this,
            [this] { ShowSamplesFrom(horizontalBar->value()); });
    connect(horizontalBar, &QScrollBar::actionTriggered, this, &WaveView::HStepped);
    connect(verticalBar, &QScrollBar::valueChanged, this, &WaveView::VScrolled);
    connect(rows, &DrawingWidget::Resized, this, &WaveView::CanvasResized);
}

void WaveView::Show(const PanelPicture &picture)
{
    rows->rows = picture.waves;
    rows->names = picture.names;
    rows->failure = picture.failure;
    rows->update();
    UpdateScrollBars();
}

void WaveView::ShowZoomBand(std::optional<std::pair<int, int>> columns)
{
    QMetaObject::invokeMethod(this, [this, columns] {
        rows->zoomBand = columns;
        rows->update();
    });
}

void WaveView::SetMarkerBar(QScrollBar *bar)
{
    markerBar = bar;
    markerBar->setFixedWidth(scrollBarWidth);
    markerBar->hide();
    grid->addWidget(markerBar, 3, 1);
}

void WaveView::ShowMarkerBar(bool show)
{
    if (show == markerBar->isVisibleTo(this))
        return;
    markerBar->setVisible(show);
    grid->addWidget(verticalBar, 0, 1, show ? 3 : 4, 1);
}

void WaveView::UpdateScrollBars()
{
    // What was asked for last, so that a bar never jumps back while the picture follows.
    const SampleRange samples = viewPort->Samples();
    const quint64 nrOfSamples = viewPort->NrOfSamples();
    const quint64 width = samples.Span() + 1;
    const QSignalBlocker quietHorizontal(horizontalBar);
    const QSignalBlocker quietVertical(verticalBar);
    horizontalBar->setRange(0, nrOfSamples > width ? nrOfSamples - width : 0);
    horizontalBar->setPageStep(std::max<quint64>(1, width * 9 / 10));
    horizontalBar->setSingleStep(std::max<quint64>(1, width / 10));
    if (!horizontalBar->isSliderDown())
        horizontalBar->setValue(samples.first);

    const int height = viewPort->Size().height();
    verticalBar->setRange(0, viewPort->MaxVerticalOffset());
    verticalBar->setPageStep(height * 9 / 10);
    verticalBar->setSingleStep(height / 10);
    if (!verticalBar->isSliderDown())
        verticalBar->setValue(viewPort->VerticalOffset());
}

/// A step of the slider may be longer than the view, so clicks beside it go by the samples in view.
void WaveView::HStepped(int action)
{
    const bool isPage = action == QScrollBar::SliderPageStepAdd || action == QScrollBar::SliderPageStepSub;
    const bool backwards =
        action == QScrollBar::SliderPageStepSub || action == QScrollBar::SliderSingleStepSub;
    if (!isPage && !backwards && action != QScrollBar::SliderSingleStepAdd)
        return; // the slider itself
    const SampleRange samples = viewPort->Samples();
    const quint64 step = std::max<quint64>(1, (samples.Span() + 1) * (isPage ? 9 : 1) / 10);
    ShowSamplesFrom(backwards ? samples.first - std::min(step, samples.first) : samples.first + step);
    UpdateScrollBars();
}

void WaveView::ShowSamplesFrom(quint64 first)
{
    viewPort->MoveSamplesTo(first);
    emit UserActionEvent(
        new UserAction(UserAction::FromWavePane, UserAction::ShowRange, UserAction::WorkerThread));
}

void WaveView::VScrolled(int offset)
{
    viewPort->SetVerticalOffset(offset);
    emit UserActionEvent(
        new UserAction(UserAction::FromWavePane, UserAction::ScrollVertical, UserAction::WorkerThread));
}

void WaveView::CanvasResized()
{
    rows->pixelRatio = rows->devicePixelRatio();
    viewPort->SetPixelRatio(rows->pixelRatio);
    viewPort->SetSize(rows->size());
}
