#include "waveviewer/display/wait_cursor.h"
#include "waveviewer/model/text_width.h"

#include <QGuiApplication>
#include <QTest>
#include <QThread>

class ViewerUtilitiesTest : public QObject
{
    Q_OBJECT

private slots:
    void ShortensNames_data();
    void ShortensNames();
    void AddsUpLetters();
    void ShowsTheWaitCursorWhileAnybodyWaits();
};

void ViewerUtilitiesTest::ShortensNames_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("shortName");
    QTest::newRow("levels") << "top/core/sig"
                            << "sig";
    QTest::newRow("none") << "sig"
                          << "sig";
    QTest::newRow("ends in a level") << "top/"
                                     << "";
}

void ViewerUtilitiesTest::ShortensNames()
{
    QFETCH(QString, name);
    QCOMPARE(VisibleName(name, false), name);
    QTEST(VisibleName(name, true), "shortName");
}

void ViewerUtilitiesTest::AddsUpLetters()
{
    const QFont font("Arial", 10);
    LetterWidthCache letters(font);
    QCOMPARE(letters.Width(QString()), 0);
    QCOMPARE(letters.Width(QStringLiteral("aab")), 2 * StringWidth(font, "a") + StringWidth(font, "b"));
}

void ViewerUtilitiesTest::ShowsTheWaitCursorWhileAnybodyWaits()
{
    const auto isShown = [] {
        return QGuiApplication::overrideCursor() &&
               QGuiApplication::overrideCursor()->shape() == Qt::WaitCursor;
    };
    auto here = std::make_unique<WaitCursor>();
    std::unique_ptr<WaitCursor> there;
    const std::unique_ptr<QThread> thread(QThread::create([&] { there = std::make_unique<WaitCursor>(); }));
    thread->start();
    QVERIFY(thread->wait());
    QCoreApplication::processEvents();
    here.reset();
    QVERIFY(isShown());
    there.reset();
    QVERIFY(!isShown());
}

QTEST_MAIN(ViewerUtilitiesTest)
#include "viewer_utilities_test.moc"
