#include "app/welcome_pane.h"

#include "app/banner.h"
#include "foundation/widgets/clickable_label.h"

#include <QIcon>
#include <QVBoxLayout>

namespace
{

struct Entry {
    int row;
    int column;
    const char *iconName;
    const char *titleName;
    const char *picture;
    const char *title;
    const char *description;
    void (WelcomePane::*chosen)();
};

const Entry entries[] = {
    {0, 0, "openProjectIcon_label", "openProject_label", "Openproject", "Open Project",
     "Open an existing project.", &WelcomePane::OpenProjectFile},
    {1, 0, "openRecentIcon_label", "openRecent_label", "OpenRecentProject", "Open Recent Project",
     "Open a recently used project.", &WelcomePane::OpenRecentProjectFile},
    {0, 1, "userGuideIcon_label", "gettingStarted_label", "Documentation", "Getting Started",
     "Detailed information about Zembrel.", &WelcomePane::GettingsStarted},
    {1, 1, "knowledgeBaseIcon_label", "knowledgeBase_label", "Support", "Knowledge Base",
     "Online knowledge base.", &WelcomePane::KnowledgeBase},
};

constexpr int iconSize = 64;

} // namespace

WelcomePane::WelcomePane(QWidget *parent) : QWidget(parent)
{
    setObjectName("WelcomePane");
    auto *grid = new QGridLayout;
    for (const Entry &entry : entries) {
        auto *icon = new ClickableLabel(this);
        icon->setObjectName(entry.iconName);
        icon->setFixedSize(iconSize, iconSize);
        icon->setPixmap(QIcon(QString(":/images/Welcome/%1.png").arg(entry.picture)).pixmap(iconSize));

        auto *title = new ClickableLabel(this);
        title->setObjectName(entry.titleName);
        title->setCursor(Qt::PointingHandCursor);
        title->setTextFormat(Qt::RichText);
        title->setText(QString("<span style=\"font-size: large; text-decoration: underline; color:#87CDDE;\">"
                               "%1</span>")
                           .arg(entry.title));

        auto *description = new QLabel(entry.description, this);

        for (const ClickableLabel *label : {icon, title})
            connect(label, &ClickableLabel::Clicked, this, entry.chosen);

        auto *texts = new QVBoxLayout;
        texts->setContentsMargins(20, 0, 0, 0);
        texts->addStretch();
        texts->addWidget(title);
        texts->addWidget(description);
        texts->addStretch();
        auto *row = new QHBoxLayout;
        row->setContentsMargins(25, 25, 25, 25);
        row->addWidget(icon);
        row->addLayout(texts);
        grid->addLayout(row, entry.row, entry.column);
    }

    auto *centred = new QHBoxLayout;
    centred->addStretch();
    centred->addLayout(grid);
    centred->addStretch();

    auto *page = new QVBoxLayout(this);
    page->setContentsMargins({});
    page->addWidget(new Banner(this));
    page->addStretch(1);
    page->addLayout(centred);
    page->addStretch(2);
}
