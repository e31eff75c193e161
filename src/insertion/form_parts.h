#pragma once

#include "foundation/widgets/look.h"
#include "foundation/widgets/named.h"
#include "fpga/catalogue/frequency_units.h"

#include <QFocusEvent>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpression>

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

/// Takes "133.5", "133,5", "1,250.5" and "1.250,5". 0 for what is no number, so that the field gets back what
/// it had. It drops no key by itself: the rest could be another number.
inline quint64 HertzIn(const QLineEdit *megahertzField)
{
    static const QRegularExpression number(
        R"(\A(\d*[.,]?\d*|\d{1,3}(,\d{3})+\.\d*|\d{1,3}(\.\d{3})+,\d*)\z)");
    QString megahertz = megahertzField->text().trimmed();
    if (!number.match(megahertz).hasMatch())
        return 0;
    megahertz.replace(',', '.');
    while (megahertz.count('.') > 1) // only the last one is the decimal point
        megahertz.remove(megahertz.indexOf('.'), 1);
    return MHzStr2HzUInt(megahertz);
}
