#pragma once

#include <QWidget>

/// The legend beside an eye: the colours of the error ratios.
class EyeScanScale : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    /// A band has the colour of the label at its upper edge.
    static QRgb ColorForValue(double value);
    /// The same for a row of values, of which neighbours mostly share their band.
    static void ColorRow(const double *values, QRgb *colours, int count);

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
};
