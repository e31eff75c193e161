#include "config/main_app_cfg_db.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/own_question.h"
#include "foundation/work_for.h"
#include "vendortool/links/init_clt.h"
#include "vendortool/links/link_datagram.h"
#include "vendortool/links/link_dialogs.h"
#include "vendortool/links/link_keys.h"
#include "vendortool/links/shell_intf.h"
#include "vendortool/links/synth_log_parser.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <list>
#include <QDir>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <thread>

namespace
{

void WriteScript(const QString &path, const QByteArray &script)
{
    WriteProgram(path, "#!/bin/sh\n" + script + '\n');
}

bool IsRunning(const QByteArray &pid)
{
    const QByteArray status = Content("/proc/" + pid.trimmed() + "/stat");
    return status.contains(") ") && !status.contains(") Z ");
}

/// A program as the main window wires it.
struct Program {
    Program() { offers.ConnectUdpSocket(); }

    VivadoIntf link;
    InitClt offers{link};
    QSignalSpy raised{&offers, &InitClt::RaiseWindow};
};

} // namespace

class LinksTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> folder;
    QStringList log;
    const QByteArray temporaryFolder = QFile::encodeName(QDir::tempPath());

    /// Tcl that keeps the tool busy until Release().
    QString Held() const
    {
        return "while {![file exists " + TclWord(folder->filePath("go")) + "]} {after 5}";
    }
    void Release() const { ReplaceFile(folder->filePath("go"), {}); }

