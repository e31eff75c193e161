#include "waveviewer/exchange/exchange_job.h"

void ExchangeJob::Run(const std::function<void()> &work)
{
    RunBesideGuiThread(
        [&] {
            work();
            done.MarkDone();
        },
        WaitEvents::All);
}
