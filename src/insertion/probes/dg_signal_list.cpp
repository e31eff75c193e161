/*
 * Shows the signals of a data group and edits that group in place. Menu actions and drops change
 * the group first and then call UpdateSignals, which resets the model; a click on a trigger cell
 * goes through the model's ToggleTrigger instead. Cut rows and a running drag are plain row
 * numbers, valid just as long as the same names stand on those rows. UpdateSignals therefore
 * compares the new names with shownNames and gives up both when they differ. The script's
 * selection is kept by name, so it survives a new order.
 */
#include "insertion/probes/dg_signal_list.h"

#include "config/captureunits/cfg_db_data_group.h"
#include "insertion/probes/dg_signal_delegate.h"
#include "insertion/probes/dg_signal_list_model.h"

#include <QApplication>
#include <QDrag>
#include <QDropEvent>
#include <QMenu>
#include <QMimeData>
#include <QPainter>

static const char mimeType[] = "DataGroup/Signals";

DgSignalList::DgSignalList(QWidget *parent) : ZemTableView(parent), signalModel(new DgSignalListModel(this))
{
    setModel(signalModel);
    setItemDelegate(new DgSignalDelegate(this));
    SetColumnProperty(DgSignalListModel::Name, {100, false});
    SetColumnProperty(DgSignalListModel::Data, {75, true});
    SetColumnProperty(DgSignalListModel::Trigger, {75, true});
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->hide();
    // Without tracking, move events come only while a button is down, and no row would light up
    // under the pointer.
    setMouseTracking(true);
    setSelectionBehavior(SelectRows);
    setSelectionMode(ExtendedSelection);
    setDragDropMode(DragDrop);

    connect(this, &QTableView::clicked, this, [this](const QModelIndex &cell) {
        if (cell.column() == DgSignalListModel::Trigger && signalModel->ToggleTrigger(cell.row()))
            emit TriggerToggled();
    });
}

void DgSignalList::UpdateSignals(CfgDBCaptureUnit *newUnit, CfgDBDataGroup *newGroup)
{
    const bool otherGroup = newGroup != group;
    unit = newUnit;
    group = newGroup;
    const QStringList names = SignalsNames();
    // Rows added at the end leave the earlier numbers valid. With a, b shown, an update to a, b, c
    // keeps a cut, while b, a or a alone ends it.
    if (otherGroup || names.mid(0, shownNames.size()) != shownNames) {
        cutRows.clear();
        dragging = false;
    }
    // The name may have moved to another row, but it must still be in the same group.
    if (otherGroup || !names.contains(selectedName))
        selectedName.clear();
    shownNames = names;
    signalModel->UpdateSignals(unit, group);
}

QStringList DgSignalList::SignalsNames() const
{
    QStringList names;
    for (int row = 0; group && row < group->NrOfProbes(); ++row)
        names += group->Ruvir(row)->Ruvir()->Name();
    return names;
}

