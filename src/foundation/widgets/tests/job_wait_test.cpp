#include "foundation/logging/user_feedback.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/impatient_user.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/widgets/own_question.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <QSignalSpy>
#include <thread>

using namespace std::chrono_literals;

namespace
{

QDialog *WaitingWindow()
{
    QWidget *const window = QApplication::activeModalWidget();
    return window && window->objectName() == "WaitingWindow" ? qobject_cast<QDialog *>(window) : nullptr;
}

QString Shown()
{
    QStringList texts;
    if (const QDialog *window = WaitingWindow()) {
        for (const QLabel *label : window->findChildren<QLabel *>())
            texts += label->text();
    }
    return texts.join('\n');
}

void ClickAbort() { WaitingWindow()->findChild<QPushButton *>()->click(); }

/// As a call to a peer that never answers.
void Hang()
{
    const HandOver stopped;
    const std::stop_callback callback(WorkStop(), [stopped] { stopped.MarkDone(); });
    stopped.Wait();
}

} // namespace

class JobWaitTest : public QObject
{
    Q_OBJECT

private slots:
    void TheWindowLivesAndOffersAbort()
    {
        QPushButton behind("Behind");
        int clicks = 0;
        connect(&behind, &QPushButton::clicked, [&] { ++clicks; });
        behind.show();
        QVERIFY(QTest::qWaitForWindowExposed(&behind));
        const QSignalSpy reports(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);

        const ImpatientUser user;
        QTimer hurry;
        connect(&hurry, &QTimer::timeout, [&] {
            for (const Qt::Key typedAhead : {Qt::Key_Space, Qt::Key_Return}) {
                if (WaitingWindow())
                    QTest::keyClick(WaitingWindow()->windowHandle(), typedAhead);
            }
            if (WaitingWindow())
                QTest::mouseClick(behind.windowHandle(), Qt::LeftButton);
        });
        hurry.start(10);
        QElapsedTimer clock;
        clock.start();
        int calls = 0;
        QVERIFY(!DoJob("the <peer>", [&] {
            for (; calls < 3; ++calls)
                Hang();
        }));
        const qint64 shown = clock.elapsed() - user.ShownAfter();
        hurry.stop();
        QCOMPARE(calls, 3);
        QVERIFY(user.WindowWasAlive());
        QVERIFY2(user.ShownAfter() >= 1000 && user.ShownAfter() < 1000 + slowMachine,
                 qPrintable(QString::number(user.ShownAfter())));
        // Only the click ended it, and at once.
        QVERIFY2(shown >= 200 && shown < 200 + slowMachine, qPrintable(QString::number(shown)));
        QVERIFY2(user.Text().contains("Waiting for the &lt;peer&gt;...") && user.Text().contains("00:00:01"),
                 qPrintable(user.Text()));
        QCOMPARE(clicks, 0);
        QCOMPARE(reports.count(), 1);
        QCOMPARE(reports[0][0].toString(), "Gave up waiting for the <peer>.");

        QVERIFY(!WaitingWindow());
        QTest::mouseClick(behind.windowHandle(), Qt::LeftButton);
        QCOMPARE(clicks, 1);
    }

    void StandsUntilTheWorkHasEnded()
    {
        const HandOver done;
        const DialogUser<QDialog> user([&](QDialog &) {
            ClickAbort();
            QVERIFY(WaitingWindow());
            EVENTUALLY(Shown().contains("Aborting..."));
            done.MarkDone();
        });
        QVERIFY(!WaitForJob("peer", done, [] {}));
    }

    void StaysAwayWhileAMessageStands()
    {
        QString order;
        const HandOver done;
        QTimer watch;
        int looks = 0;
        // One message is there before the window comes, the other comes while it stands.
        QTimer::singleShot(900, [] { ZemMsgBox::warning(nullptr, "First"); });
        connect(&watch, &QTimer::timeout, [&] {
            if (auto *const box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                if (!order.endsWith('m'))
                    order += 'm';
                if (++looks % 30 == 0)
                    box->button(QMessageBox::Ok)->click();
            } else if (WaitingWindow() && !order.endsWith('w')) {
                order += 'w';
                if (order == "mw")
                    QTimer::singleShot(0, [] { ZemMsgBox::warning(nullptr, "Second"); });
                else
                    done.MarkDone();
            }
        });
        watch.start(10);
        QVERIFY(WaitForJob("peer", done, [] {}));
        QCOMPARE(order, "mwmw");
    }

    void ShowsTheInnermostWait()
    {
        const HandOver outer, inner;
        const DialogUser<QDialog> user([&](QDialog &) {
            QVERIFY(Shown().contains("outer"));
            QVERIFY(!WaitForJob("inner", inner, [&] { inner.MarkDone(); }));
            EVENTUALLY(Shown().contains("outer"));
            ClickAbort();
        });
        QTimer watch;
        connect(&watch, &QTimer::timeout, [] {
            if (Shown().contains("inner"))
                ClickAbort();
        });
        watch.start(10);
        QVERIFY(!WaitForJob("outer", outer, [&] { outer.MarkDone(); }));
    }

    void OnlyTheNewestQuestionIsAnswered()
    {
        OwnQuestion question;
        QStringList taken;
        const auto ask = [&](const QString &text, bool hangs) {
            question.Ask([&taken, text, hangs] {
                if (hangs)
                    Hang();
                const bool unasked = WorkFor::Now() == WorkFor::Nobody;
                return [&taken, answer = unasked && !InGuiThread() ? text : "wrong"] {
                    taken += InGuiThread() ? answer : "wrong thread";
                };
            });
        };
        QVERIFY(question.WaitForAnswer("peer")); // there is none
        ask("old", true);
        QTest::qWait(20);
        ask("new", false);
        QVERIFY(taken.isEmpty());
        QVERIFY(question.WaitForAnswer("peer"));
        QCOMPARE(taken, QStringList{"new"});

        ask("of another project", true);
        QTimer::singleShot(20, [&] { question.LetGo(); });
        QVERIFY(!question.WaitForAnswer("peer"));

        ask("of another project", true);
        QTimer::singleShot(20, [&] {
            question.LetGo();
            ask("of the next", true);
        });
        QVERIFY(!question.WaitForAnswer("peer"));

        ask("replaced", true);
        QTimer::singleShot(20, [&] { ask("newest", false); });
        QVERIFY(question.WaitForAnswer("peer"));
        QCOMPARE(taken, QStringList({"new", "newest"}));

        ask("given up", true);
        const DialogUser<QDialog> user([](QDialog &) { ClickAbort(); });
        QVERIFY(!question.WaitForAnswer("peer"));
        ask("gone", true);
    }
};

QTEST_MAIN(JobWaitTest)
#include "job_wait_test.moc"
