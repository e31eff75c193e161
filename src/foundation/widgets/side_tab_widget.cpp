#include "foundation/widgets/side_tab_widget.h"

#include <QStyleOptionTab>
#include <QStylePainter>
#include <QTabBar>

namespace
{

class LevelTabBar : public QTabBar
{
public:
    using QTabBar::QTabBar;

protected:
    QSize tabSizeHint(int index) const override
    {
        const QSize padding(36, 14); // with that of the style sheet
        return fontMetrics().size(Qt::TextSingleLine, tabText(index)) + padding;
    }

    void paintEvent(QPaintEvent *) override
    {
        QStylePainter painter(this);
        for (int index = 0; index < count(); ++index) {
            QStyleOptionTab tab;
            initStyleOption(&tab, index);
            painter.drawControl(QStyle::CE_TabBarTabShape, tab);
            tab.shape = RoundedNorth; // only the text
            painter.drawControl(QStyle::CE_TabBarTabLabel, tab);
            if (tabData(index).toBool()) {
                painter.setRenderHint(QPainter::Antialiasing);
                painter.setPen(Qt::NoPen);
                painter.setBrush(palette().highlight());
                painter.drawEllipse(QPointF(tab.rect.right() - 8, tab.rect.center().y() + 1), 3, 3);
            }
        }
    }
};

} // namespace

SideTabWidget::SideTabWidget(QWidget *parent) : QTabWidget(parent)
{
    setTabBar(new LevelTabBar(this));
    setTabPosition(West);
    setUsesScrollButtons(false); // they would hide a tab
    connect(this, &QTabWidget::currentChanged, this, [this](int index) { tabBar()->setTabData(index, {}); });
}

void SideTabWidget::PointTo(const QWidget *page)
{
    if (page == currentWidget())
        return;
    tabBar()->setTabData(indexOf(page), true);
    tabBar()->update();
}
