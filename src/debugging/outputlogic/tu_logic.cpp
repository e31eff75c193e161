#include "debugging/outputlogic/tu_logic.h"

#include "config/captureunits/cfg_db_capture_unit.h"

#include <QMouseEvent>
#include <QPainter>

namespace
{
constexpr int outputWire = 15;
constexpr QSize outputBox(45, 15);
constexpr QColor ground(0x1c, 0x1c, 0x1c); // that of the tables beside it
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
    if (andEquation)
        Change().SetEnableAndInput(count != 0);
    else
        Change().SetEnableOrInput(count != 0);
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

    const CfgDBOutputEquation inUse = equation->OutputInUse();
    const Look andLook = LookOf(Output().EnableAndInput(), inUse.EnableAndInput());
    const Look orLook = LookOf(Output().EnableOrInput(), inUse.EnableOrInput());
    andLogic.Paint(painter, andLook, inUse.InvertAndInput(), mouse);
    orLogic.Paint(painter, orLook, inUse.InvertOrInput(), mouse);
    combiner.Paint(painter, inUse, mouse);
    DrawWire(painter, MakeConnection(andLogic.Output(), combiner.Input1()), andLook);
    DrawWire(painter, MakeConnection(orLogic.Output(), combiner.Input2()), orLook);

    const Look result = LookOf(AndOrLogic::Enabled(inUse));
    const QPoint end = combiner.Output() + QPoint(outputWire, 0);
    DrawWire(painter, Wire({combiner.Output(), end}), result);
    DrawBox(painter, QRectF(end - QPoint(0, outputBox.height() / 2), outputBox), outputLabel, result);
}

void TULogic::mousePressEvent(QMouseEvent *event)
{
    const QPoint point = event->position().toPoint();
    CfgDBOutputEquation &output = Change();
    const InputStage::State andState =
        andLogic.MouseClicked(point, {output.EnableAndInput(), output.InvertAndInput()});
    const InputStage::State orState =
        orLogic.MouseClicked(point, {output.EnableOrInput(), output.InvertOrInput()});
    output.SetEnableAndInput(andState.enabled);
    output.SetInvertAndInput(andState.inverted);
    output.SetEnableOrInput(orState.enabled);
    output.SetInvertOrInput(orState.inverted);
    combiner.MouseClicked(point, output);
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
