#include "waveviewer/display/value_glyphs.h"

#include "waveviewer/display/panel_look.h"

#include <algorithm>
#include <bit>
#include <map>
#include <mutex>
#include <QFontMetrics>
#include <QPainter>

const ValueGlyphs &ValueGlyphs::Instance(double pixelRatio)
{
    static std::mutex mutex;
    static std::map<int, ValueGlyphs> byHeight;
    const int height = std::clamp(qRound(11 * pixelRatio), 11, 60); // a glyph has 64 bits in a row
    const std::lock_guard lock(mutex);
    const auto known = byHeight.find(height);
    return (known != byHeight.end() ? known : byHeight.emplace(height, ValueGlyphs(height)).first)->second;
}

ValueGlyphs::ValueGlyphs(int fontHeight)
{
    QFont font = SmallFont(fontHeight);
    font.setStyleStrategy(QFont::NoAntialias); // a glyph has one bit for each dot
    const QFontMetrics metrics(font);
    height = metrics.capHeight(); // digits and capitals only
    space = fontHeight / 11;
    for (const char digit : QByteArray("-0123456789ABCDEF")) {
        Glyph &glyph = glyphs[size_t(digit)];
        glyph.width = metrics.horizontalAdvance(QChar(digit));
        QImage image(fontHeight, fontHeight, QImage::Format_RGB32);
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setFont(font);
        painter.setPen(Qt::white);
        painter.drawText(0, height, QString(QChar(digit)));
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.pixel(x, y) == qRgb(255, 255, 255))
                    glyph.rows[size_t(y)] |= 1ULL << x;
        if (digit < 'A')
            continue;
        // Letters stand farther apart than digits do, which looks like gaps in a number.
        quint64 columns = 0;
        for (const quint64 row : glyph.rows)
            columns |= row;
        const int left = std::countr_zero(columns);
        for (quint64 &row : glyph.rows)
            row >>= left;
        glyph.width = std::max(glyphs['0'].width, int(std::bit_width(columns)) - left + space);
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
            for (quint64 dots = glyph.rows[size_t(row)]; dots != 0; dots &= dots - 1)
                line[std::countr_zero(dots)] = color;
        }
        x += glyph.width;
    }
}
