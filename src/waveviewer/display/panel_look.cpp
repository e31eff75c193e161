/*
 * Mixes the colours of a panel from the background in the settings, asked for anew at every call.
 */
#include "waveviewer/display/panel_look.h"

#include "waveviewer/model/korvan_persistent_settings.h"

QColor RowBackground(bool selected)
{
    const QColor background = KorvanPersistentSettings::GetInstance()->getBackGroundColor();
    if (!selected)
        return background;
    // The weights 192 and 63 add up to 255: over white, red becomes (61 * 192 + 255 * 63) / 255 =
    // 108.
    constexpr int alpha = 192;
    const auto blend = [](int over, int under) { return (over * alpha + under * (255 - alpha)) / 255; };
    return QColor(blend(61, background.red()), blend(96, background.green()), blend(89, background.blue()));
}

bool IsOnPaper() { return RowBackground(false).lightness() > 128; }

QColor RulerColor() { return IsOnPaper() ? Qt::black : Qt::lightGray; }

QFont SmallFont(int height)
{
    QFont font("Arial");
    font.setPixelSize(height);
    return font;
}
