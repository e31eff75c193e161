#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "waveviewer/tests/small_dump.h"

#include <csignal>
#include <QProcess>
#include <QTemporaryDir>

/// Starts the viewer as a shell or a script does.
class ViewerAloneTest : public QObject
{
    Q_OBJECT

    struct Viewer : QProcess {
        explicit Viewer(const QStringList &arguments)
        {
            start(InBuild("tools/wave_viewer/waves"), arguments);
            waitForStarted(); // until then it has the test's own handlers of signals
        }
        ~Viewer() override
        {
            kill();
            waitForFinished();
        }
        bool EndsWith(int code)
        {
            return waitForFinished(patience) && exitStatus() == NormalExit && exitCode() == code;
        }
        bool Handles(int signal) const
        {
            const QByteArray status = Content(QString("/proc/%1/status").arg(processId()));
            const quint64 handled =
                status.sliced(status.indexOf("SigCgt:") + 7).trimmed().first(16).toULongLong(nullptr, 16);
            return handled >> (signal - 1) & 1;
        }
    };

private slots:
    void KeepsTheLayout_data()
    {
        QTest::addColumn<int>("signal");
        QTest::newRow("Ctrl+C") << SIGINT;
        QTest::newRow("closed terminal") << SIGHUP;
        QTest::newRow("log-out") << SIGTERM;
    }
    void KeepsTheLayout()
    {
        QFETCH(const int, signal);
        const QTemporaryDir folder;
        WriteFile(folder.filePath("run.vcd"), smallDump);
        Viewer viewer({"--range", "2-5", folder.filePath("run.vcd")});
        EVENTUALLY(viewer.Handles(signal));
        ::kill(pid_t(viewer.processId()), signal);
        QVERIFY(viewer.EndsWith(0));
        QVERIFY(Content(folder.filePath("run.cfg")).contains("FirstSample=\"2\""));
    }

    void PicturesWaitForNobody()
    {
        const QTemporaryDir folder;
        const QString dump = folder.filePath("run.vcd"), picture = folder.filePath("run.png");
        for (const bool isWhole : {true, false}) {
            WriteFile(dump, smallDump + (isWhole ? "" : "#10\nr1.5 a\n"));
            QFile::remove(picture);
            Viewer viewer({"--picture", picture, dump}); // the second time the dump has a database
            QVERIFY(viewer.EndsWith(isWhole ? 0 : 1));
            QCOMPARE(QFile::exists(picture), isWhole);
            QCOMPARE(viewer.readAllStandardError().contains("Real values are not supported."), !isWhole);
        }
    }
};

QTEST_GUILESS_MAIN(ViewerAloneTest)
#include "viewer_alone_test.moc"
