#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "config/captures_for_copy.h"
#include "config/current_project.h"
#include "config/waves_of_core.h"
#include "debugging/capture/capture_control.h"
#include "debugging/capture/cu_capture_config.h"
#include "debugging/capture/sent_condition.h"
#include "debugging/tests/standins/captures_stand_in.h"
#include "debugging/tests/standins/debug_project.h"
#include "foundation/post_work.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/read_only_folder.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"

#include <QDirIterator>
#include <QDomDocument>
#include <QRegularExpression>
#include <QTest>
#include <semaphore>
#include <unistd.h>

using namespace std::chrono_literals;

namespace
{

/// Answers the state of each unit from a script: a digit is a state, '!' a failure, 'e' the end of the
/// session, 'h' hangs until it is let go. The last answer repeats. ZpServer can't be made to fail or hang at
/// one given question of one unit.
class ScriptedAppliance : public VantelStandIn
{
public:
    /// At once: the thread sanitizer can't judge Qt's pool.
    void WaitFor(const std::function<void()> &work) override { work(); }

    explicit ScriptedAppliance(std::vector<std::string> scripts = {}) : scripts(std::move(scripts)) {}

    ZemRes CaptureState(const CaptureTarget &target, CaptureInfo &info) override
    {
        const quint32 unit = target.CaptureUnitIndexAt(0);
        const char answer = scripts[unit][std::min(reads[unit]++, scripts[unit].size() - 1)];
        if (answer == 'h')
            letGo.acquire();
        info.setSessionEnded(answer == 'e');
        info.setState(answer == 'e' ? CaptureInfo::Done : CaptureInfo::State(answer - '0'));
        ZemRes result;
        if (answer == '!')
            result.AddErr("No answer.", ZemResErr::Error, false);
        return result;
    }
    ZemRes SetCaptureConfig(const CaptureTarget &, const QByteArray &text,
                            const CaptureConfigVantel *summary) override
    {
        documents.emplace_back().setContent(text);
        summaries += *summary;
        Note("configured");
        return {};
    }
    ZemRes CaptureStart(const CaptureTarget &, bool) override { return Note("started"), ZemRes(); }
    ZemRes DeleteCapture(const CaptureTarget &, bool) override { return Note("deleted"), ZemRes(); }
    void Note(const QString &call)
    {
        calls += call;
        if (call == eventDuring)
            event();
    }

    const std::vector<std::string> scripts;
    std::atomic<size_t> reads[2] = {};
    std::counting_semaphore<> letGo{0};
    QList<QDomDocument> documents;
    QList<CaptureConfigVantel> summaries;
    QStringList calls;
    QString eventDuring;
    std::function<void()> event;
};

struct Listener {
    explicit Listener(const CaptureProgressTracking &tracking)
    {
        QObject::connect(&tracking, &CaptureProgressTracking::Progress,
                         [this](const RunningCapture &capture, const CaptureProgress &progress) {
                             heard += QString::number(capture.captureUnitIndex) + ' ' + progress.StatusText();
                         });
        QObject::connect(&tracking, &CaptureProgressTracking::Log,
                         [this](const QString &text) { heard += text.section(' ', 0, 0); });
    }
    QStringList heard;
};

CaptureTarget Units(const QList<int> &indices)
{
    CaptureTarget target;
    for (const int index : indices)
        target.AddCaptureUnitIndex(index);
    return target;
}

/// These attributes of all elements of this name.
QString Attributes(const QDomDocument &document, const QString &name, const QString &attributes)
{
    QStringList found;
    const QDomNodeList elements = document.elementsByTagName(name);
    for (int i = 0; i < elements.size(); ++i) {
        for (const QString &attribute : attributes.split(' '))
            found += elements.at(i).toElement().attribute(attribute, "none");
    }
    return found.join(' ');
}

} // namespace

Q_DECLARE_METATYPE(std::function<void(DebugProject &)>)

