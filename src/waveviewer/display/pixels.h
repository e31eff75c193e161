#pragma once

#include <algorithm>
#include <QImage>

/// Fills rectangles of a 32-bit image: a frame of waves takes thousands of them, too many for a painter.
class Pixels
{
public:
    /// Everything grows to the right and downwards so that a line is so many pixels thick.
    Pixels(QImage &image, int thickness)
        : bits(reinterpret_cast<QRgb *>(image.bits())),
          stride(image.bytesPerLine() / qsizetype(sizeof(QRgb))), width(image.width()),
          height(image.height()), growth(thickness - 1)
    {
    }

    /// From one corner to the other, both included.
    void Fill(int left, int top, int right, int bottom, QRgb color)
    {
        if (left > right)
            return;
        left = std::max(left, 0);
        right = std::min(right + growth, width - 1);
        bottom += growth;
        if (left > right)
            return;
        for (int y = std::max(top, 0); y <= std::min(bottom, height - 1); ++y)
            std::fill(bits + y * stride + left, bits + y * stride + right + 1, color);
    }

private:
    QRgb *bits;
    qsizetype stride;
    int width;
    int height;
    int growth;
};
