#include "waveviewer/display/drawing_widget.h"

#include "waveviewer/actions/user_actions.h"

#include <QDropEvent>
#include <QMouseEvent>

namespace
{
UserAction *NewAction(UserAction::Source source, UserActionMouse::Event what, const QMouseEvent &event)
{
    return new UserActionMouse(source, what, event.position().toPoint(), event.button(), event.modifiers());
}
} // namespace

DrawingWidget::DrawingWidget(UserAction::Source source, QWidget *parent) : QWidget(parent), source(source)
{
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    setAcceptDrops(true);
}

void DrawingWidget::mousePressEvent(QMouseEvent *event)
{
    emit UserActionEvent(NewAction(source, UserActionMouse::Event::Press, *event));
}

void DrawingWidget::mouseMoveEvent(QMouseEvent *event)
{
    emit UserActionEvent(NewAction(source, UserActionMouse::Event::Move, *event));
}

void DrawingWidget::mouseReleaseEvent(QMouseEvent *event)
{
    emit UserActionEvent(NewAction(source, UserActionMouse::Event::Release, *event));
}

void DrawingWidget::wheelEvent(QWheelEvent *event)
{
    emit UserActionEvent(new UserActionWheel(source, event->angleDelta(), event->modifiers()));
}

void DrawingWidget::SendKey(const QKeyEvent &event, bool press)
{
    emit UserActionEvent(new UserActionKeyboard(source, event.key(), press, event.modifiers()));
}

void DrawingWidget::dropEvent(QDropEvent *event)
{
    event->setDropAction(Qt::MoveAction);
    event->accept();
    emit DragDrop(event);
}
