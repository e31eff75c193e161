#pragma once

#include "debugging/outputlogic/shape.h"

class CfgDBOutputEquation;

/// Joins the two stages by an AND gate or an OR gate, inverts the result if asked, and for a trigger masks it
/// with the qualification.
class AndOrLogic
{
public:
    /// Places the first input.
    void SetOffset(QPoint input1) { origin = input1 - QPoint(0, 17); }
    /// Whether the mask is drawn, and whether a click may switch it.
    void UseQualification(bool use) { withMask = use; }
    void EnableQualification(bool enable) { maskEnabled = enable; }

    QPoint Input1() const { return At(0, 17); }
    QPoint Input2() const { return At(0, 72); }
    QPoint Output() const { return withMask ? At(195, 49) : At(149, 44); }

    void Paint(QPainter &painter, const CfgDBOutputEquation &state, QPoint mouse) const;
    void MouseClicked(QPoint point, CfgDBOutputEquation &state) const;

    /// Whether any result reaches it.
    static bool Enabled(const CfgDBOutputEquation &state);

private:
    QPoint At(int x, int y) const { return origin + QPoint(x, y); }
    QPainterPath AndGate() const { return Shape::AndGate(At(30, 7)); }
    QPainterPath OrGate() const { return Shape::OrGate(At(30, 52)); }
    Shape::Inverter Inverter() const { return Shape::Inverter(At(90, 44)); }
    QRectF MaskBox() const { return {At(90, 60), QSizeF(45, 15)}; }

    void PaintWires(QPainter &painter, const CfgDBOutputEquation &state) const;

    QPoint origin;
    bool withMask = false;
    bool maskEnabled = false;
};
