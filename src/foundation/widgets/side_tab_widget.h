#pragma once

#include <QTabWidget>

/// Tabs on the left edge whose texts aren't turned, so that the widget can be as low as a few lines.
class SideTabWidget : public QTabWidget
{
public:
    explicit SideTabWidget(QWidget *parent = nullptr);
};
