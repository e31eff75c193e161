#include "foundation/work_stop.h"

#include <QScopedValueRollback>

static thread_local std::stop_token currentStop;
static thread_local AskedBy currentAskedBy = AskedBy::User;

void DoStoppable(const std::stop_token &stop, AskedBy askedBy, const std::function<void()> &work)
{
    std::stop_source either;
    const auto end = [&] { either.request_stop(); };
    const std::stop_callback onStop(stop, end);
    const std::stop_callback onOuterStop(currentStop, end);
    const QScopedValueRollback stopGuard(currentStop, either.get_token());
    const QScopedValueRollback askedByGuard(currentAskedBy, askedBy);
    work();
}

std::stop_token WorkStop() { return currentStop; }
AskedBy WorkAskedBy() { return currentAskedBy; }
