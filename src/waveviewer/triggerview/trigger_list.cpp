/*
 * Shows the triggers of a record in a three-column table and colours the highlighted rows. The
 * model reads straight from the borrowed record, while the delegate holds the highlighted range
 * and consults it as a row is styled for painting. That range has two writers: HighlightRows,
 * which also scrolls, and Hover, which is fed by the mouse and also emits HoverIndices. Both
 * replace the whole range and then repaint the viewport, so the later one wins.
 */
#include "waveviewer/triggerview/trigger_list.h"

#include <QAbstractTableModel>
#include <QMouseEvent>
#include <QScrollBar>
#include <QStyledItemDelegate>

namespace
{

class TriggerListModel : public QAbstractTableModel
{
public:
    TriggerListModel(const TriggerRecord &record, QObject *parent)
        : QAbstractTableModel(parent), record(record)
    {
    }

    int rowCount(const QModelIndex &parent) const override
    {
        // A table has no rows below a row, so a valid parent counts none.
        return parent.isValid() ? 0 : int(record.Timestamps().size());
    }
    int columnCount(const QModelIndex &parent) const override { return parent.isValid() ? 0 : 3; }

    QVariant data(const QModelIndex &index, int role) const override
    {
        if (role == Qt::TextAlignmentRole)
            return Qt::AlignCenter;
        if (role != Qt::DisplayRole || !index.isValid())
            return {};
        const TriggerRecord::Timestamp &timestamp = record.Timestamps()[index.row()];
        // In the order of the titles in headerData; the two lists have to change together, along
        // with columnCount.
        const QVariant values[] = {index.row(), timestamp.sampleNr, timestamp.missedTriggers};
        return values[index.column()];
    }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override
    {
        if (role == Qt::TextAlignmentRole)
            return Qt::AlignCenter;
        if (role != Qt::DisplayRole || orientation != Qt::Horizontal)
            return {};
        const QString titles[] = {TriggerList::tr("Trigger Nr"), TriggerList::tr("Sample Nr"),
                                  TriggerList::tr("Missed Triggers")};
        return titles[section];
    }

private:
    // Borrowed, so the record has to outlive the model. Nothing here announces added rows to the
    // view.
    const TriggerRecord &record;
};

} // namespace

/// Gives the rows of highlighted triggers the colour that their bars have.
class TriggerListDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    TriggerRange highlighted;

protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        // The base class goes first, because it fills the option from the index and would
        // overwrite the background set below.
        QStyledItemDelegate::initStyleOption(option, index);
        // Row 4 becomes {4, 5}, which overlaps {3, 5} but not {5, 7}. The default range {0, 0}
        // overlaps no row, not even row 0, since 0 < 0 fails.
        const TriggerRange row = {index.row(), index.row() + 1};
        if (!row.Overlaps(highlighted))
            return;
        option->backgroundBrush = QColor(Qt::darkGreen);
        option->palette.setColor(QPalette::Text, Qt::white);
    }
};

TriggerList::TriggerList(const TriggerRecord &record, QWidget *parent)
    : ZemTableView(parent), rowColors(new TriggerListDelegate(this))
{
    setModel(new TriggerListModel(record, this));
    setItemDelegate(rowColors);
    setSelectionMode(NoSelection);
    setFocusPolicy(Qt::NoFocus);
    // Without tracking, move events would come only while a mouse button is held down.
    setMouseTracking(true);
    verticalHeader()->hide();
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    // Allows rows as low as one line of text, even where the style's own minimum is larger.
    verticalHeader()->setMinimumSectionSize(0);
    verticalHeader()->setDefaultSectionSize(QFontMetrics(QFont()).height());
    for (int column = 0; column < model()->columnCount(); ++column)
        SetColumnProperty(column, {.minimumWidth = horizontalHeader()->sectionSizeHint(column)});
    setMinimumWidth(horizontalHeader()->length() + verticalScrollBar()->sizeHint().width() +
                    2 * frameWidth());
}

void TriggerList::HighlightRows(const TriggerRange &rows)
{
    rowColors->highlighted = rows;
    // An empty range has the end 0; there is no row to go to, and the table stays where it is.
    if (rows.end > 0)
        scrollTo(model()->index(int(rows.first), 0), PositionAtCenter);
    viewport()->update();
}

// Below the last row rowAt gives -1, which Hover takes for no row.
void TriggerList::mouseMoveEvent(QMouseEvent *event) { Hover(rowAt(event->position().toPoint().y())); }

void TriggerList::leaveEvent(QEvent *) { Hover(-1); }

void TriggerList::Hover(int row)
{
    // Row 4 is passed on as {4, 5}, and a negative row as the empty range, which clears the
    // highlight. The signal goes out with each mouse move, even within the same row.
    rowColors->highlighted = row < 0 ? TriggerRange() : TriggerRange{row, row + 1};
    viewport()->update();
    emit HoverIndices(rowColors->highlighted);
}
