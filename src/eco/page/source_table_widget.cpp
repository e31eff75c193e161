/*
 * Shows a list of probes as table rows and tints the row under the pointer. ShowProbes keeps the
 * list, sizes the table to it and fills the rows one by one. Mouse moves and the pointer's leaving
 * both end in Hover, which recolours only the row left and the row entered. The two paths share
 * hoverRow, where -1 stands for no row.
 */
#include "eco/page/source_table_widget.h"

#include <QMouseEvent>

SourceTableWidget::SourceTableWidget(QWidget *parent, const QStringList &leadingColumns)
    : ZemTableWidget(parent), nameColumn(int(leadingColumns.size()))
{
    const QStringList titles =
        leadingColumns + QStringList{tr("Name"), tr("Type"), tr("Width"), tr("Offset")};
    setColumnCount(int(titles.size()));
    setHorizontalHeaderLabels(titles);
    // All room that is left goes to the names, which are long.
    for (int column = 0; column < titles.size(); ++column)
        SetColumnProperty(column, {54, true});
    // Must come after the loop, which would overwrite these two columns.
    SetColumnProperty(nameColumn, {120, false});
    SetColumnProperty(nameColumn + 3, {75, true});

    verticalHeader()->hide();
    horizontalHeader()->setSectionsClickable(false);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(NoSelection);
    setWordWrap(false);
    setTextElideMode(Qt::ElideLeft); // the end of a path tells most
    setFocusPolicy(Qt::NoFocus);
    // Without tracking, Qt sends move events only while a button is held, and the tint would not
    // follow the pointer.
    setMouseTracking(true);
}

void SourceTableWidget::ShowProbes(const QList<EcoItemRuvir> &shown)
{
    // Reset before rows go: for a row that no longer exists, Hover would dereference a null item.
    hoverRow = -1;
    probes = shown;
    setRowCount(int(probes.size()));
    {
        // Only the cell changes are muted; setRowCount above still reaches the view. The update()
        // below repaints what the view wasn't told of.
        const QSignalBlocker noNoticeForEachCell(model());
        for (int row = 0; row < probes.size(); ++row)
            ShowProbe(row);
    }
    viewport()->update();
}

void SourceTableWidget::ShowProbe(int row)
{
    const EcoItemRuvir &probe = probes.at(row);
    for (int column = 0; column < nameColumn; ++column)
        SetText(row, column, {});

    constexpr int left = Qt::AlignLeft | Qt::AlignVCenter;
    if (probe.state == EcoItemRuvir::Unchanged)
        SetText(row, nameColumn, probe.name, left);
    else if (probe.IsConnected())
        SetText(row, nameColumn, probe.name, QColor(Qt::cyan), left);
    else
        SetText(row, nameColumn, tr("<available>"), QColor(Qt::green), left, tr("Drop nets here"));

    const bool dataOnly = probe.type == EcoItemRuvir::DataOnly;
    SetText(row, nameColumn + 1, dataOnly ? "D/-" : "D/T", Qt::AlignCenter,
            dataOnly ? tr("Data only") : tr("Data & Trigger"));
    SetText(row, nameColumn + 2, QString::number(probe.width));
    // High bit first: width 8 at offset 16 reads 23..16, a single bit just 16.
    SetText(row, nameColumn + 3,
            probe.width == 1 ? QString::number(probe.offset)
                             : QString("%1..%2").arg(probe.offset + probe.width - 1).arg(probe.offset));
}

void SourceTableWidget::Hover(int row)
{
    if (row == hoverRow)
        return;
    const int before = std::exchange(hoverRow, row);
    for (int column = 0; column < columnCount(); ++column) {
        if (before >= 0)
            item(before, column)->setBackground({});
        if (row >= 0)
            item(row, column)->setBackground(QColor(255, 83, 31, 51));
    }
}

// rowAt gives -1 below the last row, which clears the tint.
void SourceTableWidget::mouseMoveEvent(QMouseEvent *event) { Hover(rowAt(event->position().toPoint().y())); }

void SourceTableWidget::leaveEvent(QEvent *) { Hover(-1); }
