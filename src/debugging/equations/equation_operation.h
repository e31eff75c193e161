#pragma once

#include "config/debugging/cfg_db_equation_signal.h"

#include <functional>
#include <QWidget>

class QComboBox;
class QLabel;
class ValueWidget;

/// The cell of the condition table in which the operation and its values are edited.
class EquationOperation : public QWidget
{
    Q_OBJECT

public:
    /// Asked when a range was chosen, which the condition has by then. False takes it back.
    using MayUseRange = std::function<bool()>;

    explicit EquationOperation(const MayUseRange &mayUseRange, QWidget *parent = nullptr);

    /// Null lets go of the condition without looking at it. What has been typed stays while the condition is
    /// as the cell knows it.
    void SetSignal(CfgDBEquationSignal *newCondition);

    /// -1 when the operation isn't offered, a message code when it was taken back.
    int SetOperation(const QString &text);
    QString Operation() const;
    bool IsRange() const;

    // Which is 0 for the first value and 1 for the second.
    /// -1, and no change, for a text that is no value of the probe.
    int SetValue(int which, const QString &text);
    QString Value(int which) const;
    /// Not 0 when the value can't be converted.
    int SetRadix(int which, TriggerRadix radix);
    TriggerRadix Radix(int which) const;
    /// Those that can be typed into now.
    QList<QWidget *> ValueFields() const;

signals:
    /// The cell may need another width now.
    void LayoutChanged();

protected:
    bool event(QEvent *event) override;

private:
    bool TakeOperation();
    void ShowOperation();
    void StoreValue(int which, const QString &value, TriggerRadix radix);

    const MayUseRange mayUseRange;
    CfgDBEquationSignal *condition = nullptr;
    CfgDBEquationSignal known; // as last read or written here
    int offered = -1;

    QComboBox *operation;
    std::array<QLabel *, 3> labels; // make a range read as two comparisons
    std::array<ValueWidget *, 2> values;
};
