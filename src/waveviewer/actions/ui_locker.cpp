#include "waveviewer/actions/ui_locker.h"

void UiLocker::Lock(UiFeatures feature)
{
    while (true) {
        HandOver before;
        {
            const std::lock_guard lock(mutex);
            if (!taken) {
                taken = true;
                holder = feature;
                freed = HandOver();
                break;
            }
            before = freed;
        }
        before.Wait();
    }
    RunInGuiThread([&] { setControls(feature, true); });
}

void UiLocker::Unlock(UiFeatures feature)
{
    {
        const std::lock_guard lock(mutex);
        if (holder != feature)
            return;
        holder.reset();
    }
    RunInGuiThread([&] { setControls(feature, false); });
    const std::lock_guard lock(mutex);
    taken = false;
    freed.MarkDone();
}
