#include "debugging/outputlogic/shape.h"

#include <QPainter>

namespace Shape
{

static QColor ColorOf(Look look)
{
    return look == Look::Active     ? QColor(0x4d, 0xb8, 0xff)
           : look == Look::Inactive ? QColor(0xa0, 0xa8, 0xb0)
                                    : QColor(0x50, 0x50, 0x50);
}

QPainterPath AndGate(QPoint topLeft)
{
    QPainterPath gate;
    gate.lineTo(15, 0);
    gate.arcTo(0, 0, 30, 30, 90, -180);
    gate.lineTo(0, 30);
    gate.closeSubpath();
    return gate.translated(topLeft);
}

QPainterPath OrGate(QPoint topLeft)
{
    QPainterPath gate({-3, 0});
    gate.lineTo(7, 0);
    gate.cubicTo(22, 0, 26, 7, 30, 15);
    gate.cubicTo(26, 22, 22, 30, 7, 30);
    gate.lineTo(-3, 30);
    gate.cubicTo(7, 22, 7, 7, -3, 0);
    return gate.translated(topLeft);
}

QPoint InputPin(const QPainterPath &gate, QPoint topLeft, int input)
{
    QPoint pin = topLeft + QPoint(7, 10 * input);
    while (pin.x() > topLeft.x() && gate.contains(pin))
        --pin.rx();
    return pin;
}

QPainterPath Wire(std::initializer_list<QPointF> corners)
{
    QPainterPath wire;
    wire.addPolygon(QList<QPointF>(corners));
    return wire;
}

QPainterPath MakeConnection(QPoint from, QPoint to)
{
    const int middle = from.x() + (to.x() - from.x()) / 2;
    return Wire({from, QPoint(middle, from.y()), QPoint(middle, to.y()), to});
}

void DrawWire(QPainter &painter, const QPainterPath &wire, Look look, bool hovered)
{
    painter.strokePath(wire, QPen(ColorOf(look), hovered ? 2 : 1));
}

void DrawSymbol(QPainter &painter, const QPainterPath &symbol, Look look, bool hovered)
{
    QColor fill = ColorOf(look);
    fill.setAlpha(64);
    painter.fillPath(symbol, fill);
    DrawWire(painter, symbol, look, hovered);
}

void DrawBox(QPainter &painter, const QRectF &box, const QString &text, Look look, bool hovered)
{
    QPainterPath outline;
    outline.addRect(box);
    DrawSymbol(painter, outline, look, hovered);

    QFont font;
    for (int size = 12; size >= 1; --size) {
        font.setPixelSize(size);
        const QFontMetrics metrics(font);
        if (metrics.height() <= box.height() - 2 && metrics.horizontalAdvance(text) <= box.width() - 4)
            break;
    }
    painter.setFont(font);
    painter.setPen(ColorOf(look));
    painter.drawText(box, Qt::AlignCenter, text);
}

Inverter::Inverter(QPoint input)
{
    symbol.addPath(Wire({{0, 0}, {11.25, 0}}));
    symbol.addPath(Wire({{11.25, -9}, {29.25, 0}, {11.25, 9}, {11.25, -9}}));
    symbol.addEllipse(QRectF(29.25, -2.25, 4.5, 4.5));
    symbol.addPath(Wire({{33.75, 0}, {width, 0}}));
    symbol.translate(input);
    bypass = Wire({{0, 0}, {0, -15}, {width, -15}, {width, 0}}).translated(input);
}

std::optional<bool> Inverter::ChoiceAt(QPoint point) const
{
    if (symbol.contains(point))
        return true;
    return bypass.contains(point) ? std::optional(false) : std::nullopt;
}

void Inverter::Paint(QPainter &painter, Look look, bool inverted, QPoint mouse) const
{
    const Look other = look == Look::Active ? Look::Inactive : Look::Disabled;
    const std::optional<bool> hovered = look == Look::Disabled ? std::nullopt : ChoiceAt(mouse);
    DrawSymbol(painter, symbol, inverted ? look : other, hovered == true);
    DrawWire(painter, bypass, inverted ? other : look, hovered == false);
}

} // namespace Shape
