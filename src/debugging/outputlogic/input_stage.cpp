#include "debugging/outputlogic/input_stage.h"

using namespace Shape;

void InputStage::Paint(QPainter &painter, Look look, bool inverted, QPoint mouse) const
{
    const QPainterPath gate = makeGate(GateCorner());
    DrawSymbol(painter, gate, look, gate.contains(mouse));
    Inverter(InverterInput()).Paint(painter, look, inverted, mouse);
    for (const int input : {1, 2})
        DrawWire(painter, MakeConnection(inputs[input - 1], InputPin(gate, GateCorner(), input)), look);
    DrawWire(painter, Wire({GateCorner() + QPoint(30, 15), InverterInput()}), look);
    DrawWire(painter, Wire({InverterInput() + QPoint(Inverter::width, 0), Output()}), look);
}

InputStage::State InputStage::MouseClicked(QPoint point, State state) const
{
    if (makeGate(GateCorner()).contains(point))
        state.enabled = !state.enabled;
    else if (state.enabled)
        state.inverted = Inverter(InverterInput()).ChoiceAt(point).value_or(state.inverted);
    return state;
}
