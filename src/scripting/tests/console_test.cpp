#include "capturetypes/trigger_operation.h"
#include "capturetypes/trigger_radix.h"
#include "foundation/export_choices.h"
#include "foundation/files/replace_file.h"
#include "foundation/hand_over.h"
#include "scripting/ch_main.h"
#include "scripting/console/tcl_console_widget.h"
#include "scripting/tests/standins/console_user.h"

#include <QApplication>
#include <QClipboard>
#include <QListWidget>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <thread>
#include <unistd.h>

namespace
{

/// Answers with the command as it arrived, and keeps them all. No real panel tells what a procedure sent.
class Echo : public PanelScriptHandler
{
public:
    Echo()
    {
        for (const char *name : {"echo", "project", "core_insertion", "design_debugging"}) {
            Add({}, name, [this](const ScriptCmd &cmd) {
                seen += cmd.getName() + ' ' + cmd.FullContext() + '(' + cmd.getArguments() + ')';
                return seen.last();
            });
        }
        Execute("refuse", [](const ScriptCmd &cmd) { return ScriptAnswer::Refusal(cmd.Words().join('|')); });
        Execute("work", [this](const ScriptCmd &) {
            work();
            return ScriptAnswer();
        });
    }

    QStringList seen;
    std::function<void()> work;
};

struct Desk {
    Desk()
    {
        root.AddHandler(&echo);
        page.SetScriptCmdHandler(&root);
        page.show();
    }

    Echo echo;
    chMain root;
    TclConsoleWidget page;
    QConsole &console = *page.findChild<QConsole *>();
};

} // namespace

class ConsoleTest : public QObject
{
    Q_OBJECT

    QString Run(const QString &line) const { return Tcl(desk->console, line); }
    QString Screen() const { return desk->console.toPlainText(); }
    /// A name between angle brackets is a key.
    void Type(const QString &keys) const
    {
        const QStringList parts = keys.split(QRegularExpression("[<>]"));
        for (qsizetype i = 0; i < parts.size(); ++i) {
            if (i % 2 == 0) {
                QTest::keyClicks(&desk->console, parts[i]);
                continue;
            }
            const QKeyCombination key = QKeySequence(parts[i])[0];
            QTest::keyClick(&desk->console, key.key(), key.keyboardModifiers());
        }
    }

    std::unique_ptr<Desk> desk;

private slots:
    void initTestCase()
    {
        qputenv("LC_ALL", "C");
        int terminal[2]; // at which nobody types
        QVERIFY(pipe(terminal) == 0 && dup2(terminal[0], 0) == 0);
    }
    void init()
    {
        desk = std::make_unique<Desk>();
        QVERIFY2(Screen().startsWith("Welcome to Zembrel Ruvir Client-A Tcl console v2."),
                 qPrintable(Screen()));
        QCOMPARE(Screen().split('\n').sliced(1), QStringList({"", "tcl> "}));
        desk->console.ClearConsoleAddPrompt();
    }
    void cleanup() { desk.reset(); }

    void Answers_data()
    {
        QTest::addColumn<QString>("line");
        QTest::addColumn<QString>("answer");
        const auto row = [](const char *line, const char *answer) { QTest::newRow(line) << line << answer; };
        row("execute echo.a {b c} d", "execute echo.a(\"b c\" d)");
        row("set_property echo {b c} Größe😀", "set_property echo(b c Größe😀)");
        row(R"(catch {execute refuse {x "1"} {} {a  b}} text; set text)", R"(x "1"||a  b)");
        row("set_property context", "error: Usage: set_property property_name property_values\n");
        row("rename get_property g; g a b", "error: Usage: g property_name\n");
        row("get_property echoes", "error: Unknown context \"echoes\"");
        row("set_property context bar; execute foo", "error: Unknown context \"bar.foo\"");
        row("set_property context echo; execute close", "execute echo.close()");
        row("set_property context echo; get_property project.changed", "get_property project.changed()");
        row("set_property context echo; is_link_up", "false");
        row("execute close", "Closing...");
        row("execute context", "error: Command 'execute' is not supported for context 'context'.");
        row("set shown [dialogs true]; dialogs false; set shown", "true");
        row("dialogs TRUE", "false");
        row("hide_gui", "Disabled the GUI.");
        row("set_property show_gui 0", "Disabled the GUI.");
        row("set_property show_gui a b",
            "error: This command takes exactly 1 boolean argument: true or false.");
        row(R"(set a "Result:\t5")", "Result:\t5");
        row(R"(set a C:\new\table)", "C:/new/table");
        row("list [gets stdin] [exec cat]", "{} {}");
        row("help nothing", "*** Procedure does not exist");

        row("save_project", "execute project.save()");
        row("save_project {a b}", "execute project.save_as(\"a b\")");
        row("set_link_clock_source Clock1", "set_property core_insertion.link_configuration.clock_input(10)");
        row("set_link_clock_source 1", "error: Clock source 1 is invalid!");
        row("get_nets -cell top {q[3]}",
            "execute core_insertion.capture_configuration.data_group.cells.get_nets(-cell top q[3])");
        row("set_qualification_or_operation {[...]} 1 2",
            "set_property design_debugging.capture_unit.qualification.or.signal.operation([...] 1 2)");
    }
    void Answers()
    {
        QFETCH(QString, line);
        QTEST(Run(line), "answer");
    }

