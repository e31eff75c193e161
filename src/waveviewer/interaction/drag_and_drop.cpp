#include "waveviewer/interaction/drag_and_drop.h"

#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/interaction/panel_dialog.h"
#include "waveviewer/interaction/wave_editing.h"
#include "waveviewer/model/dragged_signals.h"
#include "waveviewer/model/korvan_persistent_settings.h"

#include <QDrag>
#include <QDropEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QPainter>
#include <QUuid>

static constexpr const char *movedRows = "Korvan_v2/Waves/Move";
static constexpr const char *copiedRows = "Korvan_v2/Waves/Copy";

DragAndDrop::DragAndDrop(WavePanel *panel, WaveEditing &editing)
    : Overlay(panel->GetNameView()->Canvas()), panel(panel), editing(editing)
{
    hide();
    // Rows stand in one line across the columns, so it doesn't matter where they are dropped.
    for (const WaveViewBase *column : std::initializer_list<const WaveViewBase *>{
             panel->GetNameView(), panel->GetValueView(), panel->GetWaveView()}) {
        connect(column->Canvas(), &DrawingWidget::DragEnter, this, &DragAndDrop::DragMove);
        connect(column->Canvas(), &DrawingWidget::DragMove, this, &DragAndDrop::DragMove);
        connect(column->Canvas(), &DrawingWidget::DragDrop, this, &DragAndDrop::Drop);
        column->Canvas()->installEventFilter(this);
    }
}

bool DragAndDrop::eventFilter(QObject *canvas, QEvent *event)
{
    if (event->type() == QEvent::DragLeave)
        hide();
    return Overlay::eventFilter(canvas, event);
}

void DragAndDrop::StartDrag(bool copy)
{
    QMetaObject::invokeMethod(
        this, [this, copy] { RunDrag(copy); }, Qt::QueuedConnection);
}

void DragAndDrop::RunDrag(bool copy)
{
    if (QGuiApplication::mouseButtons() != Qt::LeftButton)
        return; // let go meanwhile
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        for (const CfgObject *row : panel->GetWavesCfg()->SelectedObjects())
            draggedRows.append(row->getObjectId());
    }
    if (draggedRows.isEmpty())
        return;
    token = QUuid::createUuid().toByteArray();
    auto *data = new QMimeData;
    data->setData(copy ? copiedRows : movedRows, token);
    auto *drag = new QDrag(this); // deletes itself when it is over
    drag->setMimeData(data);
    drag->setPixmap(PictureOfRows());
    drag->setHotSpot({-12, -12}); // the line below the mouse can be seen
    drag->exec(Qt::CopyAction);
    token.clear();
    draggedRows.clear();
    hide();
}

QPixmap DragAndDrop::PictureOfRows() const
{
    const QList<QPixmap> rows = panel->GetNameView()->GetImages(draggedRows);
    QSize size;
    for (const QPixmap &row : rows)
        size = {std::max(size.width(), row.width()), size.height() + row.height()};
    if (size.isEmpty())
        return {};
    QPixmap picture(size);
    picture.fill(RowBackground(false));
    QPainter painter(&picture);
    int y = 0;
    for (const QPixmap &row : rows) {
        painter.drawPixmap(0, y, row);
        y += row.height();
    }
    return picture;
}

/// The rows themselves aren't in the data: anybody could drop anything.
bool DragAndDrop::IsWelcome(const QMimeData &data) const
{
    const bool isOwnDrag =
        !token.isEmpty() && (data.data(movedRows) == token || data.data(copiedRows) == token);
    return isOwnDrag || data.hasFormat(draggedSignalNames);
}

DragAndDrop::Place DragAndDrop::PlaceAt(int y) const
{
    const QList<LabelRow> &rows = panel->GetPicture().names;
    const auto row = std::ranges::find_if(
        rows, [y](const LabelRow &row) { return row.top <= y && y < row.top + row.height; });
    if (row == rows.end())
        return {{}, false, {0, rows.isEmpty() ? 0 : rows.last().top + rows.last().height}};
    const bool above = y - row->top < row->height / 2;
    const bool isGroup = row->icon == LabelRow::FoldedGroup || row->icon == LabelRow::UnfoldedGroup;
    const int indent = (row->separator ? 0 : row->indent) + (isGroup && !above ? LabelRow::indentWidth : 0);
    return {row->objectId, above, {indent, above ? row->top : row->top + row->height}};
}

void DragAndDrop::DragMove(QDragMoveEvent *event)
{
    if (!IsWelcome(*event->mimeData()))
        return event->ignore();
    event->acceptProposedAction();
    shown = PlaceAt(event->position().toPoint().y());
    resize(parentWidget()->size());
    show();
    update();
}

void DragAndDrop::paintEvent(QPaintEvent *)
{
    if (!shown)
        return;
    QPainter painter(this);
    painter.setPen(KorvanPersistentSettings::GetInstance()->getFontColor(Qt::white));
    painter.drawLine(shown->line.x(), shown->line.y(), width(), shown->line.y());
}

void DragAndDrop::Drop(const QDropEvent *event)
{
    hide();
    const QMimeData &data = *event->mimeData();
    if (!IsWelcome(data))
        return;
    const Place place = PlaceAt(event->position().toPoint().y());
    const QStringList names =
        QString::fromUtf8(data.data(draggedSignalNames)).split('\n', Qt::SkipEmptyParts);
    const bool copy = data.hasFormat(copiedRows);
    ContinueLater(panel, [this, place, names, copy, rowIds = draggedRows] {
        editing.Change(RefreshWavesMoved, [&] {
            ObjectReorder &reorder = editing.GetReorder();
            CfgObject *target = place.rowId ? panel->GetWavesCfg()->Object(*place.rowId) : nullptr;
            if (!names.isEmpty())
                return reorder.AddSignals(place.above, target, names);
            QList<CfgObject *> rows = editing.Rows(rowIds);
            if (rows.contains(target))
                return; // let go where it was taken
            if (copy)
                return reorder.CopyWaves(place.above, target, rows);
            // The bits of a bus stay in it.
            rows.removeIf(
                [](const CfgObject *row) { return row->getParent()->getObjectType() == CfgObject::Wave; });
            reorder.MoveWaves(place.above, target, rows);
        });
    });
}
