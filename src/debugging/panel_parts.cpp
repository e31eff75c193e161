#include "debugging/panel_parts.h"

#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/draggable_label.h"
#include "foundation/widgets/icon_pixmap.h"

#include <QBoxLayout>
#include <QIcon>

ClickableLabel *MakeIcon(const char *name, const QString &picture, int side, const QString &toolTip,
                         QWidget *parent)
{
    auto *icon = Named<ClickableLabel>(name, parent);
    icon->setFixedSize(side, side);
    icon->setAlignment(Qt::AlignCenter);
    icon->setPixmap(IconPixmap(picture, side));
    icon->setScaledContents(true);
    icon->setToolTip(toolTip);
    icon->setCursor(Qt::PointingHandCursor);
    return icon;
}

PanelFrame::PanelFrame(QWidget *panel, const QString &text, const QList<QWidget *> &buttons)
{
    auto *frame = Named<QFrame>("panel_frame", panel);
    auto *outer = new QVBoxLayout(panel);
    outer->setContentsMargins({});
    outer->addWidget(frame);

    auto *bar = Named<QWidget>("title_widget", frame);
    bar->setFixedHeight(24);
    title = Named<DraggableLabel>("title_label", bar);
    title->setText(text);
    title->setAlignment(Qt::AlignCenter);
    auto *row = new QHBoxLayout(bar);
    row->setContentsMargins(6, 0, 6, 0);
    row->setSpacing(7);
    for (QWidget *button : buttons)
        row->addWidget(button);
    row->addWidget(title, 1);

    contents = new QVBoxLayout(frame);
    contents->setContentsMargins({});
    contents->setSpacing(0);
    contents->addWidget(bar);
}

QString TitleWithUnit(const QString &unitName, const QString &title)
{
    return unitName.isEmpty() ? title : unitName + " - " + title;
}
