#pragma once

#include <QList>
#include <QString>

class ClickableLabel;
class DraggableLabel;
class QVBoxLayout;
class QWidget;

// What the panels of the page have in common.

/// A new child that tests and style sheets can find by its name.
template <class Widget, class... Arguments>
Widget *MakeNamed(const char *name, QWidget *parent, const Arguments &...arguments)
{
    auto *widget = new Widget(arguments..., parent);
    widget->setObjectName(QLatin1StringView(name));
    return widget;
}

/// A square picture that acts as a button.
ClickableLabel *MakeIcon(const char *name, const QString &picture, int side, const QString &toolTip,
                         QWidget *parent);

/// The frame of a panel, with a title bar on top.
struct PanelFrame {
    /// The buttons stand at the left of the title.
    PanelFrame(QWidget *panel, const QString &text, const QList<QWidget *> &buttons = {});

    DraggableLabel *title;
    QVBoxLayout *contents; // takes what stands below the title
};

/// "Counter - Wave Viewer", or the panel's title alone for a unit without a name.
QString TitleWithUnit(const QString &unitName, const QString &title);
