#include "insertion/capture/nr_of_items_line_edit.h"

#include <QKeyEvent>
#include <QValidator>

namespace
{

/// Drops no key: the rest would be another count.
class CountValidator : public QValidator
{
public:
    using QValidator::QValidator;
    State validate(QString &text, int &) const override
    {
        bool isNumber = false;
        const int number = text.toInt(&isNumber);
        return isNumber && number >= 0 ? Acceptable : Intermediate;
    }
};

} // namespace

NrOfItemsLineEdit::NrOfItemsLineEdit(QWidget *parent) : PatientLineEdit(parent)
{
    setValidator(new CountValidator(this));
    // A script may have shown its count in the middle of an edit.
    connect(this, &QLineEdit::textEdited, this, [this] { editing = true; });
}

void NrOfItemsLineEdit::SetRange(int min, int max)
{
    rangeMin = min;
    rangeMax = max;
}

void NrOfItemsLineEdit::SetText(int count)
{
    if (format.isEmpty())
        return;
    editing = false;
    taken = count;
    {
        const QSignalBlocker silent(this);
        if (maximum != -1)
            setText(format.arg(count).arg(maximum));
        else if (rangeMin == -1 || rangeMax == -1)
            setText(QString::number(count));
        else
            setText(format.arg(count).arg(rangeMin).arg(rangeMax));
        setCursorPosition(0); // in a narrow field the count stays in sight
    }
    emit ValueChanged(count); // last: the receiver may correct the count
}

int NrOfItemsLineEdit::ExtractNrOfItems(const QString &text, int *position)
{
    const qsizetype blank = text.indexOf(' ');
    if (blank >= 0 && position)
        *position = int(blank);
    return text.left(blank).toInt();
}

void NrOfItemsLineEdit::TakeEditedValue()
{
    if (!editing)
        return;
    SetText(hasAcceptableInput() ? NrOfItems() : taken);
    emit editingFinished();
}

void NrOfItemsLineEdit::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        TakeEditedValue();
        clearFocus();
    }
    QLineEdit::keyPressEvent(event);
}

// The field's own menu and other windows take the focus for a while, in the middle of an edit.

void NrOfItemsLineEdit::focusInEvent(QFocusEvent *event)
{
    if (!editing)
        setText(QString::number(NrOfItems()));
    editing = true;
    QLineEdit::focusInEvent(event);
}

void NrOfItemsLineEdit::focusOutEvent(QFocusEvent *event)
{
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
        TakeEditedValue();
    PatientLineEdit::focusOutEvent(event);
}
