#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"

#include <csignal>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

/// Starts the built program as a shell or a script does.
class ProgramTest : public QObject
{
    Q_OBJECT

private:
    static QString Program() { return InBuild("ZembrelDashboard/bin/ZembrelDashboard"); }
    struct Run : QProcess {
        explicit Run(const QStringList &arguments, const char *platform = nullptr,
                     const QString &program = Program())
        {
            QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
            for (const char *name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
                environment.remove(name);
            if (platform)
                environment.insert("QT_QPA_PLATFORM", platform);
            setProcessEnvironment(environment);
            start(program, arguments);
        }
        ~Run() override
        {
            kill();
            waitForFinished();
        }
        bool EndsWith(int code)
        {
            return waitForFinished(60'000) && exitStatus() == NormalExit && exitCode() == code;
        }
    };

    static void KillServerOf(const Run &program)
    {
        const QByteArray owner =
            QByteArray(ProbeServer::ownerVariable) + '=' + QByteArray::number(program.processId());
        for (const QString &process : QDir("/proc").entryList({"[1-9]*"}, QDir::Dirs)) {
            if (Content("/proc/" + process + "/environ").split('\0').contains(owner))
                kill(process.toInt(), SIGKILL);
        }
    }

    const QTemporaryDir data;

private slots:
    /// The servers that the programs start end by themselves, but not at once: the next test has another one.
    void init()
    {
        qputenv(ProbeServer::addressVariable, ZpServerProcess::RandomAddress().toLatin1());
        qputenv("XDG_DATA_HOME", data.path().toLocal8Bit());
    }

    void StartsItsServerAndFreesTheProbeForTheNext()
    {
        const QTemporaryDir folder;
        const auto logs = [&](const QString &name, const char *text) {
            return Content(folder.filePath(name + "_CC.vpf.html")).contains(text);
        };
        const auto open = [&](const QString &name) {
            QFile::copy(ExampleProject(), folder.filePath(name + ".vpf"));
            return Run({"-ui_mode", "headless", "-project", folder.filePath(name + ".vpf")});
        };
        Run first = open("first");
        EVENTUALLY(logs("first", "pattern")); // the server's answer to a project
        Run second = open("second");
        EVENTUALLY(logs("second", "another"));
        QByteArray complaint; // a script that waits for the probe can't see the log
        EVENTUALLY((complaint += second.readAllStandardError()).contains("in use by another program"));
        first.terminate();
        QVERIFY(first.EndsWith(0));
        Run third = open("third");
        EVENTUALLY(logs("third", "pattern"));
        QVERIFY(!logs("second", "ERROR"));
    }

    void StartsItsServerAnewWheneverThatDies()
    {
        const QTemporaryDir folder;
        QFile::copy(ExampleProject(), folder.filePath("night.vpf"));
        const Run program({"-ui_mode", "headless", "-project", folder.filePath("night.vpf")});
        for (int projectsSent = 1; projectsSent < 4; ++projectsSent) {
            EVENTUALLY_EQUAL(Content(folder.filePath("night_CC.vpf.html")).count("pattern"), projectsSent);
            KillServerOf(program);
        }
    }

    void NamesItsVersionWithoutADisplay()
    {
        Run program({"-version"});
        QVERIFY(program.EndsWith(0));
        QCOMPARE(program.readAllStandardOutput(),
                 "Zembrel Ruvir Client for AMD v" + AppVersion().toLatin1() + '\n');
        QCOMPARE(program.readAllStandardError(), "");
    }

    void SaysThatItNeedsADisplay()
    {
        Run program({});
        QVERIFY(program.EndsWith(1));
        const QByteArray complaint = program.readAllStandardError();
        QVERIFY(complaint.contains("there is no display"));
        QCOMPARE(complaint.count('\n'), 1);
    }

    void DoesNotRunWhereNobodyFindsIt()
    {
        Run program({"-console_uuid", "foo", "-ui_mode", "headless"});
        QVERIFY(program.EndsWith(1));
        QCOMPARE(program.readAllStandardError(),
                 "Value \"foo\" is not valid for argument \"-console_uuid\".\n");
    }

    void NamesAMissingDatabaseWithoutABox()
    {
        const QTemporaryDir folder;
        QVERIFY(QFile::copy(Program(), folder.filePath("ZembrelDashboard")));
        Run program({"-ui_mode", "headless"}, nullptr, folder.filePath("ZembrelDashboard"));
        QVERIFY(program.EndsWith(1));
        QVERIFY(program.readAllStandardError().contains("FPGA database components are missing."));
    }

    void NeverWaitsForAClick()
    {
        const QTemporaryDir folder;
        QFile project(folder.filePath("bad.vpf"));
        QVERIFY(project.open(QIODevice::WriteOnly));
        project.write("<Cfg");
        project.close();
        // It reads the project, and then finds that it can't serve.
        Run program({"-project", project.fileName(), "-python_api:70000"}, "offscreen");
        QVERIFY(program.EndsWith(1));
        QVERIFY(program.readAllStandardError().contains("Failed to start Python interface on port 70000."));

        Run headless({"-ui_mode", "headless", "-project", project.fileName()});
        QByteArray complaint;
        EVENTUALLY((complaint += headless.readAllStandardError()).contains("bad.vpf"));
    }

    void EndsInOrderAtAnyMoment()
    {
        const QTemporaryDir folder;
        const QFile project(folder.filePath("demo.vpf"));
        QVERIFY(QFile::copy(ExampleProject(), project.fileName()));
        for (const int milliseconds : {0, 50, 300, 1050}) {
            for (const char *mode : {"gui", "headless"}) {
                const QString log = folder.filePath("demo_CC.vpf.html");
                QFile::remove(log);
                Run program({"-ui_mode", mode, "-project", project.fileName()}, "offscreen");
                EVENTUALLY(QFile::exists(log));
                QTest::qWait(milliseconds);
                ::kill(pid_t(program.processId()), SIGTERM);
                QVERIFY2(program.EndsWith(0),
                         qPrintable(QString("%1 after %2 ms").arg(mode).arg(milliseconds)));
            }
        }
    }

    void OutlivesItsTerminalWhenAsked()
    {
        const QTemporaryDir folder;
        const QString project = folder.filePath("demo.vpf");
        QVERIFY(QFile::copy(ExampleProject(), project));
        Run program({Program(), "-ui_mode", "headless", "-project", project}, nullptr, "nohup");
        EVENTUALLY(QFile::exists(folder.filePath("demo_CC.vpf.html")));
        ::kill(pid_t(program.processId()), SIGHUP);
        QVERIFY(!program.waitForFinished(1000));
        ::kill(pid_t(program.processId()), SIGTERM);
        QVERIFY(program.EndsWith(0));
    }

    void EndsSoonWhileTheServerHangs()
    {
        const QTemporaryDir folder;
        const QString project = folder.filePath("demo.vpf");
        QVERIFY(QFile::copy(ExampleProject(), project));
        for (const QString call : {"SendProjectFile", "CaptureRanges"}) {
            const ZpServerProcess server({}, {"--trace", "--hang", call}, ProbeServer::Folder());
            qputenv(ProbeServer::addressVariable, server.getAddress().toLatin1());
            Run program({"-project", project}, "offscreen");
            EVENTUALLY(!server.Requests(call).isEmpty());
            QTest::qWait(1500); // the waiting is shown
            QElapsedTimer time;
            time.start();
            ::kill(pid_t(program.processId()), SIGTERM);
            QVERIFY(program.EndsWith(0));
            QVERIFY2(time.elapsed() < 10'000, qPrintable(call)); // five seconds, and the load of a test run
        }
    }
};

QTEST_GUILESS_MAIN(ProgramTest)
#include "program_test.moc"
