/*
 * Checks that text from outside appears literally in the message box, tooltip, console and log
 * widget, and that showing it opens no file it names. An inotify watch on a real picture reports
 * any opening. initTestCase() must set that up first; the tests then show each row, paint the
 * widgets and ask the watch.
 */
#include "appliance/admin/log_file_view.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "scripting/console/q_console.h"

#include <QAccessible>
#include <QLabel>
#include <QTemporaryDir>
#include <QTest>
#include <QToolTip>
#include <sys/inotify.h>
#include <unistd.h>

/// A name from a file, an appliance or the vendor tool may look like HTML that names a file of the user.
class OutsideTextTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void StaysText_data();
    void StaysText();
    // Qt Test finds rows by the test's name plus _data, so this forwards to the shared rows.
    void LogOfAnApplianceOpensNoFile_data() { StaysText_data(); }
    void LogOfAnApplianceOpensNoFile();

private:
    // Reading consumes the queued events, so each call covers only the time since the last one.
    // With nothing queued, the non-blocking read returns -1 at once, which counts as not opened.
    bool FileWasOpened() const
    {
        char event[4096];
        return read(watch, event, sizeof event) > 0;
    }

    const QTemporaryDir folder;
    const int watch = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
};

/// What the user can read there.
static QString Shown(QWidget *widget)
{
    widget->show();
    // Painting forces the layout, when a picture named in HTML would be loaded.
    widget->grab();
    // For a label that takes its text as HTML, this name comes without the tags, so a comparison
    // with the raw text fails.
    return QAccessible::queryAccessibleInterface(widget)->text(QAccessible::Name);
}

void OutsideTextTest::initTestCase()
{
    SetApplicationLook();
    // The picture is saved before the watch starts, so writing it is not counted. Reading it then
    // proves that the watch reports openings, without which the later checks would pass for
    // nothing, and empties the queue.
    const QString picture = folder.filePath("x.png");
    QImage(20, 20, QImage::Format_RGB32).save(picture);
    QVERIFY(inotify_add_watch(watch, qPrintable(picture), IN_OPEN) >= 0);
    Content(picture);
    QVERIFY(FileWasOpened());
}

void OutsideTextTest::StaysText_data()
{
    QTest::addColumn<QString>("text");
    const QString file = folder.filePath("x.png");
    QTest::newRow("picture") << QString("<img src=\"%1\">.sdf").arg(file);
    QTest::newRow("picture by its address") << QString("<img src='file://%1'>").arg(file);
    QTest::newRow("style sheet") << QString("<link rel=stylesheet type=text/css href=%1>").arg(file);
    QTest::newRow("background") << QString("<table background=\"%1\"><tr><td>a</table>").arg(file);
    QTest::newRow("link") << QString("<a href=\"file://%1\">Save?</a>").arg(file);
    // Names no file, but decoding would show: it would turn into "a<b> & <i>".
    QTest::newRow("entities") << "a&lt;b&gt; & &#60;i>";
}

void OutsideTextTest::StaysText()
{
    QFETCH(const QString, text);

    QString inBox;
    // Must exist before the box opens. If it never ran, inBox would stay empty and match no row.
    const DialogUser<QMessageBox> user([&](QMessageBox &box) {
        inBox = Shown(box.findChild<QLabel *>("qt_msgbox_label"));
        box.close();
    });
    ZemMsgBox::warning(nullptr, text);
    QCOMPARE(inBox, text);

    QToolTip::showText({10, 10}, text);
    const QWidgetList windows = QApplication::topLevelWidgets();
    // Qt offers no access to its tooltip label, so it is searched for by class name.
    const auto tip =
        std::ranges::find_if(windows, [](QWidget *window) { return window->inherits("QTipLabel"); });
    QVERIFY(tip != windows.end());
    QCOMPARE(Shown(*tip), text);
    QToolTip::hideText();

    QConsole console(nullptr, {});
    console.MessageChannel(text);
    console.grab();
    QCOMPARE(console.toPlainText().trimmed(), text);

    ZemLogWidget log;
    log.Log(text, ZemLog::Error);
    log.grab();
    // The widget puts its own text before " : ", so only the end is compared.
    QVERIFY2(log.toPlainText().endsWith(" : " + text), qPrintable(log.toPlainText()));

    QVERIFY(!FileWasOpened());
}

void OutsideTextTest::LogOfAnApplianceOpensNoFile()
{
    QFETCH(const QString, text);
    LogFileView view;
    // This view does render markup: the bold line must lose its tags, which shows that the row's
    // text went through the HTML path too.
    view.Show("<b>bold</b><br>\n" + text + "<br>\n");
    view.show();
    // The view fills over time; painting earlier could miss the row's text.
    EVENTUALLY(!view.Filling());
    view.grab();
    QVERIFY(view.toPlainText().startsWith("bold\n"));
    QVERIFY(!FileWasOpened());
}

QTEST_MAIN(OutsideTextTest)
#include "outside_text_test.moc"
