#include "waveviewer/actions/ui_locker.h"
#include "waveviewer/actions/user_action_queue.h"
#include "waveviewer/actions/user_actions.h"

#include <QTest>
#include <QThread>

/// Notes what it is given, as text.
class NotingHandler : public UserActionHandler
{
public:
    void Handle(UserAction *action) override
    {
        if (const auto *unit = dynamic_cast<const UserActionTimeUnit *>(action))
            handled.append(unit->getUnit());
        else if (const auto *marker = dynamic_cast<const UserActionMarker *>(action))
            handled.append(QString::number(marker->getColumn()));
        else if (action->getType() == UserAction::ToggleSnap)
            handled.append("snap");
        else if (auto *load = dynamic_cast<UserActionLoadFile *>(action))
            load->setSuccess(load->getFileName() == "good.sdf");
        if (action->getThreadType() == UserAction::GuiThread)
            handled.append(InGuiThread() ? "gui" : "worker");
        action->setHandled(true);
        if (action->getType() == UserAction::ReloadFile)
            goOn.Wait();
    }

    QStringList handled;
    HandOver goOn; // what a reload waits for
};

class UserActionQueueTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsRepeatsFromOthers_data();
    void TellsRepeatsFromOthers();
    void HandlesActionsInOrder();
    void DropsRepeats();
    void AnswersEveryLoad();
    void OffersActionsUntilOneHandlerTakesThem();
    void LetsOneOperationRunAtATime();

private:
    static UserAction *MoveMarker(int column)
    {
        return new UserActionMarker(UserActionMarker::Change::MoveCurrent, column);
    }
    /// Keeps the queue busy until the handler's goOn is done.
    static UserAction *Hold()
    {
        return new UserAction(UserAction::FromWindow, UserAction::ReloadFile, UserAction::WorkerThread);
    }
};

void UserActionQueueTest::TellsRepeatsFromOthers_data()
{
    QTest::addColumn<std::shared_ptr<UserAction>>("newer");
    QTest::addColumn<std::shared_ptr<UserAction>>("older");
    QTest::addColumn<bool>("same");
    const auto mouse = [](int x, UserActionMouse::Event event) -> std::shared_ptr<UserAction> {
        return std::make_shared<UserActionMouse>(UserAction::FromWavePane, event, QPoint(x, 0), Qt::NoButton,
                                                 Qt::NoModifier);
    };
    constexpr auto move = UserActionMouse::Event::Move;
    const auto find = [](const QString &name, bool forward) -> std::shared_ptr<UserAction> {
        return std::make_shared<UserActionFind>(UserActionFind::Target::Signal, forward, name);
    };
    const auto plain = [](UserAction::Source source, UserAction::Type type) {
        return std::make_shared<UserAction>(source, type, UserAction::WorkerThread);
    };
    QTest::newRow("same move") << mouse(3, move) << mouse(3, move) << true;
    QTest::newRow("other place") << mouse(3, move) << mouse(4, move) << false;
    QTest::newRow("move and press") << mouse(3, move) << mouse(3, UserActionMouse::Event::Press) << false;
    QTest::newRow("other name") << find("a", true) << find("b", true) << true;
    QTest::newRow("other direction") << find("a", true) << find("a", false) << false;
    QTest::newRow("other class") << find("a", true) << plain(UserAction::FromWavePane, UserAction::Find)
                                 << true;
    QTest::newRow("other source") << plain(UserAction::FromNamePane, UserAction::MouseInput)
                                  << plain(UserAction::FromValuePane, UserAction::MouseInput) << false;
}

void UserActionQueueTest::TellsRepeatsFromOthers()
{
    QFETCH(std::shared_ptr<UserAction>, newer);
    QFETCH(std::shared_ptr<UserAction>, older);
    QTEST(*newer == *older, "same");
}

void UserActionQueueTest::HandlesActionsInOrder()
{
    NotingHandler handler;
    {
        UserActionQueue queue(&handler);
        queue.Add(MoveMarker(1));
        queue.Add(new UserAction(UserAction::FromWindow, UserAction::ExportWaves, UserAction::GuiThread));
        queue.Add(MoveMarker(2));
    } // what is pending is carried out, in the GUI thread too
    QCOMPARE(handler.handled, QStringList({"1", "gui", "2"}));
}

