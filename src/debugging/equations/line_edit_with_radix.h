#pragma once

#include <QLineEdit>

/// A field that names its radix in small letters at its right end.
class LineEditWithRadix : public QLineEdit
{
public:
    using QLineEdit::QLineEdit;

    void SetRadix(const QString &newRadix);
    QString Radix() const { return radix.isEmpty() ? "bin" : radix; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QString radix;
};
