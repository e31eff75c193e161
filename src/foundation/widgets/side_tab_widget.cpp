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
        }
    }
};

} // namespace

SideTabWidget::SideTabWidget(QWidget *parent) : QTabWidget(parent)
{
    setTabBar(new LevelTabBar(this));
    setTabPosition(West);
    setUsesScrollButtons(false); // they would hide a tab
}
