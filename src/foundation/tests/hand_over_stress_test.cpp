#include "foundation/commands/zem_cmd_handler.h"
#include "foundation/commands/zem_cmd_queue.h"

#include <atomic>
#include <QTest>
#include <thread>

/// The work of a command needs the GUI thread once more, as a message box does.
class AskingHandler : public ZemCmdHandler
{
public:
    void Handle(ZemCmd *cmd) override
    {
        RunInGuiThread([this] { ++asked; });
        cmd->setHandled(true);
    }

    int asked = 0; // without a lock: only the GUI thread touches it
};

/// What an issuer keeps of a command that it gave away.
struct Issued {
    ZemRes result;
    HandOver done;
};

class HandOverStressTest : public QObject
{
    Q_OBJECT

private slots:
    /// Eight threads hand work to the GUI thread and commands to queues, and let the GUI thread end queues
    /// that are busy. Every issuer must wake, and know whether its command was carried out.
    void NobodyWaitsForever()
    {
        constexpr int threadCount = 8;
        constexpr int rounds = 4200; // of three hand-overs each
        constexpr int roundsOfAQueue = 100;

        AskingHandler handler;
        ZemCmdHandler root;
        root.AddHandler(&handler);
        int inGuiThread = 0;
        std::atomic<int> carriedOut = 0;
        std::atomic<int> refused = 0;

        const auto issue = [](ZemCmdQueue &queue, ZemCmd::ThreadType threadType, Issued &issued) {
            auto *cmd = new ZemCmd(1, threadType);
            cmd->setIssuerRes(&issued.result);
            cmd->setDone(issued.done);
            queue.Add(cmd);
        };
        const auto work = [&] {
            std::unique_ptr<ZemCmdQueue> queue;
            for (int round = 0; round < rounds; ++round) {
                const bool newQueue = round % roundsOfAQueue == 0;
                Issued first, second;
                if (newQueue)
                    RunInGuiThread([&] { queue = std::make_unique<ZemCmdQueue>(&root, false); });
                issue(*queue, ZemCmd::QueueThread, first);
                issue(*queue, ZemCmd::GuiThread, second);
                const bool endQueue = round % roundsOfAQueue == roundsOfAQueue - 1;
                RunInGuiThread([&] {
                    ++inGuiThread;
                    if (endQueue)
                        queue.reset();
                });
                for (const Issued *issued : {&first, &second}) {
                    issued->done.Wait();
                    ++(issued->result.HasError() ? refused : carriedOut);
                }
            }
        };

        const HandOver all;
        std::atomic<int> active = threadCount;
        std::vector<std::thread> threads;
        for (int i = 0; i < threadCount; ++i) {
            threads.emplace_back([&] {
                work();
                if (--active == 0)
                    all.MarkDone();
            });
        }
        all.Wait();
        for (std::thread &thread : threads)
            thread.join();
        QCOMPARE(inGuiThread, threadCount * rounds);
        QCOMPARE(carriedOut + refused, 2 * threadCount * rounds);
        QCOMPARE(handler.asked, carriedOut.load());
        QVERIFY(refused > 0);
    }
};

QTEST_GUILESS_MAIN(HandOverStressTest)
#include "hand_over_stress_test.moc"