int DgSignalList::SelectSignal(const QString &name)
{
    const int row = int(SignalsNames().indexOf(name));
    selectedName = row < 0 ? QString() : name;
    if (row < 0)
        return -1;
    // This marks the row for the user. What the script functions work on is selectedName, so later
    // clicks don't disturb them.
    selectionModel()->setCurrentIndex(signalModel->index(row, 0),
                                      QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    return 0;
}

CfgDBCaptureUnitSignal *DgSignalList::SelectedSignal() const
{
    return selectedName.isEmpty() ? nullptr
                                  : signalModel->SignalAt(int(SignalsNames().indexOf(selectedName)));
}

bool DgSignalList::SetTrigger(bool trigger)
{
    if (SelectedSignal())
        SetTriggers({int(SignalsNames().indexOf(selectedName))}, trigger);
    // Read back from the signal, since SetTriggers returns nothing. A signal that already had the
    // wanted state also gives true, and one that an update has taken away meanwhile gives false.
    return SelectedSignal() && GetTrigger() == trigger;
}

bool DgSignalList::GetTrigger() const { return SelectedSignal() && SelectedSignal()->IsTrigger(); }

void DgSignalList::SetTriggers(const QList<int> &rows, bool trigger)
{
    // A copy to compare with, because ToggleTrigger can open a box and the list may be updated
    // before it returns. A refusal alone doesn't end the loop: a narrower signal further on may
    // still fit.
    const QStringList names = shownNames;
    bool toggled = false;
    for (const int row : rows) {
        const CfgDBCaptureUnitSignal *const signal = signalModel->SignalAt(row);
        // ToggleTrigger flips the flag, so signals that are already in the wanted state must be
        // left out.
        if (!signal || signal->IsTrigger() == trigger)
            continue;
        if (signalModel->ToggleTrigger(row))
            toggled = true;
        else if (shownNames != names) // the list has changed while the box was open
            break;
    }
    if (toggled)
        emit TriggerToggled();
}

QList<int> DgSignalList::GetSelectedRows() const
{
    QList<int> rows;
    // Whole rows are selected, so counting the cells of one column gives each row once.
    for (const QModelIndex &cell : selectedIndexes()) {
        if (cell.column() == DgSignalListModel::Name)
            rows += cell.row();
    }
    // The selection comes in no fixed order, but IsCut searches cutRows by bisection and needs
    // them ascending.
    std::ranges::sort(rows);
    return rows;
}

void DgSignalList::CutAndPaste(QList<int> rows, int target)
{
    // Taking from the end keeps the smaller row numbers valid while signals leave the group.
    std::ranges::sort(rows, std::greater());
    std::vector<std::unique_ptr<CfgDBCaptureUnitSignal>> taken;
    for (const int row : std::as_const(rows)) {
        taken.push_back(group->SignalListTakeAt(row));
        // The target moves up by one for a row taken at or above it. With A B C D E, rows 1 and 3
        // and target 4, it goes to 3 and then to 2, which is where E now stands. A target of -1
        // stays as it is.
        target -= row <= target;
    }
    // The signals were taken last first, and inserting them at one fixed place turns them round
    // again. In the example D goes to row 3, then B goes there and pushes D down: A C E B D.
    for (auto &signal : taken)
        group->InsertRuvir(target + 1, std::move(signal));
    UpdateSignals(unit, group);
}

void DgSignalList::contextMenuEvent(QContextMenuEvent *event)
{
    // Taken before the menu opens, as the place where Paste will insert.
    const int row = rowAt(event->pos().y());
    QMenu menu(this);
    menu.addAction(tr("Enable Triggers"))->setData(EnableTriggers);
    menu.addAction(tr("Disable Triggers"))->setData(DisableTriggers);
    menu.addSeparator();
    menu.addAction(tr("Cut"))->setData(Cut);
    menu.addAction(tr("Paste"))->setData(Paste);
    menu.addSeparator();
    menu.addAction(tr("Delete"))->setData(Delete);
    if (const QAction *chosen = menu.exec(event->globalPos()))
        Perform(MenuAction(chosen->data().toInt()), row);
}

/// An update while the menu was open has ended the selection, and a cut whose rows have changed.
void DgSignalList::Perform(MenuAction action, int rowUnderPointer)
{
    const QList<int> rows = GetSelectedRows();
    // This also covers the case without a group: there are no rows to select then, and
    // UpdateSignals has cleared the cut. The code below can use the group unchecked.
    if (action == Paste ? cutRows.isEmpty() : rows.isEmpty())
        return;
    if (action == EnableTriggers || action == DisableTriggers)
        SetTriggers(rows, action == EnableTriggers);
    if (action == Cut)
        cutRows = rows;
    // The cut is emptied before the move, so the same row numbers can't be pasted a second time
    // onto other signals.
    if (action == Paste)
        CutAndPaste(std::exchange(cutRows, {}), rowUnderPointer);
    if (action == Delete) {
        // From the end, so that the remaining row numbers still fit.
        for (auto row = rows.rbegin(); row != rows.rend(); ++row)
            group->RemoveRuvir(*row);
    }
    UpdateSignals(unit, group);
    if (action == Delete)
        emit SignalsRemoved();
}

void DgSignalList::Hover(int row)
{
    // Repaints only when the row has changed, as this is called for every mouse move.
    if (std::exchange(hoverRow, row) != row)
        viewport()->update();
}

/// The debugging page may have given the group other probes meanwhile.
void DgSignalList::showEvent(QShowEvent *event)
{
    if (SignalsNames() != shownNames)
        UpdateSignals(unit, group);
    ZemTableView::showEvent(event);
}

void DgSignalList::leaveEvent(QEvent *) { Hover(-1); }

void DgSignalList::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        pressPosition = event->position().toPoint();
    ZemTableView::mousePressEvent(event);
}

