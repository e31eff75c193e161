#include "config/main_app_cfg_db.h"
#include "debugging/page/design_debugging.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/multi_capture_widget.h"
#include "debugging/script/sce_get_capture_range.h"
#include "debugging/tests/standins/captures_stand_in.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/return_messages.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/script_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/work_for.h"
#include "waveviewer/script/sce_export_waves_base.h"
#include "waveviewer/tests/small_database.h"

#include <QCheckBox>
#include <QDir>
#include <QFileDialog>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QToolButton>
#include <semaphore>

namespace
{

void SetStatus(auto key, const auto &value) { AppVolatileSettings::GetInstance()->SetValue(key, value); }

QStringList Lines(const QString &path) { return TextOf(path).split('\n', Qt::SkipEmptyParts); }

/// The page on a project file, with an appliance whose captures run until the test says otherwise.
struct OpenPage {
    explicit OpenPage(const QString &file)
    {
        if (project.Read(file, true, false) != 0)
            qFatal("The project can't be read.");
        page.SetCfg(&project);
        page.UpdateCfg(false);
        page.SelectCaptureUnitByIndex(1);

        appliance.answer = [this](const QString &request, const CaptureTarget &target) {
            ZemRes result;
            if (!accepts)
                result.AddErr("The probe is busy.", ZemResErr::Error, false);
            else if (request == "start")
                QTimer::singleShot(
                    0, &page, [this, target] { appliance.Report(target, CaptureInfo::WaitingForTrigger); });
            else if (request == "stop")
                appliance.Report(target, CaptureInfo::Idle);
            return result;
        };
    }

    MainAppCfgDB project;
    CapturesStandIn appliance{&project};
    DesignDebugging page{appliance};
    bool accepts = true;
    const ScriptUser top{page.GetScriptCmdHandler(), "design_debugging"};
    const ScriptUser unit = top.In("capture_unit");
    const ScriptUser control = unit.In("capture_control");
    const ScriptUser waves = unit.In("wave_viewer.export_waves");
};

/// The real one belongs to the automation server, which stands above this library.
struct ProgressNotes : SceExportWavesBase {
    void ProgressHandler(short percent) override
    {
        values += percent;
        if (then)
            then();
    }
    QList<short> values;
    std::function<void()> then;
};

} // namespace

/// On the first example: "Counter" has neither counters nor a qualification, "Packets" has both.
class DebuggingScriptTest : public QObject
{
    Q_OBJECT

    QString Path(const QString &name) const { return folder->filePath(name); }
    void Reopen()
    {
        QCOMPARE(open->project.Write(Path("saved.vpf")), 0);
        open = std::make_unique<OpenPage>(Path("saved.vpf"));
        SetProject();
    }
    void SetProject()
    {
        SetStatus(VolatileKeys::ProjectFolder, folder->path());
        SetStatus(VolatileKeys::ProjectName, "my project");
    }

    CfgDBWaveViewer &RecordedWaves() const
    {
        return *open->project.DesignDebugging()
                    ->CaptureUnitSettingsByIndex(0)
                    ->AllDataGroupsSettings()
                    ->DataGroupSettingsByIndex(0)
                    ->WaveViewer();
    }

    const QString noExport = "[-1] Failed to export the database.\n";
    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<OpenPage> open;

private slots:
    void init()
    {
        WorkFor::SetBoxes(false);
        folder = std::make_unique<QTemporaryDir>();
        QVERIFY(QFile::copy(ExampleProject(), Path("example.vpf")) && QDir().mkdir(Path("my project")));
        SetStatus(VolatileKeys::IpValidId, true);
        open = std::make_unique<OpenPage>(Path("example.vpf"));
        SetProject();
    }
    void cleanup() { open.reset(); }

