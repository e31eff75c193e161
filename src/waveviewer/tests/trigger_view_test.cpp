#include "foundation/tests/standins/waiting.h"
#include "waveviewer/actions/ui_locker.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/scrollbar64.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/wave_panel_uah.h"
#include "waveviewer/triggerview/events_widget.h"
#include "waveviewer/triggerview/trigger_dialog.h"
#include "waveviewer/triggerview/trigger_list.h"

#include <QAbstractItemModelTester>
#include <QTest>
#include <QToolTip>

class TriggerViewTest : public QObject
{
    Q_OBJECT

private slots:
    void MergesCloseTriggers_data();
    void MergesCloseTriggers();
    void ZoomsAndScrolls();
    void PointsAtTheSameTriggers();
    void ListsTheTriggers();
    void ShowsTheSmallestRecords_data();
    void ShowsTheSmallestRecords();
    void OpensFromTheViewer();
};

void TriggerViewTest::MergesCloseTriggers_data()
{
    QTest::addColumn<int>("width");
    QTest::addColumn<quint64>("first");
    QTest::addColumn<quint64>("last");
    QTest::addColumn<QString>("bars"); // offset:triggers/missed
    QTest::addColumn<QString>("largest");

    QTest::newRow("all")
        << 1000 << quint64(0) << quint64(15599)
        << "6.4:1/0 19.9:1/1 21.8:1/100 23.7:1/15 64.1:1/45 198.7:1/78 340.4:1/46 469.3:1/100 "
           "598.1:4/6 705.2:1/0"
        << "4/100";
    QTest::newRow("narrow") << 100 << quint64(0) << quint64(15599)
                            << "0.6:1/0 2.0:3/116 6.4:1/45 19.9:1/78 34.0:1/46 46.9:1/100 59.8:4/6 70.5:1/0"
                            << "4/116";
    QTest::newRow("those before stay alone") << 10 << quint64(9000) << quint64(9999) << "3.3:4/6"
                                             << "4/100";
}

void TriggerViewTest::MergesCloseTriggers()
{
    QFETCH(int, width);
    QFETCH(quint64, first);
    QFETCH(quint64, last);
    const auto counts = [](const ScaledTriggerInfo &info) {
        return QString("%1/%2").arg(info.timestampCount).arg(info.missedTriggersCount);
    };
    const ScaledTriggerInfoList list =
        TriggerRecord::Demonstration().getScaledTriggerInfo(width, {first, last});
    QStringList bars;
    for (const ScaledTriggerInfo &info : list.inView)
        bars += QString::number(info.offset, 'f', 1) + ':' + counts(info);
    QTEST(bars.join(' '), "bars");
    QTEST(counts(list.largest), "largest");
}

static void Wheel(QWidget *widget, int delta, Qt::KeyboardModifiers modifiers = {})
{
    const QPointF middle(widget->width() / 2.0, 5);
    QWheelEvent event(middle, widget->mapToGlobal(middle), {}, {0, delta}, Qt::NoButton, modifiers,
                      Qt::NoScrollPhase, false);
    QApplication::sendEvent(widget, &event);
}

void TriggerViewTest::ZoomsAndScrolls()
{
    TriggerDialog dialog(TriggerRecord::Demonstration(), nullptr);
    dialog.show();
    QVERIFY(QTest::qWaitForWindowActive(&dialog));
    auto *scrollBar = dialog.findChild<Scrollbar64 *>();
    auto *events = dialog.findChild<EventsWidget *>();
    const auto samples = [&] { return QString("%1+%2").arg(scrollBar->value()).arg(scrollBar->pageStep()); };
    QCOMPARE(samples(), "0+15600");
    Wheel(events, -120, Qt::ControlModifier);
    QCOMPARE(samples(), "0+15600");
    QTest::keyClick(&dialog, Qt::Key_I);
    QCOMPARE(samples(), "3900+7800");
    QTest::keyClick(&dialog, Qt::Key_I, Qt::ShiftModifier);
    QCOMPARE(samples(), "3900+7800");
    Wheel(events, 120, Qt::ControlModifier);
    QCOMPARE(samples(), "5850+3900");
    Wheel(events, 120);
    QCOMPARE(samples(), "5363+3900");
    QTest::mousePress(events, Qt::LeftButton, {}, {100, 5});
    QTest::mouseMove(events, {100 + events->width() / 2, 5});
    QTest::mouseRelease(events, Qt::LeftButton, {}, {100 + events->width() / 2, 5});
    const int samplesOfAPixel = 3900 / events->width() + 1;
    QVERIFY(qAbs(int(scrollBar->value()) - (5363 - 1950)) <= samplesOfAPixel);
    QTest::mouseMove(events, {50, 5});
    QVERIFY(scrollBar->value() > 3000);

    for (int step = 0; step < 20; ++step)
        QTest::keyClick(&dialog, Qt::Key_I);
    QVERIFY(scrollBar->pageStep() <= 4);
    scrollBar->triggerAction(QScrollBar::SliderToMaximum);
    QCOMPARE(scrollBar->value() + quint64(scrollBar->pageStep()), 15600U);
    Wheel(events, -120);
    QCOMPARE(scrollBar->value() + quint64(scrollBar->pageStep()), 15600U);
    QTest::keyClick(&dialog, Qt::Key_O);
    QVERIFY(scrollBar->pageStep() > 4);
    QCOMPARE(scrollBar->value() + quint64(scrollBar->pageStep()), 15600U);
    QTest::keyClick(&dialog, Qt::Key_F);
    QCOMPARE(samples(), "0+15600");
}

