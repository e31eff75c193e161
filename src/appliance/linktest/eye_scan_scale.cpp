#include "appliance/linktest/eye_scan_scale.h"

#include <QPainter>

namespace
{

struct Band {
    const char *label;
    float threshold;
    QRgb colour;
};

constexpr Band bands[] = {
    {"3.9e-01", 3.9e-01f, qRgb(149, 37, 3)},    {"1.0e-01", 1.0e-01f, qRgb(214, 57, 6)},
    {"5.0e-02", 5.0e-02f, qRgb(214, 69, 6)},    {"1.0e-02", 1.0e-02f, qRgb(223, 135, 1)},
    {"5.0e-03", 5.0e-03f, qRgb(230, 170, 0)},   {"1.0e-03", 1.0e-03f, qRgb(254, 253, 0)},
    {"5.0e-04", 5.0e-04f, qRgb(206, 250, 0)},   {"1.0e-04", 1.0e-04f, qRgb(153, 248, 0)},
    {"5.0e-05", 5.0e-05f, qRgb(153, 248, 72)},  {"1.0e-05", 1.0e-05f, qRgb(156, 250, 255)},
    {"5.0e-06", 5.0e-06f, qRgb(133, 214, 255)}, {"1.0e-06", 1.0e-06f, qRgb(80, 129, 255)},
};
constexpr int bandCount = int(std::size(bands));
constexpr int swatchWidth = 25;
constexpr int labelLeft = 30;

} // namespace

QRgb EyeScanScale::ColorForValue(double value)
{
    QRgb colour = 0;
    ColorRow(&value, &colour, 1);
    return colour;
}

void EyeScanScale::ColorRow(const double *values, QRgb *colours, int count)
{
    int band = 0;
    for (int i = 0; i < count; ++i) {
        while (band > 0 && values[i] >= bands[band].threshold)
            --band;
        while (band < bandCount - 1 && values[i] < bands[band + 1].threshold)
            ++band;
        colours[i] = bands[band].colour;
    }
}

QSize EyeScanScale::sizeHint() const
{
    int widest = 0;
    for (const Band &band : bands)
        widest = qMax(widest, fontMetrics().horizontalAdvance(band.label));
    return {widest + labelLeft + 5, -1};
}

void EyeScanScale::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setPen(Qt::white);
    const double bandHeight = double(height()) / bandCount;
    // In a low view the labels would run into each other.
    const int labelStep = int(std::ceil(fontMetrics().height() / bandHeight));
    for (int i = 0; i < bandCount; ++i) {
        const double top = bandHeight * i;
        painter.fillRect(QRectF(0, top, swatchWidth, bandHeight + 1), QColor(bands[i].colour));
        const int textHeight = fontMetrics().height();
        const int textTop = qMax(0, int(top + (bandHeight - textHeight) / 2));
        if (i % labelStep == 0)
            painter.drawText(QRect(labelLeft, textTop, width(), textHeight), bands[i].label);
    }
}