    void BoxesStayOffUntilALineSwitchesThemOn()
    {
        Run("dialogs false; nonsense");
        QCOMPARE(Run("get_property show_dialogs"), "false");
        QCOMPARE(Run("dialogs true"), "true");
    }

    void RemovesTheSignalThatIsNamed()
    {
        Run("remove_trigger_or_signal carry; remove_trigger_or_signal {}");
        const QString prefix = "execute design_debugging.capture_unit.trigger.or.signal.";
        QCOMPARE(desk->echo.seen,
                 QStringList({prefix + "select(carry)", prefix + "remove()", prefix + "remove()"}));
    }

    void HelpKnowsEveryProcedure()
    {
        // Tcl's own come from its library, and begin alike.
        const QStringList procedures =
            Run("info procs").split(' ').filter(QRegularExpression("^(?!auto_|tcl|unknown)"));
        QVERIFY(procedures.contains("start_capture"));
        const QString list = '\n' + Run("help");
        for (const QString &name : procedures) {
            QVERIFY2(list.contains(QRegularExpression("\n" + name + " +: \\w")), qPrintable(name));
            desk->console.ClearConsoleAddPrompt();
            Run("help " + name);
            QVERIFY2(Screen().contains("\nUsage: " + name), qPrintable(name));
        }
        QCOMPARE(
            Run("lmap name [array names helptext] {if {[info commands $name] ne {}} continue; set name}"),
            "");
    }

    void HelpNamesEveryChoice_data()
    {
        QTest::addColumn<QStringList>("words");
        const auto row = [](const char *procedures, const QStringList &words) {
            QTest::newRow(procedures) << words;
        };
        row("^set_.*_operation$", ColumnOf(triggerOperations, &TriggerOperationRow::symbol));
        row("_(and|or)_radix$", ColumnOf(triggerRadixes, &TriggerRadixRow::word));
        row("_exportwave_format$", ColumnOf(exportFormats, &ExportFormatRow::waveWord));
        row("_exportwave_radix$", ColumnOf(exportRadixes, &ExportRadixRow::waveWord));
        row("_auto_export_file_format$", ColumnOf(exportFormats, &ExportFormatRow::autoExportWord));
        row("_auto_export_radix$", ColumnOf(exportRadixes, &ExportRadixRow::autoExportWord));
    }
    void HelpNamesEveryChoice()
    {
        QFETCH(QStringList, words);
        const QString procedures =
            Run(QString("array names helptext -regexp {%1}").arg(QTest::currentDataTag()));
        QVERIFY(!procedures.isEmpty());
        for (const QString &name : procedures.split(' ')) {
            const QString help = Run(QString("set helptext(%1)").arg(name));
            for (const QString &word : words)
                QVERIFY2(help.contains(word.trimmed()), qPrintable(name + " doesn't tell " + word));
        }
    }