/// The base class would extend the selection where a drag is meant.
void DgSignalList::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    Hover(rowAt(position.y()));
    // A small movement during a click stays below the drag distance and starts nothing.
    if (event->buttons() & Qt::LeftButton && selectionModel()->hasSelection() &&
        (position - pressPosition).manhattanLength() >= QApplication::startDragDistance())
        Drag();
}

void DgSignalList::Drag()
{
    // The drag replaces a pending cut, whose rows the drop could move.
    cutRows.clear();
    const QList<int> rows = GetSelectedRows();
    QByteArray payload;
    QDataStream writer(&payload, QIODevice::WriteOnly);
    writer << rows;
    auto *mimeData = new QMimeData;
    mimeData->setData(mimeType, payload);
    mimeData->setText("Dragging signals...");

    auto *drag = new QDrag(this);
    drag->setMimeData(mimeData);
    drag->setPixmap(DragImage(rows));
    // exec() returns after the drop, and the list may be updated before that. UpdateSignals then
    // resets this flag if the rows have changed, and dropEvent refuses the old numbers.
    dragging = true;
    drag->exec(Qt::CopyAction);
    dragging = false;
}

QPixmap DgSignalList::DragImage(const QList<int> &rows) const
{
    const QFontMetrics metrics = fontMetrics();
    const int line = metrics.height();
    QStringList names;
    int width = 0;
    for (const int row : rows.mid(0, 40)) { // more would be higher than a screen
        names += shownNames[row];
        width = qMax(width, metrics.horizontalAdvance(names.last()));
    }
    // Half a line of margin on each side. With a line height of 16, three names make an image 64
    // high, with baselines at 20, 36 and 52.
    QPixmap image(width + line, line * int(names.size() + 1));
    image.fill(QColor(128, 128, 128, 64));
    QPainter painter(&image);
    painter.setFont(font());
    painter.setPen(Qt::white);
    for (int i = 0; i < names.size(); ++i)
        painter.drawText(line / 2, line * 5 / 4 + line * i, names[i]);
    return image;
}

/// Rows from anywhere else mean nothing here.
void DgSignalList::dragEnterEvent(QDragEnterEvent *event) { event->setAccepted(event->source() == this); }

void DgSignalList::dragMoveEvent(QDragMoveEvent *event)
{
    ZemTableView::dragMoveEvent(event); // scrolls at the edges
    Hover(rowAt(event->position().toPoint().y()));
    // Has to follow the base class, which may have ignored the event because the model doesn't
    // list this MIME type.
    event->acceptProposedAction();
}

void DgSignalList::dropEvent(QDropEvent *event)
{
    // The base class's dropEvent isn't called, so its scrolling and its dragging state are ended
    // here, also for a drop that is refused.
    stopAutoScroll();
    setState(NoState);
    if (!dragging || event->source() != this)
        return;
    QList<int> rows;
    QDataStream reader(event->mimeData()->data(mimeType));
    reader >> rows;
    const int target = rowAt(event->position().toPoint().y());
    // A drop onto one of the dragged rows leaves the order alone.
    if (!rows.contains(target))
        CutAndPaste(rows, target);
    event->acceptProposedAction();
}
