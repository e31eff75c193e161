#pragma once

#include <QTableWidget>

/// The streaming limits of a capture unit, a column for each configuration. One column is picked at a time.
class PerformanceTable : public QTableWidget
{
    Q_OBJECT

public:
    enum Row { MaxUserClock, MaxProbes };
    /// After the column of the row titles.
    static constexpr int firstConfigColumn = 1;

    explicit PerformanceTable(QWidget *parent = nullptr);

    /// Marks a column without telling anybody.
    void SetPickedColumn(int column);
    /// -1 before the first.
    int PickedColumn() const { return pickedColumn; }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

signals:
    /// By the user. The receiver marks it, or another in its place.
    void ColumnPicked(int column);

protected:
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;
    bool event(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *) override {} // dragging picks nothing

private:
    int pickedColumn = -1;
    bool marking = false;
};
