#pragma once

#include <QApplication>
#include <QPointer>
#include <QWidget>

/// While it exists, clicks and keys do nothing, but windows can be closed, and the questions that this raises
/// can be answered. For a GUI thread that waits in the middle of some operation.
class InputBlock : public QObject
{
public:
    InputBlock() { qApp->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
        case QEvent::Wheel:
        case QEvent::KeyPress:
        case QEvent::Shortcut:
        case QEvent::ContextMenu:
        case QEvent::Drop:
            return !QApplication::activeModalWidget() || QApplication::activeModalWidget() == modalAtStart;
        default:
            return false;
        }
    }

private:
    QPointer<QWidget> modalAtStart = QApplication::activeModalWidget();
};
