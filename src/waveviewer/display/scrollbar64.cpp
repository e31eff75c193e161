#include "waveviewer/display/scrollbar64.h"

void Scrollbar64::setRange(quint64 min, quint64 max)
{
    constexpr quint64 sliderEnd = (1 << 30) - 1;
    lowest = min;
    highest = max;
    scale = max <= sliderEnd ? 1 : double(sliderEnd) / double(max);
    QScrollBar::setRange(Scaled(min), Scaled(max));
}

quint64 Scrollbar64::value() const
{
    const int position = QScrollBar::value();
    if (position == QScrollBar::minimum())
        return lowest;
    if (position == QScrollBar::maximum())
        return highest;
    return quint64(position / scale);
}