    void FindsTheTab()
    {
        const QSignalSpy shown(&open->page, &DesignDebugging::RequestSelect);
        AS_EXPECTED(open->top.Play({
            {"get select", "Selected design debugging."},
            {"do capture_unit.select \"Multi Capture\"", "Selected capture unit \"Multi Capture\""},
            {"get capture_unit.name", "Multi Capture"},
            {"get capture_unit.data_group.name",
             "[-1] Unknown context \"design_debugging.capture_unit.data_group.name\"\n"
             "Select a capture unit first."},
            {"do capture_unit.select %2", "[-1] Failed to select capture unit %2"},
            {"do capture_unit.select Counter", "Selected capture unit Counter"},
            {"get capture_unit.trigger.selected", "true"},
            {"do capture_unit.qualification.select",
             "[80010901] " + ReturnMessages::GetInstance()->LongMsg(0x80010901)},
            {"do capture_unit.select Packets", "Selected capture unit Packets"},
            {"do capture_unit.qualification.select", "Selected qualification tab."},
            {"get capture_unit.trigger.selected", "false"},
            {"get capture_unit.qualification.selected", "true"},
            {"do capture_unit.trigger.select", "Selected trigger tab."},
            {"get capture_unit.qualification.selected", "false"},
            {"set capture_unit.name x", "?"},
            {"get capture_unit", "?"},
            {"get capture_unit.trigger.and.signal", "?"},
            {"get capture_control.multi_capture.start", "?"},
        }));
        QCOMPARE(shown.size(), 1);
        SetStatus(VolatileKeys::ProjectName, "");
        QVERIFY(open->top("do select").startsWith("[-1] No project defined.\n"));
    }

    void SettingsReachTheProject()
    {
        const QList<ScriptUser::Setting> control = {
            {"data.transfer_mode", "stream", "Set transfer mode to stream."},
            {"data.number_of_captures", "7", "Set number of captures to 7."},
            {"data.samples_per_capture", "5000", "Set samples per capture to 5000."},
            {"data.manual_data_download", "true", "Manual data download : true."},
            {"data.disable_wave_encoding", "true", "Disable wave encoding : true."},
            {"trigger.trigger_position", "33", "Set trigger position to 33."},
            {"trigger.trigger_counter_enable", "true", "Trigger counter enabled : true."},
            {"trigger.trigger_counter_value", "9", "Set trigger counter value to 9."},
            {"trigger.qualification_counter_enable", "true", "Qualification counter enabled : true."},
            {"trigger.qualification_counter_value", "11", "Set qualification counter value to 11."},
            {"trigger.cross_triggering", "Slave", "Set cross-triggering type to 'Slave'."},
            {"auto_export.enable", "true", "Set enable auto export to true."},
            {"auto_export.file_format", "vcd_format", "Set export file format to vcd_format."},
            {"auto_export.radix", "signed_sign_bit", "Set export radix to signed_sign_bit."},
        };
        const QList<ScriptUser::Setting> gates = {
            {"trigger.output.and_invert", "true", "Set AND output inversion to true."},
            {"trigger.output.or_invert", "false", "Set OR output inversion to false."},
            {"trigger.output.combine", "or", "Set combination logic to or."},
            {"trigger.output.combine_invert", "true", "Set combinated output inversion to true."},
            {"trigger.output.qualification", "true", "Enabled output qualification."},
            {"qualification.output.and_invert", "false", "Set AND output inversion to false."},
            {"qualification.output.or_invert", "true", "Set OR output inversion to true."},
            {"qualification.output.combine", "and", "Set combination logic to and."},
            {"qualification.output.qualification", "false", "Disabled output qualification."},
        };
        open->unit("do select Packets");
        AS_EXPECTED(open->control.Set(control) + open->unit.Set(gates));
        Click(*open->page.GetCaptureUnit(), "contiguousTriggerCounter_checkBox"); // no command sets it
        Reopen();
        QVERIFY(open->project.DesignDebugging()
                    ->CaptureUnitSettingsByIndex(1)
                    ->CaptureControlSettings()
                    ->TriggerCounterContiguous());
        QCOMPARE(open->control("get data.manual_data_download"), "false"); // of the other unit
        open->unit("do select Packets");
        AS_EXPECTED(open->control.Get(control) + open->unit.Get(gates));
    }

