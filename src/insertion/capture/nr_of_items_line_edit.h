#pragma once

#include "insertion/form_parts.h"

#include <QIntValidator>

/// A field for a count. It shows the count in a sentence, and the bare number while it is edited.
class NrOfItemsLineEdit : public PatientLineEdit
{
    Q_OBJECT

public:
    explicit NrOfItemsLineEdit(QWidget *parent = nullptr);

    /// %1 is the count. It is followed by the maximum or, without one, by the two ends of the range.
    void SetTextFormat(const QString &value) { format = value; }
    void SetMaxNrOfItems(int value);
    int MaxNrOfItems() const { return maximum; }
    void SetRange(int min, int max);

    /// Shows the count and announces it. Nothing happens without a format.
    void SetText(int count);
    int NrOfItems() const { return ExtractNrOfItems(text()); }
    /// The number before the first blank, or 0. The position is that of the blank, when there is one.
    static int ExtractNrOfItems(const QString &text, int *position = nullptr);

signals:
    void ValueChanged(qint32 count);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void TakeEditedValue();

    QIntValidator *const limits = new QIntValidator(0, std::numeric_limits<int>::max(), this);
    QString format;
    int maximum = -1; // -1 is none, for the range too
    int rangeMin = -1;
    int rangeMax = -1;
    int taken = 0; // stays until another count is typed
    bool editing = false;
};
