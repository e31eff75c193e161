#include "foundation/work_stop.h"

#include <QScopedValueRollback>

static thread_local std::stop_token currentStop;

void DoStoppable(const std::stop_token &stop, const std::function<void()> &work)
{
    std::stop_source either;
    const auto end = [&] { either.request_stop(); };
    const std::stop_callback onStop(stop, end);
    const std::stop_callback onOuterStop(currentStop, end);
    const QScopedValueRollback stopGuard(currentStop, either.get_token());
    work();
}

std::stop_token WorkStop() { return currentStop; }
