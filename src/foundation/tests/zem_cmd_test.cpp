#include "foundation/commands/zem_cmd.h"
#include "foundation/commands/zem_cmd_handler.h"
#include "foundation/commands/zem_cmd_queue.h"
#include "foundation/tests/standins/waiting.h"

#include <csignal>
#include <QSemaphore>
#include <QTest>
#include <QThread>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

/// Marks every command handled and does what the test asks for.
class TestHandler : public ZemCmdHandler
{
public:
    explicit TestHandler(std::function<void(ZemCmd *)> work) : work(std::move(work)) {}

    void Handle(ZemCmd *cmd) override
    {
        cmd->setHandled(true);
        work(cmd);
    }

private:
    std::function<void(ZemCmd *)> work;
};

/// What an issuer keeps of a command.
struct Issued {
    explicit Issued(int type, ZemCmd::ThreadType threadType = ZemCmd::QueueThread)
        : cmd(new ZemCmd(type, threadType))
    {
        cmd->setIssuerRes(&result);
        cmd->setDone(done);
    }

    ZemCmd *cmd;
    ZemRes result;
    HandOver done;
};

static ZemRes Result(ZemResErr::Severity severity)
{
    ZemRes result;
    result.AddErr("failed", severity, true);
    return result;
}

class ZemCmdTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsOnlyResultsWithAnError()
    {
        ZemCmd cmd(1, ZemCmd::QueueThread);
        cmd.setRes(ZemRes());
        QCOMPARE(cmd.getRes(), nullptr);
        ZemRes warning = Result(ZemResErr::Warning);
        warning.setShowDialog(false);
        cmd.setRes(warning);
        QCOMPARE(cmd.getRes()->ErrCount(), 0);
        QVERIFY(!cmd.getRes()->getShowDialog());
        warning += Result(ZemResErr::Error);
        cmd.setRes(warning);
        cmd.setRes(0);
        cmd.setRes(7);
        QCOMPARE(cmd.getRes()->ErrCount(), 3);
    }

    void DescribesItself()
    {
        QString text = "> ";
        ZemCmd(0x1001, ZemCmd::GuiThread).Dump(text);
        QCOMPARE(text, QString("> type : 0x00001001\nthreadType : 1\nhandled : 0\n\n"));
    }

    void HandlesInOrderAndInTheRightThread()
    {
        QThread *const guiThread = QThread::currentThread();
        QList<int> order; // touched by one thread at a time, as the queue promises
        QList<bool> inGuiThread;
        TestHandler handler([&](ZemCmd *cmd) {
            order.append(cmd->getType());
            inGuiThread.append(QThread::currentThread() == guiThread);
        });
        TestHandler isNotAsked([&](ZemCmd *) { order.append(-1); });
        ZemCmdHandler root;
        root.AddHandler(&handler);
        root.AddHandler(&isNotAsked);
        ZemCmdQueue queue(&root, false);
        Issued last(3);
        queue.Add(new ZemCmd(1, ZemCmd::QueueThread));
        queue.Add(new ZemCmd(2, ZemCmd::GuiThread));
        queue.Add(last.cmd);
        QVERIFY(!queue.Idle()); // the second one needs this thread
        last.done.Wait();
        QVERIFY(queue.Idle());
        QCOMPARE(order, (QList<int>{1, 2, 3}));
        QCOMPARE(inGuiThread, (QList<bool>{false, true, false}));
    }

    void FailureDropsTheFollowersThatAskForIt()
    {
        QList<int> handled;
        const HandOver allAdded;
        TestHandler handler([&](ZemCmd *cmd) {
            allAdded.Wait();
            handled.append(cmd->getType());
            if (cmd->getType() <= 2)
                cmd->setRes(Result(cmd->getType() == 1 ? ZemResErr::Warning : ZemResErr::Error));
        });
        ZemCmdQueue queue(&handler, false);
        QStringList log;
        connect(&queue, &ZemCmdQueue::Log, this,
                [&](const QString &text, ZemLog::MessageType type, bool msgBox) {
                    log.append(QString("%1 %2 %3").arg(text).arg(type).arg(msgBox));
                });

        std::vector<std::unique_ptr<Issued>> issued;
        for (int type = 1; type <= 6; ++type)
            issued.push_back(std::make_unique<Issued>(type));
        for (const int dropped : {1, 2, 3, 5})
            issued[dropped]->cmd->setIgnoreOnError(true);
        for (const auto &command : issued)
            queue.Add(command->cmd);
        allAdded.MarkDone();
        for (const auto &command : issued)
            command->done.Wait();
        QCoreApplication::processEvents();
        QCOMPARE(handled, (QList<int>{1, 2, 5, 6}));
        QCOMPARE(log, QStringList{"failed 2 1"});
    }

    void HandsOnWhatNobodyTook()
    {
        ZemCmdHandler nobody;
        ZemCmdQueue queue(&nobody, true);
        ZemCmd *received = nullptr;
        connect(&queue, &ZemCmdQueue::ZemCmdSignal, this, [&](ZemCmd *cmd) { received = cmd; });
        Issued issued(1);
        queue.Add(issued.cmd);
        EVENTUALLY_EQUAL(received, issued.cmd);
        QVERIFY(!issued.done.IsDone());
        delete received;
        QVERIFY(issued.done.IsDone());
    }

    void StoppingServesTheCommandThatNeedsThisThread()
    {
        QSemaphore started;
        TestHandler handler([&](ZemCmd *) {
            started.release();
            RunInGuiThread([] {});
        });
        Issued running(1), waiting(2), late(3);
        {
            ZemCmdQueue queue(&handler, false);
            queue.Add(running.cmd);
            queue.Add(waiting.cmd);
            started.acquire(); // delivers no events, so the command is still running
            queue.Stop();
            queue.Add(late.cmd);
        }
        QVERIFY(running.done.IsDone() && waiting.done.IsDone() && late.done.IsDone());
        QVERIFY(!running.result.HasError());
        QVERIFY(waiting.result.HasError());
        QVERIFY(late.result.HasError());
    }

    void EndsACommandThatHangs()
    {
#ifdef __SANITIZE_ADDRESS__
        QSKIP("The sanitizer takes the stack of a terminated thread for one in use.");
#endif
        bool carriedOut = false;
        const HandOver started;
        TestHandler handler([&](ZemCmd *) {
            started.MarkDone();
            RunInGuiThread([&] { carriedOut = true; });
        });
        Issued hanging(1);
        const auto useQueue = [&] {
            ZemCmdQueue queue(&handler, false);
            queue.Add(hanging.cmd);
            started.Wait();
        };
        std::thread(useQueue).join(); // meanwhile this thread serves nobody
        QVERIFY(hanging.done.IsDone());
        QVERIFY(hanging.result.HasError());
        QCoreApplication::processEvents();
        QVERIFY(!carriedOut);
    }

    void EndsTheProgramWhenNothingElseHelps()
    {
        const pid_t program = fork();
        if (program == 0) {
            signal(SIGABRT, SIG_DFL); // the test's own handler prints a stack
            qInstallMessageHandler(nullptr);
            alarm(20);
            const HandOver started;
            TestHandler handler([&](ZemCmd *) {
                started.MarkDone();
                QSemaphore().acquire(); // can't be terminated
            });
            auto queue = std::make_unique<ZemCmdQueue>(&handler, false);
            queue->Add(new ZemCmd(1, ZemCmd::QueueThread));
            started.Wait();
            queue.reset();
            _exit(0);
        }
        int status = 0;
        waitpid(program, &status, 0);
        QVERIFY(WIFSIGNALED(status));
        QCOMPARE(WTERMSIG(status), SIGABRT);
    }
};

QTEST_GUILESS_MAIN(ZemCmdTest)
#include "zem_cmd_test.moc"
