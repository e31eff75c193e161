#pragma once

#include <QDialog>

class QLineEdit;

/// Asks for a sample number. Only valid ones can be typed.
class GoToSampleDialog : public QDialog
{
    Q_OBJECT

public:
    GoToSampleDialog(quint64 current, quint64 maximum, QWidget *parent = nullptr);

    quint64 getValue() const { return value; }

private:
    void TakeText(const QString &text);

    quint64 value;
    quint64 maximum;
    QLineEdit *sampleNumber;
};
