#include "app/dialogs/save_changes_dialog.h"
#include "app/tests/standins/what_is_captured.h"
#include "app/tests/standins/whole_program.h"
#include "appliance/sce_vantel_files.h"
#include "capturetypes/remote_path.h"
#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/work_for.h"
#include "fpga/catalogue/fpga_db.h"
#include "scripting/sce_transfer_project_file.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QSignalSpy>
#include <QTest>

namespace
{

/// In place of an automation client, whose download no server lets fail at a chosen moment.
struct Download : SceGetVantelFile {
    ZemRes Run(VantelIntf *, const QString &fileName) override
    {
        asked += RemotePath::FromName(fileName).path;
        return outcome;
    }

    QStringList asked;
    ZemRes outcome;
};

} // namespace

/// Scripts in the console of the real window.
class ScriptsTest : public QObject
{
    Q_OBJECT

    void Start(bool localServer)
    {
        server = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                   localServer ? QStringList{"--trace"}
                                                               : QStringList{"--appliance"},
                                                   localServer ? ProbeServer::Folder() : QString());
        qputenv(ProbeServer::addressVariable, server->getAddress().toLatin1());
        program = std::make_unique<WholeProgram>(localServer);
        Run("set folder {" + folder->path() + "}");
    }
    QString Run(const QString &line) const { return program->Run(line); }
    /// As a client gives it. The answer is the code in hexadecimal.
    QString Execute(const QString &context, const QStringList &words, ScriptCmdExtension &extension) const
    {
        ScriptCmd cmd("execute", context, words);
        cmd.setScriptCmdExtension(&extension);
        ScriptCmdReply reply;
        program->root->Handle(&cmd, &reply);
        return QString::number(quint32(reply.getErrCode()), 16);
    }
    QString Upload(const QString &name, const QByteArray &content, QString *path = nullptr) const
    {
        SceTransferProjectFile upload;
        upload.setFileName(name);
        upload.Add(content);
        const QString code = Execute("project.transfer", {}, upload);
        if (path)
            *path = upload.getFileName();
        return code;
    }

    /// The first one captures, the second one waits for the probe.
    static QString ReadmeScript(int number = 1)
    {
        return QString(Content(InProject("README.md"))).section("```tcl\n", number).section("```", 0, 0);
    }
    void StartForScript(const QString &script)
    {
        QVERIFY(ReplaceFile("capture.tcl", script.toUtf8()));
        QVERIFY(ReplaceFile("wait.tcl", ReadmeScript(2).toUtf8()));
        Start(true);
        Run("open_project first_capture.vpf");
        const QString answer = Run("source wait.tcl");
        QVERIFY2(!answer.startsWith("error"), qPrintable(answer + program->Log()));
        QCOMPARE(Run("execute vantel.session.ip.valid"), "true");
    }

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<ZpServerProcess> server;
    std::unique_ptr<WholeProgram> program;

