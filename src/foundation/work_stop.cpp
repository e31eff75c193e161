#include "foundation/work_stop.h"

#include <QScopedValueRollback>

static thread_local std::stop_token currentStop;
static thread_local AskedBy currentAskedBy = AskedBy::User;

void DoStoppable(const std::stop_token &stop, AskedBy askedBy, const std::function<void()> &work)
{
    const QScopedValueRollback stopGuard(currentStop, stop);
    const QScopedValueRollback askedByGuard(currentAskedBy, askedBy);
    work();
}

std::stop_token WorkStop() { return currentStop; }
AskedBy WorkAskedBy() { return currentAskedBy; }
