#pragma once

#include <QLineEdit>
#include <QRegularExpressionValidator>

/// A field for a count of up to 64 bits.
class NumberField : public QLineEdit
{
public:
    explicit NumberField(QWidget *parent) : QLineEdit(parent)
    {
        static const QRegularExpression digits("\\d{0,19}");
        setValidator(new QRegularExpressionValidator(digits, this));
        setFixedWidth(100);
    }

    /// 0 when it is empty.
    quint64 Value() const { return text().toULongLong(); }
    void SetValue(quint64 value) { setText(QString::number(value)); }
    /// Shows a setting, unless the engineer is typing another value.
    void Refresh(quint64 value)
    {
        if (!isModified() && text() != QString::number(value))
            SetValue(value);
    }
    /// Counts what has been typed so far as the value.
    void FinishEditing()
    {
        if (isModified())
            emit editingFinished();
    }
};
