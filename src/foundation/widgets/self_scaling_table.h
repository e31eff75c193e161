#pragma once

#include <QHeaderView>
#include <QMap>
#include <QSignalBlocker>
#include <QTableView>

/// Adds to a table that its columns always fill its width: fixed columns keep theirs, the others share the
/// rest in proportion, until the user drags a column for the first time.
template <typename Table>
class SelfScalingTable : public Table
{
public:
    /// A column without properties may take any width.
    struct ColumnProperty {
        int minimumWidth = 0; // pixels
        bool fixed = false;
    };

    explicit SelfScalingTable(QWidget *parent) : Table(parent)
    {
        this->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        this->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
        this->setHorizontalScrollMode(Table::ScrollPerPixel);
        this->setVerticalScrollMode(Table::ScrollPerPixel);
    }

    /// Gives the column its minimum width as well. A column that the table doesn't have yet is ignored.
    void SetColumnProperty(const int &column, const ColumnProperty &property)
    {
        if (column >= this->horizontalHeader()->count())
            return;
        properties[column] = property;
        const QSignalBlocker noDragging(this->horizontalHeader());
        this->setColumnWidth(column, property.minimumWidth);
        lastAvailableWidth = 0; // the columns share the width anew
        this->scheduleDelayedItemsLayout();
    }

    void ScaleAllColumns(bool enforceMinimum)
    {
        if (scaling || !this->isVisible() || !this->model())
            return;
        scaling = true;

        QHeaderView *header = this->horizontalHeader();
        int fixedSum = 0;
        for (int column = 0; column < header->count(); ++column)
            fixedSum += properties.value(column).fixed ? this->columnWidth(column) : 0;
        const int scaledSum = header->length() - fixedSum;
        const int available = this->viewport()->width();
        double factor = 1;
        if (!manuallyResized && available != lastAvailableWidth && scaledSum > 0) {
            factor = double(available - fixedSum) / scaledSum;
            lastAvailableWidth = available;
        }

        // The header tells nobody, so that a scaled column doesn't count as dragged.
        QSignalBlocker noDragging(header);
        for (int column = 0; column < header->count(); ++column) {
            const ColumnProperty property = properties.value(column);
            if (property.fixed || this->isColumnHidden(column))
                continue;
            // A column without any width could never grow again.
            int least = header->minimumSectionSize();
            if (enforceMinimum && property.minimumWidth > 0)
                least = property.minimumWidth;
            this->setColumnWidth(column, qMax(least, int(factor * this->columnWidth(column))));
        }
        noDragging.unblock();

        this->setHorizontalScrollBarPolicy(header->length() > available ? Qt::ScrollBarAlwaysOn
                                                                        : Qt::ScrollBarAlwaysOff);
        this->updateGeometries(); // also moves the widgets in the cells
        this->viewport()->update();
        scaling = false;
    }

    /// The user dragged the edge of a column.
    void ColumnResized(int logicalIndex, int oldSize, int newSize)
    {
        // The header reports hiding and showing a column in the same way.
        if (oldSize == 0 || newSize == 0)
            return;
        this->setColumnWidth(logicalIndex, newSize);
        manuallyResized = true;
        ScaleAllColumns(false);
    }

    void doItemsLayout() override
    {
        Table::doItemsLayout();
        ScaleAllColumns(true);
    }

protected:
    void resizeEvent(QResizeEvent *event) override
    {
        ScaleAllColumns(true);
        Table::resizeEvent(event);
    }

    void showEvent(QShowEvent *event) override
    {
        Table::showEvent(event);
        ScaleAllColumns(true);
        // Widths that the owner sets before the first show aren't dragged.
        this->connect(this->horizontalHeader(), &QHeaderView::sectionResized, this,
                      &SelfScalingTable::ColumnResized, Qt::UniqueConnection);
    }

private:
    QMap<int, ColumnProperty> properties;
    bool manuallyResized = false;
    bool scaling = false;
    int lastAvailableWidth = 0;
};