private slots:
    void initTestCase()
    {
        connect(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage, this,
                [this](const QString &line) { log += line; });
    }
    void init()
    {
        qputenv("TMPDIR", temporaryFolder);
        folder = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/links [test] $");
        WorkFor::SetBoxes(false);
        log.clear();
    }

    void AnyTextStaysOneWord()
    {
        const VivadoStandIn tool(QStringList{});
        const auto link = tool.Link();
        QVERIFY(link);
        const QStringList texts{"",
                                "a b",
                                "q[3]",
                                "[exit]",
                                "$x",
                                "} ; exit ; {",
                                "{",
                                "a\\",
                                "a\\\n",
                                "\"q\" ",
                                "#c",
                                "\t\x1a"
                                "0",
                                "{*}x",
                                "Grüße 時",
                                "\\u41",
                                "\\{"};
        for (const QString &text : texts) {
            for (const QString &word :
                 {TclWord(text), TclQuoted(text), "[lindex { " + TclListItem(text) + " } 0]"})
                QCOMPARE(Ask(*link, "if 1 {list < " + word + " >}"),
                         Ask(*link, "list < " + TclQuoted(text) + " >"));
            QCOMPARE(Ask(*link, "set text " + TclWord(text)), text);
            QCOMPARE(SplitTclList(Ask(*link, "list $text $text")), QStringList({text, text}));
        }
        QCOMPARE(TclWord("u_core/a-b.c:*?"), "u_core/a-b.c:*?");
        QCOMPARE(TclListItem("gen[0].u/q[3]"), "gen[0].u/q[3]");
        QCOMPARE(SplitTclList(u" a[0]\n{b[1]} {{c d} e} "), QStringList({"a[0]", "b[1]", "{c d} e"}));
    }

    void RepliesArriveWhole()
    {
        const VivadoStandIn tool;
        const auto link = tool.Link();
        QVERIFY(link);
        EVENTUALLY(log.contains("Linked to Vivado."));
        ShellIntf shell;
        shell.SetEdaToolPath(VivadoStandIn::Folder());
        QCOMPARE(shell.OpenShell(), 0);
        QCOMPARE(shell.SendCmd("source -notrace " + TclWord(VivadoStandIn::Example("design.tcl"))), 0);
        ReplaceFile(folder->filePath("bad.tcl"), "set a 1\nerror boom\n");

        const struct {
            QString command, reply;
            int code = 0;
        } cases[] = {
            {"list", ""},
            {"return \"a\n\n1 2\r\n\"", "a\n\n1 2\r\n"},
            {"string toupper grüße→", "GRÜßE→"},
            {"info level", "0"},
            {"expr {[llength [split [get_nets -hierarchical *]]] > 600}", "1"},
            {"string repeat 0123456789 5000000", QString("0123456789").repeated(5'000'000)},
            {"error boom", "ERROR: boom", LinkCode::errorReply},
            {"error {ERROR: once}", "ERROR: once", LinkCode::errorReply},
            {"source -notrace " + TclQuoted(folder->filePath("bad.tcl")), "ERROR: boom",
             LinkCode::errorReply},
            {"return {WARNING: look}", "WARNING: look", LinkCode::warningReply},
        };
        for (const auto &[command, expected, code] : cases) {
            QString reply = "old";
            QCOMPARE(link->SendCmd(command, &reply), code);
            QVERIFY2(reply == expected, qPrintable(command + " gave " + reply.left(200)));
            QCOMPARE(link->GetLastErrorMessage(), code == 0 ? QString() : expected);
            QCOMPARE(shell.SendCmd(command, &reply, ShellIntf::noLimit, true), 0);
            QVERIFY2(reply == expected, qPrintable(command + " gave " + reply.left(200)));
        }
        QCOMPARE(link->SourceScript(folder->filePath("bad.tcl")), LinkCode::errorReply);
        QCOMPARE(link->GetLastErrorMessage(), "ERROR: boom");
    }

    void EachThreadGetsItsOwnReplies()
    {
        const VivadoStandIn tool(QStringList{});
        const auto link = tool.Link();
        std::atomic<int> right = 0;
        const auto ask = [&](int first) {
            for (int number = first; number < first + 100; ++number)
                right += Ask(*link, QString("update; expr %1").arg(number)) == QString::number(number);
        };
        QTimer::singleShot(0, [&] { ask(0); }); // while the GUI thread waits for another reply
        {
            const std::jthread one(ask, 100), two(ask, 200);
            ask(300);
        }
        EVENTUALLY_EQUAL(right, 400);
    }

    void StrangersRunNothing()
    {
        const VivadoStandIn tool(QStringList{});
        const QString keyFile = LinkKeys::ServerFile(tool.Port());
        QCOMPARE(QFile::permissions(QFileInfo(keyFile).path()) & 0x77, 0);
        QTcpSocket strangers[4];
        const QByteArray words[] = {"1 10\nset hit 1\n", QByteArray(100'000, 'x'),
                                    LinkKeys::OfServer(tool.Port())->ofTool + "\n1 10\nset hit 1\n", ""};
        for (int i = 0; i < 4; ++i) {
            strangers[i].connectToHost(QHostAddress::LocalHost, tool.Port());
            strangers[i].write(words[i]);
            QVERIFY(strangers[i].waitForConnected());
            strangers[i].flush();
        }
        const auto link = tool.Link();
        QVERIFY(link);
        QVERIFY2(!tool.Link(), "one program at a time");
        for (QTcpSocket &stranger : strangers) {
            EVENTUALLY_EQUAL(stranger.state(), QTcpSocket::UnconnectedState);
            QCOMPARE(stranger.readAll(), "");
        }
        QCOMPARE(Ask(*link, "info exists hit"), "0");
        link->Close();
        EVENTUALLY(!QFile::exists(keyFile));
    }

    void StrangersStopNothing()
    {
        const VivadoStandIn tool;
        std::list<QTcpSocket> silent(100);
        for (QTcpSocket &stranger : silent) {
            stranger.connectToHost(QHostAddress::LocalHost, tool.Port());
            QVERIFY(stranger.waitForConnected());
        }
        const auto link = tool.Link();
        QVERIFY(link);
        QCOMPARE_LT(Ask(*link, "llength [glob /proc/[pid]/fd/*]").toInt(), 30);

        const std::jthread crowd([&](const std::stop_token &stop) {
            while (!stop.stop_requested()) {
                QTcpSocket stranger;
                stranger.connectToHost(QHostAddress::LocalHost, tool.Port());
                stranger.waitForConnected();
                QThread::msleep(2);
            }
        });
        for (int number = 0; number < 300; ++number) {
            QString reply;
            QCOMPARE(link->SendCmd(QString("update; expr %1").arg(number), &reply, 10'000), 0);
            QCOMPARE(reply.toInt(), number);
        }
    }

    void ACommandOutlivesItsProgram()
    {
        const VivadoStandIn tool;
        const LinkKeys keys = *LinkKeys::OfServer(tool.Port());
        const QByteArray command = "after 500 {set go 1}; set ended 0; vwait go; set ended 1";
        QTcpSocket program;
        program.connectToHost(QHostAddress::LocalHost, tool.Port());
        program.write(keys.ofProgram + "\n1 " + QByteArray::number(command.size()) + '\n' + command);
        QVERIFY(program.waitForReadyRead());
        program.disconnectFromHost();
        const auto next = tool.Link();
        QVERIFY(next);
        QCOMPARE(Ask(*next, "set ended"), "1");
    }

    void RefusesWhatIsNotOurTool()
    {
        QTcpServer impostor;
        QVERIFY(impostor.listen(QHostAddress::LocalHost));
        connect(&impostor, &QTcpServer::newConnection,
                [&] { impostor.nextPendingConnection()->write("a\n"); });
        const QString keyFile = LinkKeys::ServerFile(impostor.serverPort());
        VivadoIntf link;
        const auto refusal = [&](const QString &address) {
            log.clear();
            link.Connect({address}, impostor.serverPort());
            return WaitUntil([&] { return log.join("").contains("0x8001040c"); }) && !link.IsLinked()
                       ? log.last()
                       : QString();
        };
        QFile::remove(keyFile);
        QVERIFY(refusal("elsewhere.invalid").contains("this machine"));
        QVERIFY(refusal("localhost").contains("is missing"));
        QDir().mkpath(QFileInfo(keyFile).path());
        ReplaceFile(keyFile, "a\nb\n");
        QFile::setPermissions(keyFile, QFile::ReadOwner | QFile::ReadOther);
        QVERIFY(refusal("localhost").contains("other accounts"));
        QFile::setPermissions(keyFile, QFile::ReadOwner);
        QVERIFY(refusal("localhost").contains("doesn't know the key"));
        QVERIFY(!link.IsLinked());
        QFile::remove(keyFile);
    }

    void LateRepliesAreWaitedForOrDropped()
    {
        const VivadoStandIn tool(QStringList{});
        const auto link = tool.Link();
        QString reply;
        QCOMPARE(link->SendCmd(Held() + "; incr runs", &reply, 20), LinkCode::timedOut);
        QCOMPARE(link->SendCmd("incr runs 100", &reply, 20), LinkCode::timedOut); // is never sent

        WorkFor::SetBoxes(true);
        int questions = 0;
        const DialogUser<VivadoTimeoutDialog> user(
            [&](VivadoTimeoutDialog &dialog) {
                dialog.done(++questions == 1 ? QDialog::Rejected : QDialog::Accepted);
                if (questions == 2)
                    Release();
            },
            Works::EachTime);
        QCOMPARE(link->SendCmd("incr runs 100", &reply, 20), LinkCode::timedOut);
        QCOMPARE(link->SendCmd("incr runs 10", &reply, 20), 0);
        QCOMPARE(reply, "11");
        QCOMPARE(questions, 2);
    }

    void WhatIsGivenUpIsNeverSent()
    {
        const VivadoStandIn tool(QStringList{});
        const auto link = tool.Link();
        QString reply;
        QCOMPARE(link->SendCmd("error last", &reply), LinkCode::errorReply);
        OwnQuestion question;
        question.Ask([&] {
            link->SendCmd("error own", &reply);
            return [] {};
        });
        QVERIFY(question.WaitForAnswer("Vivado"));
        QCOMPARE(reply, "ERROR: own");
        QCOMPARE(link->GetLastErrorMessage(), "ERROR: last");

        link->SendCmd(Held() + "; set runs 1", nullptr);
        QStringList errors;
        connect(link.get(), &VivadoIntf::Log, [&](const QString &line) { errors += line; });

        // By the engineer, who is waited for at the first of two questions only.
        const DialogUser<QDialog> user(&QDialog::reject);
        QCOMPARE(link->SendCmd("incr runs 10", &reply), LinkCode::givenUp);
        QVERIFY(!link->IsImplementationOpen(true));
        // By the program, which has no time-out.
        link->VivadoLinkTimeoutChanged(20);
        std::atomic<int> code = 0;
        question.Ask([&] {
            QString reply;
            code = link->SendCmd("incr runs 100", &reply);
            return [] {};
        });
        QTest::qWait(100);
        QCOMPARE(code, 0);
        question.LetGo();
        EVENTUALLY_EQUAL(code, LinkCode::givenUp);
        link->VivadoLinkTimeoutChanged(0);

        Release();
        QCOMPARE(Ask(*link, "set runs"), "1");
        QCOMPARE(errors, QStringList());
    }

    void ClosingEndsEveryWait()
    {
        const VivadoStandIn tool(QStringList{});
        const auto link = tool.Link();
        WorkFor::SetBoxes(true);
        int threadCode = 0;
        link->SendCmd(Held(), nullptr);
        std::jthread other([&] { threadCode = link->SourceScript("never.tcl"); });
        const DialogUser<VivadoTimeoutDialog> user([&](VivadoTimeoutDialog &) { link->Close(); });
        QString reply;
        QCOMPARE(link->SendCmd("list", &reply, 20), LinkCode::disconnected);
        other.join();
        QCOMPARE(threadCode, LinkCode::disconnected);
        QCOMPARE(link->SendCmd("list", nullptr), LinkCode::disconnected);
    }

    void TakesABrokenLinkUpAgain()
    {
        VivadoStandIn tool(QStringList{});
        const auto link = tool.Link();
        const QSignalSpy lines(link.get(), &VivadoIntf::Log);
        QString reply;
        QCOMPARE(link->SendCmd("zembrel::detach", &reply), LinkCode::disconnected);
        QCOMPARE(lines.count(), 1);
        QVERIFY(link->LinkIsUp(true));
        QCOMPARE(Ask(*link, "expr 6*7"), "42");

        QCOMPARE(link->SendCmd("exec kill -9 [pid]", &reply), LinkCode::disconnected);
        EVENTUALLY(!QFile::exists(LinkKeys::ServerFile(tool.Port())));
        WorkFor::SetBoxes(true);
        const BoxAnswer box(QMessageBox::Ok);
        {
            const DialogUser<QDialog> user(&QDialog::reject);
            QVERIFY(!link->LinkIsUp(true));
        }
        QCOMPARE(box.count, 0); // the engineer knows
        EVENTUALLY(!link->LinkIsUp(true) && box.count == 1);
        QCOMPARE(box.title, "Not Linked to Vivado");
    }

    void LinksToABusyToolWhenItIsFree()
    {
        VivadoStandIn tool(QStringList{});
        tool.Type("puts busy; flush stdout; " + Held().toUtf8());
        EVENTUALLY(tool.Output().contains("busy\n"));
        VivadoIntf link;
        QCOMPARE(link.Connect({"localhost"}, tool.Port()), 0);
        QVERIFY(!link.IsLinked());
        WorkFor::SetBoxes(true);
        const DialogUser<QDialog> user([&](QDialog &) { Release(); });
        QVERIFY(link.LinkIsUp(false));
    }

    void TellsWhichDesignIsOpen()
    {
        const VivadoStandIn tool(QStringList{});
        MainAppCfgDB project;
        const auto link = tool.Link(&project);
        const QSignalSpy lines(link.get(), &VivadoIntf::Log);
        const auto open = [&] {
            return QList<bool>{link->IsSynthesisOpen(false), link->IsImplementationOpen(false)};
        };
        QCOMPARE(open(), QList<bool>({false, false}));
        QCOMPARE(link->SourceScript(VivadoStandIn::Example("design.tcl")), 0);
        Ask(*link, "current_instance u_core");
        QCOMPARE(open(), QList<bool>({true, false}));
        QCOMPARE(lines.count(), 0);
        Ask(*link, "proc get_property args {return PLACED}");
        QCOMPARE(open(), QList<bool>({true, true}));
        project.SetFlowType(MainAppCfgDB::Rtl);
        QVERIFY(!link->IsSynthesisOpen(false));
    }

    void TheButtonFindsOrStartsAProgram()
    {
        // A bundle whose program only notes how it was started.
        const QString started = folder->filePath("started");
        WriteScript(folder->filePath("bin/ZembrelDashboard"),
                    "echo \"$* $LD_LIBRARY_PATH\" >> '" + started.toUtf8() + "'");
        QFile::link(InBuild("ZembrelDashboard/Helpers"), folder->filePath("Helpers"));
        const QByteArray press = "set env(LD_LIBRARY_PATH) /theirs; set zembrel::bundle " +
                                 TclWord(folder->path()).toUtf8() + "; standin::press zembrel";
        VivadoStandIn first({VivadoStandIn::LinkScript()}), second(QStringList{});
        Program program;

        LinkDatagram{LinkDatagram::offer, 1}.SendTo(LinkDatagram::programsPort); // of another account
        for (const int presses : {1, 2}) {
            first.Type(press);
            EVENTUALLY_EQUAL(program.raised.count(), presses);
            EVENTUALLY_EQUAL(Ask(program.link, "info exists zembrel::offer"), "0");
        }
        QVERIFY2(!log.join("").contains("0x8001040c"), "The program has tried a foreign offer.");

        second.Type(press);
        EVENTUALLY_EQUAL(Content(started),
                         "-ip_addr 127.0.0.1 -port_nr " + QByteArray::number(second.Port()) + " \n");
        QCOMPARE(Ask(program.link, "set zembrel::port").toInt(), first.Port());
        QCOMPARE(program.raised.count(), 2);
    }

    void ShellPassesOnItsOutputAndLeavesNothing()
    {
        qputenv("TMPDIR", folder->path().toUtf8());
        ShellIntf shell;
        QString output, reply;
        connect(&shell, &ShellIntf::VivadoStdOut, [&](const QString &text) { output += text; });
        const QSignalSpy lines(&shell, &ShellIntf::Log);
        shell.SetEdaToolPath(VivadoStandIn::Folder());
        QCOMPARE(shell.VivadoVersion(reply), 0);
        QCOMPARE(reply, "2024.2_standin");
        QCOMPARE(shell.OpenShell(), 0);
        QCOMPARE(shell.LogCommands(true), 0);

        QCOMPARE(shell.SendCmd("error unheard"), 0);
        QCOMPARE(shell.SendCmd("puts [string repeat x 300000]END; pid", &reply), 0);
        const QByteArray pid = reply.toUtf8();
        QVERIFY(output.endsWith("END\n"));
        QCOMPARE(lines.value(0).value(0), "ERROR: unheard");
        QCOMPARE(shell.SendCmd("list", &reply), LinkCode::unexpectedReply);
        QCOMPARE(shell.SendCmd(Held() + "; list late", &reply, 20), LinkCode::timedOut);
        Release();
        QCOMPARE(shell.SendCmd("list own", &reply), 0);
        QCOMPARE(reply, "own");

        shell.CloseShell();
        QVERIFY(!IsRunning(pid));
        QCOMPARE(QDir(folder->path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList{"go"});
    }

    void ShellFailures()
    {
        ShellIntf shell;
        const QSignalSpy lines(&shell, &ShellIntf::Log);
        QString reply;
        shell.SetEdaToolPath(folder->path());
        QCOMPARE(shell.OpenShell(), LinkCode::noExecutable);
        QCOMPARE(shell.VivadoVersion(reply), LinkCode::noExecutable);
        ReplaceFile(folder->filePath("vivado"), {});
        QCOMPARE(shell.OpenShell(), LinkCode::notStarted);
        WriteScript(folder->filePath("vivado"), "echo Vivado v../x: no licence");
        QCOMPARE(shell.VivadoVersion(reply), LinkCode::noVersion);
        QCOMPARE(shell.OpenShell(), LinkCode::shellNotConnected);
        QVERIFY(lines.last()[0].toString().contains("no licence"));

        // Others connect before the tool does.
        ReplaceFile(folder->filePath("stranger.tcl"),
                    "lassign [read [open link]] port\n"
                    "for {set i 0} {$i < 100} {incr i} {lappend silent [socket 127.0.0.1 $port]}\n"
                    "foreach s [lrange $silent 0 89] {read $s}\n"
                    "set s [socket 127.0.0.1 $port]; puts $s \"guess\n2 5\nwrong\"; flush $s; read $s\n"
                    "exec {*}$argv");
        QFile::remove(folder->filePath("vivado"));
        WriteScript(folder->filePath("vivado"), "exec tclsh \"${0%/*}/stranger.tcl\" '" +
                                                    VivadoStandIn::Folder().toUtf8() + "/vivado' \"$@\"");
        QCOMPARE(shell.OpenShell(), 0);
        QCOMPARE(shell.SendCmd("list right", &reply), 0);
        QCOMPARE(reply, "right");
        QCOMPARE(shell.SendCmd("exit 3", &reply, ShellIntf::noLimit), LinkCode::disconnected);
    }

    void AHangingShellIsKilledFromAnotherThread()
    {
        const QString child = folder->filePath("child");
        ShellIntf shell;
        shell.SetEdaToolPath(VivadoStandIn::Folder());
        std::atomic<int> code = 0;
        const std::unique_ptr<QThread> worker(QThread::create([&] {
            QString reply;
            shell.OpenShell();
            code = shell.SendCmd("exec sh -c {echo $$ > \"$0\"; exec sleep 100} " + TclWord(child), &reply,
                                 ShellIntf::noLimit);
            shell.CloseShell();
        }));
        worker->start();
        EVENTUALLY(Content(child).endsWith('\n'));
        shell.Kill();
        QVERIFY(worker->wait(patience));
        QCOMPARE(code, LinkCode::disconnected);
        EVENTUALLY(!IsRunning(Content(child)));
        QCOMPARE(shell.OpenShell(), LinkCode::notStarted);
    }

    void FindsTheErrorsOfASynthesis()
    {
        SynthLogParser parser;
        QCOMPARE(parser.SetLogfile(folder->filePath("runme.log")), int(0x80030416));
        ReplaceFile(folder->filePath("runme.log"),
                    "INFO: 0 Errors\nERROR: [Common 17-354] harmless\n  Error:  [Synth 8-1]  bad\r\n");
        QCOMPARE(parser.SetLogfile(folder->filePath("runme.log")), 0);
        QString errors, ignored;
        QVERIFY(parser.HasErrors(errors, ignored));
        QCOMPARE(errors, "Error: [Synth 8-1] bad\n");
        QCOMPARE(ignored, "[Common 17-354] harmless\n");
    }
};

QTEST_MAIN(LinksTest)
#include "links_test.moc"
