#include "waveviewer/display/wave_panel_refresh.h"

#include <atomic>
#include <QTest>

class WavePanelRefreshTest : public QObject
{
    Q_OBJECT

private slots:
    void WaitingRequestsCollapse();
    void NoRequestIsLost();
    void WaitsForWhoeverHoldsTheLock();
    void DisabledIgnoresRequests();
};

void WavePanelRefreshTest::WaitingRequestsCollapse()
{
    std::vector<RefreshFlags> ran;
    const HandOver started;
    const HandOver mayEnd;
    WavePanelRefresh refresh([&](RefreshFlags request) {
        ran.push_back(request);
        started.MarkDone();
        mayEnd.Wait();
    });
    refresh.Refresh(RefreshAfterLoad);
    started.Wait();
    for (const RefreshFlags request : {RefreshZoom, RefreshValues, RefreshZoom, RefreshZoom})
        refresh.Refresh(request);
    mayEnd.MarkDone();
    refresh.WaitIdle();
    QCOMPARE(ran, (std::vector<RefreshFlags>{RefreshAfterLoad, RefreshValues, RefreshZoom}));
}

void WavePanelRefreshTest::NoRequestIsLost()
{
    std::atomic<int> asked = 0;
    std::atomic<int> seen = 0;
    WavePanelRefresh refresh([&](RefreshFlags) { seen = asked.load(); });
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int j = 0; j < 2000; ++j) {
                ++asked;
                refresh.Refresh(RefreshZoom);
            }
        });
    for (std::thread &thread : threads)
        thread.join();
    refresh.WaitIdle();
    QCOMPARE(seen.load(), 8000);
}

void WavePanelRefreshTest::WaitsForWhoeverHoldsTheLock()
{
    bool refreshed = false; // guarded by the lock
    WavePanelRefresh refresh([&](RefreshFlags) { refreshed = true; });
    {
        const std::lock_guard load(refresh.getRefreshMutex());
        const std::lock_guard again(refresh.getRefreshMutex());
        refresh.Refresh(RefreshAfterLoad);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        QVERIFY(!refreshed);
    }
    refresh.WaitIdle();
    const std::lock_guard lock(refresh.getRefreshMutex());
    QVERIFY(refreshed);
}

void WavePanelRefreshTest::DisabledIgnoresRequests()
{
    std::atomic<int> runs = 0;
    WavePanelRefresh refresh([&](RefreshFlags) { ++runs; });
    refresh.Refresh(RefreshZoom);
    refresh.WaitIdleAndDisable();
    refresh.Refresh(RefreshZoom);
    refresh.WaitIdle();
    QCOMPARE(runs.load(), 1);
}

QTEST_APPLESS_MAIN(WavePanelRefreshTest)
#include "wave_panel_refresh_test.moc"
