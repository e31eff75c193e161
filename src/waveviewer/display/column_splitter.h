#pragma once

#include <QSplitter>

/// Holds the columns of a panel: names, values and waves.
///
/// Moving the border of the names takes the place from the waves, so the values keep their width. Moving the
/// other border gives it to the values. Shift swaps the two.
class ColumnSplitter : public QSplitter
{
    Q_OBJECT

public:
    explicit ColumnSplitter(QWidget *parent);

protected:
    QSplitterHandle *createHandle() override;

private:
    class Handle;
    void KeepValueWidth(bool keep);
};
