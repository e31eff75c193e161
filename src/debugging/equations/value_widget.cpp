#include "debugging/equations/value_widget.h"

#include <QBoxLayout>

ValueWidget::ValueWidget(QWidget *parent) : QWidget(parent)
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(editor);
    connect(editor, &QLineEdit::editingFinished, this, &ValueWidget::Report);
    connect(editor, &LineEditWithContextMenu::SetAll, this, &ValueWidget::SetAll);
    connect(editor, &LineEditWithContextMenu::RadixChanged, this, &ValueWidget::SetRadix);
}

void ValueWidget::Show(const QString &text, const ValueFormat &format)
{
    editor->SetProbeWidth(format.width);
    editor->SetRadix(format.radix);
    editor->SetValue(text);
}

void ValueWidget::SetText(const QString &text)
{
    editor->SetValue(text);
    Report();
}

int ValueWidget::SetRadix(TriggerRadix radix)
{
    if (radix == Radix())
        return 0;
    QString text = editor->Value();
    if (const int failure = Format().Convert(text, radix))
        return failure;
    editor->SetRadix(radix);
    SetText(text);
    editor->clearFocus();
    return 0;
}

void ValueWidget::SetAll(const QString &value)
{
    using enum TriggerRadix;
    const ValueFormat bits{Format().width, Binary};
    TriggerRadix radix = Radix();
    if (value == "X" && Format().IsNumber())
        radix = Hexadecimal; // numbers have no letters
    else if (bits.width > 1 && value != "X" && value != "0" && value != "1")
        radix = Binary;
    QString text = value.repeated(bits.width);
    if (bits.width > 1 && bits.Convert(text, radix) != 0)
        radix = Binary;
    editor->SetRadix(radix);
    SetText(text);
}

void ValueWidget::leaveEvent(QEvent *)
{
    if (editor->isModified())
        Report();
}
