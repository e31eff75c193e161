#include "waveviewer/display/drawing_widget.h"

#include "waveviewer/actions/user_actions.h"

#include <QDropEvent>
#include <QMouseEvent>

DrawingWidget::DrawingWidget(UserAction::Source source, QWidget *parent) : QWidget(parent), source(source)
{
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    setAcceptDrops(true);
}

void DrawingWidget::mousePressEvent(QMouseEvent *event)
{
    auto *action = new UserActionMouse(source, UserAction::MouseInput, UserAction::WorkerThread);
    action->setPosition(event->position().toPoint());
    action->setButton(event->button());
    action->setPress(true);
    action->setModifiers(event->modifiers());
    emit UserActionEvent(action);
}

void DrawingWidget::mouseReleaseEvent(QMouseEvent *event)
{
    const bool opensMenu = event->button() == Qt::RightButton;
    auto *action = new UserActionMouse(source, UserAction::MouseInput,
                                       opensMenu ? UserAction::GuiThread : UserAction::WorkerThread);
    action->setPosition(event->position().toPoint());
    action->setButton(event->button());
    action->setRelease(true);
    action->setModifiers(event->modifiers());
    emit UserActionEvent(action);
}

void DrawingWidget::mouseMoveEvent(QMouseEvent *event)
{
    auto *action = new UserActionMouse(source, UserAction::MouseInput, UserAction::WorkerThread);
    action->setPosition(event->position().toPoint());
    action->setMove(true);
    action->setModifiers(event->modifiers());
    emit UserActionEvent(action);
}

void DrawingWidget::wheelEvent(QWheelEvent *event)
{
    auto *action = new UserActionMouse(source, UserAction::MouseInput, UserAction::WorkerThread);
    action->setScrollAngleDelta(event->angleDelta());
    action->setScroll(true);
    action->setModifiers(event->modifiers());
    emit UserActionEvent(action);
}

void DrawingWidget::SendKey(const QKeyEvent &event, bool press)
{
    auto *action = new UserActionKeyboard(source, UserAction::KeyInput);
    action->setKey(event.key());
    action->setKeyPress(press);
    action->setModifiers(event.modifiers());
    emit UserActionEvent(action);
}

void DrawingWidget::dropEvent(QDropEvent *event)
{
    event->setDropAction(Qt::MoveAction);
    event->accept();
    emit DragDrop(event);
}