class CaptureTest : public QObject
{
    Q_OBJECT

private slots:
    void WritesTheConfiguration()
    {
        DebugProject project;
        project.AddUnit("wide", {{{"a", 40}}, {{"b", 3}}}).SetNrOfPipes(2);
        project.Settings(0).SetDataGroup(1);
        CfgDBTriggerEquation &either = *project.Triggers(0, 1).TriggerEquation();
        either.OrEquation()->OtherCaptureUnits()->SetEnable(true);
        either.OutputEquation()->SetEnableOrInput(true);
        project.AddUnit("mixed", {{{"bus", 8}, {"data", 5, false}, {"bit", 1}, {"nibble", 4}}})
            .SetStorageQualification(true);
        project.AddCondition(1, 3).SetValue1("A");
        project.AddCondition(1, 2).SetValue1("R");
        project.AddCondition(1, 0).SetEnable(false);
        CfgDBOtherCaptureUnits &others = *project.Trigger(1).OrEquation()->OtherCaptureUnits();
        others.SetEnable(true);
        others.SetCaptureUnitEnable(1);
        project.Control(1).SetOtherCaptureUnitsCommonClock(1);
        project.Control(1).SetTransferMode(CfgDBCaptureControlSettings::Stream);
        project.Control(1).SetSamplesPerSegment(5'000'000'000);

        ScriptedAppliance appliance;
        const CuCaptureConfig writer(&project.Debugged().coreInsertion, project.DesignDebugging(),
                                     &appliance);
        QVERIFY(writer.Write(Units({1, 7, 0})).HasError()); // and goes on
        QCOMPARE(appliance.documents.size(), 2);
        const QDomDocument &mixed = appliance.documents[0];
        QCOMPARE(Attributes(mixed, "Signal", "name offset value1"), "bit 8 R nibble 9 1010");
        QCOMPARE(Attributes(mixed, "OtherCaptureUnits", "enable use invert sync"), "1 1 0 1");
        QCOMPARE(Attributes(mixed, "CaptureUnitConfig", "index nrOfTriggerUnits nrOfProbes nrOfTriggers"),
                 "1 2 18 13");
        QCOMPARE(Attributes(mixed, "Data", "transferMode samplesPerCapture"), "2 5000000000");
        const CaptureConfigVantel &narrow = appliance.summaries[1];
        QCOMPARE(narrow.getSamplesFile(), "cu0_dg1.sdf");
        QCOMPARE(narrow.getDataPadding(), 37);
        QCOMPARE(narrow.getTriggeringLatency(), 21);
        // An AND part without conditions would always hold, so it counts only alone, as in the qualification.
        QCOMPARE(Attributes(appliance.documents[1], "OutputEquation", "enableAndInput enableOrInput"),
                 "0 1 1 0");
    }

    void SendsWhatTheCoreCanDo_data()
    {
        QTest::addColumn<CfgDBCoreInsertion::IpTypes>("ipType");
        QTest::addColumn<bool>("qualifies");
        QTest::addColumn<int>("counterWidth");
        QTest::addColumn<QString>("settings"); // mode, samples, then both counters
        QTest::addColumn<int>("conditions");
        using enum CfgDBCoreInsertion::IpTypes;
        QTest::newRow("all") << StandardIp << true << 8 << "1 64 1 5 1 3" << 1;
        QTest::newRow("no qualification") << StandardIp << false << 8 << "1 64 1 5 0 3" << 0;
        QTest::newRow("extended width") << ExtendedWidthIp << true << 8 << "2 2000 1 5 0 3" << 0;
        QTest::newRow("a narrow counter") << StandardIp << true << 2 << "1 64 1 4 1 3" << 1;
        QTest::newRow("no counter") << StandardIp << true << 0 << "1 64 0 1 0 1" << 1;
    }
    /// The next core may be able to do the rest again.
    void SendsWhatTheCoreCanDo()
    {
        QFETCH(CfgDBCoreInsertion::IpTypes, ipType);
        QFETCH(bool, qualifies);
        QFETCH(int, counterWidth);
        DebugProject project;
        CfgDBCaptureUnit &unit = project.AddUnit("unit", {{{"bit", 1}}});
        project.Debugged().coreInsertion.SetIpType(ipType);
        unit.SetStorageQualification(qualifies);
        unit.SetCounterWidth(counterWidth);
        project.Triggers(0)
            .QualificationEquation()
            ->AndEquation()
            ->AddSignal(std::make_unique<CfgDBEquationSignal>())
            ->SetRuvir(unit.DataGroupByIndex(0)->Ruvir(0)->Ruvir());
        CfgDBCaptureControlSettings &control = project.Control(0);
        control.SetSamplesPerSegmentBurst(64);
        control.SetSamplesPerSegmentStream(2000);
        control.SetTriggerCounterEnable(true);
        control.SetTriggerCounterValue(5);
        control.SetQualificationCounterEnable(true);
        control.SetQualificationCounterValue(3);

        const QByteArray before = project.GetByteArray();
        ScriptedAppliance appliance;
        const CuCaptureConfig writer(&project.Debugged().coreInsertion, project.DesignDebugging(),
                                     &appliance);
        QVERIFY(!writer.Write(Units({0})).HasError());
        const QDomDocument &sent = appliance.documents[0];
        QTEST(Attributes(sent, "Data", "transferMode samplesPerCapture") + ' ' +
                  Attributes(sent, "TriggerAndQualification",
                             "triggerCounterEnable triggerCounterValue qualificationCounterEnable "
                             "qualificationCounterValue"),
              "settings");
        QTEST(int(sent.elementsByTagName("Signal").size()), "conditions");
        QCOMPARE(project.GetByteArray(), before);
    }

    /// The probe compares without a sign: whatever is typed, it must hold for the same values.
    void SignedComparisonsHoldForTheSameValues()
    {
        using enum TriggerOperation;
        const auto compare = [](TriggerOperation operation, int value, int first, int second) {
            switch (operation) {
            case Greater:
                return value > first;
            case Less:
                return value < first;
            case GreaterOrEqual:
                return value >= first;
            case LessOrEqual:
                return value <= first;
            default:
                return (value >= first && value <= second) == (operation == InRange);
            }
        };
        DebugProject project;
        project.AddUnit("unit", {{{"five", 5}}});
        CfgDBEquationSignal &typed = project.AddCondition(0, 0);
        typed.SetValue1Radix(TriggerRadix::SignedDecimal);
        for (const TriggerOperationRow &row : triggerOperations) {
            if (!row.ComparesSizes())
                continue;
            typed.SetOperation(row.value);
            for (int first = -16; first < 16; ++first) {
                typed.SetValue1(QString::number(first));
                for (int second = -16; second < (row.IsRange() ? 16 : -15); ++second) {
                    typed.SetValue2Radix(TriggerRadix::SignedDecimal);
                    typed.SetValue2(QString::number(second));
                    const SentCondition sent(typed);
                    int times = 0;
                    for (int value = -16; value < 16; ++value) {
                        const bool holds = compare(row.value, value, first, second);
                        times += holds;
                        QVERIFY2(compare(sent.operation, value & 31, sent.value1.toInt(nullptr, 2),
                                         sent.value2.toInt(nullptr, 2)) == holds,
                                 qPrintable(QString("%1 for %2 %3 %4")
                                                .arg(value)
                                                .arg(row.symbol)
                                                .arg(first)
                                                .arg(second)));
                    }
                    QCOMPARE(sent.CanBe(true), times > 0);
                    QCOMPARE(sent.CanBe(false), times < 32);
                }
            }
        }
    }

    /// So 1 is more than 0 in every radix.
    void ASingleBitHasNoSign()
    {
        DebugProject project;
        project.AddUnit("unit", {{{"bit", 1}}});
        CfgDBEquationSignal &typed = project.AddCondition(0, 0);
        typed.SetOperation(TriggerOperation::Greater);
        typed.SetValue1("0");
        typed.SetValue1Radix(TriggerRadix::SignedDecimal);
        const SentCondition sent(typed);
        QCOMPARE(sent.operation, TriggerOperation::Greater);
        QCOMPARE(sent.value1, "0");
    }

    void SendsSignedComparisons_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("sent");
        for (const auto &[typed, sent] : {std::pair{" >,-5,sdec", "7 10000000 11111011"},
                                          {" >,5,sdec", "6 00000110 01111111"},
                                          {" <,0,sdec", "4 10000000"},
                                          {">=,-128,sdec", "4 00000000"},
                                          {" >,127,sdec", "3 00000000"},
                                          {"[...],-5,sdec,10,sdec", "7 00001011 11111010"},
                                          {"[...],-5,sdec,0A,hex", "7 00001011 11111010"},
                                          {"==,-5,sdec", "0 11111011"},
                                          {" >,X,sdec", "2 XXXXXXXX"},
                                          {" >,FB,hex", "2 11111011"}})
            QTest::newRow(typed) << typed << sent;
    }
    void SendsSignedComparisons()
    {
        QFETCH(QString, typed);
        QFETCH(QString, sent);
        DebugProject project;
        project.AddUnit("unit", {{{"a", 8}, {"b", 8}}});
        const auto set = [](CfgDBEquationSignal &condition, const QStringList &parts) {
            const auto *row =
                std::ranges::find(triggerOperations, parts[0], [](auto &row) { return QString(row.symbol); });
            condition.SetOperation(row->value);
            condition.SetValue1(parts[1]);
            condition.SetValue1Radix(TriggerRadixOf(parts[2]).value());
            condition.SetValue2(parts.value(3, "XX"));
            condition.SetValue2Radix(TriggerRadixOf(parts.value(4, "hex")).value());
        };
        set(project.AddCondition(0, 0), typed.split(','));
        const QByteArray before = project.GetByteArray();
        ScriptedAppliance appliance;
        const CuCaptureConfig writer(&project.Debugged().coreInsertion, project.DesignDebugging(),
                                     &appliance);
        QVERIFY(!writer.Write(Units({0})).HasError());
        QVERIFY(Attributes(appliance.documents[0], "Signal", "operation value1 value2").startsWith(sent));
        QCOMPARE(project.GetByteArray(), before);

        // The unit has one comparator for ranges. What was typed as two of them is sent as before.
        set(project.AddCondition(0, 1), {"[...]", "1", "hex", "2", "hex"});
        ZemRes second = writer.Write(Units({0}));
        const bool clash = (sent[0] == '6' || sent[0] == '7') && !typed.startsWith('[');
        QCOMPARE(second.getErrMsgs(true).contains("concurrent range operators.\na, b"), clash);
        QCOMPARE(appliance.documents.size(), clash ? 1 : 2);
    }

