#pragma once

#include <QSplitter>

/// Holds the columns of a panel: names, values and waves.
///
/// The names have the place that they need, as far as the waves can spare it, until the user moves a border.
/// Moving that of the names takes the place from the waves, so the values keep their width. Moving the other
/// one gives it to the values. Shift swaps the two.
class ColumnSplitter : public QSplitter
{
    Q_OBJECT

public:
    explicit ColumnSplitter(QWidget *parent);

    /// Gives the names their place.
    void FitNames(int widestName);

protected:
    QSplitterHandle *createHandle() override;
    void resizeEvent(QResizeEvent *event) override;

private:
    class Handle;
    void KeepValueWidth(bool keep);

    int nameWidth = 0; // of the widest
    bool movedByHand = false;
};
