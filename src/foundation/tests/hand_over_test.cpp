#include "foundation/hand_over.h"
#include "foundation/post_work.h"
#include "foundation/tests/standins/waiting.h"

#include <atomic>
#include <ctime>
#include <QElapsedTimer>
#include <QTest>
#include <QThread>
#include <QThreadPool>
#include <QTimer>
#include <thread>

using namespace std::chrono_literals;

class HandOverTest : public QObject
{
    Q_OBJECT

private slots:
    void RunsWorkInTheGuiThreadForManyThreads()
    {
        constexpr int threadCount = 8;
        constexpr int runs = 2000;
        int count = 0; // without a lock: only the GUI thread may touch it
        QThread *const guiThread = QThread::currentThread();
        std::atomic<int> elsewhere = 0;
        const HandOver all;
        std::atomic<int> running = threadCount;
        std::vector<std::thread> threads;
        for (int i = 0; i < threadCount; ++i) {
            threads.emplace_back([&] {
                for (int run = 0; run < runs; ++run) {
                    RunInGuiThread([&] {
                        ++count;
                        elsewhere += QThread::currentThread() != guiThread;
                    });
                }
                if (--running == 0)
                    all.MarkDone();
            });
        }
        all.Wait();
        for (std::thread &thread : threads)
            thread.join();
        QCOMPARE(count, threadCount * runs);
        QCOMPARE(elsewhere.load(), 0);
    }

    void GivesUpAtTheEndOfTheTime()
    {
        const HandOver never;
        QVERIFY(!never.WaitFor(20ms));
        bool inThread = true;
        std::thread([&] { inThread = never.WaitFor(20ms); }).join();
        QVERIFY(!inThread);
    }

    void AnyNumberMayWaitInThePool()
    {
        const int count = 2 * QThreadPool::globalInstance()->maxThreadCount();
        const HandOver allHaveBegun;
        const auto begun = std::make_shared<std::atomic<int>>(0);
        for (int i = 0; i < count; ++i) {
            PostWorkToPool([=] {
                if (++*begun == count)
                    allHaveBegun.MarkDone();
                allHaveBegun.Wait();
            });
        }
        const bool inTime = allHaveBegun.WaitFor(std::chrono::milliseconds(patience));
        allHaveBegun.MarkDone();
        QVERIFY(inTime);
    }

    void DoesNotOversleep()
    {
        // A coarse timer that is started 30 ms after a full tenth of a second fires too early.
        qint64 shortest = 1000;
        for (int i = 0; i < 50 && shortest >= 180; ++i) { // a busy machine oversleeps too, but not always
            std::this_thread::sleep_for(130ms - std::chrono::steady_clock::now().time_since_epoch() % 100ms);
            QElapsedTimer time;
            time.start();
            HandOver().WaitFor(100ms);
            shortest = std::min(shortest, time.elapsed());
        }
        QVERIFY2(shortest < 180, qPrintable(QString::number(shortest)));
    }

    void WakesTheGuiThreadWithoutAnyOtherEvent()
    {
        const HandOver handOver;
        std::thread other([handOver] {
            std::this_thread::sleep_for(20ms);
            handOver.MarkDone();
        });
        QVERIFY(handOver.WaitFor(10s));
        other.join();
    }

    void SleepsWhileItWaits()
    {
        (new QObject)->deleteLater(); // stays pending: objects aren't deleted in an inner event loop
        const std::clock_t before = std::clock();
        QVERIFY(!HandOver().WaitFor(500ms));
        QVERIFY(std::clock() - before < CLOCKS_PER_SEC / 10);
    }

    void DeliversTheEventsBehindTheCurrentOne()
    {
        const HandOver handOver;
        bool done = false;
        QTimer::singleShot(0, this, [&] {
            QMetaObject::invokeMethod(
                this, [&] { done = handOver.WaitFor(10s); }, Qt::QueuedConnection);
            QMetaObject::invokeMethod(
                this, [&] { handOver.MarkDone(); }, Qt::QueuedConnection);
        });
        EVENTUALLY(handOver.IsDone());
        QVERIFY(done);
    }

    void EventsMayWaitForTheSameWork()
    {
        const HandOver handOver;
        QTimer::singleShot(0, this, [handOver] { handOver.WaitFor(20ms); });
        std::thread other([handOver] {
            std::this_thread::sleep_for(100ms);
            handOver.MarkDone();
        });
        QVERIFY(handOver.WaitFor(10s));
        other.join();
    }

    void AnInnerWaitLeavesTheOuterOneAwake()
    {
        const HandOver outer, inner;
        std::thread other([this, outer, inner] {
            std::this_thread::sleep_for(20ms);
            QMetaObject::invokeMethod(
                this, [inner] { inner.Wait(); }, Qt::QueuedConnection);
            std::this_thread::sleep_for(20ms);
            outer.MarkDone();
            std::this_thread::sleep_for(20ms);
            inner.MarkDone();
        });
        QElapsedTimer time;
        time.start();
        QVERIFY(outer.WaitFor(10s));
        QVERIFY(time.elapsed() < 5000);
        other.join();
    }
};

QTEST_GUILESS_MAIN(HandOverTest)
#include "hand_over_test.moc"
