#include "waveviewer/display/wait_cursor.h"

#include <QGuiApplication>

// The cursors of the application are a stack, so each one made here is taken off by its own end. The GUI
// thread isn't waited for: it may be busy, and the order of the requests of one thread is kept.

WaitCursor::WaitCursor()
{
    QMetaObject::invokeMethod(qApp, [] { QGuiApplication::setOverrideCursor(Qt::WaitCursor); });
}

WaitCursor::~WaitCursor()
{
    QMetaObject::invokeMethod(qApp, [] { QGuiApplication::restoreOverrideCursor(); });
}
