#pragma once

#include <QWheelEvent>

/// A field of something that scrolls: a wheel that passes over it must not change its setting.
template <class Widget>
class IgnoringWheel : public Widget
{
public:
    using Widget::Widget;

protected:
    void wheelEvent(QWheelEvent *event) override { event->ignore(); }
};
