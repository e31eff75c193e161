#pragma once

#include "foundation/widgets/look.h"
#include "foundation/widgets/named.h"

#include <QFocusEvent>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpressionValidator>

// What the forms of the insertion pages have in common.

/// The name of what a form shows. A long one doesn't widen the form.
inline QLabel *FormTitle(QWidget *form, const QString &text)
{
    QLabel *title = PageTitle(text, form, "title_label");
    title->setAlignment(Qt::AlignCenter);
    title->setWordWrap(true);
    title->setMinimumWidth(1);
    return title;
}

/// A field that tells of no finished edit while the engineer only looks into another window.
class PatientLineEdit : public QLineEdit
{
public:
    using QLineEdit::QLineEdit;

protected:
    void focusOutEvent(QFocusEvent *event) override
    {
        {
            const QSignalBlocker silent(this);
            QLineEdit::focusOutEvent(event);
        }
        if (isModified() && event->reason() != Qt::PopupFocusReason &&
            event->reason() != Qt::ActiveWindowFocusReason)
            emit editingFinished();
    }
};

/// A decimal comma becomes a point: if that key were dropped, the rest would be another number.
class MegahertzValidator : public QRegularExpressionValidator
{
public:
    explicit MegahertzValidator(QObject *parent)
        : QRegularExpressionValidator(QRegularExpression(R"(\d*\.?\d*)"), parent)
    {
    }
    State validate(QString &text, int &cursor) const override
    {
        text.replace(',', '.');
        return QRegularExpressionValidator::validate(text, cursor);
    }
};

inline QLineEdit *MegahertzField(const char *name, QWidget *parent)
{
    auto *field = Named<PatientLineEdit>(name, parent);
    field->setValidator(new MegahertzValidator(field));
    return field;
}
