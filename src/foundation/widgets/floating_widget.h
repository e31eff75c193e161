#pragma once

#include <QPointer>
#include <QWidget>

class QMouseEvent;

/// A panel that can be torn out of its page into a window of its own. It sits in a FloatingWidgetHost.
class FloatingWidget : public QWidget
{
    Q_OBJECT

public:
    explicit FloatingWidget(QWidget *parent = nullptr);

    /// The handle by which the panel is dragged: a DraggableLabel, or a widget with the same signals.
    void SetDraggableWidget(QWidget *handle);

    /// Names the panel in the title bar of its window.
    virtual QString Title() = 0;

signals:
    void mousePressEventSignal(QMouseEvent *event);
    void mouseReleaseEventSignal(QMouseEvent *event);
    void mouseMoveEventSignal(QMouseEvent *event);
    void mouseDoubleClickEventSignal(QMouseEvent *event);

private:
    QPointer<QWidget> dragHandle;
};
