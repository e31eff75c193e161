#pragma once

#include <array>
#include <QImage>

/// Writes values into waves: a frame may show ten thousands of them, too many for a painter. Made once for
/// each scale of the screen, then read by all threads.
class ValueGlyphs
{
public:
    static const ValueGlyphs &Instance(double pixelRatio);

    int Height() const { return height; }
    int Width(QChar digit) const { return Find(digit).width; }
    int Width(const QString &text) const;
    /// At the end of each width, up to the next digit.
    int Space() const { return space; }
    /// The place is the upper left corner.
    void Draw(QImage &image, int x, int y, const QString &text, QRgb color) const;

private:
    explicit ValueGlyphs(int fontHeight);

    struct Glyph {
        int width = 0;
        std::array<quint64, 64> rows = {}; // one bit for each pixel, the left one first
    };
    const Glyph &Find(QChar digit) const { return glyphs[digit.unicode() % glyphs.size()]; }

    std::array<Glyph, 128> glyphs; // by character
    int height = 0;
    int space = 0;
};
