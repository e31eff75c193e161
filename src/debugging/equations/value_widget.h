#pragma once

#include "debugging/equations/line_edit_with_context_menu.h"

/// The editor of one value of a condition. It reports only whole values, however little has been typed.
class ValueWidget : public QWidget
{
    Q_OBJECT

public:
    explicit ValueWidget(QWidget *parent = nullptr);

    /// Shows a value without reporting it.
    void Show(const QString &text, const ValueFormat &format);
    QString Text() const { return editor->text(); }
    TriggerRadix Radix() const { return editor->Radix(); }
    ValueFormat Format() const { return editor->Format(); }

    /// Shows a value and reports it.
    void SetText(const QString &text);
    /// Converts the value. Gives 0, or the result of UnitConv when the value has no text in that radix.
    int SetRadix(TriggerRadix radix);
    /// Gives all bits this letter or digit, in another radix where the present one has no text for that.
    void SetAll(const QString &value);

signals:
    void ValueChanged(const QString &value, TriggerRadix radix);

protected:
    void leaveEvent(QEvent *event) override;

private:
    void Report() { emit ValueChanged(editor->Value(), Radix()); }

    LineEditWithContextMenu *editor = new LineEditWithContextMenu(this);
};
