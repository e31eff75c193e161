#include "waveviewer/display/marker_view.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/overlay.h"
#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/text_width.h"

#include <QCoreApplication>
#include <QLayout>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

namespace
{

using Marker = WaveMarkers::Marker;

QPen PenOf(const Marker &marker)
{
    const Qt::GlobalColor free = marker.current ? Qt::yellow : Qt::darkYellow;
    const Qt::GlobalColor locked = marker.current ? Qt::red : Qt::darkRed;
    QColor color = marker.locked ? locked : free;
    if (IsOnPaper())
        color = color.darker(180); // yellow can't be read on paper
    return QPen(KorvanPersistentSettings::GetInstance()->getPrinterFriendlyBaWColor(color),
                marker.current ? 2 : 1);
}

QFont TextFont() { return SmallFont(11); }

/// Of a text with some space on both sides.
int LabelWidth(const QString &text) { return StringWidth(TextFont(), "M" + text + "M"); }

/// Between two columns, with the text where it fits.
void DrawArrow(QPainter &painter, int left, int right, const QString &text)
{
    constexpr int middle = MarkerRows::rowHeight / 2;
    if (left >= right)
        return;
    painter.setPen(IsOnPaper() ? Qt::darkGray : Qt::lightGray);
    painter.drawLine(left, middle, right, middle);
    if (constexpr int head = 4; right - left >= 2 * head + 2)
        for (const int side : {-head, head}) {
            painter.drawLine(left, middle, left + head, middle + side);
            painter.drawLine(right, middle, right - head, middle + side);
        }
    const int textWidth = StringWidth(painter.font(), text);
    if (textWidth >= right - left - 10)
        return;
    const QRect place(left + (right - left - textWidth) / 2 - 2, 1, textWidth + 4, MarkerRows::rowHeight - 2);
    painter.fillRect(place, RowBackground(false));
    painter.drawText(place, Qt::AlignCenter, text);
}

} // namespace

/// Over the waves and the time scale.
class MarkerView::Lines : public Overlay
{
public:
    Lines(const MarkerView *view, QWidget *parent) : Overlay(parent), view(view) {}

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        for (const Marker &marker : view->markers) {
            painter.setPen(PenOf(marker));
            if (const int column = view->Column(marker); column >= 0)
                painter.drawLine(column, 0, column, height());
        }
    }

private:
    const MarkerView *view;
};

void MarkerRows::SetCount(int count)
{
    setMinimumHeight(std::min(count, 1) * rowHeight);
    setMaximumHeight(count * rowHeight);
    updateGeometry();
}

MarkerView::MarkerView(WavePanel *panel)
    : MarkerRows(panel->GetWaveView()), panel(panel), lines(new Lines(this, panel->GetWaveView())),
      scrollBar(new QScrollBar(Qt::Vertical, panel->GetWaveView()))
{
    scrollBar->setSingleStep(rowHeight);
    connect(scrollBar, &QScrollBar::valueChanged, this, qOverload<>(&QWidget::update));
    panel->GetWaveView()->SetMarkerBar(scrollBar);
    panel->GetWaveView()->SetMarkerRows(this);
    for (WaveViewBase *column : {panel->GetNameView(), panel->GetValueView()}) {
        plainRows.push_back(new MarkerRows(column));
        column->SetMarkerRows(plainRows.back());
    }
    Show({}, {});
}

void MarkerView::Show(const PanelPicture &picture, std::vector<Marker> newMarkers)
{
    samples = picture.samples;
    timeLabel = picture.timeLabel;
    if (!picture.hasDatabase)
        newMarkers.clear();
    const auto current = [](const std::vector<Marker> &list) {
        return int(std::ranges::find(list, true, &Marker::current) - list.begin());
    };
    const bool isAnother = newMarkers.size() != markers.size() || current(newMarkers) != current(markers);
    markers = std::move(newMarkers);
    SetCount(int(markers.size()));
    for (MarkerRows *rows : plainRows)
        rows->SetCount(int(markers.size()));
    update();
    parentWidget()->layout()->activate(); // else the lines reach to where the rows stood before
    UpdateScrollBar();
    if (isAnother) { // the current one has to be seen
        const int top = current(markers) * rowHeight;
        scrollBar->setValue(std::max(std::min(scrollBar->value(), top), top + rowHeight - height()));
    }
    lines->setGeometry(0, 0, width(), y());
    lines->raise();
    lines->update();
}

void MarkerView::UpdateScrollBar()
{
    scrollBar->setRange(0, std::max(0, maximumHeight() - height()));
    scrollBar->setPageStep(height());
    panel->GetWaveView()->ShowMarkerBar(scrollBar->maximum() > 0);
}

