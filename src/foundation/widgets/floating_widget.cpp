#include "foundation/widgets/floating_widget.h"

// By name, so that any widget with these signals can be the handle.
static const char *const relayedSignals[] = {
    SIGNAL(mousePressEventSignal(QMouseEvent *)),
    SIGNAL(mouseReleaseEventSignal(QMouseEvent *)),
    SIGNAL(mouseMoveEventSignal(QMouseEvent *)),
    SIGNAL(mouseDoubleClickEventSignal(QMouseEvent *)),
};

FloatingWidget::FloatingWidget(QWidget *parent) : QWidget(parent) {}

void FloatingWidget::SetDraggableWidget(QWidget *handle)
{
    if (dragHandle) {
        for (const char *relayed : relayedSignals)
            disconnect(dragHandle, relayed, this, relayed);
    }
    dragHandle = handle;
    if (dragHandle) {
        for (const char *relayed : relayedSignals)
            connect(dragHandle, relayed, this, relayed);
    }
}
