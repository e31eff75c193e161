#pragma once

#include <algorithm>
#include <QImage>

/// Fills rectangles of a 32-bit image: a frame of waves takes thousands of them, too many for a painter.
class Pixels
{
public:
    explicit Pixels(QImage &image)
        : bits(reinterpret_cast<QRgb *>(image.bits())),
          stride(image.bytesPerLine() / qsizetype(sizeof(QRgb))), width(image.width()), height(image.height())
    {
    }

    /// From one corner to the other, both included.
    void Fill(int left, int top, int right, int bottom, QRgb color)
    {
        left = std::max(left, 0);
        right = std::min(right, width - 1);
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
};
