#include "debugging/outputlogic/tu_logic.h"

#include "config/captureunits/cfg_db_capture_unit.h"

#include <QMouseEvent>
#include <QPainter>

namespace
{
constexpr int outputWire = 15;
constexpr QSize outputBox(45, 15);
constexpr QColor ground(0x1c, 0x1c, 0x1c); // that of the tables beside it

InputStage::State AndState(const CfgDBOutputEquation &output)
{
    return {output.EnableAndInput(), output.InvertAndInput()};
}

InputStage::State OrState(const CfgDBOutputEquation &output)
{
    return {output.EnableOrInput(), output.InvertOrInput()};
}

} // namespace

TULogic::TULogic(QWidget *parent) : QWidget(parent)
{
    setMouseTracking(true);
    andLogic.SetInputs(40, 90);
    orLogic.SetInputs(160, 210);
    PlaceCombiner();
}

void TULogic::UseQualification(bool use)
{
    combiner.UseQualification(use);
    PlaceCombiner();
}

void TULogic::SetCfg(CfgDBTriggerEquation *newEquation, const CfgDBCaptureUnit *unit)
{
    equation = newEquation ? newEquation : &unbound;
    unitName = unit ? unit->Name() : QString();
    combiner.EnableQualification(unit && unit->CanQualify());
    update();
}

CfgDBOutputEquation &TULogic::Change()
{
    update();
    return *equation->OutputEquation();
}

void TULogic::EquationSignalsChanged(bool andEquation, int count)
{
    CfgDBOutputEquation &output = Change();
    if (andEquation)
        output.SetEnableAndInput(count != 0);
    else
        output.SetEnableOrInput(count != 0);
    output = equation->OutputInUse(); // the other one doesn't come back when this one gets empty
}

void TULogic::SetAndInputPos(QPoint input1, QPoint input2)
{
    andLogic.SetInputs(mapFromGlobal(input1).y(), mapFromGlobal(input2).y());
    PlaceCombiner();
}

void TULogic::SetOrInputPos(QPoint input1, QPoint input2)
{
    orLogic.SetInputs(mapFromGlobal(input1).y(), mapFromGlobal(input2).y());
    update();
}

void TULogic::PlaceCombiner()
{
    combiner.SetOffset({InputStage::width + 30, andLogic.Output().y()});
    setMinimumWidth(combiner.Output().x() + outputWire + outputBox.width() + 1);
    update();
}

void TULogic::paintEvent(QPaintEvent *)
{
    using namespace Shape;
    QPainter painter(this);
    painter.fillRect(rect(), ground);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(0.5, 0.5); // lines run through the middle of their pixels

    const CfgDBOutputEquation output = equation->OutputInUse();
    andLogic.Paint(painter, AndState(output), mouse);
    orLogic.Paint(painter, OrState(output), mouse);
    combiner.Paint(painter, output, mouse);
    DrawWire(painter, MakeConnection(andLogic.Output(), combiner.Input1()), LookOf(output.EnableAndInput()));
    DrawWire(painter, MakeConnection(orLogic.Output(), combiner.Input2()), LookOf(output.EnableOrInput()));

    const Look result = LookOf(AndOrLogic::Enabled(output));
    const QPoint end = combiner.Output() + QPoint(outputWire, 0);
    DrawWire(painter, Wire({combiner.Output(), end}), result);
    DrawBox(painter, QRectF(end - QPoint(0, outputBox.height() / 2), outputBox), outputLabel, result);
}

void TULogic::mousePressEvent(QMouseEvent *event)
{
    const QPoint point = event->position().toPoint();
    const CfgDBOutputEquation shown = equation->OutputInUse();
    const InputStage::State andState = andLogic.MouseClicked(point, AndState(shown));
    const InputStage::State orState = orLogic.MouseClicked(point, OrState(shown));
    CfgDBOutputEquation changed = shown;
    changed.SetEnableAndInput(andState.enabled);
    changed.SetInvertAndInput(andState.inverted);
    changed.SetEnableOrInput(orState.enabled);
    changed.SetInvertOrInput(orState.inverted);
    combiner.MouseClicked(point, changed);
    if (changed != shown)
        Change() = changed;
}

void TULogic::mouseMoveEvent(QMouseEvent *event)
{
    mouse = event->position().toPoint();
    update();
}

void TULogic::leaveEvent(QEvent *)
{
    mouse = {-1, -1};
    update();
}
