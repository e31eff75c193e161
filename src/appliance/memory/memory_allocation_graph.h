#pragma once

#include "appliance/memory/memory_allocation_item.h"

#include <QWidget>

/// The capture memory as a bar: one segment for each capture unit, and one for what is free.
class MemoryAllocationGraph : public QWidget
{
    Q_OBJECT

public:
    explicit MemoryAllocationGraph(QWidget *parent = nullptr);

    /// The whole bar stands for the total, in MBytes.
    void Draw(quint32 newTotal, const QList<MemoryAllocationItem> &newItems);
    /// The index of the unit under the point; -1 for none.
    int FindItem(QPoint point) const;

public slots:
    /// Highlights that unit; -1 means the free memory.
    void TableItemChanged(int itemIndex);

signals:
    /// The pointer has come to another unit, or with -1 to none.
    void ItemChanged(int itemIndex);

protected:
    void mouseMoveEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    static constexpr int freeMemory = -1;
    static constexpr int nothing = -2;

    /// The pixel at which each unit begins, and last the one at which the free memory does.
    QList<qint64> Edges() const;

    quint32 total = 0;
    QList<MemoryAllocationItem> items;
    int highlighted = nothing;
};
