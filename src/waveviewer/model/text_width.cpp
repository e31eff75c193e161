#include "waveviewer/model/text_width.h"

int LetterWidthCache::Width(QChar letter)
{
    const auto known = widths.constFind(letter);
    return known != widths.constEnd() ? *known : widths[letter] = metrics.horizontalAdvance(letter);
}

int LetterWidthCache::Width(const QString &text)
{
    int sum = 0;
    for (const QChar letter : text)
        sum += Width(letter);
    return sum;
}

int StringWidth(const QFont &font, const QString &text) { return QFontMetrics(font).horizontalAdvance(text); }

QString VisibleName(const QString &name, bool shortNames)
{
    return shortNames ? name.sliced(name.lastIndexOf('/') + 1) : name;
}
