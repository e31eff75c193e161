#include "waveviewer/exchange/exchange_job.h"

void ExchangeJob::Run(const std::function<void()> &work)
{
    RunBesideGuiThread(
        [&] {
            work();
            emit Ended();
            done.MarkDone();
        },
        WaitEvents::All);
}
