#include "foundation/logging/user_feedback.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/session_log.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_std_out.h"

#include <QScrollBar>
#include <QTemporaryDir>
#include <QTest>
#include <thread>
#include <unistd.h>

// The lines of the view without their time stamps.
static QStringList Lines(const ZemLogWidget &view)
{
    QStringList lines = view.toPlainText().split('\n', Qt::SkipEmptyParts);
    for (QString &line : lines)
        line = line.section(" - ", 1);
    return lines;
}

class LogViewTest : public QObject
{
    Q_OBJECT

private slots:
    void cleanup() { WorkFor::SetBoxes(true); }

    void ShowsLinesInTheirColour();
    void ShowsTheNewestLine();
    void WritesTheFileToo();
    void AsksForABoxOnce_data();
    void AsksForABoxOnce();
    void LogWindowTranslatesTypes_data();
    void LogWindowTranslatesTypes();
    void ShowsUserFeedback();
    void SessionLogStandsBesideTheProject_data();
    void SessionLogStandsBesideTheProject();
    void StandardOutput();
};

void LogViewTest::ShowsLinesInTheirColour()
{
    ZemLogWidget view;
    view.SetColor(ZemLog::Error, QColor(255, 16, 0));
    view.Log("a < b & c\n\tindented", ZemLog::Error);
    QCOMPARE(Lines(view), QStringList({"Error : a < b & c", "Error :    indented"}));
    QTextCursor cursor(view.document());
    cursor.movePosition(QTextCursor::NextCharacter);
    QCOMPARE(cursor.charFormat().foreground().color(), QColor(255, 16, 0));

    view.ClearAll();
    QVERIFY(view.toPlainText().isEmpty());
}

void LogViewTest::ShowsTheNewestLine()
{
    ZemLogWidget view;
    view.resize(400, 200);
    view.show();
    view.hide(); // while another page is in front
    for (int line = 0; line < 100; ++line)
        view.Log("line", ZemLog::Info);
    view.show();
    const auto newestIsVisible = [&view] {
        QTextCursor end(view.document());
        end.movePosition(QTextCursor::End);
        return view.viewport()->rect().contains(view.cursorRect(end));
    };
    QVERIFY(newestIsVisible());
    view.resize(400, 80);
    QVERIFY(newestIsVisible());

    // A click into an older line keeps the view there only until the user scrolls down again.
    QScrollBar *bar = view.verticalScrollBar();
    bar->setValue(10);
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, {20, 20});
    view.Log("line", ZemLog::Info);
    QCOMPARE(bar->value(), 10);
    bar->setValue(bar->maximum());
    view.Log("line", ZemLog::Info);
    QVERIFY(newestIsVisible());
}

void LogViewTest::WritesTheFileToo()
{
    QTemporaryDir folder;
    ZemLogWidget view;
    view.LogToFile(true, folder.filePath("run.log"), ZemLog::PlainText);
    view.Log("shown and written", ZemLog::Info);
    view.WaitForFile();
    QFile file(folder.filePath("run.log"));
    QVERIFY(file.open(QIODevice::ReadOnly));
    QVERIFY(file.readAll().endsWith(" - Info : shown and written\n"));
}

void LogViewTest::AsksForABoxOnce_data()
{
    QTest::addColumn<bool>("dialogs");
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("boxes");
    QTest::addColumn<QString>("line");
    QTest::newRow("warning") << true << int(ZemLog::Warning) << 1 << "Warning : text";
    QTest::newRow("error") << true << int(ZemLog::Error) << 1 << "Error : text";
    QTest::newRow("debug") << true << int(ZemLog::Debug) << 0 << "Debug : text";
    QTest::newRow("warning, boxes off") << false << int(ZemLog::Warning) << 0 << "Warning : text";
    QTest::newRow("error, boxes off") << false << int(ZemLog::Error) << 0 << "Critical error : text";
    QTest::newRow("debug, boxes off") << false << int(ZemLog::Debug) << 0 << "Debug : text";
}

void LogViewTest::AsksForABoxOnce()
{
    QFETCH(bool, dialogs);
    QFETCH(int, type);
    QFETCH(int, boxes);
    QFETCH(QString, line);
    ZemLogWidget view;
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::Log, &view, &ZemLogWidget::Log); // as the main window does
    WorkFor::SetBoxes(dialogs);
    BoxAnswer user(QMessageBox::Ok);
    view.Log("text", ZemLog::MessageType(type), true);
    QCOMPARE(user.count, boxes);
    QCOMPARE(Lines(view), QStringList(line));
}

