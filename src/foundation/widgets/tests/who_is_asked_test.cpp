#include "foundation/hand_over.h"
#include "foundation/post_work.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/widgets/application.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/widgets/own_question.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QTest>
#include <thread>

using Work = std::function<void()>;
using Road = std::function<void(const Work &)>;
Q_DECLARE_METATYPE(Road)

namespace
{
void Click(const Work &work)
{
    QPushButton button;
    QObject::connect(&button, &QPushButton::clicked, work);
    QTest::mouseClick(&button, Qt::LeftButton);
}
void PressKey(const Work &work)
{
    QPushButton button;
    QObject::connect(&button, &QPushButton::clicked, work);
    QTest::keyClick(&button, Qt::Key_Space);
}
void ChooseByKey(const Work &work)
{
    QComboBox box;
    box.addItems({"this", "that"});
    box.show();
    box.showPopup();
    box.view()->setCurrentIndex(box.model()->index(1, 0));
    QObject::connect(&box, &QComboBox::currentIndexChanged, work);
    QTest::keyClick(box.view(), Qt::Key_Return);
}
void RunScript(const Work &work)
{
    const WorkFor script(WorkFor::Script);
    work();
}

void Directly(const Work &work) { work(); }
void InJob(const Work &work) { DoJob("peer", work); }
void Posted(const Work &work) { PostWork(qApp, work); }
void ByTimer(const Work &work) { QTimer::singleShot(1, qApp, work); }
void BySignal(const Work &work) { QMetaObject::invokeMethod(qApp, work, Qt::QueuedConnection); }
void InThread(const Work &work) { std::thread(work).detach(); }
void ByItself(const Work &work)
{
    OwnQuestion question;
    question.Ask([work] {
        work();
        return OwnQuestion::TakeAnswer();
    });
    question.WaitForAnswer("peer");
}
} // namespace

/// Who causes a question, on which road it comes, and what becomes of it.
class WhoIsAskedTest : public QObject
{
    Q_OBJECT

private slots:
    void cleanup() { WorkFor::SetBoxes(true); }

    void EachRoad_data()
    {
        QTest::addColumn<Road>("cause");
        QTest::addColumn<Road>("road");
        QTest::addColumn<QString>("withBoxes");
        QTest::addColumn<QString>("without");
        const auto row = [](const char *name, Road cause, Road road, const char *with, const char *without) {
            QTest::newRow(name) << cause << road << with << without;
        };
        row("a click", Click, Directly, "asked", "asked");
        row("a key", PressKey, Directly, "asked", "asked");
        row("a key in the list of a combo box", ChooseByKey, Directly, "asked", "asked");
        row("a job of a click", Click, InJob, "asked", "asked");
        row("posted by a click", Click, Posted, "asked", "asked");
        row("a click while a script waits", RunScript, Click, "asked", "asked");

        row("a script", RunScript, Directly, "asked", "goes on");
        row("a job of a script", RunScript, InJob, "asked", "goes on");
        row("posted by a script", RunScript, Posted, "asked", "goes on");
        row("a script while a click waits", Click, RunScript, "asked", "goes on");

        row("the program", Directly, Directly, "asked", "refused");
        row("a timer while a script waits", RunScript, ByTimer, "asked", "refused");
        row("a signal while a script waits", RunScript, BySignal, "asked", "refused");
        row("a thread while a script waits", RunScript, InThread, "asked", "refused");
        row("a timer while a click waits", Click, ByTimer, "asked", "refused");

        row("nobody waits for it", Directly, ByItself, "refused", "refused");
        row("nobody, though a click began it", Click, ByItself, "refused", "refused");
    }
    void EachRoad()
    {
        QFETCH(const Road, cause);
        QFETCH(const Road, road);
        for (const bool boxes : {true, false}) {
            WorkFor::SetBoxes(boxes);
            const BoxAnswer user(QMessageBox::No);
            bool yes = false;
            cause([&] {
                const HandOver answered;
                road([&, answered] {
                    yes = ZemMsgBox::question(nullptr, "Go on?") == QMessageBox::Yes;
                    answered.MarkDone();
                });
                answered.Wait();
            });
            const QString outcome = user.count > 0 ? "asked" : yes ? "goes on" : "refused";
            QTEST(outcome, boxes ? "withBoxes" : "without");
        }
    }
};

int main(int argc, char *argv[])
{
    Application application(argc, argv);
    QTEST_SET_MAIN_SOURCE_PATH
    WhoIsAskedTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "who_is_asked_test.moc"
