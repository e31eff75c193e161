#include "foundation/widgets/application.h"

#include "foundation/work_for.h"

bool Application::notify(QObject *receiver, QEvent *event)
{
    WorkFor::Cause cause = WorkFor::Now(); // what isn't named here was sent by the work that goes on
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::ShortcutOverride: // with which the list of a combo box takes its keys
    case QEvent::Shortcut:         // comes in place of the key
    case QEvent::InputMethod:      // the same
    case QEvent::Drop:
        WorkFor::CountClick();
        [[fallthrough]];
    case QEvent::MouseButtonRelease:
    case QEvent::KeyRelease:
    case QEvent::ContextMenu:
        cause = WorkFor::Click;
        break;
    case QEvent::Close:
        if (event->spontaneous() && receiver->isWidgetType()) // by the window manager; to a QWindow all are
            cause = WorkFor::Click;
        break;
    case QEvent::Timer:
    case QEvent::MetaCall: // a queued signal
    case QEvent::SockAct:
        cause = WorkFor::Unknown;
        break;
    default:
        break;
    }
    const WorkFor work(cause);
    return QApplication::notify(receiver, event);
}
