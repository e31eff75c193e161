#include "waveviewer/display/value_glyphs.h"

#include "waveviewer/display/panel_look.h"

#include <algorithm>
#include <bit>
#include <QFontMetrics>
#include <QPainter>

const ValueGlyphs &ValueGlyphs::Instance()
{
    static const ValueGlyphs glyphs;
    return glyphs;
}

ValueGlyphs::ValueGlyphs()
{
    const QFont font = SmallFont(11);
    const QFontMetrics metrics(font);
    height = metrics.capHeight(); // digits and capitals only
    for (const char digit : QByteArray("-0123456789ABCDEF")) {
        Glyph &glyph = glyphs[size_t(digit)];
        glyph.width = metrics.horizontalAdvance(QChar(digit));
        QImage image(16, int(glyph.rows.size()), QImage::Format_RGB32);
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setFont(font);
        painter.setPen(Qt::white);
        painter.drawText(0, height, QString(QChar(digit)));
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.pixel(x, y) == qRgb(255, 255, 255))
                    glyph.rows[size_t(y)] |= quint16(1 << x);
        if (digit < 'A')
            continue;
        // Letters stand farther apart than digits do, which looks like gaps in a number.
        quint16 columns = 0;
        for (const quint16 row : glyph.rows)
            columns |= row;
        const int left = std::countr_zero(columns);
        for (quint16 &row : glyph.rows)
            row = quint16(row >> left);
        glyph.width = std::max(glyphs['0'].width, std::bit_width(columns) - left + 1);
    }
}

int ValueGlyphs::Width(const QString &text) const
{
    int width = 0;
    for (const QChar digit : text)
        width += Find(digit).width;
    return width;
}

void ValueGlyphs::Draw(QImage &image, int x, int y, const QString &text, QRgb color) const
{
    const int end = std::min(image.height() - y, height);
    for (const QChar digit : text) {
        const Glyph &glyph = Find(digit);
        for (int row = 0; row < end; ++row) {
            auto *line = reinterpret_cast<QRgb *>(image.scanLine(y + row)) + x;
            for (int column = 0; glyph.rows[size_t(row)] >> column; ++column)
                if (glyph.rows[size_t(row)] >> column & 1)
                    line[column] = color;
        }
        x += glyph.width;
    }
}
