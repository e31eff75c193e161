#include "foundation/logging/zem_log.h"
#include "foundation/tests/standins/test_files.h"

#include <QColor>
#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTest>

class RecordingLog : public ZemLog
{
public:
    QStringList lines;

private:
    void AppendHtmlText(const QString &html) override
    {
        lines.append(html);
        ZemLog::AppendHtmlText(html);
    }
};

/// The name of this type belongs to many signals.
using MessageType = ZemLog::MessageType;

class ZemLogTest : public QObject
{
    Q_OBJECT

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

private slots:
    void WritesOneLineForEachLineOfTheText()
    {
        RecordingLog log;
        log.SetColor(ZemLog::Error, QColor(255, 16, 0));
        log.Log("<a> & %1\tb\n", ZemLog::Error, false);
        log.Log("c", ZemLog::Broadcast, false);
        log.Log("d", MessageType(17), false);
        const QRegularExpression time("[A-Z][a-z]+ \\d{1,2} \\d\\d:\\d\\d:\\d\\d - ");
        QStringList withoutTime = log.lines;
        QCOMPARE(withoutTime.replaceInStrings(time, "TIME "),
                 (QStringList{"<font color=\"#ff1000\">TIME Error : &lt;a&gt; & %1&nbsp;&nbsp;&nbsp;b</font>",
                              "<font color=\"#ff1000\">TIME Error : </font>",
                              "<font color=\"gold\">TIME Broadcast : c</font>",
                              "<font color=\"\">TIME  : d</font>"}));
    }

    void CompletesTheFileName_data()
    {
        QTest::addColumn<ZemLog::FileFormat>("format");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("fileName");
        QTest::newRow("web page") << ZemLog::Html << "sub/log"
                                  << "sub/log.html";
        QTest::newRow("short ending") << ZemLog::Html << "log.htm"
                                      << "log.htm";
        QTest::newRow("plain text") << ZemLog::PlainText << "log.txt"
                                    << "log.txt";
        QTest::newRow("capitals") << ZemLog::PlainText << "x.LOG"
                                  << "x.LOG.log";
    }

    void CompletesTheFileName()
    {
        QFETCH(ZemLog::FileFormat, format);
        QFETCH(QString, name);
        QFETCH(QString, fileName);
        const QTemporaryDir folder;
        ZemLog log;
        log.LogToFile(true, folder.filePath(name), format);
        log.Log("<a\tb>", ZemLog::Info, false);
        log.WaitForFile();
        const QByteArray line = Content(folder.filePath(fileName));
        const char *end =
            format == ZemLog::Html ? "Info : &lt;a&nbsp;&nbsp;&nbsp;b&gt;</font><br>" : "Info : <a   b>\n";
        QVERIFY2(line.endsWith(end), line);
    }

    void ContinuesTheFileUntilTheLogWasStopped()
    {
        const QTemporaryDir folder;
        const QString name = folder.filePath("run.vpf.log");
        const auto logOneLine = [&name](ZemLog &log) {
            log.LogToFile(true, name, ZemLog::PlainText);
            log.Log("line", ZemLog::Info, false);
            log.WaitForFile();
            return Content(name).count('\n');
        };
        ZemLog log;
        QCOMPARE(logOneLine(log), 1);
        QCOMPARE(logOneLine(log), 2);
        log.LogToFile(false, "", ZemLog::Html);
        log.Log("lost", ZemLog::Info, false);
        QCOMPARE(logOneLine(log), 1);
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("run.vpf.log"));
    }

    void ContinuesTheFileOfAnotherLog()
    {
        const QTemporaryDir folder;
        const QString name = folder.filePath("run.log");
        const auto logOneLine = [&name](ZemLog &log) {
            log.LogToFile(true, name, ZemLog::PlainText);
            log.Log("line", ZemLog::Info, false);
            log.WaitForFile();
            return Content(name).count('\n');
        };
        ZemLog first;
        QCOMPARE(logOneLine(first), 1);
        {
            ZemLog second;
            QCOMPARE(logOneLine(second), 2);
            first.LogToFile(false, {}, ZemLog::PlainText);
            QCOMPARE(logOneLine(first), 3);
        }
        first.LogToFile(false, {}, ZemLog::PlainText);
        QCOMPARE(logOneLine(first), 1);
    }

    void KeepsFiveOlderCopiesOfAFullFile()
    {
        const QTemporaryDir folder;
        const auto name = [&folder](int copy) {
            return folder.filePath(copy == 0 ? "run.vpf.log" : QString("run_%1.vpf.log").arg(copy));
        };
        ZemLog log;
        log.LogToFile(true, name(0), ZemLog::PlainText);
        log.Log("x", ZemLog::Info, false);
        log.WaitForFile();
        const qint64 lineSize = Content(name(0)).size();
        for (int copy = 1; copy <= 5; ++copy)
            WriteFile(name(copy), QByteArray::number(copy));

        // The first line fills the file up to the limit, the second takes it beyond.
        const qint64 limit = 10485760;
        WriteFile(name(0), QByteArray(limit - lineSize, '-'));
        log.Log("x", ZemLog::Info, false);
        log.WaitForFile();
        QCOMPARE(QFile(name(0)).size(), limit);
        for (int line = 0; line < 3; ++line)
            log.Log("x", ZemLog::Info, false);
        log.WaitForFile();
        QCOMPARE(QFile(name(0)).size(), 2 * lineSize);
        QCOMPARE(QFile(name(1)).size(), limit + lineSize);
        for (int copy = 2; copy <= 5; ++copy)
            QCOMPARE(Content(name(copy)), QByteArray::number(copy - 1));
    }

    void PassesLinesOnToTheOwner()
    {
        QStringList lines;
        const auto connection = connect(this, &ZemLogTest::Log, this,
                                        [&lines](const QString &text, MessageType type, bool msgBox) {
                                            lines.append(QString("%1 %2 %3").arg(text).arg(type).arg(msgBox));
                                        });
        LoggingQObject middle(this);
        LoggingQObject inner(&middle);
        emit inner.Log("plain");
        emit inner.Log("loud", ZemLog::Warning, true);
        disconnect(connection);
        QCOMPARE(lines, (QStringList{"plain 0 0", "loud 1 1"}));
    }
};

QTEST_GUILESS_MAIN(ZemLogTest)
#include "zem_log_test.moc"