    void RefusesWhatThePanelDoesntTake()
    {
        AS_EXPECTED(open->control.Play({
            {"set data.transfer_mode both",
             "[-1] Command transfer_mode accepts two paramaters: burst or stream."},
            {"set data.transfer_mode Burst", "Set transfer mode to burst."},
            {"set data.number_of_captures 3", "Set number of captures to 3."},
            {"set data.number_of_captures 0", "[-1] Failed to set number of captures to 0."},
            {"set data.number_of_captures many", "[-1] Failed to set number of captures to many."},
            {"get status.capture", "0 of 3"},
            {"set data.samples_per_capture 64", "Set samples per capture to 64."},
            {"set data.samples_per_capture 100", "[-1] Failed to set samples per capture to 100.\nPossible "
                                                 "in burst mode: 32, 64, 128, 256, 512, 1024."},
            {"get status.capture_samples", "0 of 64"},
            {"set data.manual_data_download 1",
             "[-1] Command manual_data_download accepts two paramaters: true or false."},
            {"set trigger.trigger_counter_enable true", "[-1] Failed to set trigger counter enabled : true.\n"
                                                        "The capture unit was built without this counter."},
            {"set trigger.trigger_counter_value 5", "[-1] Failed to set trigger counter value to 5.\n"
                                                    "The capture unit was built without this counter."},
            {"set trigger.cross_triggering master", "[-1] Cross-triggering type 'master' is invalid."},
            {"set status.status Done", "?"},
        }));
        AS_EXPECTED(open->unit.Play({
            {"set trigger.output.combine nand",
             "[-1] Command combine accepts two paramaters: 'and' or 'or'."},
            {"set trigger.output.or_invert 1",
             "[-1] Command or_invert accepts two paramaters: true or false."},
            {"do select Packets", "Selected capture unit Packets"},
            {"set capture_control.trigger.trigger_counter_value -5", "Set trigger counter value to 1."},
            {"set capture_control.trigger.trigger_counter_value 257", "Set trigger counter value to 256."},
            {"set capture_control.trigger.trigger_counter_value x",
             "[-1] Failed to set trigger counter value to x."},
        }));
    }

    void TakesWholeNumbers_data()
    {
        QTest::addColumn<QString>("number");
        QTest::addColumn<QString>("stored"); // empty for one that is refused
        const std::pair<const char *, const char *> rows[] = {
            {"256", "256"}, {"256.0", "256"}, {"1e3", "1000"}, {"010", "10"}, {"0x10", "16"},
            {"0", "0"},     {"abc", ""},      {"2.5", ""},     {"-1", ""},    {"1e30", ""},
            {"5 6", ""},    {"", ""},         {"nan", ""},     {"0x", ""},    {"99999999999999999999", ""}};
        for (const auto &[number, stored] : rows)
            QTest::newRow(number) << number << stored;
    }
    void TakesWholeNumbers()
    {
        QFETCH(QString, number);
        QFETCH(QString, stored);
        const QString before = open->control("get trigger.trigger_position");
        QCOMPARE(open->control("set trigger.trigger_position " + number),
                 stored.isEmpty() ? "[-1] Failed to set trigger position to " + number + '.'
                                  : "Set trigger position to " + stored + '.');
        QCOMPARE(open->control("get trigger.trigger_position"), stored.isEmpty() ? before : stored);
    }

    void TheRangesHaveTheLastWord()
    {
        open->appliance.ranges = [](const CaptureRangesRequest &) {
            CaptureRangesReply reply;
            reply.setSuccess(true);
            reply.setNrOfCaptures(2);
            reply.setSamplesPerCapture(4096);
            reply.setSamplesPerCaptureList({32, 64});
            reply.setTriggerPosition(4095);
            reply.setTriggerPositionRangeMax(4095);
            return [reply] { return reply; };
        };
        open->page.SessionConnected(true);
        AS_EXPECTED(open->control.Play({
            {"set data.transfer_mode stream", "Set transfer mode to stream."},
            {"set data.samples_per_capture 4000", "Set samples per capture to 4096."},
            {"set data.samples_per_capture 0", "Set samples per capture to 4096."},
            {"set trigger.trigger_position 9000", "Set trigger position to 4095."},
            {"set data.number_of_captures 900", "Set number of captures to 2."},
            {"get trigger.trigger_position", "4095"},
        }));
    }

    void TheRangesAreThoseOfTheSettings()
    {
        const QString usage = "[80029001] " + ReturnMessages::GetInstance()->LongMsg(0x80029001);
        QCOMPARE(open->control("do get_capture_range"), usage);
        open->appliance.ranges = [](const CaptureRangesRequest &request) {
            CaptureRangesReply reply;
            reply.setSuccess(true);
            reply.setNrOfCaptures(2);
            reply.setSamplesPerCapture(request.getSamplesPerCapture());
            reply.setSamplesPerCaptureList({32, 64});
            reply.setTriggerPositionRangeMax(request.getSamplesPerCapture() - 1);
            return [reply] { return reply; };
        };
        open->page.SessionConnected(true);
        open->control("set data.samples_per_capture 64");
        SceGetCaptureRange ranges;
        QCOMPARE(open->control("do get_capture_range", &ranges), "");
        QCOMPARE(ranges.getTriggerPositionRange(), SceGetCaptureRange::Range(0, 63));
        QCOMPARE(ranges.samplesPerCaptureListAt(1), 64);
        QCOMPARE(ranges.samplesPerCaptureListAt(2), ~quint64(0));

        open->page.SessionConnected(false);
        open->control("set data.samples_per_capture 32");
        QCOMPARE(open->control("do get_capture_range", &ranges), "[-1] Failed to get the capture ranges.");
    }

