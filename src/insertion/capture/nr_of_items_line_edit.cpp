#include "insertion/capture/nr_of_items_line_edit.h"

#include <QKeyEvent>
#include <QValidator>

NrOfItemsLineEdit::NrOfItemsLineEdit(QWidget *parent) : PatientLineEdit(parent)
{
    // More digits wouldn't fit into an int.
    setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{0,9}"), this));
    // A script may have shown its count in the middle of an edit.
    connect(this, &QLineEdit::textEdited, this, [this] { editing = true; });
}

void NrOfItemsLineEdit::SetMaxNrOfItems(int value)
{
    if (value == maximum)
        return;
    maximum = value;
    const std::unique_ptr<const QValidator> former(validator());
    setValidator(new QIntValidator(1, maximum, this));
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
    SetText(text().isEmpty() ? taken : NrOfItems());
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
