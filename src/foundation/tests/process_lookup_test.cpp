#include "foundation/system/process_lookup.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>

class ProcessLookupTest : public QObject
{
    Q_OBJECT

    QTemporaryDir folder;

    void Put(const QString &name, const QByteArray &content) { WriteProgram(folder.filePath(name), content); }

    QStringList WindowTitles() const
    {
        QStringList titles;
        for (const QProcessInfo &process : QProcessInfo::enumerate(true, folder.filePath("proc")))
            titles.append(process.windowTitle());
        return titles;
    }

private slots:
    void init()
    {
        QVERIFY(QDir(folder.path()).removeRecursively() && QDir().mkpath(folder.filePath("proc")));
    }

    void FindsARunningProgram()
    {
        // The shell would read this name as two commands. No other run of this test may find it.
        const QString name = QString("-;touch %1").arg(QCoreApplication::applicationPid());
        QVERIFY(QFile::copy(QStandardPaths::findExecutable("sleep"), folder.filePath(name)));
        QCOMPARE(ProcessUtils::ProcessIdFromName(name), 0u);
        QProcess program;
        program.start(folder.filePath(name), {"60"});
        QVERIFY(program.waitForStarted());
        EVENTUALLY_EQUAL(ProcessUtils::ProcessIdFromName(name), quint32(program.processId()));
        program.kill();
        program.waitForFinished();
        QVERIFY(!QFile::exists(name.section(' ', 1)));
    }

    void ReadsTheProcessTable()
    {
        Put("opt/tool-2.1", "");
        Put("opt/viewer.run", "");
        const auto link = [this](const QString &program, const QString &process) {
            QVERIFY(QDir().mkpath(folder.filePath("proc/" + process)));
            QVERIFY(QFile::link(folder.filePath(program), folder.filePath("proc/" + process + "/exe")));
        };
        link("opt/tool-2.1", "10");
        Put("proc/10/cmdline", QByteArray("tool\0-a\0", 8));
        Put("proc/2/status", "Umask:\t0022\nName:\tkthreadd\nPid:\t2\n");
        Put("proc/2/cmdline", "");
        Put("proc/3/cmdline", QByteArray("worker\0", 7));
        Put("proc/self/cmdline", "no number");
        link("opt/viewer", "4"); // started as viewer.run
        Put("proc/4/cmdline", (folder.filePath("opt/viewer.run") + " x").toUtf8().replace(' ', '\0'));
        QVERIFY(QDir().mkpath(folder.filePath("proc/5"))); // ended meanwhile

        QStringList found;
        for (const QProcessInfo &process : QProcessInfo::enumerate(false, folder.filePath("proc")))
            found.append(QString("%1 %2 (%3)").arg(process.pid()).arg(process.name(), process.commandLine()));
        QCOMPARE(found, (QStringList{"10 tool-2 (tool -a)", "2 [kthreadd] ()", "3 [worker] (worker)",
                                     "4 viewer (" + folder.filePath("opt/viewer.run") + " x)", "5  ()"}));
        QVERIFY(QProcessInfo::enumerate(true, folder.filePath("missing")).isEmpty());
    }

    void ReadsWindowTitles()
    {
        Put("proc/7/cmdline", "");
        Put("proc/8/cmdline", "");
        const auto restorePath = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
        qputenv("PATH", folder.path().toUtf8());
        QCOMPARE(WindowTitles(), (QStringList{"Window titles not available - install `xdotool`", QString()}));

        // Window 1 is visible, 2 lies off the screen, 3 has no process, and the tool hangs on 4.
        Put("xdotool", "#!/bin/sh\n"
                       "case \"$1 $2\" in\n"
                       "'search --onlyvisible') printf '1\\n2\\n3\\n4\\n' ;;\n"
                       "'getwindowpid 1') echo 7 ;;\n"
                       "'getwindowpid 2') echo 8 ;;\n"
                       "'getwindowpid 4') exec /bin/sleep 60 ;;\n"
                       "'getwindowgeometry 2') printf 'Window 2\\n  Position: -300,-200 (screen: 0)\\n"
                       "  Geometry: 200x100\\n' ;;\n"
                       "'getwindowname '*) echo \"Title $2\" ;;\n"
                       "esac\n");
        // A busy machine may hold up an answer for longer than the lookup waits.
        EVENTUALLY_EQUAL(WindowTitles(), (QStringList{"Title 1", QString()}));
    }
};

QTEST_GUILESS_MAIN(ProcessLookupTest)
#include "process_lookup_test.moc"
