#include "config/captureunits/remap_update_cfg.h"
#include "config/current_project.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/tests/standins/test_files.h"

#include <QRegularExpression>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using Edit = std::function<void(ProjectSections &)>;
using Edits = std::function<void(ProjectSections &plan, ProjectSections &core)>;

namespace
{
// Of a state that may be const.
auto &Group(auto &state, int unit)
{
    return *state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(unit)->DataGroupByIndex(0);
}
auto &TriggersOf(auto &state, int unit)
{
    return *state.designDebugging.CaptureUnitSettingsByIndex(unit)
                ->AllDataGroupsSettings()
                ->DataGroupSettingsByIndex(0)
                ->TriggerSettings();
}
auto &TriggerOf(auto &state, int unit) { return *TriggersOf(state, unit).TriggerEquation(); }
auto &Conditions(auto &state, int unit) { return *TriggerOf(state, unit).AndEquation(); }
auto &Unit(auto &state) { return *state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0); }
auto &Capture(auto &state)
{
    return *state.designDebugging.CaptureUnitSettingsByIndex(0)->CaptureControlSettings();
}
auto &Waves(auto &state)
{
    return *state.designDebugging.CaptureUnitSettingsByIndex(0)
                ->AllDataGroupsSettings()
                ->DataGroupSettingsByIndex(0)
                ->WaveViewer();
}

// Whoever may only read a state changes nothing below it either.
template <class... Parts>
constexpr bool areConst = (std::is_const_v<std::remove_reference_t<Parts>> && ...);
using Read = const ProjectSections &;
static_assert(areConst<decltype(Unit(std::declval<Read>())), decltype(Group(std::declval<Read>(), 0)),
                       decltype(*Group(std::declval<Read>(), 0).Ruvir(0)->Ruvir()),
                       decltype(Conditions(std::declval<Read>(), 0)), decltype(Capture(std::declval<Read>())),
                       decltype(Waves(std::declval<Read>()))>);
} // namespace

