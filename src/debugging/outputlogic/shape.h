#pragma once

#include <optional>
#include <QPainterPath>

class QPainter;

/// What the parts of the output logic diagram are drawn with. All points are in the diagram's coordinates.
namespace Shape
{

enum class Look {
    Active,   // the route that the signal takes
    Inactive, // the one that it could take instead
    Disabled,
};
inline Look LookOf(bool enabled, bool chosen = true)
{
    return !enabled ? Look::Disabled : chosen ? Look::Active : Look::Inactive;
}

// The gates are 30 by 30, with their inputs 10 and 20 below the corner.
QPainterPath AndGate(QPoint topLeft);
QPainterPath OrGate(QPoint topLeft);
/// Where a wire that comes from the left meets the back of the gate, for the input 1 or 2.
QPoint InputPin(const QPainterPath &gate, QPoint topLeft, int input);
QPainterPath Wire(std::initializer_list<QPointF> corners);
/// A wire that changes its height half way.
QPainterPath MakeConnection(QPoint from, QPoint to);

void DrawWire(QPainter &painter, const QPainterPath &wire, Look look, bool hovered = false);
void DrawSymbol(QPainter &painter, const QPainterPath &symbol, Look look, bool hovered = false);
/// The text shrinks until it fits.
void DrawBox(QPainter &painter, const QRectF &box, const QString &text, Look look, bool hovered = false);

/// An inverter and the way around it, 45 wide.
class Inverter
{
public:
    static constexpr int width = 45;

    explicit Inverter(QPoint input);

    /// True on the inverter, false on the bypass, none elsewhere.
    std::optional<bool> ChoiceAt(QPoint point) const;
    /// The look is that of the chosen way.
    void Paint(QPainter &painter, Look look, bool inverted, QPoint mouse) const;

private:
    QPainterPath symbol;
    QPainterPath bypass;
};

} // namespace Shape
