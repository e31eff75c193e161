#include "waveviewer/actions/user_action.h"
#include "waveviewer/display/scrollbar64.h"
#include "waveviewer/display/view_port.h"
#include "waveviewer/display/wave_view.h"

#include <QTest>

class ViewPortTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsRangesInsideTheDatabase_data();
    void KeepsRangesInsideTheDatabase();
    void ColumnsAndSamplesAgree();
    void StepsStopAtTheEnds();
    void FollowsTheMouse();
    void NeverScrollsPastTheRows();
    void KeepsThePlaceOfTheRows();
    void ScrollbarReachesBothEnds();
    void PagesShowEverySample();
};

void ViewPortTest::KeepsRangesInsideTheDatabase_data()
{
    QTest::addColumn<quint64>("samples");
    QTest::addColumn<quint64>("first");
    QTest::addColumn<quint64>("last");
    QTest::addColumn<quint64>("shownFirst");
    QTest::addColumn<quint64>("shownLast");

    const auto row = [](const char *name, quint64 samples, quint64 first, quint64 last, quint64 shownFirst,
                        quint64 shownLast) {
        QTest::newRow(name) << samples << first << last << shownFirst << shownLast;
    };
    row("as given", 100, 10, 50, 10, 50);
    row("turned round", 100, 50, 10, 10, 50);
    row("one sample shows three", 100, 50, 50, 49, 51);
    row("at the start", 100, 0, 0, 0, 2);
    row("at the end", 100, 99, 99, 97, 99);
    row("behind the end", 100, 500, ~0ULL, 97, 99);
    row("two samples", 2, 0, 7, 0, 1);
    row("one sample", 1, 0, 7, 0, 0);
    row("no samples", 0, 3, 7, 0, 0);
}

void ViewPortTest::KeepsRangesInsideTheDatabase()
{
    QFETCH(quint64, samples);
    QFETCH(quint64, first);
    QFETCH(quint64, last);
    ViewPort viewPort;
    viewPort.SetNrOfSamples(samples);
    viewPort.SetSamples({first, last});
    QTEST(viewPort.Samples().first, "shownFirst");
    QTEST(viewPort.Samples().last, "shownLast");
}