    void Edits_data()
    {
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("screen");
        const auto row = [](const char *keys, const QString &screen) {
            QTest::newRow(keys) << keys << QString("tcl> " + QString(screen).replace('$', "\ntcl> "));
        };
        row("<Return>expr 6*7<Home><Return>", "$expr 6*7\n42$");
        row("a<Backspace><Backspace><Ctrl+Backspace><Left><Ctrl+Left>b<Home>c", "cb");
        row("abc<Esc>", "");
        row("if 1 {<Return><Return><Esc><Esc><Esc>", "");
        row("proc f {} {<Return># it says<Return><Return>list 1 \\<Return>2<Return>}<Return>f<Return>",
            "proc f {} {\n# it says\n\nlist 1 \\\n2\n}$f\n1 2$");
        row("ist {1<Return>2}<Up>l<Down><End><Return>", "list {1\n2}\n{1\n2}$");
        row("list {1<Return>2} 3<Return>#<Return><Up><Up><Return>!1<Return>history<Return>",
            "list {1\n2} 3\n{1\n2} 3$#$list {1\n2} 3\n{1\n2} 3$!1\n{1\n2} 3$history\n"
            "1\tlist {1\\n2} 3\n2\t#\n3\tlist {1\\n2} 3\n4\tlist {1\\n2} 3$");
        row("list 1<Return><Shift+Up><Esc><Del><Return><Shift+1>", "list 1\n1$1");
        row("list 1<Return><Ctrl+A><Ctrl+X><Backspace><Ctrl+Z>", "list 1\n1$");
        row("#1<Return>#2<Return>#2<Return><Up><Up><Up>", "#1$#2$#2$#1");
        row("#1<Return>#2<Return><Up><Up><Down><Down>", "#1$#2$#2");
        row("#1<Return>list b<Return>!2<Return>history<Return>",
            "#1$list b\nb$!2\nb$history\n1\t#1\n2\tlist b\n3\tlist b$");
        row("!1<Return>", "!1\ninvalid command name \"!1\"$");
        row("list 1<Return><Ctrl+A><Ctrl+C><Ctrl+V>", "list 1\n1$");
        row("puts a; clear<Return>", "");
        row("puts [set_prop<Tab>", "puts [set_property");
        row("source /no/such<Tab>", "source /no/such\t");
        row("puts -nonewline a; puts stderr b; puts {}; puts c<Return>",
            "puts -nonewline a; puts stderr b; puts {}; puts c\nab\n\nc$");
    }
    void Edits()
    {
        QFETCH(QString, keys);
        Type(keys);
        QTEST(Screen(), "screen");
    }

    void AMessageLeavesWhatIsBeingTyped()
    {
        Type("list {1<Return>2} 3<Left><Left>");
        desk->console.MessageChannel("exported\n");
        Type(" 4<Return>");
        QVERIFY2(Screen().endsWith("tcl> \nexported\ntcl> list {1\n2} 4 3\n{1\n2} 4 3\ntcl> "),
                 qPrintable(Screen()));
    }

    void ExecutesPastedLines()
    {
        QApplication::clipboard()->setText("set a {1\n2}\n\nllength $a\nlist {");
        Type("<Ctrl+V><Return>}<Return>");
        QVERIFY2(Screen().endsWith("\n1\n2\ntcl> \n2\ntcl> list {\n}\n{\n}\ntcl> "), qPrintable(Screen()));
    }

    void KeepsThePromptInSight()
    {
        Run("for {set i 0} {$i < 100} {incr i} {puts $i}");
        desk->page.resize(desk->page.width(), desk->page.height() / 3);
        QVERIFY(desk->console.viewport()->rect().contains(desk->console.cursorRect()));
    }

