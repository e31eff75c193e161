#pragma once

#include "config/debugging/cfg_db_trigger_settings.h"
#include "debugging/outputlogic/and_or_logic.h"
#include "debugging/outputlogic/input_stage.h"

#include <QWidget>

class CfgDBCaptureUnit;

/// The gate diagram of a trigger unit's output. It draws the project's output equation, and a click changes
/// that. An equation that is switched on but doesn't count looks like a way that isn't taken.
class TULogic : public QWidget
{
    Q_OBJECT

public:
    explicit TULogic(QWidget *parent = nullptr);

    /// For a trigger, which may be masked with the qualification.
    void UseQualification(bool use);
    void SetOutputLabel(const QString &text) { outputLabel = text; }
    /// Nulls let go of the project.
    void SetCfg(CfgDBTriggerEquation *newEquation, const CfgDBCaptureUnit *unit);
    QString CaptureUnitName() const { return unitName; }

    /// An equation with inputs is switched on, one without is switched off.
    void EquationSignalsChanged(bool andEquation, int count);
    // Where the wires of an equation arrive, on the screen. Only the heights count.
    void SetAndInputPos(QPoint input1, QPoint input2);
    void SetOrInputPos(QPoint input1, QPoint input2);

    bool getAndLogicInverted() const { return Output().InvertAndInput(); }
    void setAndLogicInverted(bool value) { Change().SetInvertAndInput(value); }
    bool getOrLogicInverted() const { return Output().InvertOrInput(); }
    void setOrLogicInverted(bool value) { Change().SetInvertOrInput(value); }
    bool getCombineAsAnd() const { return Output().CombineWithAnd(); }
    void setCombineAsAnd(bool value) { Change().SetCombineWithAnd(value); }
    bool getCombineInverted() const { return Output().InvertCombined(); }
    void setCombineInverted(bool value) { Change().SetInvertCombined(value); }
    bool getQualification() const { return Output().MaskWithQualification(); }
    void setQualification(bool value) { Change().SetMaskWithQualification(value); }

    QSize sizeHint() const override { return {minimumWidth(), 300}; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    const CfgDBOutputEquation &Output() const { return *equation->OutputEquation(); }
    CfgDBOutputEquation &Change();
    void PlaceCombiner();

    CfgDBTriggerEquation unbound; // stands in while there is no project
    CfgDBTriggerEquation *equation = &unbound;
    QString unitName;
    QString outputLabel;
    AndLogic andLogic;
    OrLogic orLogic;
    AndOrLogic combiner;
    QPoint mouse{-1, -1};
};
