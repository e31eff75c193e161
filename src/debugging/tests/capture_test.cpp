#include "debugging/capture/capture_control.h"
#include "debugging/capture/cu_capture_config.h"
#include "debugging/capture/sent_condition.h"
#include "debugging/remapping/remap_data_group_model.h"
#include "debugging/tests/standins/debug_project.h"
#include "foundation/tests/standins/vantel_stand_in.h"
#include "foundation/tests/standins/waiting.h"

#include <QDomDocument>
#include <QTest>
#include <semaphore>

using namespace std::chrono_literals;

namespace
{

/// Answers the state of each unit from a script: a digit is a state, '!' a failure, 'h' hangs until it is let
/// go. The last answer repeats. ZpServer can't be made to fail or hang at one given question of one unit.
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
        info.setState(CaptureInfo::State(answer - '0'));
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
        return {};
    }

    const std::vector<std::string> scripts;
    std::atomic<size_t> reads[2] = {};
    std::counting_semaphore<> letGo{0};
    QList<QDomDocument> documents;
    QList<CaptureConfigVantel> summaries;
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
        const CuCaptureConfig writer(project.CoreInsertion(), project.DesignDebugging(), &appliance);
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
    }

    /// The probe compares without a sign: whatever is typed, it must hold for the same values.
    void SignedComparisonsHoldForTheSameValues()
    {
        using Condition = CfgDBEquationSignal;
        const auto compare = [](int operation, int value, int first, int second) {
            switch (operation) {
            case Condition::Greater:
                return value > first;
            case Condition::Less:
                return value < first;
            case Condition::GreaterOrEqual:
                return value >= first;
            case Condition::LessOrEqual:
                return value <= first;
            default:
                return (value >= first && value <= second) == (operation == Condition::InRange);
            }
        };
        DebugProject project;
        project.AddUnit("unit", {{{"five", 5}}});
        Condition &typed = project.AddCondition(0, 0);
        typed.SetValue1Radix("sdec");
        for (int operation = Condition::Greater; operation <= Condition::OutOfRange; ++operation) {
            typed.SetOperation(operation);
            for (int first = -16; first < 16; ++first) {
                typed.SetValue1(QString::number(first));
                for (int second = -16; second < (operation < Condition::InRange ? -15 : 16); ++second) {
                    typed.SetValue2Radix("sdec");
                    typed.SetValue2(QString::number(second));
                    const SentCondition sent(typed);
                    int times = 0;
                    for (int value = -16; value < 16; ++value) {
                        const bool holds = compare(operation, value, first, second);
                        times += holds;
                        QVERIFY2(compare(sent.operation, value & 31, sent.value1.toInt(nullptr, 2),
                                         sent.value2.toInt(nullptr, 2)) == holds,
                                 qPrintable(QString("%1 for %2 %3 %4")
                                                .arg(value)
                                                .arg(Condition::OperationSymbols()[operation])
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
        typed.SetOperation(CfgDBEquationSignal::Greater);
        typed.SetValue1("0");
        typed.SetValue1Radix("sdec");
        const SentCondition sent(typed);
        QCOMPARE(sent.operation, int(CfgDBEquationSignal::Greater));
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
            condition.SetOperation(int(CfgDBEquationSignal::OperationSymbols().indexOf(parts[0])));
            condition.SetValue1(parts[1]);
            condition.SetValue1Radix(parts[2]);
            condition.SetValue2(parts.value(3, "XX"));
            condition.SetValue2Radix(parts.value(4, "hex"));
        };
        set(project.AddCondition(0, 0), typed.split(','));
        const QByteArray before = project.GetByteArray();
        ScriptedAppliance appliance;
        const CuCaptureConfig writer(project.CoreInsertion(), project.DesignDebugging(), &appliance);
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
        const auto compare = [](CfgDBEquationSignal &condition, int operation, const QString &value) {
            condition.SetOperation(operation);
            condition.SetValue1(value);
        };
        const QString noCondition = "no active trigger condition";
        const QString noValue = "no value meets the condition of count[7..0]";
        using Condition = CfgDBEquationSignal;
        row("as new", [](DebugProject &) {}, "");
        row(
            "both inputs off", [](DebugProject &p) { p.Output().SetEnableAndInput(false); }, noCondition);
        row(
            "both off and inverted",
            [](DebugProject &p) {
                p.Output().SetEnableAndInput(false);
                p.Output().SetInvertCombined(true);
            },
            noCondition);
        row(
            "no unit chosen",
            [=](DebugProject &p) {
                p.Output().SetEnableOrInput(true);
                others(*p.Trigger(0).OrEquation(), 0);
            },
            noCondition);
        row(
            "either of the gates",
            [](DebugProject &p) {
                p.Output().SetEnableOrInput(true);
                p.Output().SetCombineWithAnd(false);
            },
            "");
        row(
            "above the highest",
            [=](DebugProject &p) { compare(p.AddCondition(0, 0), Condition::Greater, "FF"); }, noValue);
        row(
            "inverted, and always",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), Condition::GreaterOrEqual, "00");
                p.Output().SetInvertAndInput(true);
            },
            noValue);
        row(
            "inverted, and not always",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), Condition::GreaterOrEqual, "01");
                p.Output().SetInvertAndInput(true);
            },
            "");
        row(
            "switched off",
            [=](DebugProject &p) {
                compare(p.AddCondition(0, 0), Condition::Greater, "FF");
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
                compare(*condition, Condition::Less, "00");
                p.Triggers(0).QualificationEquation()->AndEquation()->AddSignal(std::move(condition));
            },
            noValue);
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
        CaptureControl control(&project, &appliance);
        QStringList warnings;
        connect(&control, &CaptureControl::Log, this, [&](const QString &text, quint32 type) {
            warnings += QString::number(type) + ' ' + text;
        });
        control.StartCapture(Units({0}), true); // at once
        QCOMPARE(warnings, QStringList());
        control.StartCapture(Units({0}), false);
        const QString text = QString("Capture unit \"Counter\" can't trigger: %1.").arg(reason);
        QCOMPARE(warnings, reason.isEmpty() ? QStringList()
                                            : QStringList(QString::number(LogMessage::Warning) + ' ' + text));
        warnings.clear();
        control.StartCapture(Units({0, 1}), false);
        QCOMPARE(warnings.isEmpty(), reason.isEmpty() || reason.startsWith("start"));
    }

    void SaysWhichWavesHaveFalseNames_data()
    {
        using Edit = std::function<void(DebugProject &)>;
        QTest::addColumn<Edit>("edit");       // after an insertion
        QTest::addColumn<QString>("warning"); // ' for "
        const auto row = [](const char *name, const QString &warning, const Edit &edit) {
            QTest::newRow(name) << edit << warning;
        };
        const auto remove = [](DebugProject &p, int probe) {
            p.Unit(0).DataGroupByIndex(0)->RemoveRuvir(probe);
        };
        const auto add = [](DebugProject &p, const char *net, int group = 0) {
            p.Unit(0).DataGroupByIndex(group)->AddRuvir(
                RemapUpdateCfg::MakeSignal(*p.ProbesDictionary(), {net, 1, true}));
        };
        using Remap = RemapDataGroupModel;
        const auto remap = [](DebugProject &p, const std::function<void(Remap &)> &edit) {
            MainAppCfgDB copy; // as the dialog does it
            copy.SetFlowType(p.FlowType());
            *copy.ProbesDictionary() = *p.ProbesDictionary();
            *copy.CoreInsertion() = *p.CoreInsertion();
            copy.CoreInsertion()->Relink(*copy.ProbesDictionary());
            Remap model(copy, 0, 0);
            edit(model);
            p.UpdateProbes(copy);
        };
        const auto rtl = [](DebugProject &p) { p.SetFlowType(MainAppCfgDB::Rtl); };

        row("nothing", "", [](DebugProject &) {});
        row("last probe replaced", "has 'd' in place of 'z'",
            [=](DebugProject &p) { remove(p, 3), add(p, "z"); });
        row("replaced in another session", "has 'd' in place of 'z'",
            [=](DebugProject &p) { remove(p, 3), p.Reopen(), add(p, "z"); });
        row("first probe replaced", "has 'a' in place of 'b'",
            [=](DebugProject &p) { remove(p, 0), add(p, "z"); });
        row("part of a bus", "has 'c[4]' in place of 'd'", [=](DebugProject &p) { remove(p, 2); });
        row("last probe removed", "", [=](DebugProject &p) { remove(p, 3); });
        row("removed and chosen again", "", [=](DebugProject &p) { remove(p, 3), p.Reopen(), add(p, "d"); });
        row("added", "doesn't have 'z'", [=](DebugProject &p) { add(p, "z"); });
        row("behind the triggers", "has 'b' in place of 'c[4]'", [](DebugProject &p) {
            p.Unit(0).DataGroupByIndex(0)->Ruvir(1)->SetIsTrigger(false);
            p.Unit(0).DataGroupByIndex(0)->UpdateProbesFromSignalList();
        });
        row("in a group that isn't captured", "", [=](DebugProject &p) { add(p, "z", 1); });
        row("in the other group", "doesn't have 'z'",
            [=](DebugProject &p) { add(p, "z", 1), p.Settings(0).SetDataGroup(1); });
        row("in a unit that doesn't start", "",
            [](DebugProject &p) { p.Unit(1).DataGroupByIndex(0)->RemoveRuvir(0); });
        row("unit removed", "has 'a' in place of 'e'", [](DebugProject &p) {
            p.CoreInsertion()->CaptureUnits()->RemoveCaptureUnit(&p.Unit(0)), p.FollowUnits();
        });

        row("renamed", "",
            [=](DebugProject &p) { remap(p, [](Remap &m) { m.Rename(0, "b"), m.Rename(1, "a"); }); });
        row("joined", "", [=](DebugProject &p) { remap(p, [](Remap &m) { m.MakeBus(0, 2, "ab"); }); });
        row("split and renamed", "", [=](DebugProject &p) {
            remap(p, [](Remap &m) { m.SplitBuses({2}), m.Rename(2, "low"); });
            remap(p, [](Remap &m) { m.MakeBus(1, 2, "b_low"), m.Rename(0, "first"); });
        });
        row("reset", "", [=](DebugProject &p) { remap(p, [](Remap &m) { m.Restore({0, 1, 2, 3}); }); });
        row("joined after a change", "has 'a' in place of 'bc[0]'", [=](DebugProject &p) {
            remap(p, [](Remap &m) { m.Rename(0, "x"); });
            remove(p, 0);
            remap(p, [](Remap &m) { m.SplitBuses({1}), m.MakeBus(0, 3, "bc"); });
        });

        row("names, clocks and depths", "", [](DebugProject &p) {
            p.Unit(0).SetName("other");
            p.Unit(0).DataGroupByIndex(0)->SetName("other");
            p.Unit(0).SetSamplingClock("clock");
            p.Unit(0).SetFifoDepth(4096);
        });
        row("another core", "",
            [=](DebugProject &p) { add(p, "z"), p.CoreInsertion()->SetUuid(QUuid::createUuid()); });
        row("another ECO", "", [=](DebugProject &p) { add(p, "z"), p.CoreInsertion()->SetEcoId(1); });
        row("inserted again", "has 'z' in place of 'd'", [=](DebugProject &p) {
            remove(p, 3), add(p, "z"), p.MakeArchive(true);
            add(p, "y"), p.MakeArchive(false); // an archive of a mere idea
            p.RestoreArchive(0);
        });
        row("chosen after an archive was restored", "has 'z' in place of 'y'", [=](DebugProject &p) {
            remove(p, 3), add(p, "z"), p.MakeArchive(true);
            p.RestoreArchive(0), remove(p, 3), add(p, "y");
        });

        row("RTL, renamed and moved", "", [=](DebugProject &p) { rtl(p), remove(p, 0), add(p, "z"); });
        row("RTL, wider", "doesn't have 'z'", [=](DebugProject &p) { rtl(p), add(p, "z"); });
    }
    void SaysWhichWavesHaveFalseNames()
    {
        QFETCH(std::function<void(DebugProject &)>, edit);
        QFETCH(QString, warning);
        DebugProject project;
        project.SetFlowType(MainAppCfgDB::Netlist);
        project.AddUnit("Counter", {{{"a"}, {"b"}, {"c[5..4]", 2}, {"d"}}, {{"b"}}});
        project.AddUnit("Packets", {{{"e"}}});
        project.CoreInsertion()->SetUuid(QUuid::createUuid());
        project.Archives()->SetMaxArchives(5);
        project.MakeArchive(true);
        edit(project);

        for (const bool opened : {false, true}) {
            const int group = project.Settings(0).DataGroup();
            if (opened)
                project.Reopen();
            project.Settings(0).SetDataGroup(group);
            ScriptedAppliance appliance({"9", "9"});
            CaptureControl control(&project, &appliance);
            QStringList warnings;
            connect(&control, &CaptureControl::Log, this,
                    [&](const QString &text, quint32 type, bool msgBox) {
                        if (type == LogMessage::Warning && !msgBox)
                            warnings += QString(text).replace('"', '\'');
                    });
            control.StartCapture(Units({0}), true);
            QCOMPARE(warnings.size(), warning.isEmpty() ? 0 : 1);
            QVERIFY2(warnings.join("").contains("the inserted debug core " + warning) || warning.isEmpty(),
                     qPrintable(warnings.join("")));
        }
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
        project.CoreInsertion()->CaptureUnits()->RemoveCaptureUnit(&project.Unit(1));
        project.FollowUnits();

        ScriptedAppliance appliance;
        CuCaptureConfig(project.CoreInsertion(), project.DesignDebugging(), &appliance).Write(Units({2}));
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
