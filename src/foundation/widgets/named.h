#pragma once

#include <QWidget>

/// Gives a widget the name by which style sheets and tests find it.
template <class Widget>
Widget *Named(Widget *widget, const QString &name)
{
    widget->setObjectName(name);
    return widget;
}

/// A new child with that name. The arguments go before the parent.
template <class Widget, class... Arguments>
Widget *Named(const char *name, QWidget *parent, const Arguments &...arguments)
{
    return Named(new Widget(arguments..., parent), name);
}
