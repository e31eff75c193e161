#pragma once

#include "foundation/widgets/look.h"

#include <optional>
#include <QLineEdit>

/// A field for a count of up to 64 bits. It turns red while what has been typed is no number.
class NumberField : public QLineEdit
{
public:
    explicit NumberField(QWidget *parent) : QLineEdit(parent)
    {
        connect(this, &QLineEdit::textEdited, this, [this] { ShowAsWrong(this, !TypedValue()); });
        setFixedWidth(100);
    }

    /// 0 when it is empty, and the former value when its text is no number.
    quint64 Value() const { return TypedValue().value_or(value); }
    void SetValue(quint64 newValue)
    {
        value = newValue;
        setText(QString::number(value));
        ShowAsWrong(this, false);
    }
    /// Shows a setting, unless the engineer is typing another value.
    void Refresh(quint64 setting)
    {
        value = setting;
        if (!isModified() && text() != QString::number(value))
            SetValue(value);
    }
    /// Counts what has been typed so far as the value.
    void FinishEditing()
    {
        if (isModified())
            emit editingFinished();
    }

private:
    /// None for a text that is no number.
    std::optional<quint64> TypedValue() const;

    quint64 value = 0; // before the typing
};