private slots:
    void initTestCase() { FpgaDb::GetInstance()->ReadFpgaDb(VivadoStandIn::DeviceDatabase()); }
    void init()
    {
        folder = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/Größe 1");
        qputenv("XDG_DATA_HOME", folder->filePath("data").toLocal8Bit());
        qputenv("XDG_CACHE_HOME", folder->filePath("cache").toLocal8Bit());
        QVERIFY(QFile::copy(ExampleProject(), folder->filePath("first_capture.vpf")));
        QDir::setCurrent(folder->path());
        WorkFor::SetBoxes(true);
    }
    void cleanup()
    {
        program.reset();
        server.reset();
        QDir::setCurrent("/");
    }

    void RunsTheLinesOfTheReadme()
    {
        const QString script = ReadmeScript();
        QVERIFY(script.contains("\nexport_wave\n"));
        StartForScript(script);
        Run("select_debugging_cu Counter; select_debugging_data_group {Loose Bits}"); // as it was left
        const QString answer = Run("source capture.tcl");
        QVERIFY2(!answer.startsWith("error"), qPrintable(answer + program->Log()));
        QCOMPARE(Run("get_stored_samples"), "1024 of 1024");

        const QByteArray table = Content(folder->filePath("counter.csv"));
        QVERIFY2(table.startsWith("# Sample Nr,count[7..0],") && table.contains("\n100,c3,"),
                 table.left(500));
    }

    void NamesTheReasonOfARefusal()
    {
        Start(true);
        Run("dialogs false; open_project first_capture.vpf; set_property context {}");
        EVENTUALLY_EQUAL(Run("execute vantel.session.ip.valid"), "true");
        Run("select_debugging_cu Counter");
        const QString start = "error: Failed to start capture.\n";
        const QString exporting = "error: Failed to export the database.\n";
        const QString refused = " is refused, as the simulator was told.\n";
        const QString steps[][3] = {
            {"--refuse SetCaptureConfig:1", "start_capture", start + "SetCaptureConfig" + refused},
            {"--refuse CaptureStartStop:1", "start_capture", start + "CaptureStartStop" + refused},
            {"--break CaptureStartStop", "start_capture", start + "Network communication error."},
            {"--heal", "export_wave", exporting + "No waves to export."},
            {"--heal",
             "start_capture; while {![string match Done* [get_capture_status]]} {after 100}; "
             "get_exportwave_range; execute export none",
             exporting + "Wave none not found."},
            {"--heal", "set_exportwave_outputfolder /no; export_wave",
             exporting + "Failed to write file /no/"},
        };
        for (const auto &[option, line, answer] : steps) {
            QVERIFY(server->Tell(option));
            QCOMPARE(Run(line).left(answer.size()), answer);
        }
    }

    void ExitEndsTheScriptAndTheProgram()
    {
        StartForScript(ReadmeScript().replace("\nexport_wave\n", "\ncatch {exit 3}\nexport_wave\n"));
        const QSignalSpy closed(program->window.get(), &MainWindow::Closed);
        QCOMPARE(Run("source capture.tcl"), "Exiting...");
        EVENTUALLY_EQUAL(closed.size(), 1); // nothing has asked about the changed project
        QCOMPARE(closed[0][0].toInt(), 3);
        QVERIFY(!QFile::exists("counter.csv"));
    }

    void WhoCancelsTheClosingKeepsTheConsole()
    {
        Start(false);
        Run("open_project first_capture.vpf; add_cu more");
        const QSignalSpy closed(program->window.get(), &MainWindow::Closed);
        const DialogUser<SaveChangesDialog> user([](SaveChangesDialog &question) { question.reject(); });
        QCOMPARE(Run("exit 3"), "Exiting...");
        EVENTUALLY(user.Came());
        QCOMPARE(Run("dialogs false"), "false");
        const WorkFor script(WorkFor::Script);
        program->window->close();
        QCOMPARE(closed.size(), 1);
        QCOMPARE(closed[0][0].toInt(), 0);
    }

    /// With words that fit nothing, so most are refused; but by their own handler.
    void EveryProcedureReachesItsHandler()
    {
        Start(false);
        Run(R"(proc strays {} {
            set strays {}
            foreach name [lsort [array names ::helptext]] {
                if {[info procs $name] eq "" || [regexp {help|_project$|^(arrayval|dialogs)$} $name]} continue
                select_debugging_cu Packets
                catch {$name {*}[lmap parameter [info args $name] {list 1}]} answer
                set unknown [string match {Unknown c*} $answer]
                if {$unknown != ($::shorthelptext($name) eq "Not supported")} {lappend strays $name}
            }
            return $strays
        })");
        QCOMPARE(Run("dialogs false; open_project first_capture.vpf; strays"), "");
    }

    void ProjectCommands()
    {
        Start(false);
        const QString here = folder->path();
        const std::pair<QString, QString> steps[] = {
            {"dialogs false", "false"},
            {"save_project", "error: Failed to save project file ''\nNo project is open."},
            {"get_part", "error: No project defined."},
            {"new_project rtl {} $folder ZP-A", "error: Missing parameters."},
            {"execute new rtl a $folder", "error: Missing parameters."},
            {"new_project RTL a $folder ZP-A", "error: Error: project_type must"},
            {"new_project rtl a $folder zp-a", "error: Error: platform_name must"},
            {"new_project rtl {a b} $folder ZP-A", "error: Error: project_name must not contain spaces"},
            {"new_project rtl a none ZP-A", "error: Error: destination_folder 'none' does not exist."},
            {"new_project rtl a /proc ZP-A", "error: Failed to create rtl project 'a' in folder /proc"},
            {"new_project rtl %2 $folder ZP-A", "Created rtl project '%2' in folder " + here},
            {"project_changed", "false"}, // though the pages have filled in the link
            {"add_cu second; project_changed", "true"},
            {R"(add_cu {x "1"}; set unit [lindex [get_all_cu_names] end]; remove_cu $unit; set unit)",
             R"(x "1")"},
            {"save_project {}", "error: Failed to save project file ''"},
            {"save_project \"$folder/b c\"", "Successfully saved project file '" + here + "/b c'"},
            {"project_changed", "false"},
            {"close_project", "Project closed."},
            {"project_changed", "false"},
            {"open_project \"$folder/b c.vpf\"; get_all_cu_names", "\"Capture Unit 1\" \"second\""},
            {"open_project none.vpf",
             "error: Failed to load project file 'none.vpf'\nNo such file or directory"},
            {"get_capture_status",
             "error: Unknown context \"design_debugging.capture_unit.capture_control.status.status\"\n"
             "Select a capture unit first."},
            {"execute project.transfer", "error: Invalid number of arguments."},
            {"execute project.changed", "error: Command 'execute' is not supported"},
        };
        for (const auto &[line, answer] : steps)
            QCOMPARE(Run(line).left(answer.size()), answer);
    }

    void OnlyARangeHasTwoTriggerValues()
    {
        Start(false);
        Run("dialogs false; open_project first_capture.vpf; select_debugging_cu Packets");
        Run("add_trigger_and_signal {word[2..0]}");
        QCOMPARE(Run("set_trigger_and_operation {[...]} {1 6}"), "Set operation to [...], 1, 6.");
        QVERIFY(Run("set_trigger_and_operation == {1 6}").startsWith("error: Failed to change operation."));
        QCOMPARE(Run("get_trigger_and_operation"), "\"[...], 1, 6\"");
    }

    void AccessesTheRegistersOfTheProbe()
    {
        Start(true);
        Run("dialogs false; open_project first_capture.vpf; set_property context {}");
        EVENTUALLY_EQUAL(Run("execute vantel.session.ip.valid"), "true");
        const std::pair<QString, QString> steps[] = {
            {"execute mmr_wr 10 fffff; execute mmr_wr 10 0 f0; execute mmr_rd 10", "ff0f"},
            {"execute mmr_access_ruvir 1 2 1 0 10 abcde; execute mmr_access_ruvir 1 2 0 0 10 0", "abcde"},
            {"execute mmr_access_ruvir 2 1 0 0 10 7", "0000"},
            {"execute mmr_access_ip 1 2 0 10 ab f; execute mmr_access_ip 1 0 0 10 0", "000b"},
            {"execute mmr_access_ip 1 3 0 10 0", "error: Failed to write register at address 10"},
        };
        for (const auto &[line, answer] : steps)
            QCOMPARE(Run(line), answer);

        // What reaches the probe: the numbers of the request in their order, without those that are 0.
        const auto sent = [this](qsizetype from) {
            QStringList numbers;
            for (const QString &line : server->Output().filter(QRegularExpression("^Mmr")).sliced(from)) {
                for (const QRegularExpressionMatch &number : QRegularExpression(": (\\d+)").globalMatch(line))
                    numbers += QString::number(number.captured(1).toUInt(), 16);
            }
            return numbers.join(' ');
        };
        const char *const accesses[][3] = {
            {"mmr_wr 0x10 FF", "Write register 0x10 with value FF", "10 ff ffff"},
            {"mmr_wr 10 af f0", "Write register 10 with value af and mask f0", "10 af f0"},
            {"mmr_rd 10", "00af", "10"},
            {"mmr_rd", "error: This command takes exactly 1 argument : the register address.", ""},
            {"mmr_wr zz 1", "error: Parameter zz is invalid!", ""},
            {"mmr_wr 10 {} ff", "error: Parameter  is invalid!", ""},
            {"mmr_wr 100000000 1", "error: Parameter 100000000 is invalid!", ""},
            {"mmr_access_ruvir a b 1 c d e", "Write probe register d with value e", "a b 1 c d e ffff"},
            {"mmr_access_ruvir a b 0 c d 7", "000e", "a b c d 7 ffff"},
            {"mmr_access_ip a 2 b c d f", "Write IP register c with value d and mask f", "a 2 b c d f"},
            {"mmr_access_ip a 3 b c d", "error: Failed to write register at address c", "a 3 b c d ffff"},
        };
        for (const auto &[command, answer, numbers] : accesses) {
            const qsizetype before = server->Output().filter(QRegularExpression("^Mmr")).size();
            QCOMPARE(Run(QString("execute ") + command), answer);
            QCOMPARE(sent(before), numbers);
        }
        QVERIFY(server->Tell("--refuse MmrAccess"));
        QCOMPARE(Run("execute mmr_rd bad"), "error: Failed to read register at address bad");
    }

    void WorksWithAnAppliance()
    {
        Start(false);
        const QString address = server->getAddress();
        QCOMPARE(Upload("early.vpf", "x"), "80010001");
        const std::pair<QString, QString> steps[] = {
            {"dialogs false", "false"},
            {"execute vantel.disconnect", "error: Vantel not connected."},
            {"execute vantel.connect " + address, "error: Invalid number of arguments."},
            {"execute vantel.connect nowhere ann", "error: No link found matching IP address nowhere."},
            {"execute vantel.connect " + address + " ann wrong", "error: "},
            {"execute vantel.connect " + address + " ann secret", "Successfully connected to " + address},
            {"execute vantel.session.connect 77", "error: "},
            {"execute vantel.session.connect 1", "Successfully connected to session 1."},
            {"execute vantel.session.disconnect 77", "error: "},
            {"execute vantel.session.disconnect 2", "error: Session 2 is not in use."},
            {"execute vantel.session.disconnect one", "error: Parameter one is invalid!"},
            {"execute vantel.session.reconnect 77", "error: "},
            {"execute vantel.session.reconnect 1", "Successfully reconnected to session 1."},
            {"execute vantel.remove_files", "error: Unknown context"},
            {"execute vantel.get_file a", "error: Invalid number of arguments."},
            {"execute vantel.get_dir_info", "error: Invalid number of arguments."},
        };
        for (const auto &[line, answer] : steps)
            QCOMPARE(Run(line).left(answer.size()), answer);

        QString path;
        const QByteArray project = Content(ExampleProject()) + "<!-- Größe -->";
        QCOMPARE(Upload("a b.vpf", project, &path), "0");
        QCOMPARE(Upload("../out.vpf", "x"), "80010001");
        QCOMPARE(Upload("", "x"), "80010001");
        {
            const SmallDisk full;
            QCOMPARE(Upload("a b.vpf", project + project), "80010004");
        }
        QCOMPARE(Content(path), project);

        QCOMPARE(Run("execute project.open first_capture.vpf; execute vantel.session.ip.connect"), "");
        EVENTUALLY_EQUAL(Run("execute vantel.session.ip.valid"), "true");
        QCOMPARE(Run("execute vantel.session.ip.up"), "up");
        QCOMPARE(Run("execute vantel.session.ip.disconnect"), "");
        QCOMPARE(Run("execute vantel.session.ip.valid"), "true");

        // The user looks at another one meanwhile.
        const ZpServerProcess other({{"ann", "secret"}}, {"--appliance", "--serial", "other"});
        const QHostAddress otherAddress(other.getAddress());
        VantelClient &client = *program->vantel->getVantelClient();
        client.VantelAdd(otherAddress);
        client.DiscoverServers(false, false);
        VtCfgLink *const link = client.getVtCfg()->GetVantel(otherAddress)->GetLink(otherAddress);
        link->setUserName("ann");
        link->setPassword(ZpServerProcess::Digest("secret"));
        QVERIFY(!client.ConnectUser(link).HasError());
        QCOMPARE(client.CurrentLink(), link);

        const QStringList fetchAndRemove = {path, "RemoveFile"};
        Download download;
        download.outcome.AddErr(0x123, "The client has gone.", ZemResErr::Error, false, false);
        QCOMPARE(Execute("vantel.get_file", fetchAndRemove, download), "123");
        QVERIFY(QFile::exists(path));
        download.outcome.Clear();
        QCOMPARE(Execute("vantel.get_file", fetchAndRemove, download), "0");
        QCOMPARE(Execute("vantel.get_file", fetchAndRemove, download), "80029004");
        QCOMPARE(download.asked, QStringList({path, path}));

        QCOMPARE(Upload("a b.vpf", "x"), "0");
        QVERIFY(Run("execute vantel.remove_files /etc/none {" + path + "}").startsWith("error: "));
        QVERIFY(QFile::exists(path));
        QCOMPARE(Run("execute vantel.remove_files {" + path + "}"), "");
        QVERIFY(!QFile::exists(path));

        QCOMPARE(Run("execute vantel.session.disconnect 1"), "Successfully disconnected from session 1.");
        QVERIFY(Run("execute vantel.session.disconnect 0").startsWith("error: "));
        QCOMPARE(Upload("late.vpf", "x"), "80010001");
        QCOMPARE(Run("execute vantel.disconnect"), "Successfully disconnected from " + address + '.');
    }

    /// The current folder follows the project.
    void FindsFilesFromWhereItWasStarted()
    {
        QVERIFY(QDir().mkdir("jobs") && QFile::copy("first_capture.vpf", "jobs/a.vpf"));
        QVERIFY(ReplaceFile("open.tcl", "open_project jobs/a.vpf; pwd"));
        Start(false);
        for (int i = 0; i < 2; ++i)
            QCOMPARE(Run("source open.tcl"), folder->filePath("jobs"));
        QVERIFY(Run("save_project jobs/a.vpf").startsWith("Successfully saved"));
        QVERIFY(ReplaceFile("open.tcl", "set a {that of the project}"));
        QCOMPARE(Run("source open.tcl"), "that of the project");
        QVERIFY(Run("source missing.tcl").startsWith("error: couldn't read file \"missing.tcl\""));
    }

    void ClosesTheWindowUnderARunningScript()
    {
        Start(false);
        const QSignalSpy closed(program->window.get(), &MainWindow::Closed);
        Run("execute close; while 1 {catch {get_property context}}");
        QCOMPARE(closed.size(), 1);
    }
};

QTEST_MAIN(ScriptsTest)
#include "scripts_test.moc"