void ViewPortTest::ColumnsAndSamplesAgree()
{
    const SampleRange ranges[] = {{0, 2}, {7, 1006}, {3, 4'000'000'007}, {1ULL << 55, 1ULL << 62}};
    for (const SampleRange &range : ranges)
        for (const int width : {1, 3, 999, 1000, 16384})
            for (int column = 0; column < width; ++column) {
                const quint64 start = range.StartOf(column, width);
                QVERIFY(range.Column(start, width) >= column);
                if (start > range.first)
                    QVERIFY(range.Column(start - 1, width) < column);
                QVERIFY(range.Contains(range.Nearest(column, width)));
            }
    const SampleRange single = {5, 5};
    QCOMPARE(single.Column(5, 100), 0);
    QCOMPARE(single.Nearest(50, 100), 5U);
}

void ViewPortTest::StepsStopAtTheEnds()
{
    ViewPort viewPort;
    viewPort.SetNrOfSamples(1000);
    viewPort.SetSamples({500, 599});
    viewPort.HScroll(false, 1);
    QVERIFY((viewPort.Samples() == SampleRange{510, 609}));
    viewPort.HScroll(false, 1000);
    QVERIFY((viewPort.Samples() == SampleRange{900, 999}));
    viewPort.HScroll(true, 1000);
    QVERIFY((viewPort.Samples() == SampleRange{0, 99}));
}

void ViewPortTest::FollowsTheMouse()
{
    ViewPort viewPort;
    viewPort.SetSize({1000, 100});
    viewPort.SetSceneHeight(500);
    viewPort.SetNrOfSamples(1000);
    viewPort.SetSamples({500, 600}); // ten pixels for each sample
    for (int i = 0; i < 25; ++i)
        viewPort.Pan({1, -1});
    QVERIFY((viewPort.Samples() == SampleRange{498, 598}));
    QCOMPARE(viewPort.VerticalOffset(), 25);
    viewPort.Pan({100'000, 100'000});
    QVERIFY((viewPort.Samples() == SampleRange{0, 100}));
    QCOMPARE(viewPort.VerticalOffset(), 0);
}

void ViewPortTest::NeverScrollsPastTheRows()
{
    ViewPort viewPort;
    viewPort.SetSize({1000, 100});
    viewPort.SetSceneHeight(500);
    viewPort.VScroll(false, true);
    QCOMPARE(viewPort.VerticalOffset(), 90);
    viewPort.SetVerticalOffset(10'000);
    QCOMPARE(viewPort.VerticalOffset(), 400);
    viewPort.SetSceneHeight(300); // rows were deleted
    QCOMPARE(viewPort.VerticalOffset(), 200);
}

void ViewPortTest::KeepsThePlaceOfTheRows()
{
    ViewPort viewPort;
    const auto offsetAfter = [&](auto change, auto value) {
        (viewPort.*change)(value);
        return viewPort.VerticalOffset();
    };
    viewPort.SetSize({1000, 100});
    viewPort.SetSceneHeight(500);
    viewPort.SetVerticalOffset(300);
    // The window is enlarged and made smaller again.
    QCOMPARE(offsetAfter(&ViewPort::SetSize, QSize(1000, 600)), 0);
    QCOMPARE(offsetAfter(&ViewPort::SetSceneHeight, 500), 0); // a row was renamed
    QCOMPARE(offsetAfter(&ViewPort::SetSize, QSize(1000, 100)), 300);
    // Rows are folded and others unfolded, which leaves the first ones in their places.
    QCOMPARE(offsetAfter(&ViewPort::SetSceneHeight, 150), 50);
    QCOMPARE(offsetAfter(&ViewPort::SetSceneHeight, 500), 50);
    QCOMPARE(offsetAfter(&ViewPort::SetSize, QSize(1000, 600)), 0);
    QCOMPARE(offsetAfter(&ViewPort::SetSceneHeight, 1000), 0);
    // The database is opened again.
    viewPort.ReturnToOffset(300);
    QCOMPARE(offsetAfter(&ViewPort::SetSceneHeight, 1000), 300);
}

void ViewPortTest::ScrollbarReachesBothEnds()
{
    Scrollbar64 bar(Qt::Horizontal);
    const quint64 end = 1ULL << 40;
    bar.setRange(3, end);
    for (const quint64 value : {quint64(3), end / 3, end}) {
        bar.setValue(value);
        QVERIFY(bar.value() <= value);
        QVERIFY(value - bar.value() <= end >> 29);
    }
    bar.setValue(end);
    QCOMPARE(bar.value(), end);
    bar.setRange(0, 1'000'000);
    bar.setValue(123'457);
    QCOMPARE(bar.value(), 123'457U);
}

/// Where one step of the slider is more than the samples in view.
void ViewPortTest::PagesShowEverySample()
{
    ViewPort viewPort;
    viewPort.SetNrOfSamples(10'000'000'000);
    viewPort.SetSamples({5'000'000'000, 5'000'000'002});
    WaveView view(&viewPort, new QWidget, nullptr);
    view.Show({});
    int actions = 0;
    connect(&view, &WaveView::UserActionEvent, this, [&](UserAction *action) {
        delete action;
        ++actions;
    });
    const QList<QScrollBar *> bars = view.findChildren<QScrollBar *>();
    const auto bar = std::ranges::find(bars, Qt::Horizontal, &QScrollBar::orientation);
    (*bar)->triggerAction(QScrollBar::SliderPageStepAdd);
    QVERIFY((viewPort.Samples() == SampleRange{5'000'000'002, 5'000'000'004}));
    (*bar)->triggerAction(QScrollBar::SliderSingleStepSub);
    QVERIFY((viewPort.Samples() == SampleRange{5'000'000'001, 5'000'000'003}));
    QCOMPARE(actions, 2);
}

QTEST_MAIN(ViewPortTest)
#include "view_port_test.moc"
