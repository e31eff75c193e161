#pragma once

#include <QLabel>

/// A label that hands its mouse events to others: the handle by which a floating panel is dragged.
class DraggableLabel : public QLabel
{
    Q_OBJECT

public:
    explicit DraggableLabel(QWidget *parent = nullptr, Qt::WindowFlags flags = {}) : QLabel(parent, flags) {}

signals:
    void mousePressEventSignal(QMouseEvent *event);
    void mouseReleaseEventSignal(QMouseEvent *event);
    void mouseMoveEventSignal(QMouseEvent *event);
    void mouseDoubleClickEventSignal(QMouseEvent *event);

protected:
    void mousePressEvent(QMouseEvent *event) override { emit mousePressEventSignal(event); }
    void mouseReleaseEvent(QMouseEvent *event) override { emit mouseReleaseEventSignal(event); }
    void mouseMoveEvent(QMouseEvent *event) override { emit mouseMoveEventSignal(event); }
    void mouseDoubleClickEvent(QMouseEvent *event) override { emit mouseDoubleClickEventSignal(event); }
};
