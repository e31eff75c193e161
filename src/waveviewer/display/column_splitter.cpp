#include "waveviewer/display/column_splitter.h"

#include <algorithm>
#include <QMouseEvent>
#include <QPainter>

class ColumnSplitter::Handle : public QSplitterHandle
{
public:
    explicit Handle(ColumnSplitter *columns) : QSplitterHandle(Qt::Horizontal, columns), columns(columns) {}

protected:
    void paintEvent(QPaintEvent *) override { QPainter(this).fillRect(rect(), QColor(0x4a, 0x4a, 0x4a)); }
    void mousePressEvent(QMouseEvent *event) override
    {
        if (event->buttons() == Qt::LeftButton) {
            const bool besideNames = columns->handle(1) == this;
            columns->movedByHand = true;
            columns->KeepValueWidth(besideNames != (event->modifiers() == Qt::ShiftModifier));
        }
        QSplitterHandle::mousePressEvent(event);
    }

private:
    ColumnSplitter *columns;
};

ColumnSplitter::ColumnSplitter(QWidget *parent) : QSplitter(Qt::Horizontal, parent) { setHandleWidth(3); }

QSplitterHandle *ColumnSplitter::createHandle() { return new Handle(this); }

void ColumnSplitter::resizeEvent(QResizeEvent *event)
{
    QSplitter::resizeEvent(event);
    FitNames(nameWidth);
}

void ColumnSplitter::FitNames(int widestName)
{
    nameWidth = widestName;
    if (movedByHand)
        return;
    constexpr int leastNames = 150;
    constexpr int values = 75;
    const int names = std::clamp(nameWidth, leastNames, std::max(leastNames, width() / 4));
    setSizes({names, values, std::max(0, width() - names - values - 2 * handleWidth())});
}

void ColumnSplitter::KeepValueWidth(bool keep)
{
    QWidget *values = widget(1);
    values->setMinimumWidth(keep ? values->width() : 0);
    values->setMaximumWidth(keep ? values->width() : QWIDGETSIZE_MAX);
}
