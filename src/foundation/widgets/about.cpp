#include "foundation/widgets/about.h"

#include "foundation/app_version.h"
#include "foundation/widgets/look.h"

#include <QLabel>
#include <QVBoxLayout>

static constexpr char aboutText[] =
    R"(<p align="center" style="font-size:12pt; font-weight:600;">%1-A</p>
<p align="center">Version %2 (%3)</p>
<p align="center">Made by %4. All rights reserved.</p>
<p align="center" style="font-family:'Sans Serif'; font-size:7pt;">AMD, the AMD Arrow logo, Artix, Kintex,
Ultrascale, Ultrascale+, Versal, Virtex, Vivado, Zynq and combinations thereof are trademarks of Advanced Micro
Devices, Inc.</p>)";

About::About(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(tr("About"));

    auto *image = new QLabel(this);
    image->setPixmap(Picture(":/images/About/ZembrelRuvir-Client-About.png"));

    auto *text = new QLabel(QString(aboutText).arg(appName, AppVersion(), AppBuild(), appOrganisation), this);
    text->setObjectName("text_label");
    text->setTextFormat(Qt::RichText);
    text->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    text->setWordWrap(true);
    text->setContentsMargins(12, 6, 12, 12);

    auto *page = new QVBoxLayout(this);
    page->setContentsMargins({});
    page->setSizeConstraint(QLayout::SetFixedSize);
    page->addWidget(image);
    page->addWidget(text);
}
