#pragma once

#include <QTabWidget>

/// Tabs on the left edge whose texts aren't turned, so that the widget can be as low as a few lines.
class SideTabWidget : public QTabWidget
{
public:
    explicit SideTabWidget(QWidget *parent = nullptr);

    /// Unless the page is in front, its tab has a dot until it is.
    void PointTo(const QWidget *page);
};