    void AnotherCoreMayComeDuringACommand_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<QString>("refusal"); // ahead of the reason
        for (const char *command :
             {"set capture_unit.capture_control.data.number_of_captures 7",
              "set capture_unit.capture_control.data.samples_per_capture 64",
              "set capture_unit.capture_control.data.transfer_mode stream",
              "get capture_unit.capture_control.trigger.trigger_position",
              "do capture_unit.capture_control.configure", "do capture_unit.capture_control.start"})
            QTest::newRow(command) << command << "[-1] ";
        const char *const multi = "do capture_control.multi_capture.start Counter";
        QTest::newRow(multi) << multi << "[-2] Failed to start captures.\n";
    }
    void AnotherCoreMayComeDuringACommand()
    {
        QFETCH(QString, command);
        QFETCH(QString, refusal);
        for (const bool hasTheUnit : {true, false}) {
            open = std::make_unique<OpenPage>(Path("example.vpf"));
            MainAppCfgDB &project = open->project;
            CfgDBCoreInsertion &next = project.Plan().coreInsertion;
            if (!hasTheUnit)
                next.CaptureUnits()->RemoveCaptureUnit(next.CaptureUnits()->CaptureUnitByIndex(0));
            next.SetUuid(QUuid::createUuid());
            project.FollowCaptureUnits();
            project.States().IsInserted(project.Plan());

            const auto answers = std::make_shared<std::counting_semaphore<>>(0);
            open->appliance.ranges = [answers](const CaptureRangesRequest &) {
                return [answers] { return answers->acquire(), CaptureRangesReply(); };
            };
            open->page.SessionConnected(true);
            open->page.ProjectFileSent();
            QByteArray settled;
            const QObject whileHere;
            QTimer::singleShot(0, &whileHere, [&] {
                open->page.LetGo(true);
                project.FollowCoreToDebug();
                open->page.UpdateCfg(false);
                settled = project.GetByteArray();
                answers->release(100);
            });
            QCOMPARE(open->top(command),
                     refusal + "Meanwhile the project was closed, or has come to another debug core.");
            QCOMPARE(project.GetByteArray(), settled);
            QCOMPARE(open->appliance.requests, QStringList());
        }
    }

    void SaysWhatBecameOfARequest()
    {
        const ScriptUser multi = open->top.In("capture_control.multi_capture");
        SetStatus(VolatileKeys::IpValidId, false);
        SetStatus(VolatileKeys::IpMismatch, QString("It is another core."));
        for (const QString &answer :
             {open->control("do configure"), multi("do single Counter"), multi("do stop")})
            QCOMPARE(answer, "[-1] Zembrel IP is not connected.\nIt is another core.");
        SetStatus(VolatileKeys::IpValidId, true);

        open->accepts = false;
        AS_EXPECTED(open->control.Play({
            {"do configure", "[-2] Failed to configure capture.\nThe probe is busy."},
            {"do start", "[-2] Failed to start capture.\nThe probe is busy."},
            {"do stop", "[-1] Failed to stop capture.\nNo capture is running."},
            {"do download_data", "[-1] Failed to start the download.\nNo capture waits for its download."},
        }));
        QCOMPARE(multi("do start Counter"), "[-2] Failed to start captures.\nThe probe is busy.");

        open->accepts = true;
        AS_EXPECTED(open->control.Play({
            {"do configure", "Configured capture."},
            {"do single", "Started capture."},
            {"get status.status", "Waiting for trigger..."},
            {"do start", "[-1] Failed to start capture because a capture is already running."},
            {"do configure", "[-1] Failed to configure capture because a capture is already running."},
            {"do stop", "Stopped capture."},
        }));
        AS_EXPECTED(multi.Play({
            {"do stop", "Stopped captures."},
            {"do start", "[-2] Failed to start captures.\nNo capture unit was named."},
            {"do start Counter, Packets",
             "[-2] Failed to start captures.\nThere is no capture unit \" Packets\"."},
            {"do start \"Counter,Packets\"", "Started capture."},
            {"do single Counter", "[-1] Failed to start captures because a capture is already running."},
        }));
        open->accepts = false;
        QCOMPARE(multi("do stop"), "[-1] Failed to stop captures.\nThe probe is busy.");

        // Whoever has started them.
        open->accepts = true;
        QCOMPARE(multi("do stop"), "Stopped captures.");
        QCOMPARE(multi("do start Counter"), "Started capture.");
        open->unit("do select Packets");
        *open->project.DesignDebugging()->CaptureUnitSettingsByIndex(1)->getCaptureTarget() =
            CaptureTarget("another", 7, 1);
        QCOMPARE(open->control("do start"), "Started capture.");
        open->appliance.requests.clear();
        QCOMPARE(multi("do stop"), "Stopped captures.");
        QCOMPARE(open->appliance.requests, QStringList({"stop", "stop"})); // each goes where its capture runs
        QVERIFY(!open->page.MultiCapture()->AnyRunning());
        QCOMPARE(open->control("do start"), "Started capture.");
        auto *const stopTicked = open->page.MultiCapture()->findChild<QWidget *>("stopRun_label");
        QTest::mouseClick(stopTicked, Qt::LeftButton);
        QVERIFY(open->page.MultiCapture()->AnyRunning());
        open->page.MultiCapture()->findChildren<QCheckBox *>().at(1)->click();
        QTest::mouseClick(stopTicked, Qt::LeftButton);
        QVERIFY(!open->page.MultiCapture()->AnyRunning());
    }

    void EditsAnEquation()
    {
        const QString badOperation =
            "[-1] Failed to change operation.\nCheck that the operation and trigger value are valid.";
        AS_EXPECTED(
            open->unit.In("trigger.and")
                .Play({
                    {"do remove_all", "Removed all signals."},
                    {"get all_names", "No signals."},
                    {"get signal.operation", "No signals selected."},
                    {"set signal.operation == 1", "[-1] No signals selected."},
                    {"do signal.add x carry x", "[-1] Following signals are not valid trigger signals : x x"},
                    {"do signal.add carry  count[7..0]", "Added signals carry count[7..0]"},
                    {"do signal.add carry laps[6..0]", "Added signals laps[6..0]"},
                    {"get signal.name", "carry laps[6..0]"},
                    {"do signal.select x x", "[-1] Following signals are not valid trigger signals  : x"},
                    {"do signal.select laps[6..0]", "Selected signals laps[6..0]"},
                    {"do signal.remove carry", "Removed selected signals."},
                    {"do signal.select \"carry\"", "Selected signals carry"},
                    {"set signal.enable yes",
                     "[-1] Command enable accepts two paramater values: true or false."},
                    {"set signal.enable false", "Disabled selected signals."},
                    {"do signal.select count[7..0]", "Selected signals count[7..0]"},
                    {"get signal.name", "count[7..0]"},
                    {"set signal.radix hex", "Set selected signals radix to hex."},
                    {"set signal.operation > 5A", "Set operation to >, 5A."},
                    {"set signal.operation == 1FF", badOperation},
                    {"set signal.operation <> 1", badOperation},
                    {"get signal.operation", "\" >, 5A\""},
                    {"set signal.operation ==",
                     "[-1] Command operation has two mandatory and one optional parameters.\n"
                     "The third parameter is only used when triggering on a range.\n"},
                    {"set signal.operation [...] 10 20", "Set operation to [...], 10, 20."},
                    {"set signal.radix dec hex", "Set selected signals radix to dec and hex."},
                }));
        QVERIFY(open->unit("set trigger.and.signal.radix oct")
                    .startsWith("[-1] Command radix has one mandatory"));
        Reopen();
        AS_EXPECTED(open->unit.In("trigger").Play({
            {"get or.all_names", "No signals."},
            {"get and.all_names", "count[7..0] carry"},
            {"do and.signal.select count[7..0] carry", "Selected signals count[7..0] carry"},
            {"get and.signal.enable", "true false"},
            {"do and.signal.select count[7..0]", "Selected signals count[7..0]"},
            {"get and.signal.operation", "\"[...], 16, 20\""},
            {"get and.signal.radix", "\"dec, hex\""},
            {"do or.signal.add laps[6..0]", "Added signals laps[6..0]"},
            {"get or.signal.operation", "\"!=, XX\""}, // the only one that it has there
        }));
    }

    void ConditionsAreAsAsked_data()
    {
        QTest::addColumn<QString>("probe");
        QTest::addColumn<QString>("radix");
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QString>("stored"); // empty for one that is refused
        const auto row = [](const char *probe, const char *radix, const char *operation, const char *stored) {
            QTest::addRow("%s %s %s", probe, radix, operation) << probe << radix << operation << stored;
        };
        row("count[7..0]", "hex", "== 7", "==, X7");
        row("count[7..0]", "hex", "== 5a", "==, 5A");
        row("count[7..0]", "hex", "== 05A", "==, 5A");
        row("count[7..0]", "hex", "== 15A", "");
        row("count[7..0]", "hex", "!= 5A", ""); // not in an AND equation
        row("count[7..0]", "dec", "[...] 10 20", "[...], 10, 20");
        row("count[7..0]", "dec", "[...] 10 256", "");
        row("count[7..0]", "dec", "[...] 10", "");
        row("count[7..0]", "sdec", "> -100", ">, -100");
        row("count[7..0]", "sdec", "== 200", "");
        row("laps[6..0]", "hex", "== 83", "");
        row("laps[6..0]", "hex", "< 80", "");
        row("laps[6..0]", "hex", "< 7F", "<, 7F");
        row("laps[6..0]", "dec", "== 200", "");
        row("laps[6..0]", "bin", "== 1r", "==, XXXXX1R");
        row("carry", "bin", "!= R", "!=, R");
    }
    void ConditionsAreAsAsked()
    {
        QFETCH(QString, probe);
        QFETCH(QString, radix);
        QFETCH(QString, operation);
        QFETCH(QString, stored);
        const ScriptUser equation = open->unit.In("trigger.and");
        equation("do remove_all");
        equation("do signal.add " + probe);
        QCOMPARE(equation("set signal.radix " + radix), "Set selected signals radix to " + radix + '.');
        const QString before = equation("get signal.operation");
        const QString answer = equation("set signal.operation " + operation);
        QCOMPARE(answer.section('\n', 0, 0),
                 stored.isEmpty() ? "[-1] Failed to change operation." : "Set operation to " + stored + '.');
        QString now = equation("get signal.operation");
        QCOMPARE(stored.isEmpty() ? now : now.remove('"').trimmed(), stored.isEmpty() ? before : stored);
    }

    void ABusThatIsMadeAgainKeepsItsCondition()
    {
        const QString file = InProject("examples/first_capture/loose_bits.pcf");
        const QString read =
            QString("do data_group.edit_probes.rename_data_group_probes Counter \"Loose Bits\" \"%1\"")
                .arg(file);
        QCOMPARE(open->unit(read), "Probes successfully updated.");
        AS_EXPECTED(open->unit.In("trigger.and")
                        .Play({
                            {"do signal.add phase[3..0] direction turns[10..0]",
                             "Added signals phase[3..0] direction turns[10..0]"},
                            {"do signal.select turns[10..0]", "Selected signals turns[10..0]"},
                            {"set signal.operation == 123", "Set operation to ==, 123."},
                        }));
        QCOMPARE(open->unit(read), "Probes successfully updated.");
        QCOMPARE(open->unit("do data_group.edit_probes.split_bus 0"), "Split bus phase[3..0] at offset 0.");
        Reopen();
        AS_EXPECTED(open->unit.In("trigger.and")
                        .Play({
                            {"get all_names", "direction turns[10..0]"},
                            {"do signal.select turns[10..0]", "Selected signals turns[10..0]"},
                            {"get signal.operation", "\"==, 123\""},
                        }));
    }

    void EditsProbesByRows()
    {
        const QString badOffset = "[-1] The offset parameters is not a valid positive integer value.";
        AS_EXPECTED(open->unit.In("data_group")
                        .Play({
                            {"do select Loose", "[-1] Failed to select data group Loose."},
                            {"do select \"Loose Bits\"", "Selected data group \"Loose Bits\"."},
                            {"get name", "Loose Bits"},
                            {"do edit_probes",
                             "[-1] Unknown child context 'edit_probes' for local context 'edit_probes'"},
                            {"do edit_probes.join",
                             "[-1] Unknown child context 'join' for local context 'edit_probes'"},
                        }));
        AS_EXPECTED(
            open->unit.In("data_group.edit_probes")
                .Play({
                    {"do make_bus 0 4", "[-1] The make_bus command requires exactly three integer parameters "
                                        ": offset, width and name"},
                    {"do make_bus -1 4 a", badOffset},
                    {"do make_bus x y a",
                     badOffset + "\nThe width parameters is not a valid positive integer value."},
                    {"do make_bus 15 9 a", "[-1] One or more selected probes are not valid."},
                    {"do make_bus 0  14 %2", "Created bus %2 at offset 0 from 14 probes."},
                    {"do make_bus 0 2 a", "[-1] One or more selected probes are already part of a bus."},
                    {"do rename 1 \"my flag\"", "Renamed offset 1 to my flag."},
                    {"do rename 1 \"\"",
                     "[-1] The rename command requires exactly two parameters : offset and name"},
                    {"do split_bus 1", "[-1] The selected probe my flag is not a bus."},
                    {"do rename 9 a", "[-1] The selected probe is not valid."},
                    {"do rename 2 other", "Renamed offset 2 to other."},
                    {"do restore 2", "Restored offset 2 to cu0_dg1_Trig[15]."},
                    {"do make_bus 1 2 pair", "Created bus pair at offset 1 from 2 probes."},
                    {"do split_bus 1", "Split bus pair at offset 1."},
                    {"do get_probes Counter", "[-1] The get_probes command requires exactly two parameters : "
                                              "capture unit name and data group name."},
                    {"do get_probes Nobody x", "[-1] Failed to select capture unit 'Nobody'."},
                    {"do get_probes Packets x", "[-1] Data group 'x' not found"},
                    {"do rename_probes",
                     "[-1] The _rename_probes command requires exactly one parameters : configuration file."},
                }));
        QCOMPARE(open->unit("get name"), "Packets"); // which the last list was asked for
        QVERIFY(open->unit("do data_group.edit_probes.rename_probes missing.pcf").startsWith("[-1] "));
        QCOMPARE(open->unit("get name"), "Counter");

        QVERIFY(
            ReplaceFile(Path("new names.pcf"),
                        "{\"ruvir_actions\": [{\"rename\": {\"ruvir\": \"valid\", \"name\": \"ready\"}}]}"));
        QCOMPARE(
            open->unit(
                QString("do data_group.edit_probes.rename_data_group_probes Packets \"Data Group 1\" \"%1\"")
                    .arg(Path("new names.pcf"))),
            "Probes successfully updated.");
        Reopen();
        QCOMPARE(open->unit("do data_group.edit_probes.get_probes Packets \"Data Group 1\""),
                 "Name,Width,Offset\nready,1,0\nword[2..0],3,1\npacket[11..0],12,4\npayload[15..0],16,16\n");
    }

    void ExportsWhatWasChosen()
    {
        const QString stem = Path("my project/cu0_dg0");
        AS_EXPECTED(open->waves.Set({
            {"samples", "range_of_samples", "Set samples selection to : range_of_samples"},
            {"range", "63-65", "Set range to : 63-65"},
            {"file_format", "comma_separated_value", "Set file format to : comma_separated_value"},
            {"radix", "unsigned_integer", "Set radix to : unsigned_integer"},
            {"output_folder", "/no such", "Set output folder to : /no such"},
            {"file_name", "a b", "Set file name to : a b"},
        }));
        QVERIFY(ReplaceFile(stem + ".rawd", "") && ReplaceFile(stem + ".rawt", ""));
        AS_EXPECTED(open->waves.Play({
            {"set samples 2", "[-1] Failed to set samples selection to : 2"},
            {"set file_format",
             "[-1] Missing parameter.\nThe file_format command requires exactly one parameter."},
            {"set radix binary ", "[-1] Failed to set radix to : binary "},
            {"set file_name", "[-1] Missing parameters.\nCommand file_name requires one paramater."},
            {"do export", noExport + "No waves to export."},
            {"do export SESSION_FOLDER",
             "[-1] Failed to load file " + stem + ".sdf.\nThere is no such file."},
            {"do export_raw SESSION_FOLDER", "[-1] File '" + stem + ".rawi' not found."},
        }));
        QVERIFY(ReplaceFile(stem + ".rawi", "") && WriteSmallDatabase(stem + ".sdf"));
        QCOMPARE(open->waves("do export_raw SESSION_FOLDER"),
                 QString("%1.rawd - %1.rawi - %1.rawt").arg(stem));

        ProgressNotes first;
        QCOMPARE(open->waves("do export SESSION_FOLDER<<<***>>>top/data", &first), stem + ".csv");
        QCOMPARE(Lines(stem + ".csv").join('|'), "# Sample Nr,top/data|# -,4|# -,uint|0,1|1,2|2,2");
        const QList<short> reported = first.values;
        QVERIFY(!reported.isEmpty());

        AS_EXPECTED(open->waves.Play({
            {"do export_raw SESSION_FOLDER", ""},
            {"do export nothing", noExport + "Wave nothing not found.\nNo waves to export."},
            {"set range 299-300", "Set range to : 299-300"},
            {"set range all", "[-1] Invalid syntax, failed to set range to : all"},
            {"do export",
             noExport + "The selected samples are exceeding the last sample number, which is 299."},
            {"set samples visible_samples", "Set samples selection to : visible_samples"},
            {"do export", ""},
            {"set output_folder /no such", "Set output folder to : /no such"},
            {"do export", noExport + "Failed to write file /no such/cu0_dg0.csv: No such file or directory."},
        }));
        QVERIFY(Lines(stem + ".csv").size() > 10);
        QCOMPARE(first.values, reported);
        QCOMPARE(open->unit("get export_waves.samples"), "visible_samples");

        Reopen(); // the choices are kept with the window's
        AS_EXPECTED(open->waves.Play({{"get samples", "visible_samples"},
                                      {"get range", "299-300"},
                                      {"get radix", "unsigned_integer"},
                                      {"get file_name", "cu0_dg0.csv"}}));
    }

    void AnExportWaitsForTheLoadAndNotForTheEnd()
    {
        QVERIFY(WriteSmallDatabase(Path("long.sdf"), 4'000'000));
        open->waves("set file_format comma_separated_value");
        open->waves("set samples all_samples");
        CfgDBWaveViewer &recorded = RecordedWaves();
        recorded.SetSdfFile(Path("long.sdf"), false);
        recorded.SetOpenSdfFile(true);
        open->page.UpdateCfg(false);

        ProgressNotes progress;
        const QSignalSpy freed(&open->page, &DesignDebugging::CoreIsFree);
        bool keepsCore = false;
        progress.then = [&] {
            keepsCore = open->page.KeepsCore();
            open->page.AbortExports();
        };
        QCOMPARE(open->waves("do export SESSION_FOLDER", &progress), noExport + "Data export aborted.");
        QVERIFY(!progress.values.isEmpty() && keepsCore && freed.isEmpty());
        EVENTUALLY_EQUAL(freed.size(), 1);

        // Like one that was still waiting for its database when the program was closed.
        QCOMPARE(open->waves("do export SESSION_FOLDER"), noExport + "The program is being closed.");
    }

    /// The viewer carries out one request after the other, and the one for the file dialog ends with the
    /// dialog.
    void NobodyWaitsBehindAnOpenFileDialog()
    {
        const QString stem = Path("my project/cu0_dg0");
        QVERIFY(WriteSmallDatabase(stem + ".sdf"));
        open->page.show();
        QString answer;
        const DialogUser<QFileDialog> user([&](QFileDialog &) {
            answer = open->waves("do export SESSION_FOLDER");
            CfgDBWaveViewer &recorded = RecordedWaves();
            recorded.SetSdfFile(stem + ".sdf", false);
            recorded.SetOpenSdfFile(true);
            open->page.UpdateCfg(false);
            open->page.SetCfg(&open->project); // the project closes, and with it the dialog
        });
        for (QToolButton *button : open->page.findChildren<QToolButton *>()) {
            if (button->isVisible() && button->toolTip() == "Load signal database")
                QTest::mouseClick(button, Qt::LeftButton);
        }
        EVENTUALLY(user.Came() && !QApplication::activeModalWidget());
        QCOMPARE(answer, "[-1] The wave viewer is still busy with what its user asked for.");

        open->page.UpdateCfg(false);
        open->page.SelectCaptureUnitByIndex(1);
        QVERIFY(open->waves("do export SESSION_FOLDER").startsWith(stem));
    }
};

QTEST_MAIN(DebuggingScriptTest)
#include "debugging_script_test.moc"
