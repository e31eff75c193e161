#include "foundation/hand_over.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_msg_hub.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <thread>

using Box = QMessageBox;
using ShowBox = Box::StandardButton (*)(QWidget *, const QString &, const QString &, Box::StandardButtons,
                                        Box::StandardButton);
Q_DECLARE_METATYPE(ShowBox)

class MessageBoxTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { QGuiApplication::setApplicationDisplayName("Display Name"); }
    void cleanup() { WorkFor::SetBoxes(true); }

    void Kinds_data();
    void Kinds();
    void TitleIsTheDisplayName();
    void AScriptWaitsOnlyForAChoice();
    void AnswersAWorkerThread();
    void AnswersWhileTheGuiThreadWaits();
    void SendsInOrderFromAWorkerThread();
    void HubWritesAndShowsLines();
};

void MessageBoxTest::Kinds_data()
{
    QTest::addColumn<ShowBox>("show");
    QTest::addColumn<QMessageBox::Icon>("icon");
    QTest::addColumn<QMessageBox::StandardButton>("answerWhenOff");
    QTest::addColumn<int>("logTypeWhenOff");
    QTest::newRow("information") << ShowBox(&ZemMsgBox::information) << Box::Information << Box::Ok
                                 << int(ZemLog::Info);
    QTest::newRow("question") << ShowBox(&ZemMsgBox::question) << Box::Question << Box::No
                              << int(ZemLog::Warning);
    QTest::newRow("warning") << ShowBox(&ZemMsgBox::warning) << Box::Warning << Box::Ok
                             << int(ZemLog::Warning);
    QTest::newRow("critical") << ShowBox(&ZemMsgBox::critical) << Box::Critical << Box::Ok
                              << int(ZemLog::CriticalError);
}

void MessageBoxTest::Kinds()
{
    QFETCH(ShowBox, show);
    QFETCH(QMessageBox::Icon, icon);
    QFETCH(QMessageBox::StandardButton, answerWhenOff);
    QFETCH(int, logTypeWhenOff);
    QSignalSpy channel(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QSignalSpy log(ZemMsgBox::GetInstance(), &ZemMsgBox::Log);

    BoxAnswer user(Box::Cancel);
    QCOMPARE(show(nullptr, "Title", "Text", Box::Ok | Box::Cancel, Box::NoButton), Box::Cancel);
    QCOMPARE(user.title, "Title");
    QCOMPARE(user.text, "Text");
    QCOMPARE(user.icon, icon);
    QCOMPARE(channel.count() + log.count(), 0);

    WorkFor::SetBoxes(false);
    QCOMPARE(show(nullptr, "Title", "Text", Box::Cancel, Box::NoButton), answerWhenOff);
    QCOMPARE(user.count, 1);
    QCOMPARE(channel.count(), 1);
    QCOMPARE(channel.at(0).at(0).toString(), "Text");
    QCOMPARE(log.count(), 1);
    QVERIFY(log.at(0).at(0).toString().startsWith("Text"));
    QCOMPARE(int(log.at(0).at(1).value<ZemLog::MessageType>()), logTypeWhenOff);
    QCOMPARE(log.at(0).at(2).toBool(), false);
}

void MessageBoxTest::TitleIsTheDisplayName()
{
    BoxAnswer user(Box::No);
    QCOMPARE(ZemMsgBox::question(nullptr, "Go on?", Box::Yes | Box::No, Box::NoButton), Box::No);
    QCOMPARE(user.title, "Display Name");
}

void MessageBoxTest::AScriptWaitsOnlyForAChoice()
{
    const WorkFor script(WorkFor::Script);
    QSignalSpy log(ZemMsgBox::GetInstance(), &ZemMsgBox::Log);
    BoxAnswer user(Box::No);
    QCOMPARE(ZemMsgBox::warning(nullptr, "Read this."), Box::Ok);
    QCOMPARE(user.count, 0);
    QCOMPARE(log.count(), 1);
    QCOMPARE(ZemMsgBox::warning(nullptr, "Go on?", Box::Yes | Box::No), Box::No);
    QCOMPARE(user.count, 1);
}

void MessageBoxTest::AnswersAWorkerThread()
{
    BoxAnswer user(Box::No);
    std::atomic<int> answers = 0;
    std::vector<std::thread> workers;
    for (int i = 0; i < 4; ++i) {
        workers.emplace_back([&answers] {
            if (ZemMsgBox::question(nullptr, "Title", "Text", Box::Yes | Box::No, Box::Yes) == Box::No)
                ++answers;
        });
    }
    EVENTUALLY_EQUAL(answers.load(), 4);
    for (std::thread &worker : workers)
        worker.join();
    QCOMPARE(user.count, 4);
}

void MessageBoxTest::AnswersWhileTheGuiThreadWaits()
{
    BoxAnswer user(Box::Ok);
    const HandOver done;
    std::thread worker([done] {
        ZemMsgBox::warning(nullptr, "Stopping", "Text");
        done.MarkDone();
    });
    QVERIFY(done.WaitFor(std::chrono::seconds(10)));
    worker.join();
    QCOMPARE(user.count, 1);
}

void MessageBoxTest::SendsInOrderFromAWorkerThread()
{
    WorkFor::SetBoxes(false);
    QStringList lines;
    QThread *receivedIn = nullptr;
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::Log, this, [&](const QString &text) {
        lines += text;
        receivedIn = QThread::currentThread();
    });
    // Nobody delivers events meanwhile: the calls return at once.
    std::thread([] {
        ZemMsgBox::warning(nullptr, "1");
        ZemMsgBox::critical(nullptr, "2");
        ZemMsgBox::information(nullptr, "3");
    }).join();
    EVENTUALLY_EQUAL(lines, QStringList({"1", "2", "3"}));
    QCOMPARE(receivedIn, thread());
    ZemMsgBox::GetInstance()->disconnect(this);
}

void MessageBoxTest::HubWritesAndShowsLines()
{
    const QTemporaryDir folder;
    const QString fileName = folder.filePath("hub");
    ZemMsgHub *hub = ZemMsgHub::GetInstance(nullptr);
    hub->setLogFile(fileName);
    BoxAnswer user(Box::Ok);
    std::thread([hub] { emit hub->LogToMainThread("one\ntwo", 5, true); }).join();
    EVENTUALLY_EQUAL(user.count, 1);
    QCOMPARE(user.title, "Undefined App");
    QCOMPARE(user.text, "one\ntwo");
    QCOMPARE(user.icon, Box::Information);

    hub->LogMainThread("three", 2, false);
    hub->setLogFile({});
    QCOMPARE(Content(fileName), "<font color=\"green\">Info : one</font><br>"
                                "<font color=\"green\">Info : two</font><br>"
                                "<font color=\"red\">Error : three</font><br>");
}

QTEST_MAIN(MessageBoxTest)
#include "message_box_test.moc"