    void NamesThePlaceOfAnErrorInAFile()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("s.tcl");
        Run("set file " + file);
        const std::pair<QByteArray, QString> errors[] = {
            {"error {two\nlines}", "two\nlines"},
            {"set_property a", "Usage: set_property property_name property_values\n"},
        };
        for (const auto &[command, message] : errors) {
            QVERIFY(ReplaceFile(file, "if 1 {\n\n" + command + "\n}"));
            const QString place = "\n(file \"" + file + "\" line 3)";
            QCOMPARE(Run("source $file"), "error: " + message.trimmed() + place);
            QCOMPARE(Run("catch {source $file} text; set text"), message);
            QCOMPARE(Run("return -code error typed"), "error: typed");
        }
    }

    void CompletesFromAList()
    {
        const QTemporaryDir folder(QDir::tempPath() + "/a folder");
        QVERIFY(QDir(folder.path()).mkdir("abd") && ReplaceFile(folder.filePath("abc.tcl"), ""));
        const auto complete = [this](const QString &line, const QList<Qt::Key> &keys) {
            QTimer::singleShot(0, [keys] {
                QWidget *list = QApplication::activePopupWidget()->findChild<QListWidget *>();
                for (const Qt::Key key : keys)
                    QTest::keyClick(list, key);
            });
            desk->console.replaceCurrentCommand(line);
            Type("<Tab>");
            return desk->console.getCurrentCommand();
        };
        const QString line = "source {" + folder.path();
        QCOMPARE(complete(line + "/ab", {Qt::Key_Return}), line + "/abd/");
        QCOMPARE(complete(line, {Qt::Key_Shift, Qt::Key_Down, Qt::Key_Tab}), line + "/abc.tcl");
        QCOMPARE(complete(line + "/ab", {Qt::Key_C}), line + "/abc.tcl");
        QCOMPARE(complete(line + "/ab", {Qt::Key_Escape}), line + "/ab");
    }

    void ShowsAllThatIsWrittenAsItIs()
    {
        const QTemporaryDir folder(QDir::tempPath() + "/ü $a [b");
        QVERIFY(ReplaceFile(folder.filePath("s.tcl"), "puts <b>data<i>; puts [string repeat €ü 20000]\n"
                                                      "for {set i 0} {$i < 100000} {incr i} {puts $i}"));
        desk->console.sourceScript(folder.filePath("s.tcl"), false, true);
        const QStringList lines = Screen().split('\n');
        QCOMPARE(lines.value(1), "<b>data<i>");
        QCOMPARE(lines.value(2), QString("€ü").repeated(20000));
        QCOMPARE(lines.size(), 100'004);
        QCOMPARE(lines[100'002], "99999");
    }

    void ShowsOutputAndRefusesALineWhileAScriptRuns()
    {
        QString screen, second;
        desk->echo.work = [&] {
            screen = Screen();
            second = Run("list 1");
        };
        QCOMPARE(Run("puts early; execute work; history"), "");
        QVERIFY(screen.endsWith("\nearly"));
        QCOMPARE(second, "error: Command cannot be executed!");
    }

    void TakesTurnsWithClients()
    {
        bool inside = false;
        int faults = 0;
        desk->echo.work = [&] {
            faults += std::exchange(inside, true);
            HandOver().WaitFor(std::chrono::milliseconds(1));
            inside = false;
        };
        QString refusal;
        const auto client = [&] {
            while (desk->root.RunInTurn(chMain::Automation, [&] {
                ScriptCmd select("set_property", "context", {"other"});
                ScriptCmdReply reply;
                desk->root.Handle(&select, &reply);
                desk->echo.work();
                refusal = Run("list 1");
            })) {
            }
        };
        std::thread first(client), second(client);
        const QString answer = Run("set_property context work; time {execute now} 100; get_property context");
        desk->root.Close();
        RunBesideGuiThread([&] {
            first.join();
            second.join();
        });
        QCOMPARE(answer, "work");
        QCOMPARE(faults, 0);
        QCOMPARE(refusal, "error: Command cannot be executed!");
    }

    void ExitEndsTheScript_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<int>("exitCode");
        const auto row = [](const char *script, int exitCode) {
            QTest::newRow(script) << script << exitCode;
        };
        row("exit", 0);
        row("if 1 {exit 3}", 3);
        row("exit {2 errors}", 1);
        row("while 1 {catch {exit 4}}", 4);
        row("proc f {} {try {exit 5} finally {execute echo}}; f", 5);
        row("after 0 {exit 6}; vwait never", 6);
        row("interp create i; interp alias i exit {} exit; i eval {catch {exit 7}; while 1 {}}", 7);
    }
    void ExitEndsTheScript()
    {
        QFETCH(QString, script);
        const QSignalSpy closing(&desk->root, &chMain::CloseApp);
        QCOMPARE(Run("dialogs false; " + script + "; execute echo"), "Exiting...");
        QVERIFY(desk->echo.seen.isEmpty());
        QCOMPARE(closing.size(), 1);
        QTEST(closing[0][0].toInt(), "exitCode");
        // Who cancels the closing goes on.
        QCOMPARE(Run("get_property show_dialogs"), "false");
    }

    void ExitEndsPastedLines()
    {
        const auto askAndClose = [this] {
            QTest::qWait(50);
            desk->root.Close();
        };
        connect(&desk->root, &chMain::CloseApp, this, askAndClose, Qt::QueuedConnection);
        QApplication::clipboard()->setText("exit\nexecute echo");
        Type("<Ctrl+V><Return>");
        QVERIFY(desk->echo.seen.isEmpty());
    }

    void EndsWhenTheProgramCloses_data()
    {
        QTest::addColumn<QString>("script");
        for (const char *script : {"while 1 {}", "after 60000", "vwait never", "while 1 {catch {puts a}}",
                                   "while 1 {catch {execute echo}}"})
            QTest::newRow(script) << script;
    }
    void EndsWhenTheProgramCloses()
    {
        QFETCH(QString, script);
        connect(&desk->root, &chMain::CloseApp, this,
                [this] { QTimer::singleShot(50, &desk->root, &chMain::Close); });
        QVERIFY(Run("execute close; " + script).startsWith("error: "));
        const qsizetype commands = desk->echo.seen.size();
        QCOMPARE(Run("execute echo"), "error: The program is closing.");
        QCoreApplication::processEvents();
        QCOMPARE(desk->echo.seen.size(), commands);
    }
};

QTEST_MAIN(ConsoleTest)
#include "console_test.moc"
