#include "debugging/equations/line_edit_with_radix.h"

#include <QPainter>

static QFont RadixFont()
{
    QFont font;
    font.setPointSize(8);
    return font;
}

void LineEditWithRadix::SetRadix(TriggerRadix newRadix)
{
    radix = newRadix;
    setTextMargins(0, 0, QFontMetrics(RadixFont()).horizontalAdvance(RowOf(radix).word) + 2, 0);
    update();
}

void LineEditWithRadix::paintEvent(QPaintEvent *event)
{
    QLineEdit::paintEvent(event);
    QPainter painter(this);
    painter.setFont(RadixFont());
    painter.setPen(Qt::gray);
    painter.drawText(rect().adjusted(0, 0, -5, -3), Qt::AlignRight | Qt::AlignBottom, RowOf(radix).word);
}
