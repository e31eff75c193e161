#include "debugging/outputlogic/and_or_logic.h"

#include "config/debugging/cfg_db_trigger_settings.h"

using Shape::DrawSymbol, Shape::DrawWire, Shape::LookOf, Shape::Wire;

bool AndOrLogic::Enabled(const CfgDBOutputEquation &state)
{
    return state.EnableAndInput() || state.EnableOrInput();
}

void AndOrLogic::Paint(QPainter &painter, const CfgDBOutputEquation &state, QPoint mouse) const
{
    const bool on = Enabled(state);
    DrawSymbol(painter, AndGate(), LookOf(on, state.CombineWithAnd()), on && AndGate().contains(mouse));
    DrawSymbol(painter, OrGate(), LookOf(on, !state.CombineWithAnd()), on && OrGate().contains(mouse));
    PaintWires(painter, state);
    Inverter().Paint(painter, LookOf(on), state.InvertCombined(), mouse);
    if (!withMask)
        return;
    const Shape::Look mask = LookOf(on, maskEnabled && state.MaskWithQualification());
    DrawSymbol(painter, Shape::AndGate(At(150, 34)), LookOf(on));
    DrawWire(painter, Wire({At(180, 49), Output()}), LookOf(on));
    DrawWire(painter, Shape::MakeConnection(At(135, 68), At(150, 54)), mask);
    Shape::DrawBox(painter, MaskBox(), "QUAL", mask, on && MaskBox().contains(mouse));
}

void AndOrLogic::PaintWires(QPainter &painter, const CfgDBOutputEquation &state) const
{
    const bool first = state.EnableAndInput();
    const bool second = state.EnableOrInput();
    const bool byAnd = state.CombineWithAnd();
    const auto orPin = [this](int input) { return Shape::InputPin(OrGate(), At(30, 52), input); };
    const std::pair<QPainterPath, bool> wires[] = {
        {Wire({Input1(), At(10, 17)}), first},
        {Wire({At(10, 17), At(30, 17)}), first && byAnd},
        {Wire({At(10, 17), At(10, 62), orPin(1)}), first && !byAnd},
        {Wire({Input2(), At(20, 72)}), second},
        {Wire({At(20, 72), At(20, 27), At(30, 27)}), second && byAnd},
        {Wire({At(20, 72), orPin(2)}), second && !byAnd},
        {Wire({At(60, 22), At(75, 22), At(75, 44)}), byAnd},
        {Wire({At(60, 67), At(75, 67), At(75, 44)}), !byAnd},
        {Wire({At(75, 44), At(90, 44)}), true},
        {Wire({At(135, 44), At(150, 44)}), true},
    };
    for (const auto &[wire, carries] : wires)
        DrawWire(painter, wire, LookOf(Enabled(state), carries));
}

void AndOrLogic::MouseClicked(QPoint point, CfgDBOutputEquation &state) const
{
    if (!Enabled(state))
        return;
    if (AndGate().contains(point) || OrGate().contains(point))
        state.SetCombineWithAnd(AndGate().contains(point));
    else if (const std::optional<bool> inverted = Inverter().ChoiceAt(point))
        state.SetInvertCombined(*inverted);
    else if (withMask && maskEnabled && MaskBox().contains(point))
        state.SetMaskWithQualification(!state.MaskWithQualification());
}
