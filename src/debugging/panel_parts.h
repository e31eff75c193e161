#pragma once

#include "foundation/widgets/named.h"

#include <QList>
#include <QString>

class ClickableLabel;
class DraggableLabel;
class QVBoxLayout;

// What the panels of the page have in common.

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
