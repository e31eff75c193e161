#include "eco/page/eco_table_widget.h"

#include "eco/browser/eco_design_browser_model.h"

#include <QDropEvent>
#include <QMenu>
#include <QStyledItemDelegate>

namespace
{

/// Paints a check box in the rows that are checked or under the pointer. Widgets would be thousands.
class CheckBoxPainter : public QStyledItemDelegate
{
public:
    explicit CheckBoxPainter(EcoTableWidget *table) : QStyledItemDelegate(table), table(*table) {}

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::paint(painter, option, index);
        const bool checked = table.IsChecked(index.row());
        if (!checked && index.row() != table.HoverRow())
            return;
        QStyleOptionViewItem box = option;
        box.rect = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {14, 14}, option.rect);
        box.state |= checked ? QStyle::State_On : QStyle::State_Off;
        table.style()->drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &box, painter, &table);
    }

private:
    const EcoTableWidget &table;
};

} // namespace

EcoTableWidget::EcoTableWidget(QWidget *parent) : SourceTableWidget(parent, {tr("Select")})
{
    setItemDelegateForColumn(0, new CheckBoxPainter(this));
    setAcceptDrops(true);
}

void EcoTableWidget::ShowProbes(const QList<EcoItemRuvir> &shown)
{
    checked = QList<bool>(shown.size(), false);
    anchorRow = -1;
    SourceTableWidget::ShowProbes(shown);
    emit StateChanged();
}

EcoTableWidget::State EcoTableWidget::GetState() const
{
    State state;
    state.disconnect = state.consolidate = checked.contains(true);
    for (int row = 0; row < checked.size(); ++row) {
        if (!checked[row])
            continue;
        state.selected += row;
        state.disconnect &= probes[row].IsConnected();
        state.consolidate &= probes[row].state == EcoItemRuvir::Disconnected &&
                             probes[row].type == probes[state.selected.first()].type;
    }
    return state;
}

void EcoTableWidget::SelectAllNets()
{
    checked.fill(true);
    viewport()->update();
    emit StateChanged();
}

void EcoTableWidget::mousePressEvent(QMouseEvent *event)
{
    const QModelIndex index = indexAt(event->position().toPoint());
    if (event->button() == Qt::LeftButton && index.isValid())
        LineClicked(index, event->modifiers());
}

void EcoTableWidget::LineClicked(const QModelIndex &index, Qt::KeyboardModifiers modifiers)
{
    const int row = index.row();
    const bool control = modifiers & Qt::ControlModifier;
    if (!control && modifiers & Qt::ShiftModifier && anchorRow >= 0) {
        for (int other = 0; other < checked.size(); ++other)
            checked[other] = other >= qMin(row, anchorRow) && other <= qMax(row, anchorRow);
    } else {
        if (!control && index.column() != 0) // a check box leaves the others alone
            checked.fill(false);
        checked[row] = !checked[row];
        anchorRow = checked[row] ? row : -1;
    }
    viewport()->update();
    emit StateChanged();
}

void EcoTableWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::RightButton)
        ShowMenu(event->globalPosition().toPoint());
}

void EcoTableWidget::ShowMenu(const QPoint &position)
{
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const QString &text, EcoOperation::Type type, bool enabled) {
        menu->addAction(text, this,
                        [this, type] {
                            emit EcoEvent({type, -1, -1, GetState().selected});
                        })
            ->setEnabled(enabled);
    };
    const State state = GetState();
    add(tr("Disconnect probes"), EcoOperation::Disconnect, state.disconnect);
    add(tr("Consolidate probes"), EcoOperation::Consolidate, state.consolidate);
    add(tr("Restore from capture unit"), EcoOperation::ResetDataGroup, false);
    menu->popup(position);
}

EcoSelectedNetlistNets EcoTableWidget::NetsOf(const QDropEvent &event) const
{
    return dragSource ? dragSource->DraggedNets(*event.mimeData()) : EcoSelectedNetlistNets();
}

/// -1 unless the pointer is on the name of free bits.
int EcoTableWidget::FreeRowAt(const QDropEvent &event) const
{
    const QModelIndex index = indexAt(event.position().toPoint());
    return index.column() == nameColumn && !probes[index.row()].IsConnected() ? index.row() : -1;
}

void EcoTableWidget::dragEnterEvent(QDragEnterEvent *event) { event->setAccepted(!NetsOf(*event).isEmpty()); }

void EcoTableWidget::dragMoveEvent(QDragMoveEvent *event) { event->setAccepted(FreeRowAt(*event) >= 0); }

void EcoTableWidget::dropEvent(QDropEvent *event)
{
    const EcoOperation operation{EcoOperation::Connect, -1, -1, {}, FreeRowAt(*event), NetsOf(*event)};
    event->setAccepted(operation.ecoCurrentIndex >= 0 && !operation.netlistNets.isEmpty());
    if (event->isAccepted())
        emit EcoEvent(operation);
}
