#pragma once

#include "debugging/outputlogic/shape.h"

/// The way of one equation's result: its gate, which switches it on and off, and an inverter.
class InputStage
{
public:
    struct State {
        bool enabled = false;
        bool inverted = false;
    };
    static constexpr int width = 135;

    explicit InputStage(QPainterPath (*makeGate)(QPoint)) : makeGate(makeGate) {}

    /// The heights at which the two wires come in from the left edge. The stage stands level with the first.
    void SetInputs(int y1, int y2) { inputs = {QPoint(0, y1), QPoint(0, y2)}; }
    QPoint Output() const { return inputs[0] + QPoint(width - 1, 5); }

    void Paint(QPainter &painter, Shape::Look look, bool inverted, QPoint mouse) const;
    /// What a click at this point makes of the state.
    State MouseClicked(QPoint point, State state) const;

private:
    QPoint GateCorner() const { return inputs[0] + QPoint(30, -10); }
    QPoint InverterInput() const { return GateCorner() + QPoint(45, 15); }

    QPainterPath (*makeGate)(QPoint topLeft);
    std::array<QPoint, 2> inputs;
};

struct AndLogic : InputStage {
    AndLogic() : InputStage(Shape::AndGate) {}
};

struct OrLogic : InputStage {
    OrLogic() : InputStage(Shape::OrGate) {}
};