/// Who edits what in a project, and what the other one sees. See PlanAndCores.
class ArchivesTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        project = std::make_unique<CurrentProject>();
        namesAreEdited = false;
    }

    void EachEditHasOneOwner_data()
    {
        QTest::addColumn<QString>("steps"); // see Do()
        QTest::addColumn<QString>("plan");  // see Text()
        QTest::addColumn<QString>("debugged");
        QTest::addColumn<QString>("archives");
        QTest::addColumn<bool>("reopens"); // the project, after each step
        const auto row = [](const char *name, const char *steps, const char *plan, const char *debugged,
                            const char *archives) {
            QTest::newRow(name) << steps << plan << debugged << archives << false;
            QTest::addRow("%s, reopened", name) << steps << plan << debugged << archives << true;
        };
        row("no core yet", "use 5, plan 2", "-2.5", "-2.5", "");
        row("the first core", "use 5, insert x, use 6, plan 2", "x2", "x1.6", "x1.6+");
        row("the next core", "insert x, use 5, plan 2, insert y, use 6", "y2", "y2.6", "x1.5+ y2.6+");
        row("the FPGA has the former one", "insert x, fpga x, use 5, plan 2, insert y, use 6", "y2", "x1.6",
            "x1.6+ y2+");
        row("and gets the new one", "insert x, fpga x, insert y, use 5, fpga y, use 6, fpga x", "y1", "x1.5",
            "x1.5+ y1.6+");
        row("after an ECO too", "insert x, fpga x, eco x, use 5, fpga x1, use 6", "x1", "x1.6",
            "x1.5+ x1.6+");
        row("an ECO of a core that was planned like a restored one", "insert x, insert y, restore x1+, eco y",
            "y1", "y1", "x1+ y1+ y1+");
        row("a core of another project", "insert x, fpga x, insert y, fpga z, use 5", "y1", "x1.5",
            "x1.5+ y1+");
        row("after a restart", "insert x, fpga x, insert y, plan 3, use 5, reopen, use 6", "y3", "x1.6",
            "x1.6+ y1+");
        row("a restart with nothing planned", "insert x, use 5, reopen, plan 2, use 6", "x2", "x1.6",
            "x1.6+");
        row("a restart with a restored idea", "insert x, plan 2, archive plan, restore x2, reopen, use 5",
            "x2", "x1.5", "x1.5+ x2");

        row("a snapshot stays", "insert x, use 5, archive, use 6", "x1", "x1.6", "x1.6+ x1.5+");
        row("a core keeps its name", "insert x, name good, use 5, insert y, fpga y, fpga x, use 6", "y1",
            "x1.6", "good:x1.6+ y1.5+");
        row("a snapshot of the plan is whole", "insert x, use 5, plan 2, archive plan, use 6", "x2", "x1.6",
            "x1.6+ x2.5");
        row("also of one that was inserted",
            "insert x, use 5, insert y, fpga y, use 6, restore x1.5+, fpga y, archive plan", "x1", "y1.6",
            "x1.5+ y1.6+ x1.5+");

        row("the core in the design is restored", "insert x, use 5, plan 2, restore x1.5+", "x1", "x1.5",
            "x1.5+ Replaced:x2.5");
        row("what is planned already is restored, for the next core",
            "insert y, use 6, insert x, use 5, restore x1.5+, fpga y, insert z, fpga z", "z1", "z1.5",
            "y1.6+ x1.5+ z1.5+");
        row("a former state is restored", "insert x, use 5, archive, use 6, restore x1.5+, use 7", "x1",
            "x1.7", "x1.7+ x1.5+ Replaced:x1.6+");
        row("a former core is restored", "insert x, insert y, fpga y, use 5, restore x1+, use 6", "x1",
            "x1.6", "x1.6+ y1.5+");
        row("until there is news", "insert x, insert y, fpga y, restore x1+, use 6, fpga y", "x1", "y1",
            "x1.6+ y1+");
        row("or another one is inserted", "insert x, insert y, restore x1+, plan 2, insert z", "z2", "z2",
            "x1+ y1+ z2+");
        const QString restored = "insert x, fpga x, use 5, insert y, fpga y, use 6, plan 2, restore x1.5+, ";
        const auto nextRow = [&](const char *name, const char *steps, const char *next,
                                 const char *archives) {
            row(name, qPrintable(restored + steps + ", fpga z"), qPrintable(QString(next).section('.', 0, 0)),
                next, archives);
        };
        nextRow("the next core begins like that", "insert z", "z1.5", "x1.5+ y1.6+ Replaced:y2.6 z1.5+");
        nextRow("also after a restart", "reopen, fpga y, insert z, reopen", "z1.5",
                "x1.5+ y1.6+ Replaced:y2.6 z1.5+");
        nextRow("and after another one that was never loaded", "insert a, insert z", "z1.5",
                "x1.5+ y1.6+ Replaced:y2.6 a1.5+ z1.5+");
        nextRow("but not after one that was, though the plan was edited meanwhile",
                "insert a 3, fpga a, use 7, fpga y, fpga a, insert z", "z3.7",
                "x1.5+ y1.6+ Replaced:y2.6 a1.7+ z3.7+");
        nextRow("whatever the core in the FPGA has", "fpga y, insert z, use 7, reopen", "z1.5",
                "x1.5+ y1.7+ Replaced:y2.6 z1.5+");
        nextRow("unless that was only looked at", "insert a, reopen, fpga y, restore Replaced:y2.6, insert z",
                "z2.6", "x1.5+ y1.6+ Replaced:y2.6 a1.5+ z2.6+");
        nextRow("or its archive has gone", "fpga y, remove 0, insert z", "z1.6", "y1.6+ Replaced:y2.6 z1.6+");
        nextRow("or another one came from the cache", "insert y, insert z", "z1.6",
                "x1.5+ Replaced:y2.6 y1.6+ z1.6+");
        nextRow("or an engineering change was loaded", "eco x, fpga x1, use 7, insert z", "z1.7",
                "x1.5+ y1.6+ Replaced:y2.6 x1.7+ z1.7+");
        row("a core from the cache with other nets begins like that",
            qPrintable(restored + "plan 2, insert x, fpga x"), "x2", "x2.5",
            "x1.5+ y1.6+ Replaced:y2.6 x2.5+");
        row("a core from the cache, and the next one",
            "insert x, use 5, insert y, use 6, insert x, fpga x, insert z, fpga z", "z1", "z1.5",
            "y1.6+ x1.5+ z1.5+");
        row("an idea is restored", "insert x, plan 2, archive plan, plan 3, restore x2, use 5", "x2", "x1.5",
            "x1.5+ x2 Replaced:x3");
        row("before there is a core", "use 5, plan 2, archive plan, plan 3, restore -2.5, use 6", "-2.6",
            "-2.6", "-2.5 Replaced:-3.5");

        row("from the cache", "insert x, use 5, insert y, insert x", "x1", "x1.5", "y1.5+ x1.5+");
        row("from the cache, and named meanwhile", "insert x, use 5, announce x, name new, insert x", "x1",
            "x1.5", "new:x1.5+");
        row("from the cache, with other nets", "insert x, use 5, plan 2, insert x, use 6", "x2", "x2.6",
            "x1.5+ x2.6+");
        row("the debugged core's record stays", "insert x, use 5, remove, plan 2", "x2", "x1.5", "x1.5+");
        row("another one goes", "insert x, use 5, insert y, fpga y, remove, fpga x", "y1", "y1.5", "y1.5+");
        row("but has a snapshot", "insert x, use 5, archive, use 6, insert y, fpga y, remove, fpga x, use 7",
            "y1", "x1.7", "x1.5+ y1.6+ x1.7+");
        row("its snapshot is restored", "insert x, use 5, archive, insert y, fpga y, remove, restore x1.5+",
            "x1", "x1.5", "x1.5+ y1.5+ x1.5+");
        row("waves", "insert x, capture, insert y, insert x", "x1", "x1w", "y1+ x1w+");
        row("with other nets, and the former ones restored",
            "insert x, use 5, insert y, fpga y, plan 2, insert x, restore x1.5+", "x1", "x1.5",
            "y1.5+ x2+ x1.5+");
        row("and the later ones again",
            "insert x, use 5, plan 2, insert x, use 6, restore x1.5+, use 7, restore x2.6+, fpga x", "x2",
            "x2.6", "x1.7+ x2.6+");
        row("and its record has gone",
            "insert x, use 5, archive, plan 2, insert x, use 6, remove, restore x1.5+, reopen", "x1", "x1.5",
            "x1.5+ x2.6+ x1.5+");
        row("a restart after that",
            "insert x, use 1, archive, use 2, plan 2, insert x, restore x1.1+, reopen", "x1", "x1.1",
            "x1.1+ x2.2+ x1.1+ Replaced:x1.2+");
        row("names are edited meanwhile", "insert x, use 5, plan 2, editor, insert x, reopen", "x2", "x2.5",
            "x1.5+ x2.5+");
        row("announced", "insert x, announce y, use 5", "x1", "x1.5", "y1 x1.5+");
        row("announced and inserted", "insert x, announce y, name new, insert y", "y1", "y1", "x1+ new:y1+");
        row("taken out again", "insert x, announce y, withdraw y", "x1", "x1", "x1+");
        row("but named meanwhile", "insert x, announce y, name new, withdraw y", "x1", "x1", "new:y1 x1+");
        row("and announced again", "insert x, announce y, name new, withdraw y, announce y, insert y", "y1",
            "y1", "new:y1 x1+ y1+");
        row("announced, and again after a crash", "insert x, announce y, reopen, announce y, insert y", "y1",
            "y1", "x1+ y1+");
    }
    void EachEditHasOneOwner()
    {
        QFETCH(QString, steps);
        QFETCH(bool, reopens);
        Archives().SetMaxArchives(20);
        for (const QString &step : steps.split(", ")) {
            Do(step.section(' ', 0, 0), step.section(' ', 1));
            if (reopens && !namesAreEdited)
                Do("reopen", {});
        }
        QTEST(Text(project->Cfg()->Plan()), "plan");
        QTEST(Text(project->Cfg()->States().Debugged()), "debugged");
        QTEST(List(), "archives");
    }

    void OnlyFormerCoresGoForTheMaximum_data()
    {
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("archives");
        const auto row = [](const char *name, const char *steps, const char *archives) {
            QTest::newRow(name) << steps << archives;
        };
        row("of a new project", "insert a, insert b, insert c", "a1+ b1+ c1+");
        row("former cores", "max 1, insert a, insert b, insert c, insert d, insert e", "c1+ d1+ e1+");
        row("but not that in the FPGA", "max 1, insert a, fpga a, insert b, insert c, insert d",
            "a1+ c1+ d1+");
        row("nor what has a name", "max 0, insert a, name good, insert b, insert c, insert d",
            "good:a1+ c1+ d1+");
        row("nor a snapshot", "max 0, insert a, archive, archive plan, insert b, insert c, insert d",
            "a1+ a1+ c1+ d1+");
        row("not before the next insertion", "insert a, insert b, insert c, insert d, max 0, archive, reopen",
            "a1+ b1+ c1+ d1+ d1+");
        row("announced, and the program gone", "max 0, insert a, announce b, reopen, insert c", "a1+ c1+");
    }
    void OnlyFormerCoresGoForTheMaximum()
    {
        QFETCH(QString, steps);
        QCOMPARE(Archives().MaxArchives(), 20u);
        QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        qsizetype gone = 0;
        for (const QString &step : steps.split(", ")) {
            const int before = Archives().NrOfArchives();
            Do(step.section(' ', 0, 0), step.section(' ', 1));
            gone += std::max(0, before + step.startsWith("insert") - Archives().NrOfArchives());
        }
        QTEST(List(), "archives");
        QCOMPARE(std::ranges::count_if(
                     log, [](auto &line) { return line[0].toString().contains("Max. archives"); }),
                 gone);
    }

    void ACoreBeginsWithTheUseOfTheFormerOne_data()
    {
        QTest::addColumn<Edits>("edit");
        QTest::addColumn<QString>("former"); // probes, then those with a condition
        QTest::addColumn<QString>("next");
        QTest::addColumn<bool>("keepsMemory"); // with other units it is shared out anew
        const auto row = [](const char *name, const char *former, const char *next, const Edits &edit,
                            bool keepsMemory = true) {
            QTest::newRow(name) << edit << QString(former) << QString(next) << keepsMemory;
        };
        const auto replace = [](ProjectSections &plan) {
            Group(plan, 0).RemoveRuvir(0);
            plan.DropUnusedProbes();
            AddProbe(plan, 0, "a");
        };
        const char before[] = "a b c, a c";
        row("unchanged", before, before, [](auto &, auto &) {});
        row("other conditions", "a b c, b c", "a b c, b c", [](auto &, auto &core) {
            Conditions(core, 0).RemoveAllSignals();
            Trigger(core, 0, 1);
        });
        row("a name", "first b c, c first", "first b c, c first",
            [](auto &, auto &core) { Rename(core, "first"); });
        row("the name of a new probe", "z b c, c z", "z b z_2 c, c z", [](auto &plan, auto &core) {
            Rename(core, "z");
            AddProbe(plan, 0, "z");
        });
        const auto join = [](ProjectSections &core) {
            Group(core, 0).Regroup({RemapUpdateCfg::MakeSignal(core.probes, {"ab", 2, true})->Ruvir()});
            core.designDebugging.UpdateCfg(*core.coreInsertion.CaptureUnits());
            Trigger(core, 0, 0);
        };
        row("a bus", "ab c, ab c", "ab c, ab c", [=](auto &, auto &core) { join(core); });
        row("a bus, and in another unit", "ab c, ab c", "c ab, ab c", [=](auto &plan, auto &core) {
            join(core);
            for (const char *net : {"a", "b"}) {
                Group(plan, 0).RemoveRuvir(0);
                AddProbe(plan, 1, net);
            }
        });
        row("a bus, and one of its nets in another unit", "ab c, ab c", "b c a, c",
            [=](auto &plan, auto &core) {
                join(core);
                Group(plan, 0).RemoveRuvir(0);
                AddProbe(plan, 1, "a");
            });
        row("more probes", before, "a b z c, a c", [](auto &plan, auto &) { AddProbe(plan, 0, "z"); });
        row("fewer probes", before, "b c, c", [](auto &plan, auto &) { Group(plan, 0).RemoveRuvir(0); });
        row("fewer probes, with all kinds of conditions", "a b c, a b b c", "a c, a c",
            [](auto &plan, auto &core) {
                CfgDBTriggerSettings &triggers = TriggersOf(core, 0);
                for (CfgDBAndOrEquation *equation : {triggers.TriggerEquation()->OrEquation(),
                                                     triggers.QualificationEquation()->AndEquation()})
                    equation->AddSignal(std::make_unique<CfgDBEquationSignal>())
                        ->SetRuvir(Group(core, 0).Ruvir(1)->Ruvir());
                Group(plan, 0).RemoveRuvir(1);
            });
        row("no trigger any more", before, "a b c, c",
            [](auto &plan, auto &) { Group(plan, 0).Ruvir(0)->SetIsTrigger(false); });
        row("chosen again", before, "b a c, a c", [=](auto &plan, auto &) { replace(plan); });
        row("named, and chosen again", "first b c, c first", "b first c, c first",
            [=](auto &plan, auto &core) {
                Rename(core, "first");
                replace(plan);
            });
        row("named, and in another group", "first b c, c first", "b c, c first", [](auto &plan, auto &core) {
            Rename(core, "first");
            Group(plan, 0).RemoveRuvir(0);
            Unit(plan).AddDataGroup()->AddRuvir(RemapUpdateCfg::MakeSignal(plan.probes, {"a", 1, true}));
        });
        row("named, and in another unit with a trigger", "first b c, c first", "b c first, c first",
            [](auto &plan, auto &core) {
                Rename(core, "first");
                Group(plan, 0).RemoveRuvir(0);
                AddProbe(plan, 1, "a");
            });
        row("named, and in another group too", "first b c, c first", "first b c first, c first",
            [](auto &plan, auto &core) {
                Rename(core, "first");
                AddProbe(plan, 1, "a");
            });
        row(
            "named, and its unit has gone", "first b c, c first", "c first, c first",
            [](auto &plan, auto &core) {
                Rename(core, "first");
                CfgDBCaptureUnits &units = *plan.coreInsertion.CaptureUnits();
                units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
                AddProbe(plan, 0, "a");
            },
            false);
        row("a renamed group with another probe", before, "a b z c, a c", [](auto &plan, auto &) {
            Group(plan, 0).SetName("other");
            AddProbe(plan, 0, "z");
        });
        row("a group's name for another one", before, before, [](auto &plan, auto &) {
            plan.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->AddDataGroup()->SetName(
                Group(plan, 0).Name());
            Group(plan, 0).SetName("other");
        });
        row("a renamed unit with another probe", before, "a b z c, a c", [](auto &plan, auto &) {
            Unit(plan).SetName("other");
            AddProbe(plan, 0, "z");
        });
        row(
            "more units", before, before,
            [](auto &plan, auto &) { plan.coreInsertion.CaptureUnits()->AddCaptureUnit(true); }, false);
        row(
            "another first unit", before, "c, c",
            [](auto &plan, auto &) {
                CfgDBCaptureUnits &units = *plan.coreInsertion.CaptureUnits();
                units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
                units.AddCaptureUnit(true);
            },
            false);
    }
    void ACoreBeginsWithTheUseOfTheFormerOne()
    {
        QFETCH(Edits, edit);
        PrepareThreeProbes();
        Do("insert", "x");
        Do("reopen", {});
        ProjectSections &core = project->Cfg()->States().Debugged();
        core.coreInsertion.CaptureUnits()->KeepNets();
        edit(project->Cfg()->Plan(), core);
        Capture(core).SetCaptureMemory(1 << 20);
        Do("reopen", {});
        const QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        Do("insert", "y");
        const ProjectSections &next = project->Cfg()->States().Debugged();
        QTEST(Capture(next).CaptureMemory() != 0, "keepsMemory");
        QTEST(ProbesAndConditions(project->Cfg()->States().StateOf({Core('x')})), "former");
        QTEST(ProbesAndConditions(next), "next");
        QStringList leftOut =
            project->Cfg()->States().StateOf({Core('x')}).designDebugging.Conditions().values();
        leftOut.removeIf([kept = next.designDebugging.Conditions().values()](const QString &name) {
            return kept.contains(name);
        });
        leftOut.removeDuplicates();
        QCOMPARE(log.size(), leftOut.size());
        QVERIFY(leftOut.isEmpty() || log[0][0].toString().contains(" on " + leftOut[0] + ' '));
        QVERIFY(project->RestoreArchive(Archives().OfCore({Core('x')})));
        QVERIFY(
            ProbesAndConditions(project->Cfg()->Plan()).startsWith("a b c,")); // the nets, to insert it again
    }

    /// It comes as it was to a data group that waits for nothing, and else switched off.
    void AMovedConditionLeavesOtherTriggersAlone()
    {
        PrepareThreeProbes();
        Do("insert", "x");
        ProjectSections &plan = project->Cfg()->Plan();
        Group(plan, 0).RemoveRuvir(0);
        AddProbe(plan, 1, "a");
        Do("insert", "y");
        CfgDBTriggerEquation &trigger = TriggerOf(project->Cfg()->States().Debugged(), 1);
        QCOMPARE(trigger.AndEquation()->EquationSignals().size(), 2);
        QCOMPARE(trigger.AndEquation()->NrOfEnabledSignals(), 1);

        trigger.AndEquation()->EquationSignals()[1]->SetEnable(true);
        trigger.OutputEquation()->SetInvertAndInput(true);
        Group(plan, 1).RemoveRuvir(1);
        AddProbe(plan, 0, "a");
        Do("insert", "z");
        CfgDBTriggerEquation &moved = TriggerOf(project->Cfg()->States().Debugged(), 0);
        QCOMPARE(moved.AndEquation()->NrOfEnabledSignals(), 1);
        QVERIFY(moved.OutputEquation()->EnableAndInput() && moved.OutputEquation()->InvertAndInput());
    }

    void ACoreBeginsAfterItsFirstEco_data()
    {
        QTest::addColumn<Edit>("plan");
        QTest::addColumn<Edit>("eco");
        QTest::addColumn<QString>("next");
        QTest::addColumn<int>("leftOut");
        const Edit removes = [](auto &state) { Group(state, 0).RemoveRuvir(0); };
        const auto adds = [](int unit) { return Edit([unit](auto &state) { AddProbe(state, unit, "a"); }); };
        QTest::newRow("without a condition, though another unit has its net") // since it was planned
            << adds(1) << removes << "b c a, c" << 1;
        QTest::newRow("with one whose net has come back") << removes << adds(0) << "b a c, a c" << 0;
    }
    void ACoreBeginsAfterItsFirstEco()
    {
        QFETCH(Edit, plan);
        QFETCH(Edit, eco);
        PrepareThreeProbes();
        Do("insert", "x");
        Do("fpga", "x");
        plan(project->Cfg()->Plan());
        Do("insert", "y");
        project->Cfg()->States().HadEco({Core('y')}, [&](ProjectSections &core) {
            core.coreInsertion.SetEcoId(1);
            eco(core);
        });
        const QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        Do("fpga", "y1");
        QTEST(ProbesAndConditions(project->Cfg()->States().Debugged()), "next");
        QTEST(int(log.size()), "leftOut");
        QVERIFY(log.isEmpty() || log[0][0].toString().contains(" on a "));
    }

    /// The core is built from nets, also when debugging has named them before there was one.
    void APlanKeepsItsNets()
    {
        ProjectSections &plan = project->Cfg()->Plan();
        AddProbe(plan, 0, "a");
        AddProbe(plan, 0, "b[3..0]", 4);
        ProjectSections edited = plan;
        Rename(edited, "first");
        QList<RuvirPtr> probes = {Group(edited, 0).Ruvir(0)->Ruvir()};
        for (const char *bit : {"p", "q", "r", "s"})
            probes += RemapUpdateCfg::MakeSignal(edited.probes, {bit, 1, true})->Ruvir();
        Group(edited, 0).Regroup(probes);
        project->Cfg()->UpdateProbes(edited);

        CfgDBDataGroup &group = Group(plan, 0); // the insertion page goes on with it
        group.RemoveRuvir(2);
        group.InsertRuvir(2, group.SignalListTakeAt(0));
        AddProbe(plan, 0, "c");
        Do("reopen", {});
        QCOMPARE(ProbesAndConditions(project->Cfg()->Plan()), "p r first s c, ");
        Do("insert", "x");
        QCOMPARE(ProbesAndConditions(project->Cfg()->States().Debugged()), "p r first s c, ");
        QCOMPARE(ProbesAndConditions(project->Cfg()->Plan()), "b[0] b[2] a b[3] c, ");
    }

    /// In the RTL flow the engineer names the core's pins. Each port counts its own.
    void PinsKeepTheirNames()
    {
        MainAppCfgDB &cfg = *project->Cfg();
        cfg.SetFlowType(MainAppCfgDB::Rtl);
        const auto setPins = [&](int triggers, int others) {
            QList<RemapUpdateCfg::RuvirInfo> pins(triggers, {"pin", 1, true});
            pins.resize(triggers + others, {"pin", 1, false});
            RemapUpdateCfg group(&cfg.Plan().probes, &Group(cfg.Plan(), 0));
            group.SetNewRuvirCfg(pins);
            group.Run();
        };
        setPins(2, 2);
        Do("insert", "x");
        ProjectSections &core = cfg.States().Debugged();
        for (const auto &[position, name] : {std::pair(1, "start"), {3, "data"}})
            core.probes.Rename(Group(core, 0).Ruvir(position)->Ruvir()->Id(), name);
        setPins(3, 2);
        Do("insert", "y");
        QCOMPARE(ProbesAndConditions(cfg.States().Debugged()), "pin start cu0_dg0_Trig[2] pin data, ");
        QVERIFY(
            project->RestoreArchive(Archives().OfCore({Core('x')}))); // an old name isn't for the next core
        QCOMPARE(ProbesAndConditions(cfg.Plan()),
                 "cu0_dg0_Trig[0] cu0_dg0_Trig[1] cu0_dg0_Data[0] cu0_dg0_Data[1], ");
    }
    /// Where nobody has given a name, each core has its own.
    void PinsFollowTheirUnit()
    {
        MainAppCfgDB &cfg = *project->Cfg();
        cfg.SetFlowType(MainAppCfgDB::Rtl);
        CfgDBCaptureUnits &units = *cfg.Plan().coreInsertion.CaptureUnits();
        units.AddCaptureUnit(true);
        AddProbe(cfg.Plan(), 0, "cu0_dg0_Trig[0]");
        AddProbe(cfg.Plan(), 1, "cu1_dg0_Trig[0]");
        Do("insert", "x");
        units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
        units.AddCaptureUnit(true);
        AddProbe(cfg.Plan(), 1, "cu1_dg0_Trig[0]");
        Do("insert", "y");
        QCOMPARE(ProbesAndConditions(cfg.States().Debugged()), "cu0_dg0_Trig[0] cu1_dg0_Trig[0], ");
    }

    void TellsOfConditionsThatTheNextCoreCantTest()
    {
        ProjectSections &plan = project->Cfg()->Plan();
        CfgDBCaptureUnits &units = *plan.coreInsertion.CaptureUnits();
        units.AddCaptureUnit(true)->SetName("other");
        AddProbe(plan, 0, "a", 8);
        Unit(plan).SetTriggerUnitType(CfgDBCaptureUnit::WithComparisons);
        Do("insert", "x");
        Trigger(project->Cfg()->States().Debugged(), 0, 0);
        Conditions(project->Cfg()->States().Debugged(), 0)
            .EquationSignals()[0]
            ->SetOperation(TriggerOperation::Greater);
        Unit(plan).SetTriggerUnitType(CfgDBCaptureUnit::LevelsAndEdges);
        QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        Do("insert", "y");
        QCOMPARE(ProbesAndConditions(project->Cfg()->States().Debugged()), "a, ");
        QCOMPARE(log.size(), 1);
        QVERIFY(!TriggerOf(project->Cfg()->States().Debugged(), 0).OutputEquation()->EnableAndInput());

        CfgDBOtherCaptureUnits &events =
            *Conditions(project->Cfg()->States().Debugged(), 0).OtherCaptureUnits();
        events.SetEnable(true);
        events.SetCaptureUnitEnable(1 << 1);
        units.RemoveCaptureUnit(units.CaptureUnitByIndex(1));
        Do("insert", "z");
        QCOMPARE(log.size(), 2);
        QVERIFY(log[1][0].toString().contains(" on other "));
    }

    void TellsOfConditionsThatGoBeforeTheFirstCore()
    {
        PrepareThreeProbes();
        Group(project->Cfg()->Plan(), 0).RemoveRuvir(0);
        const QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        project->Cfg()->FollowCaptureUnits();
        QCOMPARE(log.size(), 1);
        QVERIFY(log[0][0].toString().contains(" on a "));
    }

    void AFileOfBeforeLosesNothing_data()
    {
        QTest::addColumn<Edit>("edit"); // of the next core, in the state that both had in common
        QTest::newRow("unchanged") << Edit([](ProjectSections &) {});
        QTest::newRow("fewer units") << Edit([](ProjectSections &plan) {
            CfgDBCaptureUnits &units = *plan.coreInsertion.CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(1));
        });
        QTest::newRow("more units") << Edit(
            [](ProjectSections &plan) { plan.coreInsertion.CaptureUnits()->AddCaptureUnit(true); });
        QTest::newRow("fewer probes") << Edit([](ProjectSections &plan) { Group(plan, 0).RemoveRuvir(0); });
        QTest::newRow("with a plan") << Edit();
    }
    void AFileOfBeforeLosesNothing()
    {
        QFETCH(Edit, edit);
        MainAppCfgDB &cfg = *project->Cfg();
        PrepareThreeProbes();
        Capture(cfg.Plan()).SetCaptureMemory(1 << 20);
        Capture(cfg.Plan()).SetTriggerDelay(4);
        Do("insert", "x");
        MainAppCfgDB before;
        if (edit) { // with one state for both, plan and core
            before.Plan() = cfg.States().Debugged();
            edit(before.Plan());
            before.FollowCaptureUnits();
            before.Archives()->AddArchive(cfg.States().Debugged(), MainAppCfgArchive::Kind::Snapshot);
        }
        QByteArray text = QString::fromUtf8(edit ? before.GetByteArray() : cfg.GetByteArray())
                              .remove(QRegularExpression(" Record=\"\\d\"| Id=\"[0-9a-f]{9,}\""))
                              .toUtf8();
        text.replace(text.indexOf("TriggerDelay=\"4\""), 16, "TriggerDelay=\"5\""); // its archive lags behind
        WriteFile(folder.filePath("before.vpf"), text);

        QCOMPARE(project->Open(folder.filePath("before.vpf"), true), 0);
        const ProjectSections &core = cfg.States().Debugged();
        QCOMPARE(ProbesAndConditions(core), "a b c, a c");
        QCOMPARE(Capture(core).TriggerDelay(), 5u);
        QCOMPARE(Capture(core).CaptureMemory(), 1u << 20);
        cfg.GetByteArray(); // as the probe gets it
        QVERIFY(!cfg.ProjectChanged(MainAppCfgDB::MatchAll));
    }

    /// Captures note who has made them.
    void CoresOfAFileOfBeforeAreToldApart()
    {
        ProjectSections &plan = project->Cfg()->Plan();
        for (const char *core : {"x", "y", "z"}) { // with nothing in common
            Unit(plan).SetName(core);
            Group(plan, 0).SetName(core);
            while (Group(plan, 0).NrOfProbes() > 0)
                Group(plan, 0).RemoveRuvir(0);
            AddProbe(plan, 0, core);
            Do("insert", core);
        }
        QString text = QString::fromUtf8(project->Cfg()->GetByteArray());
        text.remove(QRegularExpression(" Id=\"[0-9a-f]{9,}\""));
        WriteFile(folder.filePath("before.vpf"), text.toUtf8());

        QCOMPARE(project->Open(folder.filePath("before.vpf"), true), 0);
        QSet<QString> units, groups;
        for (int i = 0; i < 3; ++i) {
            units += Unit(Archives().Archive(i)->Sections()).identity->Text();
            groups += Group(Archives().Archive(i)->Sections(), 0).identity->Text();
        }
        QVERIFY(units.size() == 3 && !units.contains(""));
        QVERIFY(groups.size() == 3 && !groups.contains(""));
    }

    void TheCacheGivesACoreBack_data()
    {
        QTest::addColumn<Edit>("edit");
        QTest::addColumn<bool>("sameNets");
        QTest::newRow("unchanged") << Edit([](ProjectSections &) {}) << true;
        QTest::newRow("chosen again") << Edit([](ProjectSections &plan) {
            Group(plan, 0).RemoveRuvir(0);
            plan.DropUnusedProbes();
            AddProbe(plan, 0, "a");
        }) << true;
        QTest::newRow("another net") << Edit([](ProjectSections &plan) {
            Group(plan, 0).RemoveRuvir(0);
            AddProbe(plan, 0, "b");
        }) << false;
        QTest::newRow("known sampling frequency")
            << Edit([](ProjectSections &plan) { Unit(plan).SetSamplingFrequency(100'000'000); }) << true;
    }
    void TheCacheGivesACoreBack()
    {
        QFETCH(Edit, edit);
        ProjectSections &plan = project->Cfg()->Plan();
        AddProbe(plan, 0, "a");
        Do("insert", "x");
        Do("capture", {});
        edit(plan);
        QTEST(project->Cfg()->States().IsInserted(plan), "sameNets");
        project->FollowCoreToDebug();
        const ProjectSections &debugged = project->Cfg()->States().Debugged();
        QTEST(!Waves(debugged).SdfFile().isEmpty(), "sameNets");
        QCOMPARE(Group(debugged, 0).Ruvir(0)->Ruvir()->Name(), Group(plan, 0).Ruvir(0)->Ruvir()->Name());
        QCOMPARE(Unit(debugged).SamplingFrequency(), Unit(plan).SamplingFrequency());
    }

    void ASamplingFrequencyCountsAtOnce()
    {
        Do("insert", "x");
        const auto tell = [this](quint64 hertz) {
            Unit(project->Cfg()->Plan()).SetSamplingFrequency(hertz);
            project->Cfg()->FollowCaptureUnits();
            return Unit(project->Cfg()->States().Debugged()).SamplingFrequency();
        };
        QCOMPARE(tell(100), 100u);
        Do("plan", "2"); // now it is that of the next core
        QCOMPARE(tell(200), 100u);
    }

    void TellsBeforeAndAfter()
    {
        project->Cfg()->MakeArchive(true);
        const MainAppCfgArchive copy = *Archives().Archive(0);
        QSignalSpy before(project.get(), &CurrentProject::AboutToBeReplaced);
        QSignalSpy after(project.get(), &CurrentProject::Replaced);
        QVERIFY(!project->RestoreArchive(&copy)); // equal, but not of the list
        QCOMPARE(before.size() + after.size(), 0);
        QVERIFY(project->RestoreArchive(Archives().Archive(0)));
        QCOMPARE(before.size(), 1);
        QCOMPARE(after.size(), 1);
    }

