#pragma once

#include "config/debugging/cfg_db_equation_signal.h"

#include <QWidget>

class QComboBox;
class QLabel;
class ValueWidget;

/// The cell of the condition table in which the operation and its values are edited.
class EquationOperation : public QWidget
{
    Q_OBJECT

public:
    explicit EquationOperation(QWidget *parent = nullptr);

    /// Null lets go of the condition without looking at it. What has been typed stays while the condition is
    /// as the cell knows it.
    void SetSignal(CfgDBEquationSignal *newCondition);

    /// -1 when the operation isn't offered, or was taken back.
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
    /// A receiver that can't have this range operation sets revert.
    void RangeOperationSelected(bool &revert);
    /// The cell may need another width now.
    void LayoutChanged();

protected:
    bool event(QEvent *event) override;

private:
    bool TakeOperation();
    void ShowOperation();
    void StoreValue(int which, const QString &value, TriggerRadix radix);

    CfgDBEquationSignal *condition = nullptr;
    CfgDBEquationSignal known; // as last read or written here
    int offered = -1;

    QComboBox *operation;
    std::array<QLabel *, 3> labels; // make a range read as two comparisons
    std::array<ValueWidget *, 2> values;
};
