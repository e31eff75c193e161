#pragma once

#include <QScrollBar>

/// A scroll bar over numbers of 64 bits, such as samples. Its signals still carry the steps of the slider:
/// ask value() for the number.
class Scrollbar64 : public QScrollBar
{
public:
    using QScrollBar::QScrollBar;

    void setRange(quint64 min, quint64 max);
    void setSingleStep(quint64 step) { QScrollBar::setSingleStep(Scaled(step)); }
    void setPageStep(quint64 step) { QScrollBar::setPageStep(Scaled(step)); }
    void setValue(quint64 value) { QScrollBar::setValue(Scaled(value)); }

    quint64 minimum() const { return lowest; }
    quint64 maximum() const { return highest; }
    /// Exact at both ends, else as near as the slider can tell.
    quint64 value() const;

private:
    int Scaled(quint64 number) const { return int(double(number) * scale); }

    quint64 lowest = 0;
    quint64 highest = 0;
    double scale = 1; // steps of the slider for each number
};