void MarkerView::wheelEvent(QWheelEvent *event) { QCoreApplication::sendEvent(scrollBar, event); }

/// -1 outside of the view.
int MarkerView::Column(const Marker &marker) const
{
    return samples.Contains(marker.sample) ? samples.Column(marker.sample, width()) : -1;
}

void MarkerView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), RowBackground(false));
    painter.setFont(TextFont());
    painter.translate(0, -scrollBar->value());
    for (size_t i = 0; i < markers.size(); ++i) {
        DrawRow(painter, i);
        painter.translate(0, rowHeight);
    }
}

void MarkerView::DrawRow(QPainter &painter, size_t index) const
{
    const Marker &marker = markers[index];
    const QString text = timeLabel.StringFromValue(qint64(marker.sample));
    const int labelWidth = LabelWidth(text);
    const int labelLeft = std::clamp(Column(marker) - labelWidth / 2, 0, std::max(0, width() - labelWidth));
    const QRect label(labelLeft, 1, labelWidth - 1, rowHeight - 3);
    painter.setPen(IsOnPaper() ? QColor(208, 208, 208) : QColor(32, 32, 32));
    painter.drawLine(0, 0, width(), 0);

    const Marker *before = nullptr; // the neighbours among the rows below
    const Marker *behind = nullptr;
    for (size_t i = index + 1; i < markers.size(); ++i) {
        const Marker &other = markers[i];
        if (other.sample < marker.sample && (!before || other.sample > before->sample))
            before = &other;
        if (other.sample > marker.sample && (!behind || other.sample < behind->sample))
            behind = &other;
    }
    const auto drawDistance = [&](const Marker &from, int left, const Marker &to, int right) {
        if (from.sample <= samples.last && to.sample >= samples.first)
            DrawArrow(painter, from.sample < samples.first ? 0 : left,
                      to.sample > samples.last ? width() - 3 : right,
                      timeLabel.StringFromValue(qint64(to.sample - from.sample)));
    };
    if (before)
        drawDistance(*before, Column(*before) + 2, marker, label.left() - 2);
    if (behind)
        drawDistance(marker, label.right() + 3, *behind, Column(*behind) - 2);

    for (size_t i = index + 1; i < markers.size(); ++i) {
        painter.setPen(PenOf(markers[i]));
        if (const int column = Column(markers[i]); column >= 0)
            painter.drawLine(column, 1, column, rowHeight);
    }
    if (Column(marker) >= 0) {
        painter.setPen(QPen(PenOf(marker).color(), 1));
        painter.setBrush(RowBackground(false));
        painter.drawRect(label);
        if (!marker.current && !IsOnPaper())
            painter.setPen(painter.pen().color().lighter(150)); // dark red can't be read on black
        painter.drawText(label, Qt::AlignCenter, text);
    }
}

void MarkerView::mousePressEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    if (event->button() == Qt::RightButton) {
        ShowContextMenu(position);
    } else if (event->button() == Qt::LeftButton && event->modifiers() == Qt::NoModifier) {
        SelectMarkerAt(position);
        MoveMarker(position.x());
    }
}

void MarkerView::mouseMoveEvent(QMouseEvent *event)
{
    if (event->buttons() == Qt::LeftButton && event->modifiers() == Qt::NoModifier)
        MoveMarker(event->position().toPoint().x());
}

/// Each marker has its row.
void MarkerView::SelectMarkerAt(const QPoint &position)
{
    panel->GetMarkers()->SelectMarker(size_t((position.y() + scrollBar->value()) / rowHeight));
}

void MarkerView::MoveMarker(int column)
{
    emit panel->UserActionEvent(new UserActionMarker(UserActionMarker::Change::MoveCurrent, column));
}

void MarkerView::ShowContextMenu(const QPoint &position)
{
    SelectMarkerAt(position);
    panel->Refresh(RefreshValues);
    const std::vector<Marker> now = panel->GetMarkers()->Markers();
    const auto current = std::ranges::find(now, true, &Marker::current);

    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const QString &text, UserAction::Type type) {
        return menu->addAction(text, this, [this, type] {
            emit panel->UserActionEvent(
                new UserAction(UserAction::FromWavePane, type, UserAction::WorkerThread));
        });
    };
    menu->addAction(tr("Add New"), this, [this, column = position.x()] {
        emit panel->UserActionEvent(new UserActionMarker(UserActionMarker::Change::Add, column));
    });
    add(current != now.end() && current->locked ? tr("Unlock") : tr("Lock"), UserAction::LockMarker);
    menu->addSeparator();
    add(tr("Remove"), UserAction::RemoveMarker)->setEnabled(now.size() > 1);
    menu->popup(mapToGlobal(position));
}
