#pragma once

#include <QWidget>

/// The axis beside an events widget: what the height of its bars means.
class EventsWidgetVAxis : public QWidget
{
    Q_OBJECT

public:
    /// Wide enough for all counts up to the largest one.
    EventsWidgetVAxis(qint64 largestCount, QWidget *parent);

    /// From 0 to this count.
    void Show(qint64 newLastCount);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    qint64 lastCount = 0;
};
