#include "insertion/capture/nr_of_items_line_edit.h"

#include <QKeyEvent>

NrOfItemsLineEdit::NrOfItemsLineEdit(QWidget *parent) : PatientLineEdit(parent)
{
    setValidator(limits);
    // A script may have shown its count in the middle of an edit.
    connect(this, &QLineEdit::textEdited, this, [this] { editing = true; });
}

void NrOfItemsLineEdit::SetMaxNrOfItems(int value)
{
    maximum = value;
    limits->setRange(1, maximum);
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
    bool isNumber = false; // an emptied field has none
    const int count = text().toInt(&isNumber);
    SetText(isNumber ? count : taken);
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
