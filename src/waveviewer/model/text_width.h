#pragma once

#include <QFontMetrics>
#include <QHash>

/// Measures many texts in one font: each character is measured once. Kerning is left out.
class LetterWidthCache
{
public:
    explicit LetterWidthCache(const QFont &font) : metrics(font) {}

    /// In pixels.
    int Width(QChar letter);
    int Width(const QString &text);

private:
    QFontMetrics metrics;
    QHash<QChar, int> widths;
};

/// The exact width of one text in pixels.
int StringWidth(const QFont &font, const QString &text);

/// The name as the viewer shows it: with shortNames without its hierarchy.
QString VisibleName(const QString &name, bool shortNames);
