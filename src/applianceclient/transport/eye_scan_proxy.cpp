#include "applianceclient/transport/eye_scan_proxy.h"

EyeScanProxy::~EyeScanProxy() { const std::lock_guard lock(ending); }

void EyeScanProxy::setStarted(bool value)
{
    started = value;
    if (value)
        startedOrEnded.MarkDone();
}

void EyeScanProxy::setEnded()
{
    const std::lock_guard lock(ending);
    if (ended.exchange(true))
        return;
    emit Ended();
    startedOrEnded.MarkDone();
}