/// The colour of the bar that stands at the sample, or of the background.
static QColor ColorAt(EventsWidget *events, int sample, int first = 0, int last = 15599)
{
    const int x = (sample - first) * events->width() / (last - first);
    return events->grab().toImage().pixelColor(x, events->height() - 1);
}

void TriggerViewTest::PointsAtTheSameTriggers()
{
    TriggerDialog dialog(TriggerRecord::Demonstration(), nullptr);
    dialog.show();
    QVERIFY(QTest::qWaitForWindowActive(&dialog));
    EventsWidget *triggers = dialog.findChildren<EventsWidget *>()[0];
    EventsWidget *missed = dialog.findChildren<EventsWidget *>()[1];
    auto *list = dialog.findChild<TriggerList *>();
    const auto row = [&](int index) { return QPoint(5, list->rowViewportPosition(index) + 1); };
    const auto rowColor = [&](int index) {
        return list->viewport()->grab().toImage().pixelColor(row(index));
    };
    const QColor highlight = Qt::darkGreen;
    QCOMPARE(ColorAt(triggers, 9331), QColor(Qt::red));
    QCOMPARE(ColorAt(missed, 9331), QColor(Qt::blue));
    QVERIFY(ColorAt(missed, 11000) != QColor(Qt::blue)); // none was missed

    QTest::mouseMove(triggers, {9331 * triggers->width() / 15599, 5});
    QCOMPARE(QToolTip::text(), "Timestamp count : 4\nMissed triggers : 6");
    QCOMPARE(ColorAt(triggers, 9331), highlight);
    QCOMPARE(ColorAt(missed, 9331), highlight);
    QVERIFY(rowColor(7) != highlight);
    QCOMPARE(rowColor(8), highlight);
    QCOMPARE(rowColor(11), highlight);
    QVERIFY(rowColor(12) != highlight);

    QTest::mouseMove(triggers, {10000 * triggers->width() / 15599, 5});
    EVENTUALLY(!QToolTip::isVisible());
    QCOMPARE(ColorAt(missed, 9331), QColor(Qt::blue));
    QVERIFY(rowColor(8) != highlight);

    dialog.ZoomRange(0, 1000);
    QTest::mouseMove(list->viewport(), row(12));
    QCOMPARE(dialog.findChild<Scrollbar64 *>()->value(), 11000U - 499);
    QCOMPARE(ColorAt(triggers, 11000, 11000 - 499, 11500), highlight);
    QCOMPARE(rowColor(12), highlight);
}

void TriggerViewTest::ListsTheTriggers()
{
    const TriggerRecord record = TriggerRecord::Demonstration();
    const TriggerList list(record, nullptr);
    const QAbstractItemModelTester tester(list.model(),
                                          QAbstractItemModelTester::FailureReportingMode::Fatal);
    QCOMPARE(list.model()->rowCount(), 13);
    QStringList cells;
    for (int column = 0; column < list.model()->columnCount(); ++column)
        cells += list.model()->headerData(column, Qt::Horizontal).toString() + ' ' +
                 list.model()->index(2, column).data().toString();
    QCOMPARE(cells, QStringList({"Trigger Nr 2", "Sample Nr 340", "Missed Triggers 100"}));
}

void TriggerViewTest::ShowsTheSmallestRecords_data()
{
    QTest::addColumn<int>("captures");
    QTest::addColumn<int>("captureSize");
    QTest::newRow("no triggers") << 0 << 1200;
    QTest::newRow("one sample") << 1 << 1;
    QTest::newRow("two samples") << 2 << 1;
}

void TriggerViewTest::ShowsTheSmallestRecords()
{
    QFETCH(int, captures);
    QFETCH(int, captureSize);
    TriggerRecord record(captureSize);
    for (int capture = 0; capture < captures; ++capture)
        record.AddTimestamp(capture, 0);
    TriggerDialog dialog(record, nullptr);
    dialog.show();
    for (const Qt::Key key : {Qt::Key_I, Qt::Key_O, Qt::Key_F}) {
        QTest::keyClick(&dialog, key);
        for (EventsWidget *events : dialog.findChildren<EventsWidget *>()) {
            Wheel(events, 120, Qt::ControlModifier);
            Wheel(events, -120);
            QTest::mouseMove(events, {0, 5});
        }
        dialog.grab();
    }
    const bool hasBar = ColorAt(dialog.findChild<EventsWidget *>(), 0) != QColor(Qt::black);
    QCOMPARE(hasBar, captures > 0);
}

void TriggerViewTest::OpensFromTheViewer()
{
    UiLocker locker([](UiFeatures, bool) {});
    WavePanel panel(&locker);
    WavePanelUah handler(&panel);
    UserAction action(UserAction::FromWindow, UserAction::TriggerTiming, UserAction::WorkerThread);
    handler.Handle(&action);
    EVENTUALLY(panel.findChild<TriggerDialog *>());
    panel.findChild<TriggerDialog *>()->reject();
    EVENTUALLY(!panel.findChild<TriggerDialog *>());
}

QTEST_MAIN(TriggerViewTest)
#include "trigger_view_test.moc"