void LogViewTest::LogWindowTranslatesTypes_data()
{
    QTest::addColumn<quint32>("type");
    QTest::addColumn<QString>("name");
    QTest::newRow("info") << quint32(ZemLog::Info) << "Info";
    QTest::newRow("warning") << quint32(ZemLog::Warning) << "Warning";
    QTest::newRow("error") << quint32(ZemLog::Error) << "Error";
    QTest::newRow("critical error") << quint32(ZemLog::CriticalError) << "Critical error";
    QTest::newRow("debug") << quint32(ZemLog::Debug) << "Info";
    QTest::newRow("broadcast") << quint32(ZemLog::Broadcast) << "Info";
    QTest::newRow("unknown") << 77u << "Info";
}

void LogViewTest::LogWindowTranslatesTypes()
{
    QFETCH(quint32, type);
    QFETCH(QString, name);
    LogWindow log;
    log.Log("dropped", LogMessage::Type(type));
    auto view = std::make_unique<ZemLogWidget>();
    log.setZemLogWidget(view.get());
    log.Log(QStringList({"one", "two"}), LogMessage::Type(type));
    QCOMPARE(Lines(*view), QStringList({name + " : one", name + " : two"}));
    view.reset();
    log.Log("the window has closed", LogMessage::Type(type));
}

void LogViewTest::ShowsUserFeedback()
{
    ZemLogWidget view;
    LogWindow log;
    log.setZemLogWidget(&view);
    BoxAnswer user(QMessageBox::Ok);
    std::thread([] {
        UserFeedback *feedback = UserFeedback::GetInstance();
        emit feedback->ShowLogMessage("linked", ZemLog::Warning);
        emit feedback->ShowStatusMessage("silent", 1000, false);
        emit feedback->ShowStatusMessage("saved", 1000, true);
        emit feedback->ShowDialogMessage({}, "unreadable", UserFeedback::Critical, true);
    }).join();
    EVENTUALLY_EQUAL(user.count, 1);
    QCOMPARE(user.title, "Zembrel Ruvir Client");
    QCOMPARE(user.icon, QMessageBox::Critical);
    QCOMPARE(Lines(view), QStringList({"Warning : linked", "Info : saved", "Error : unreadable"}));
}

void LogViewTest::SessionLogStandsBesideTheProject_data()
{
    QTest::addColumn<QString>("project");
    QTest::addColumn<QString>("log");
    QTest::newRow("usual") << "/p1/demo.vpf"
                           << "/p1/demo_CC.vpf";
    QTest::newRow("two dots") << "/p1/demo.old.vpf"
                              << "/p1/demo.old_CC.vpf";
    QTest::newRow("dot in the folder only") << "/p.1/demo"
                                            << "/p.1/demo_CC";
    QTest::newRow("no folder") << "demo"
                               << "demo_CC";
}

void LogViewTest::SessionLogStandsBesideTheProject()
{
    QFETCH(QString, project);
    QTEST(MakeLogFileName(project), "log");
}

void LogViewTest::StandardOutput()
{
    QTemporaryDir folder;
    const QString path = folder.filePath("out");
    BoxAnswer user(QMessageBox::Ok);

    fflush(stdout);
    const int terminal = dup(1);
    FILE *file = fopen(qPrintable(path), "w");
    dup2(fileno(file), 1);
    ZemStdOut *console = ZemStdOut::GetInstance();
    console->Message("", ZemStdOut::Info, true);
    console->Message("disk 100% full", ZemStdOut::Error, false);
    console->Message("line\n", ZemStdOut::Warning, true);
    dup2(terminal, 1);
    close(terminal);
    fclose(file);

    QFile written(path);
    QVERIFY(written.open(QIODevice::ReadOnly));
    QVERIFY(written.readAll().startsWith("Error : disk 100% full\nWarning : line\n"));
    QCOMPARE(user.count, 1);
    QCOMPARE(user.text, "line");
    QCOMPARE(user.icon, QMessageBox::Warning);
}

QTEST_MAIN(LogViewTest)
#include "log_view_test.moc"
