#include "waveviewer/dialogs/go_to_sample_dialog.h"

#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

GoToSampleDialog::GoToSampleDialog(quint64 current, quint64 maximum, QWidget *parent)
    : QDialog(parent), value(current), maximum(maximum),
      sampleNumber(new QLineEdit(QString::number(current), this))
{
    setObjectName("GoToSampleDialog");
    setWindowTitle(tr("Go To Sample"));
    setMinimumWidth(300);
    sampleNumber->setObjectName("sampleNumber_lineEdit");
    sampleNumber->selectAll();
    connect(sampleNumber, &QLineEdit::textChanged, this, &GoToSampleDialog::TakeText);

    auto *buttonBox = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    connect(buttonBox, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttonBox, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto *rows = new QFormLayout(this);
    rows->addRow(tr("Sample number:"), sampleNumber);
    rows->addRow(tr("Maximum value :"), new QLabel(QString::number(maximum), this));
    rows->addRow(buttonBox);
}

void GoToSampleDialog::TakeText(const QString &text)
{
    bool isNumber = false;
    const quint64 number = text.toULongLong(&isNumber);
    if (isNumber && number <= maximum) {
        value = number;
        return;
    }
    const int cursor = sampleNumber->cursorPosition();
    sampleNumber->setText(QString::number(value));
    if (text.isEmpty())
        sampleNumber->selectAll(); // the next digit begins another number
    else
        sampleNumber->setCursorPosition(cursor);
}