void UserActionQueueTest::DropsRepeats()
{
    NotingHandler handler;
    {
        UserActionQueue queue(&handler);
        queue.Add(Hold());
        for (const int column : {1, 1, 2, 2, 1})
            queue.Add(MoveMarker(column));
        queue.Add(new UserActionTimeUnit("ns"));
        queue.Add(new UserActionTimeUnit("us")); // compares as equal, and yet the user's last choice counts
        for (int i = 0; i < 2; ++i) {            // the second click takes the first back
            queue.Add(
                new UserAction(UserAction::FromWavePane, UserAction::ToggleSnap, UserAction::WorkerThread));
        }
        handler.goOn.MarkDone();
    }
    QCOMPARE(handler.handled, QStringList({"1", "2", "1", "us", "snap", "snap"}));
}

void UserActionQueueTest::AnswersEveryLoad()
{
    const auto load = [](const QString &name, LoadFileResult *result = nullptr) {
        auto *action = new UserActionLoadFile(name);
        if (result)
            *result = action->getResult();
        return action;
    };
    LoadFileResult first, repeated, refused, late;
    NotingHandler handler;
    auto *queue = new UserActionQueue(&handler); // used while it is being deleted
    queue->Add(Hold());
    queue->Add(load("good.sdf", &first));
    queue->Add(load("good.sdf", &repeated));
    queue->Add(load("good.sdf")); // nobody waits, and the same file is about to be loaded
    QVERIFY(!repeated.IsDone());
    handler.goOn.MarkDone();
    QVERIFY(first.Wait());
    QVERIFY(repeated.Wait());

    handler.goOn = HandOver();
    queue->Add(Hold());
    queue->Add(load("good.sdf", &refused));
    // While the queue ends, requests may still come in.
    QMetaObject::invokeMethod(
        this,
        [&] {
            queue->Add(load("good.sdf", &late));
            handler.goOn.MarkDone();
        },
        Qt::QueuedConnection);
    delete queue;
    QVERIFY(!refused.Wait());
    QVERIFY(!late.Wait());
}

void UserActionQueueTest::OffersActionsUntilOneHandlerTakesThem()
{
    UserActionHandler top, passing;
    NotingHandler taking, never;
    top.AddHandler(&passing);
    top.AddHandler(&taking);
    top.AddHandler(&never);
    const std::unique_ptr<UserAction> action(MoveMarker(7));
    top.Handle(action.get());
    QCOMPARE(taking.handled, QStringList("7"));
    QVERIFY(never.handled.isEmpty());
}

void UserActionQueueTest::LetsOneOperationRunAtATime()
{
    QStringList controls;
    UiLocker locker([&](UiFeatures feature, bool locked) {
        QVERIFY(InGuiThread());
        controls.append(QString::number(int(feature)) + (locked ? " off" : " on"));
    });
    locker.Lock(UiFeatures::Load);

    const HandOver locked;
    const std::unique_ptr<QThread> other(QThread::create([&] {
        locker.Lock(UiFeatures::Edit);
        locked.MarkDone();
    }));
    other->start();
    QVERIFY(!locked.WaitFor(std::chrono::milliseconds(50)));
    locker.Unlock(UiFeatures::Edit); // doesn't hold it
    locker.Unlock(UiFeatures::Load);
    locked.Wait();
    locker.Unlock(UiFeatures::Load); // a second time frees nobody else's lock
    QVERIFY(other->wait());
    QCOMPARE(controls, QStringList({"0 off", "0 on", "1 off"}));

    // Taken in one thread and freed in another.
    locker.Unlock(UiFeatures::Edit);
    locker.Lock(UiFeatures::Close);
    QCOMPARE(controls.last(), "2 off");
}

QTEST_GUILESS_MAIN(UserActionQueueTest)
#include "user_action_queue_test.moc"
