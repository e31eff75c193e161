#include "app/banner.h"

#include "app/web_addresses.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/look.h"

#include <QGridLayout>

Banner::Banner(QWidget *parent) : QWidget(parent)
{
    setObjectName("banner");

    // Both pictures stand in the same cell, so that in a narrow window they overlap.
    auto *cell = new QGridLayout(this);
    cell->setContentsMargins({});
    for (const auto &[picture, side] :
         {std::pair{":/images/banner/BannerRightMid.png", Qt::AlignRight},
          {":/images/banner/Zembrel-Client-TopLeftBanner.png", Qt::AlignLeft}}) {
        auto *label = new ClickableLabel(this);
        label->setObjectName("banner");
        label->setPixmap(Picture(picture));
        label->SetSunkenOnPressed(false);
        label->setCursor(Qt::PointingHandCursor);
        connect(label, &ClickableLabel::Clicked, this, [] { homePage.Open(); });
        cell->addWidget(label, 0, 0, side | Qt::AlignTop);
    }
    // The pictures may be cut off, the window may be narrower than both.
    setMinimumWidth(1);
}
