#include "app/application.h"

#include "foundation/work_for.h"

bool Application::notify(QObject *receiver, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::KeyPress:
    case QEvent::Shortcut: // comes in place of the key
    case QEvent::Drop:
        WorkFor::CountClick();
        break;
    case QEvent::MouseButtonRelease:
    case QEvent::KeyRelease:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
        break;
    case QEvent::Close:
        if (event->spontaneous() && receiver->isWidgetType()) // by the window manager; to a QWindow all are
            break;
        [[fallthrough]];
    default:
        return QApplication::notify(receiver, event);
    }
    const WorkFor user(WorkFor::Click);
    return QApplication::notify(receiver, event);
}