private:
    MainAppCfgArchives &Archives() { return *project->Cfg()->Archives(); }
    static QUuid Core(char letter) { return QUuid::createUuidV5({}, QByteArray(1, letter)); }
    static QChar Letter(const QUuid &core)
    {
        char letter = 'a';
        while (Core(letter) != core && letter <= 'z')
            ++letter;
        return letter <= 'z' ? QChar(letter) : '-';
    }
    static void AddProbe(ProjectSections &state, int unit, const QString &name, int width = 1)
    {
        Group(state, unit).AddRuvir(RemapUpdateCfg::MakeSignal(state.probes, {name, width, true}));
        state.designDebugging.UpdateCfg(*state.coreInsertion.CaptureUnits());
    }
    static void Rename(ProjectSections &core, const QString &name)
    {
        core.probes.Rename(Group(core, 0).Ruvir(0)->Ruvir()->Id(), name);
    }
    static void Trigger(ProjectSections &state, int unit, int probe)
    {
        Conditions(state, unit)
            .AddSignal(std::make_unique<CfgDBEquationSignal>())
            ->SetRuvir(Group(state, unit).Ruvir(probe)->Ruvir());
    }
    /// Two of them in the first unit, and conditions on the first of each unit.
    void PrepareThreeProbes()
    {
        ProjectSections &plan = project->Cfg()->Plan();
        plan.coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        for (const auto &[unit, name] : {std::pair(0, "a"), {0, "b"}, {1, "c"}})
            AddProbe(plan, unit, name);
        Trigger(plan, 0, 0);
        Trigger(plan, 1, 0);
    }
    static QString ProbesAndConditions(const ProjectSections &state)
    {
        QStringList probes;
        for (int unit = 0; unit < state.coreInsertion.CaptureUnits()->NrOfCaptureUnits(); ++unit) {
            for (const CfgDBCaptureUnitSignal *signal : Group(state, unit).AllProbes())
                probes += signal->Ruvir()->Name();
        }
        QStringList conditions = state.designDebugging.Conditions().values();
        conditions.sort();
        return probes.join(' ') + ", " + conditions.join(' ');
    }

    void Do(const QString &step, const QString &what)
    {
        MainAppCfgDB &cfg = *project->Cfg();
        PlanAndCores &states = cfg.States();
        ProjectSections built = cfg.Plan();
        built.coreInsertion.SetUuid(what.isEmpty() ? QUuid() : Core(what[0].toLatin1()));
        built.coreInsertion.SetEcoId(0);
        if (step == "plan") {
            Unit(cfg.Plan()).SetFifoDepth(what.toInt() * 1024);
        } else if (step == "use") {
            Capture(states.Debugged()).SetTriggerDelay(what.toInt());
        } else if (step == "capture") {
            Waves(states.Debugged()).SetSdfFile("/waves.sdf", false);
        } else if (step == "editor") {
            namesAreEdited = true;
        } else if (step == "insert") {
            states.IsInserted(built);
            if (const int edited = what.mid(2).toInt()) // meanwhile: it keeps its UUID
                Unit(cfg.Plan()).SetFifoDepth(edited * 1024);
            else
                cfg.Plan().coreInsertion.SetUuid(built.coreInsertion.Uuid());
        } else if (step == "eco") {
            states.HadEco(built.coreInsertion.Id(),
                          [](ProjectSections &core) { core.coreInsertion.SetEcoId(1); });
        } else if (step == "announce") {
            states.AnnounceCore(built);
        } else if (step == "withdraw") {
            states.WithdrawCore(built.coreInsertion.Id());
        } else if (step == "fpga") {
            states.IsReported({built.coreInsertion.Uuid(), quint16(what.mid(1).toInt())});
        } else if (step == "name") {
            Archives().Rename(*Archives().Archive(0), what);
        } else if (step == "archive") {
            what == "plan" ? states.AddSnapshotOfPlan() : states.AddSnapshot(states.Debugged());
        } else if (step == "remove") {
            Archives().RemoveArchive(what.toInt());
        } else if (step == "max") {
            Archives().SetMaxArchives(what.toUInt());
        } else if (step == "restore") {
            List();
            QVERIFY(project->RestoreArchive(Archives().Archive(Archives().IndexOf(
                [&](const MainAppCfgArchive &archive) { return Text(archive) == what; }))));
            QVERIFY(cfg.ProjectChanged(MainAppCfgDB::MatchAll)); // at least how the next core begins
        } else if (step == "reopen") {
            const QString path = folder.filePath("project.vpf");
            QCOMPARE(project->Save(path), 0);
            init();
            QCOMPARE(project->Open(path, true), 0);
            QVERIFY(!project->Cfg()->ProjectChanged(MainAppCfgDB::MatchAll));
        } else {
            QFAIL(qPrintable(step));
        }
        if (!namesAreEdited)
            project->FollowCoreToDebug();
    }

    /// The core, what is planned and what debugging has set up, with a "w" for waves: "x2.5".
    static QString Text(const ProjectSections &state)
    {
        const QString text =
            Letter(state.coreInsertion.Uuid()) + QString::number(Unit(state).FifoDepth() / 1024);
        if (state.designDebugging.NrOfCaptureUnits() == 0)
            return text;
        const quint32 delay = Capture(state).TriggerDelay();
        return text + (delay == 0 ? QString() : '.' + QString::number(delay)) +
               (Waves(state).SdfFile().isEmpty() ? "" : "w");
    }
    /// With a plus for a core that was inserted.
    static QString Text(const MainAppCfgArchive &archive)
    {
        return archive.Name() + (archive.Name().isEmpty() ? "" : ":") + Text(archive.Sections()) +
               (archive.Implemented() ? "+" : "");
    }
    QString List()
    {
        QStringList texts;
        for (int i = 0; i < Archives().NrOfArchives(); ++i)
            texts += Text(*Archives().Archive(i));
        return texts.join(' ');
    }

    const QTemporaryDir folder;
    std::unique_ptr<CurrentProject> project;
    bool namesAreEdited = false; // debugging follows later
};

QTEST_GUILESS_MAIN(ArchivesTest)
#include "archives_test.moc"