    void SaysWhyATriggerCantCome_data()
    {
        QTest::addColumn<std::function<void(DebugProject &)>>("setUp");
        QTest::addColumn<QString>("reason");
        const auto row = [](const char *name, const std::function<void(DebugProject &)> &setUp,
                            const QString &reason) { QTest::newRow(name) << setUp << reason; };
        const auto others = [](CfgDBAndOrEquation &equation, int use, int invert = 0) {
            equation.OtherCaptureUnits()->SetEnable(true);
            equation.OtherCaptureUnits()->SetCaptureUnitEnable(use);
            equation.OtherCaptureUnits()->SetCaptureUnitInvert(invert);
        };
        const auto compare = [](CfgDBEquationSignal &condition, TriggerOperation operation,
                                const QString &value) {
            condition.SetOperation(operation);
            condition.SetValue1(value);
        };
        const auto noCondition = [](const char *clicks, const char *equation = "trigger") {
            return QString(
                       "no active %1 condition (to capture anyway, click %2 in the %1's \"Output Equation\")")
                .arg(equation, clicks);
        };
        const QString noValue = "no value meets the condition of count[7..0]";
        using enum TriggerOperation;
        row(
            "as new", [](DebugProject &) {}, "");
        row(
            "both inputs off", [](DebugProject &p) { p.Output().SetEnableAndInput(false); },
            noCondition("the gate of the AND equation"));
        row(
            "both off and inverted",
            [](DebugProject &p) {
                p.Output().SetEnableAndInput(false);
                p.Output().SetInvertCombined(true);
            },
            noCondition("the gate of the AND equation, then the way round the inverter"));
        row(
            "no unit chosen",
            [=](DebugProject &p) {
                p.Output().SetEnableOrInput(true);
                others(*p.Trigger(0).OrEquation(), 0);
            },
            noCondition("the gate of the OR equation"));
        row(
            "only an empty OR equation",
            [](DebugProject &p) {
                p.Output().SetEnableAndInput(false);
                p.Output().SetEnableOrInput(true);
            },
            noCondition("the gate of the AND equation, then the gate of the OR equation"));
        row(
            "always, but inverted", [](DebugProject &p) { p.Output().SetInvertAndInput(true); },
            noCondition("the way round the inverter"));
        row(
            "either of the gates",
            [](DebugProject &p) {
                p.Output().SetEnableOrInput(true);
                p.Output().SetCombineWithAnd(false);
            },
            "");
        row(
            "above the highest", [=](DebugProject &p) { compare(p.AddCondition(0, 0), Greater, "FF"); },
            noValue);
        row(
            "inverted, and always",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), GreaterOrEqual, "00");
                p.Output().SetInvertAndInput(true);
            },
            noValue);
        row(
            "inverted, and not always",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), GreaterOrEqual, "01");
                p.Output().SetInvertAndInput(true);
            },
            "");
        row(
            "an empty part beside it",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), Greater, "FF");
                p.Output().SetEnableOrInput(true);
            },
            noValue);
        row(
            "switched off",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), Greater, "FF");
                p.Trigger(0).AndEquation()->EquationSignals()[0]->SetEnable(false);
            },
            "");
        row(
            "a unit that doesn't run", [=](DebugProject &p) { others(*p.Trigger(0).AndEquation(), 2); },
            "start Packets together with it");
        row(
            "unless it triggers", [=](DebugProject &p) { others(*p.Trigger(0).AndEquation(), 2, 2); }, "");
        row(
            "slave",
            [](DebugProject &p) {
                p.Output().SetEnableAndInput(false);
                p.Control(0).SetCrossTriggerMode(CfgDBCaptureControlSettings::Slave);
            },
            "");
        row(
            "stores nothing",
            [=](DebugProject &p) {
                p.Unit(0).SetStorageQualification(true);
                auto condition = std::make_unique<CfgDBEquationSignal>();
                condition->SetRuvir(p.Unit(0).DataGroupByIndex(0)->Ruvir(0)->Ruvir());
                compare(*condition, Less, "00");
                p.Triggers(0).QualificationEquation()->AndEquation()->AddSignal(std::move(condition));
            },
            noValue);
        row(
            "stores nothing without a condition",
            [](DebugProject &p) {
                p.Unit(0).SetStorageQualification(true);
                p.Triggers(0).QualificationEquation()->OutputEquation()->SetInvertAndInput(true);
            },
            noCondition("the way round the inverter", "qualification"));
    }
    void SaysWhyATriggerCantCome()
    {
        QFETCH(std::function<void(DebugProject &)>, setUp);
        QFETCH(QString, reason);
        DebugProject project;
        project.AddUnit("Counter", {{{"count[7..0]", 8}}});
        project.AddUnit("Packets", {{{"valid", 1}}});
        setUp(project);

        ScriptedAppliance appliance({"9", "9"});
        CaptureControl control(&project, &appliance, noWaves);
        QStringList warnings;
        connect(&control, &CaptureControl::Log, this,
                [&](const QString &text, quint32 type) { warnings += QString::number(type) + ' ' + text; });
        control.Start(Units({0}), true); // at once
        QCOMPARE(warnings, QStringList());
        control.Start(Units({0}), false);
        const QString text = QString("Capture unit \"Counter\" can't trigger: %1.").arg(reason);
        QCOMPARE(warnings, reason.isEmpty() ? QStringList()
                                            : QStringList(QString::number(LogMessage::Warning) + ' ' + text));
        warnings.clear();
        control.Start(Units({0, 1}), false);
        QCOMPARE(warnings.isEmpty(), reason.isEmpty() || reason.startsWith("start"));

        if (!reason.contains("click"))
            return;
        CfgDBOutputEquation &output =
            *(reason.contains("qualification") ? project.Triggers(0).QualificationEquation()
                                               : project.Triggers(0).TriggerEquation())
                 ->OutputEquation();
        if (reason.contains("AND equation"))
            output.SetEnableAndInput(!output.EnableAndInput());
        if (reason.contains("OR equation"))
            output.SetEnableOrInput(!output.EnableOrInput());
        if (reason.contains("inverter")) {
            output.SetInvertAndInput(false);
            output.SetInvertCombined(false);
        }
        warnings.clear();
        control.Start(Units({0}), false);
        QCOMPARE(warnings, QStringList());
    }

    void SaysWhenAWaitingCaptureIsEdited_data()
    {
        QTest::addColumn<std::function<void(DebugProject &)>>("edit");
        QTest::addColumn<bool>("matters");
        const auto row = [](const char *name, bool matters, const std::function<void(DebugProject &)> &edit) {
            QTest::newRow(name) << edit << matters;
        };
        const auto condition = [](DebugProject &p) {
            return p.Trigger(0).AndEquation()->EquationSignals()[0];
        };
        row("a value", true, [=](auto &p) { condition(p)->SetValue1("5B"); });
        row("a gate", true, [](auto &p) { p.Output().SetInvertCombined(true); });
        row("a counter", true, [](auto &p) { p.Control(0).SetTriggerCounterEnable(true); });
        row("nothing", false, [](auto &) {});
        row("the same value", false, [=](auto &p) {
            condition(p)->SetValue1("90");
            condition(p)->SetValue1Radix(TriggerRadix::Decimal);
        });
        row("a condition that is off", false,
            [](auto &p) { p.Trigger(0).AndEquation()->EquationSignals()[1]->SetValue1("1"); });
        row("a name", false, [](auto &p) { p.Debugged().probes.Rename(1, "renamed"); });
        row("another data group", false, [](auto &p) { p.Settings(0).SetDataGroup(1); });
        row("another unit", false, [](auto &p) { p.Control(1).SetTriggerCounterEnable(true); });
        row("its memory", false, [](auto &p) { p.Control(0).SetCaptureMemory(5); });
    }
    void SaysWhenAWaitingCaptureIsEdited()
    {
        QFETCH(std::function<void(DebugProject &)>, edit);
        QFETCH(bool, matters);
        DebugProject project;
        project.AddUnit("Counter", {{{"count", 8}, {"carry", 1}}, {{"other", 8}}}).SetCounterWidth(8);
        project.AddUnit("Packets", {{{"valid", 1}}}).SetCounterWidth(8);
        project.AddCondition(0, 0).SetValue1("5A");
        project.AddCondition(0, 1).SetEnable(false);
        CapturesStandIn captures(&project);
        QStringList told;
        connect(&captures, &UnitCaptures::Log, this, [&](const QString &text) { told += text; });
        captures.At(0)->Started();
        captures.Report(Units({0}), CaptureInfo::WaitingForTrigger);
        QCOMPARE(told, QStringList());
        edit(project);
        for (int i = 0; i < 2; ++i)
            captures.Report(Units({0}), CaptureInfo::WaitingForTrigger);
        QCOMPARE(told.size(), matters ? 1 : 0);
        QVERIFY(!matters || told[0].startsWith("Capture unit \"Counter\" still waits"));
    }

    void StartsNothingForAnotherCore_data()
    {
        QTest::addColumn<QString>("event"); // during which the FPGA reports a core without the unit
        QTest::addColumn<QString>("calls");
        QTest::newRow("configuration") << "configured"
                                       << "configured";
        QTest::newRow("start") << "started"
                               << "configured started deleted";
    }
    void StartsNothingForAnotherCore()
    {
        QFETCH(QString, event);
        QFETCH(QString, calls);
        DebugProject project;
        project.AddUnit("first", {{{"a"}}});
        project.AddUnit("second", {{{"b"}}});
        project.InsertCore();
        ScriptedAppliance appliance({"9", "9"});
        appliance.eventDuring = event;
        appliance.event = [&] {
            CfgDBCaptureUnits &units = *project.Plan().coreInsertion.CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(1));
            project.InsertCore();
        };
        CaptureControl control(&project, &appliance, noWaves);
        QCOMPARE(ReasonOf(control.Start(Units({1}), false)),
                 "Meanwhile the project was closed, or has come to another debug core.");
        QCOMPARE(appliance.calls.join(' '), calls);
        QCOMPARE(appliance.reads[1], 0);
    }

    void WavesComeToTheCoreThatHasCapturedThem_data()
    {
        using Event = std::function<void(DebugProject &)>;
        QTest::addColumn<bool>("inserted"); // else the plan is what debugging works with
        QTest::addColumn<Event>("meanwhile");
        QTest::addColumn<QString>("place");
        const auto row = [](const char *name, const Event &meanwhile) {
            QTest::newRow(name) << true << meanwhile << "1.1";
        };
        const auto planOtherUnits = [](DebugProject &p) {
            CfgDBCaptureUnits &units = *p.Plan().coreInsertion.CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
            p.FollowCaptureUnits();
            units.AddCaptureUnit(true);
            p.FollowCaptureUnits();
        };
        const auto restoreLast = [](DebugProject &p) { p.RestoreArchive(p.Archives()->NrOfArchives() - 1); };
        row("nothing", [](DebugProject &) {});
        row("other units planned", planOtherUnits);
        row("next core loaded", [=](DebugProject &p) { planOtherUnits(p), p.InsertCore(); });
        row("next core without this unit", [](DebugProject &p) {
            CfgDBCaptureUnits &units = *p.Plan().coreInsertion.CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(1));
            p.FollowCaptureUnits(), p.InsertCore();
        });
        row("idea archived", [=](DebugProject &p) { planOtherUnits(p), p.States().AddSnapshotOfPlan(); });
        row("idea restored",
            [=](DebugProject &p) { planOtherUnits(p), p.States().AddSnapshotOfPlan(), restoreLast(p); });
        row("snapshot of the core restored",
            [=](DebugProject &p) { p.States().AddSnapshot(p.States().Debugged()), restoreLast(p); });
        row("units made anew, and restored", [=](DebugProject &p) {
            for (const int unit : {0, 1}) // with other ids, but else the same
                p.Plan().coreInsertion.CaptureUnits()->CaptureUnitByIndex(unit)->SetId(unit + 2);
            p.FollowCaptureUnits(), p.States().AddSnapshotOfPlan(), restoreLast(p);
        });
        row("only a snapshot is left", [=](DebugProject &p) {
            const CoreId core = p.States().DebuggedCore();
            p.States().AddSnapshot(p.States().Debugged());
            planOtherUnits(p), p.InsertCore();
            p.Archives()->RemoveArchive(p.Archives()->IndexOfCore(core, MainAppCfgArchive::Kind::Record));
        });
        QTest::newRow("no core yet") << false << Event(planOtherUnits) << "0.1";
    }
    void WavesComeToTheCoreThatHasCapturedThem()
    {
        QFETCH(bool, inserted);
        QFETCH(std::function<void(DebugProject &)>, meanwhile);
        QFETCH(QString, place);
        const QTemporaryDir folder;
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFolder, folder.path());
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectName, "project");
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                     folder.filePath("project.vpf"));
        const QString name = folder.filePath("project_cu1_dg1"); // every core has the same place
        const auto placesOfWaves = [&](const ProjectSections &state) {
            QStringList places;
            for (int unit = 0; unit < state.designDebugging.NrOfCaptureUnits(); ++unit) {
                const CfgDBAllDataGroupsSettings &groups =
                    *state.designDebugging.CaptureUnitSettingsByIndex(unit)->AllDataGroupsSettings();
                for (int group = 0; group < groups.NrDataGroupsSettings(); ++group) {
                    if (groups.DataGroupSettingsByIndex(group)->WaveViewer()->SdfFile().startsWith(name))
                        places += QString("%1.%2").arg(unit).arg(group);
                }
            }
            return places.join(' ');
        };
        const auto snapshots = [](const DebugProject &project) {
            QList<ProjectSections> all;
            for (int i = 0; i < project.Archives()->NrOfArchives(); ++i) {
                if (const MainAppCfgArchive &archive = *project.Archives()->Archive(i); !archive.IsRecord())
                    all += archive.Sections();
            }
            return all;
        };

        for (const bool fails : {false, true}) {
            QFile::remove(name + ".rsdf"); // else it would lead to another project's
            DebugProject project;
            project.AddUnit("first", {{{"a"}}, {{"b"}}});
            project.AddUnit("second", {{{"c"}}, {{"d"}}});
            const CoreId core = inserted ? project.InsertCore() : CoreId();
            project.Reopen();
            project.Settings(1).SetDataGroup(1);
            VantelStandIn appliance;
            appliance.files["out/cu1_dg1.sdf"] = "waves";
            project.Settings(1).SetVantelIntf(&appliance);
            project.DesignDebugging()->WaveViewers()[3]->SetSdfFile(name + ".rsdf",
                                                                    true); // of an earlier capture

            CapturesStandIn captures(&project);
            const std::shared_ptr<UnitCapture> capture = captures.At(1);
            capture->Started();
            meanwhile(project);
            CaptureInfo done;
            done.setState(CaptureInfo::Done);
            done.setOutputFolder("out");
            done.setTransferAborted(fails);
            const QList<ProjectSections> before = snapshots(project);
            capture->Report(done);
            QVERIFY(snapshots(project) == before);
            QCOMPARE(capture->LastReport().has_value(), (project.States().Core() != nullptr) == inserted &&
                                                            project.Debugged().coreInsertion.Id() == core);

            project.LoadCore(core);
            FindWaves(project.States());
            QVERIFY(capture->LastReport()->getDone());
            QCOMPARE(placesOfWaves(project.States().Debugged()), place);
            const QList<CfgDBWaveViewer *> waves = project.DesignDebugging()->WaveViewers();
            QCOMPARE(std::ranges::any_of(waves, &CfgDBWaveViewer::IsOutdated), fails);
            if (fails)
                continue;
            QVERIFY(!inserted || placesOfWaves(project.Plan()).isEmpty());
            for (int i = 0; i < project.Archives()->NrOfArchives(); ++i) {
                const ProjectSections &state = project.Archives()->Archive(i)->Sections();
                QVERIFY(state.coreInsertion.Id() == core || placesOfWaves(state).isEmpty());
            }
        }
    }

    /// A capital letter loads a core and captures, a small one only loads it.
    ///   -  captures without waves
    ///   /  the files of a capture are lost, and the disk is full
    ///   ~  the project's folder can't be written
    ///   .  saves the project
    ///   !  opens it again as it was saved
    ///   &  opens a copy of its file
    ///   l  opens a copy of the whole project, whose capture folder is a link
    ///   ^  saves the project under the same name one folder up, and goes on with that
    ///   m  renames the project's folder, and saves the project there
    ///   n  renames the project together with its capture folder, and opens it there
    ///   o  has the first version of the project file in place, and the next time this one again
    ///   :  brings a capture of another project to the capture folder
    ///   #  goes to the other window, which opens the project as it was saved
    ///   [  has the saved project and its capture look as the first versions have left them
    ///   k  kills the program while it gives such a capture its own name
    ///   +  archives the present state
    ///   *  restores that
    ///   %  inserts the core from the cache with other nets, and archives what it was until then
    ///   x  removes all archives
    ///   =  opens a file in the viewer: the same core's capture from a copy of the project
    ///   i  imports a file to the usual name of the capture
    ///   c  copies the project's folder in a way that has files for links
    ///   f  a former project of this name has left a capture
    ///   (  kills the program while the next capture comes to its place
    ///   )  has a third window take the name of the next capture, which ends at the same time
    ///   ?  removes the record of core b, without saving
    ///   >  sets the clock back
    ///   2  copies the files of the capture by hand
    void EachCoreShowsItsLastCapture_data()
    {
        QTest::addColumn<bool>("localServer");
        QTest::addColumn<QString>("name");
        for (const char *steps :
             {"ABab",       "ABAb",      "ABCBabc",   "AB.!ab",   "A.B!ab",   ".AB!ab",       ".A!B!a.!b",
              "AB.A!ba",    "A.BA!B!ab", ".A!.b!a",   "A-.!a",    "A.-B!aba", "A-Ba-A!ba",    "A+A*",
              "A+AA*B.!ab", "A+.A!*a",   "A+AB*ba",   "A/a",      "A/Ba",     "a=.!a",        "a=.A!a",
              "a=+A*.!a",   "a+A*B.!ab", "A+.AB!a",   "A+A*x.!a", "A+/*.!a",  "A~a",          "A~Ba",
              "A~.!aA",     "A#A#aA#a",  "A#AA#AA#a", "A.#BA#a",  "A+A.#*#a", "A+A.#*A#aA#a", "A-#A#a",
              "A>)Aa",      ".BA?A!b"}) {
            QTest::addRow("%s", steps) << true << "project";
            QTest::addRow("%s on an appliance", steps) << false << "project";
        }
        for (const char *steps : {"A+.xA!*a",   "AB.&abA",  "A.A&aA",   "A.^A#aA#a", "A^AA#a",  "A.^A#A#.!a",
                                  "Ai!aA",      "A.c!aA",   "A(!a",     "A(!Aa",     "f!A",     "A.[!.!a",
                                  "A.[!.!Aa",   "A.[!A!a",  "A.[!B!a",  "A.[!#A#a",  "A.A[!a",  "A.[!A.AA",
                                  "A.[k!A!a",   "A>+Aa",    "A>+A*.!a", ">.B!b",     "A2AA.!a", "A%A.!a*",
                                  "A.^A>#A^!a", "A+Bm!ba*", "An!aA",    "A.BnAn!ba", "A-na",    "A+.nxA!*a",
                                  "A2nAA.!a",   "A~.naA",   "AnAn!a",   "ABn!ab",    "A:!A.A",  "AD!a^d"})
            QTest::addRow("%s", steps) << true << "project";
        for (const char *steps : {"A.lAA#a", "A+A.oAAo*", "AAA.AAA leaves 2", "AA!AA.!AAA.A leaves 2",
                                  "A+A.x. leaves 1", "D.D.^ leaves 3"})
            QTest::addRow("%s", steps) << true << "project";
        QTest::addRow("AB with a long name") << true << QString(215, 'p');
    }
    void EachCoreShowsItsLastCapture()
    {
        QFETCH(bool, localServer);
        QFETCH(QString, name);
        const QTemporaryDir folder;
        const QString path = folder.filePath(name + '/' + name + ".vpf");
        QMap<char, CoreId> cores;
        {
            DebugProject project;
            project.AddUnit("unit", {{{"a"}}, {{"b"}}});
            for (const char letter : {'a', 'b', 'c'})
                cores[letter] = project.InsertCore();
            project.Plan().coreInsertion.SetUuid(QUuid::createUuid());
            QVERIFY(project.States().IsInserted(project.Plan())); // nobody has debugged with it
            cores['d'] = project.Plan().coreInsertion.Id();
            QVERIFY(QDir().mkpath(folder.filePath(name)));
            QCOMPARE(project.Write(path), 0);
        }
        struct Expected {
            char core = 0;
            QMap<char, QByteArray> lastCapture;
            QMap<char, bool> isOutdated;
            std::pair<char, QByteArray> archived;
        };
        struct Window {
            CurrentProject project;
            CapturesStandIn captures{project.Cfg()};
            Expected expected;
        };
        Window windows[2];
        Window *window = windows;
        VantelStandIn appliance;
        Expected saved;
        const auto open = [&](const QString &file) {
            window->captures.LetGo();
            QCOMPARE(window->project.Open(file, true), 0);
            window->project.Cfg()->SetLocalServer(localServer);
        };
        const auto waves = [&] { return window->project.Cfg()->DesignDebugging()->WaveViewers()[1]; };
        open(path);

        const auto saveAs = [&](const QString &copy) {
            CapturesForCopy captures(copy);
            if (captures.Choose(window->project.Cfg()->States()))
                QCOMPARE(captures.Copy([](int) {}), "");
            captures.Refer(window->project.Cfg()->States());
            QCOMPARE(window->project.Save(copy), 0);
            captures.Keep();
        };

        int count = 0;
        QMap<QString, QByteArray> onAppliance; // by the reference
        QString taken;
        QByteArray otherVersion = Content(path);
        std::shared_ptr<QFile> thirdWindow;
        const QByteArray steps = QByteArray(QTest::currentDataTag()).split(' ').first();
        for (const char step : steps) {
            CurrentProject &project = window->project;
            MainAppCfgDB &cfg = *project.Cfg();
            auto &[core, lastCapture, isOutdated, archived] = window->expected;
            const QString present = project.FilePath(), besideIt = present.chopped(qsizetype(strlen(".vpf"))),
                          capturesHere = CaptureFolder(present) + '/' + QFileInfo(besideIt).fileName();
            if (step == '.') {
                QCOMPARE(project.Save(present), 0);
                saved = window->expected;
                continue;
            }
            if (step == '!') {
                open(present);
                continue;
            }
            if (step == '&') {
                const QString copy = folder.filePath(name + "/copy.vpf");
                QVERIFY(QFile::copy(path, copy));
                open(copy);
                lastCapture = saved.lastCapture; // later ones are the original's
                continue;
            }
            if (step == 'l') {
                const QString disk = folder.filePath("disk"), copy = folder.filePath("copy/" + name);
                QVERIFY(QDir().rename(besideIt, disk) && QFile::link(disk, besideIt));
                QVERIFY(QDir().mkpath(folder.filePath("copy")) && QFile::link(disk, copy));
                QVERIFY(QFile::copy(present, copy + ".vpf"));
                open(copy + ".vpf");
                continue;
            }
            if (step == 'm') {
                const QString moved = QFileInfo(present).path() + "_moved";
                QVERIFY(QDir().rename(QFileInfo(present).path(), moved));
                saveAs(moved + '/' + name + ".vpf");
                continue;
            }
            if (step == 'n') {
                const QString renamed = besideIt + " & Co"; // as a description can't name it plainly
                QVERIFY(QDir().rename(besideIt, renamed) && QFile::rename(present, renamed + ".vpf"));
                open(renamed + ".vpf");
                continue;
            }
            if (step == 'o') {
                const QByteArray aside = Content(path);
                WriteFile(path, std::exchange(otherVersion, aside));
                open(path);
                continue;
            }
            if (step == '^') {
                saveAs(folder.filePath(name + ".vpf"));
                continue;
            }
            if (step == '#') {
                window = window == windows ? windows + 1 : windows;
                if (window->project.FilePath().isEmpty()) {
                    window->expected = windows->expected;
                    if (present != path) // it is a copy
                        window->expected.lastCapture = {{core, "A1"}};
                    open(path);
                }
                AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                             window->project.FilePath());
                continue;
            }
            if (step == '[') {
                const QString file = waves()->SdfFile();
                for (const QString &part : FilesOfCapture(file)) {
                    QFile::remove(UsualName(part));
                    QVERIFY(QFile::rename(part, UsualName(part)) || part == LayoutOf(file));
                }
                WriteFile(UsualName(file).replace(".sdf", ".rawi"), "<RawDataInfo/>");
                const QRegularExpression notes(R"(_\d{17}(?=\.sdf)| (Capture|Since|Inserted)="\d+")");
                WriteFile(path, QString::fromUtf8(Content(path)).remove(notes).toUtf8());
                continue;
            }
            if (step == 'k') {
                const QString own = FilesOfCapture(waves()->SdfFile()).first();
                QCOMPARE(link(QFile::encodeName(UsualName(own)), QFile::encodeName(own)), 0);
                continue;
            }
            if (step == 'i') {
                const QString usual = UsualName(waves()->SdfFile());
                QVERIFY(QFileInfo(usual).isSymLink() && QFile::remove(usual));
                WriteFile(usual, "imported");
                continue;
            }
            if (step == 'c') {
                for (const char *extension : {".sdf", ".rawd", ".rawi"}) {
                    const QString usual = UsualName(waves()->SdfFile()).replace(".sdf", extension);
                    const QByteArray content = Content(usual);
                    QVERIFY(QFile::remove(usual));
                    WriteFile(usual, content);
                }
                continue;
            }
            if (step == 'f') {
                for (const char *extension : {"sdf", "rawd"})
                    WriteFile(capturesHere + "_cu0_dg1." + extension, "former");
                WriteFile(capturesHere + "_cu0_dg1.rawi", "<RawDataInfo/>");
                continue;
            }
            if (step == ':') {
                StoredCapture other(besideIt + "/other_cu0_dg1_20260102030405006.sdf");
                for (const char *extension : {".sdf", ".rawd"})
                    WriteFile(QString(other.file).replace(".sdf", extension), lastCapture[':'] = "other's");
                WriteFile(QString(other.file).replace(".sdf", ".rawi"), "<RawDataInfo/>");
                other.captor = StoredCapture(waves()->SdfFile()).captor; // that project is a copy
                other.project = folder.filePath("other.vpf");
                WriteFile(other.project, "");
                QVERIFY(Note(other));
                continue;
            }
            if (step == 'x') {
                for (int i = cfg.Archives()->NrOfArchives() - 1; i >= 0; --i) {
                    if (!cfg.Archives()->Archive(i)->IsRecord())
                        cfg.Archives()->RemoveArchive(i);
                }
                continue;
            }
            if (step == '(') {
                WriteFile(capturesHere + "_cu0_dg1_" + NextCaptureTime(cfg.States()) + ".rawd",
                          "the next one");
                continue;
            }
            if (step == ')') {
                taken = (localServer ? capturesHere : besideIt) + "_cu0_dg1_" +
                        NextCaptureTime(cfg.States()) + (localServer ? ".rawd" : ".rsdf");
                WriteFile(taken, "of the third window");
                thirdWindow = HoldCapture(localServer ? QString(taken).replace(".rawd", ".sdf") : taken);
                continue;
            }
            if (step == '?') {
                cfg.Archives()->RemoveArchive(
                    cfg.Archives()->IndexOfCore(cores['b'], MainAppCfgArchive::Kind::Record));
                continue;
            }
            if (step == '2') {
                const QString file = waves()->SdfFile();
                for (const char *extension : {".sdf", ".rawd", ".rawi"})
                    QVERIFY(QFile::copy(QString(file).replace(".sdf", extension),
                                        QString(file).replace("_cu", "_good_cu").replace(".sdf", extension)));
                lastCapture['2'] = lastCapture[core]; // stays
                continue;
            }
            if (step == '>') {
                const QString future = "20991231235959999";
                for (int i = 0; i < cfg.Archives()->NrOfArchives(); ++i)
                    cfg.Archives()->Archive(i)->SetInsertionTime(future);
                if (StoredCapture capture(waves()->SdfFile()); waves()->IsCapture()) {
                    capture.time = future;
                    QVERIFY(Note(capture));
                    waves()->SetCapture(capture.file, future);
                }
                continue;
            }
            if (step == '+') {
                cfg.States().AddSnapshot(cfg.States().Debugged(), "good");
                archived = {core, lastCapture[core]};
                continue;
            }
            if (step == '%') {
                cfg.Archives()->Rename(*cfg.Archives()->DebuggedRecord(), "good");
                archived = {core, std::exchange(lastCapture[core], {})};
                ProjectSections built = cfg.Debugged();
                built.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->SetFifoDepth(1 << 16);
                QVERIFY(!cfg.States().IsInserted(built));
                continue;
            }
            if (step == '=') {
                StoredCapture other(folder.filePath("copy_cu0_dg1.sdf"));
                const CfgDBCaptureUnit &unit =
                    *cfg.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0);
                WriteFile(other.file, lastCapture[core] = "other");
                WriteFile(folder.filePath("copy_cu0_dg1.rawi"), "<RawDataInfo/>");
                other.captor = {cores[core], unit.identity, unit.DataGroupByIndex(1)->identity};
                QVERIFY(Note(other));
                waves()->SetSdfFile(other.file, false);
                continue;
            }
            if (step == '*') {
                const int good =
                    cfg.Archives()->IndexOf([](auto &archive) { return archive.Name() == "good"; });
                QVERIFY(project.RestoreArchive(cfg.Archives()->Archive(good)));
                core = archived.first;
                lastCapture[core] = archived.second;
                isOutdated[core] = false;
            } else if (isalpha(step)) {
                core = char(tolower(step));
            }
            cfg.States().IsReported(cores[core]);
            project.FollowCoreToDebug();
            if (step != core && step != '*') {
                isOutdated[core] = !isalpha(step);
                cfg.DesignDebugging()
                    ->CaptureUnitSettingsByIndex(0)
                    ->CaptureControlSettings()
                    ->SetDisableWaveEncoding(step == '-');
                cfg.DesignDebugging()->CaptureUnitSettingsByIndex(0)->SetDataGroup(1);
                cfg.DesignDebugging()->CaptureUnitSettingsByIndex(0)->SetVantelIntf(&appliance);
                window->captures.LetGo();
                const std::shared_ptr<UnitCapture> capture = window->captures.At(0);
                capture->Started();
                const QString output = folder.filePath("output");
                appliance.files.clear();
                if (isalpha(step)) {
                    lastCapture[core] = step + QByteArray::number(++count);
                    for (const char *extension : {"sdf", "rawd"})
                        WriteFile(output + "/cu0_dg1." + extension, lastCapture[core]);
                    WriteFile(output + "/cu0_dg1.rawi", "<RawDataInfo Uuid=\"1\"><Signals/></RawDataInfo>");
                    appliance.files[output + "/cu0_dg1.sdf"] = lastCapture[core];
                }
                std::optional<SmallDisk> full;
                if (step == '/')
                    full.emplace(0);
                std::optional<ReadOnlyFolder> readOnly;
                if (step == '~')
                    readOnly.emplace(folder.path());
                CaptureInfo done;
                done.setState(CaptureInfo::Done);
                done.setOutputFolder(output);
                capture->Report(done);
                const QString usual =
                    localServer ? capturesHere + "_cu0_dg1.sdf" : besideIt + "_cu0_dg1.rsdf";
                QCOMPARE(QFile::exists(usual),
                         isalpha(step) || (step == '~' && QFileInfo(usual).isSymLink()));
                if (localServer && isalpha(step)) { // names, order and radixes of the waves go along
                    const QString layout = LayoutOf(waves()->SdfFile());
                    if (count == 1)
                        WriteFile(layout, "rows");
                    QCOMPARE(Content(layout), "rows");
                    QVERIFY(steps.contains('i') || // which stays
                            Content(UsualName(waves()->SdfFile())) == lastCapture[core]);
                }
            }
            const QString file = waves()->SdfFile();
            if (isalpha(step) && step != core && !localServer)
                onAppliance[file] = lastCapture[core];
            const QByteArray content = file.isEmpty() ? QByteArray() : Content(file);
            QCOMPARE(content.startsWith("<Root") ? onAppliance.value(file) : content,
                     lastCapture.value(core));
            QCOMPARE(waves()->IsOutdated(), isOutdated.value(core));
            QCOMPARE(waves()->IsCapture(),
                     !lastCapture.value(core).isEmpty() && lastCapture[core] != "other");
        }
        QByteArrayList kept;
        for (QDirIterator file(folder.path(), {"*.sdf*"}, QDir::Files | QDir::NoSymLinks,
                               QDirIterator::Subdirectories);
             localServer && file.hasNext();)
            kept += Content(file.next());
        if (const QByteArray tag = QTest::currentDataTag(); tag.contains(" leaves "))
            QCOMPARE(kept.size(), tag.split(' ').last().toInt());
        for (const Window &each : windows) {
            for (const QByteArray &capture : each.expected.lastCapture)
                QVERIFY(!localServer || capture.isEmpty() || kept.contains(capture));
        }
        QVERIFY(taken.isEmpty() || Content(taken) == "of the third window");
    }

    void TriggersOfOtherUnitsFollowWhenOneGoes()
    {
        DebugProject project;
        for (const char *name : {"a", "b", "c", "d"})
            project.AddUnit(name, {{{name, 1}}});
        CfgDBOtherCaptureUnits &others = *project.Trigger(3).AndEquation()->OtherCaptureUnits();
        others.SetEnable(true);
        others.SetCaptureUnitEnable(0b111);
        others.SetCaptureUnitInvert(0b100);
        project.Control(3).SetOtherCaptureUnitsCommonClock(0b011);
        project.Debugged().coreInsertion.CaptureUnits()->RemoveCaptureUnit(&project.Unit(1));
        project.FollowUnits();

        ScriptedAppliance appliance;
        CuCaptureConfig(&project.Debugged().coreInsertion, project.DesignDebugging(), &appliance)
            .Write(Units({2}));
        QCOMPARE(Attributes(appliance.documents.value(0), "OtherCaptureUnits", "use invert sync"), "3 2 1");
    }

    void FollowsACaptureToItsEnd_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QStringList>("heard");
        QTest::newRow("done") << "2489"
                              << QStringList{"0 Waiting for trigger...", "0 Capturing...",
                                             "0 Encoding data...", "0 Done"};
        QTest::newRow("falls back") << "10" << QStringList{"0 Prefetching...", "0 Idle"};
        QTest::newRow("session ended")
            << "2e" << QStringList{"0 Waiting for trigger...", "0 Done (session ended)"};
        QTest::newRow("unknown state") << "<9" << QStringList{"0 ", "0 Done"};
        QTest::newRow("ten failures") << "!!!!!!!!!!9" << QStringList{"Failed", "0 Done", "Recovered"};
        QTest::newRow("eleven") << "!!!!!!!!!!!"
                                << QStringList{"Failed", "0 Done (network error)", "Repeatedly"};
    }
    void FollowsACaptureToItsEnd()
    {
        QFETCH(QString, script);
        QFETCH(QStringList, heard);
        ScriptedAppliance appliance({script.toStdString(), "2"});
        CaptureProgressTracking tracking(&appliance, 1ms);
        Listener listener(tracking);
        tracking.StartTracking(Units({0, 1}));
        // The other unit goes on being asked, this one isn't.
        const QString other = "1 Waiting for trigger...";
        EVENTUALLY(listener.heard.count(other) > 20);
        listener.heard.removeAll(other);
        QCOMPARE(listener.heard, heard);
        QCOMPARE(qsizetype(appliance.reads[0]), script.size());
    }

    void AHangingCallHoldsUpNobody()
    {
        ScriptedAppliance appliance({"h2", "2"});
        CaptureProgressTracking tracking(&appliance, 1ms);
        const auto release = qScopeGuard([&] { appliance.letGo.release(); });
        Listener listener(tracking);
        tracking.StartTracking(Units({0}));
        tracking.StartTracking(Units({1}));
        EVENTUALLY(appliance.reads[0] == 1 && listener.heard.size() > 3);

        // Neither the reports under way nor the late answer reach the next project.
        for (const size_t before = appliance.reads[1]; appliance.reads[1] < before + 3;)
            std::this_thread::yield();
        tracking.StopAll();
        listener.heard.clear();
        appliance.letGo.release();
        QTest::qWait(50);
        QCOMPARE(listener.heard, QStringList());
    }
};

QTEST_GUILESS_MAIN(CaptureTest)
#include "capture_test.moc"
