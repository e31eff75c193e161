#include "config/captureunits/remap_update_cfg.h"
#include "config/current_project.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using Edit = std::function<void(ProjectSections &)>;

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
        const auto row = [](const char *name, const char *steps, const char *plan, const char *debugged,
                            const char *archives) {
            QTest::newRow(name) << steps << plan << debugged << archives;
        };
        row("no core yet", "use 5, plan 2", "-2.5", "-2.5", "");
        row("the first core", "use 5, insert x, use 6, plan 2", "x2.5", "x1.6", "x1.6+");
        row("the next core", "insert x, use 5, plan 2, insert y, use 6", "y2", "y2.6", "x1.5+ y2.6+");
        row("the FPGA has the former one", "insert x, fpga x, use 5, plan 2, insert y, use 6", "y2", "x1.6",
            "x1.6+ y2.5+");
        row("and gets the new one", "insert x, fpga x, use 5, insert y, fpga y, use 6, fpga x", "y1", "x1.5",
            "x1.5+ y1.6+");
        row("a core of another project", "insert x, fpga x, insert y, fpga z, use 5", "y1", "x1.5",
            "x1.5+ y1+");
        row("after a restart", "insert x, fpga x, insert y, plan 3, use 5, reopen, use 6", "y3", "x1.6",
            "x1.6+ y1+");
        row("a restart with nothing planned", "insert x, use 5, reopen, plan 2, use 6", "x2.5", "x1.6",
            "x1.6+");
        row("a restart with a restored idea", "insert x, plan 2, archive plan, restore x2, reopen, use 5",
            "x2.5", "x2.5", "x1+ x2");

        row("a snapshot stays", "insert x, use 5, archive, use 6", "x1", "x1.6", "x1.6+ x1.5+");
        row("so does a record with a name", "insert x, use 5, name good, use 6", "x1", "x1.6",
            "good:x1.5+ x1.6+");
        row("unless nothing changes", "insert x, use 5, name good, insert y", "y1", "y1.5",
            "good:x1.5+ y1.5+");
        row("a plan is archived", "insert x, plan 2, archive plan, plan 3, use 5", "x3", "x1.5", "x1.5+ x2");

        row("the core in the design is restored", "insert x, use 5, plan 2, restore x1.5+", "x1.5", "x1.5",
            "x1.5+ Replaced:x2");
        row("a former state is restored", "insert x, use 5, archive, use 6, restore x1.5+, use 7", "x1.5",
            "x1.7", "Replaced:x1.6+ x1.7+ x1.5+");
        row("a former core is restored", "insert x, insert y, fpga y, use 5, restore x1+, use 6", "x1",
            "x1.6", "x1.6+ y1.5+");
        row("until there is news", "insert x, insert y, fpga y, restore x1+, use 6, fpga y", "x1", "y1",
            "x1.6+ y1+");
        row("or another one is inserted", "insert x, insert y, restore x1+, plan 2, insert z", "z2", "z2",
            "x1+ y1+ z2+");
        row("no core in the FPGA", "insert x, plan 2, archive plan, plan 3, restore x2, fpga, use 5", "x2.5",
            "x2.5", "x1+ x2 Replaced:x3");
        row("an idea is restored", "insert x, plan 2, archive plan, plan 3, restore x2, use 5", "x2.5",
            "x2.5", "x1+ x2 Replaced:x3");

        row("from the cache", "insert x, use 5, insert y, insert x", "x1", "x1.5", "y1.5+ x1.5+");
        row("from the cache, with other nets", "insert x, use 5, plan 2, insert x, use 6", "x2", "x2.6",
            "x2.6+");
        row("record removed", "insert x, use 5, remove, plan 2", "x2", "x1.5", "");
        row("record removed, and another core", "insert x, use 5, remove, insert y, use 6", "y1", "y1.6",
            "x1.5+ y1.6+");
        row("record removed, and back in the FPGA", "insert x, use 5, remove, insert y, fpga y, fpga x", "y1",
            "x1.5", "x1.5+ y1.5+");
        row("waves", "insert x, capture, insert y, insert x", "x1", "x1w", "y1+ x1w+");
        row("waves whose record was removed", "insert x, capture, remove, insert x", "x1", "x1w", "x1w+");
        row("names are edited meanwhile", "insert x, plan 2, editor, insert x, reopen, use 5", "x2", "x2.5",
            "x2.5+");
        row("announced", "insert x, announce y, use 5", "x1", "x1.5", "y1 x1.5+");
        row("announced and inserted", "insert x, announce y, name new, insert y", "y1", "y1", "x1+ new:y1+");
        row("taken out again", "insert x, announce y, withdraw y", "x1", "x1", "x1+");
    }
    void EachEditHasOneOwner()
    {
        QFETCH(QString, steps);
        Archives().SetMaxArchives(20);
        for (const QString &step : steps.split(", "))
            Do(step.section(' ', 0, 0), step.section(' ', 1));
        QTEST(Text(project->Cfg()->Plan()), "plan");
        QTEST(Text(project->Cfg()->States().Debugged()), "debugged");
        QTEST(List(), "archives");
    }

    void TheMaximumCostsNoCoreThatIsNeeded_data()
    {
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("archives");
        QTest::addColumn<uint>("maximum");
        const auto row = [](const char *name, const char *steps, const char *archives, uint maximum) {
            QTest::newRow(name) << steps << archives << maximum;
        };
        row("the next core", "insert x, fpga x, insert y", "x1+ y1+", 5);
        row("never loaded", "max 5, insert a, insert b, insert c, insert d, insert e, insert f",
            "b1+ c1+ d1+ e1+ f1+", 5);
        row("not loaded yet", "insert a, fpga a, insert b, insert c, insert d, insert e, insert f, insert g",
            "a1+ d1+ e1+ f1+ g1+", 5);
        row("many snapshots",
            "max 5, insert a, fpga a, insert b, archive, archive, archive, archive, archive",
            "a1+ b1+ a1+ a1+ a1+", 5);
        row("the maximum is lowered", "max 5, insert a, fpga a, insert b, max 1, archive", "a1+ b1+ a1+", 5);
        row("none are wanted", "max 0, insert a, archive", "a1+ a1+", 5);
        row("debugged by choice", "max 1, insert a, insert b, fpga b, restore a1+, max 1, insert c",
            "a1+ b1+ c1+", 5);
        row("announced, and the program gone", "insert x, announce y, reopen", "x1+", 1);
    }
    void TheMaximumCostsNoCoreThatIsNeeded()
    {
        QFETCH(QString, steps);
        for (const QString &step : steps.split(", "))
            Do(step.section(' ', 0, 0), step.section(' ', 1));
        QTEST(List(), "archives");
        QTEST(Archives().MaxArchives(), "maximum");
    }

    void ACoreBeginsWithTheUseOfTheFormerOne_data()
    {
        QTest::addColumn<Edit>("edit");
        QTest::addColumn<bool>("plans");     // else debugs
        QTest::addColumn<QString>("former"); // probes, then those with a condition
        QTest::addColumn<QString>("next");
        const auto row = [](const char *name, bool plans, const char *former, const char *next,
                            const Edit &edit) {
            QTest::newRow(name) << edit << plans << QString(former) << QString(next);
        };
        const char before[] = "a b c, a c";
        row("unchanged", false, before, before, [](ProjectSections &) {});
        row("other conditions", false, "a b c, b c", "a b c, b c", [](ProjectSections &p) {
            Conditions(p, 0).RemoveAllSignals();
            Trigger(p, 0, 1);
        });
        row("a name", false, "first b c, c first", "first b c, c first",
            [](ProjectSections &p) { p.probes.Rename(Group(p, 0).Ruvir(0)->Ruvir()->Id(), "first"); });
        row("a bus", false, "ab c, ab c", "ab c, ab c", [](ProjectSections &p) {
            CfgDBDataGroup &group = Group(p, 0);
            const QStringList bits = group.Ruvir(0)->ChosenBits() + group.Ruvir(1)->ChosenBits();
            group.RemoveRuvir(0);
            group.RemoveRuvir(0);
            AddProbe(p, 0, "ab", 2);
            group.Ruvir(0)->SetChosenBits(bits);
            Trigger(p, 0, 0);
        });
        row("more probes", true, before, "a b z c, a c", [](ProjectSections &p) { AddProbe(p, 0, "z"); });
        row("fewer probes", true, before, "b c, c", [](ProjectSections &p) { Group(p, 0).RemoveRuvir(0); });
        row("no trigger any more", true, before, "a b c, c",
            [](ProjectSections &p) { Group(p, 0).Ruvir(0)->SetIsTrigger(false); });
        row("chosen again", true, before, "b a c, a c", [](ProjectSections &p) {
            Group(p, 0).RemoveRuvir(0);
            p.DropUnusedProbes();
            AddProbe(p, 0, "a");
        });
        row("more units", true, before, before,
            [](ProjectSections &p) { p.coreInsertion.CaptureUnits()->AddCaptureUnit(true); });
        row("another first unit", true, before, "c, c", [](ProjectSections &p) {
            CfgDBCaptureUnits &units = *p.coreInsertion.CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
            units.AddCaptureUnit(true);
        });
        row("renamed units and groups", true, before, before, [](ProjectSections &p) {
            p.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->SetName("other");
            Group(p, 1).SetName("other");
        });
    }
    void ACoreBeginsWithTheUseOfTheFormerOne()
    {
        QFETCH(Edit, edit);
        QFETCH(bool, plans);
        PrepareThreeProbes();
        Archives().SetMaxArchives(5);
        Do("insert", "x");
        Do("reopen", {}); // which numbers the units anew
        edit(plans ? project->Cfg()->Plan() : project->Cfg()->States().Debugged());
        Capture(project->Cfg()->States().Debugged()).SetCaptureMemory(1 << 20);
        Do("reopen", {});
        Do("insert", "y");
        // With other units the probe's memory is shared out anew.
        QCOMPARE(Capture(project->Cfg()->States().Debugged()).CaptureMemory() != 0,
                 !QByteArray(QTest::currentDataTag()).endsWith("unit") &&
                     !QByteArray(QTest::currentDataTag()).endsWith("more units"));
        QTEST(ProbesAndConditions(project->Cfg()->States().StateOf({Core('x')})), "former");
        QTEST(ProbesAndConditions(project->Cfg()->States().Debugged()), "next");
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
        if (edit) {
            edit(cfg.Plan());
            cfg.FollowCaptureUnits();
            cfg.States().LeaveCore();
        }
        QByteArray text = cfg.GetByteArray().replace(" Record=\"1\"", "");
        text.replace(text.indexOf("TriggerDelay=\"4\""), 16, "TriggerDelay=\"5\""); // its archive lags behind
        QFile file(folder.filePath("before.vpf"));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(text) == text.size());
        file.close();

        QCOMPARE(project->Open(file.fileName(), true), 0);
        const ProjectSections &core = cfg.States().Debugged();
        QCOMPARE(ProbesAndConditions(core), "a b c, a c");
        QCOMPARE(Capture(core).TriggerDelay(), 5u);
        QCOMPARE(Capture(core).CaptureMemory(), 1u << 20);
        cfg.GetByteArray(); // as the probe gets it
        QVERIFY(!cfg.ProjectChanged(MainAppCfgDB::MatchAll));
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
        QTEST(project->Cfg()->States().IsInserted(plan, true), "sameNets");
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
    static CfgDBDataGroup &Group(const ProjectSections &state, int unit)
    {
        return *state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(unit)->DataGroupByIndex(0);
    }
    static void AddProbe(ProjectSections &state, int unit, const QString &name, int width = 1)
    {
        Group(state, unit).AddRuvir(RemapUpdateCfg::MakeSignal(state.probes, {name, width, true}));
        state.designDebugging.UpdateCfg(*state.coreInsertion.CaptureUnits());
    }
    static CfgDBAndOrEquation &Conditions(const ProjectSections &state, int unit)
    {
        return *state.designDebugging.CaptureUnitSettingsByIndex(unit)
                    ->AllDataGroupsSettings()
                    ->DataGroupSettingsByIndex(0)
                    ->TriggerSettings()
                    ->TriggerEquation()
                    ->AndEquation();
    }
    static void Trigger(const ProjectSections &state, int unit, int probe)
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
        if (step == "plan") {
            Unit(cfg.Plan()).SetFifoDepth(what.toInt() * 1024);
        } else if (step == "use") {
            Capture(states.Debugged()).SetTriggerDelay(what.toInt());
        } else if (step == "capture") {
            Waves(states.Debugged()).SetSdfFile("/waves.sdf", false);
        } else if (step == "editor") {
            namesAreEdited = true;
        } else if (step == "insert") {
            states.IsInserted(built, true);
            cfg.Plan().coreInsertion.SetUuid(built.coreInsertion.Uuid());
        } else if (step == "announce") {
            Archives().AnnounceCore(built);
        } else if (step == "withdraw") {
            Archives().WithdrawCore(built);
        } else if (step == "fpga") {
            states.IsReported(built.coreInsertion.Id());
        } else if (step == "name") {
            states.StoreCore();
            Archives().Rename(*Archives().Archive(0), what);
        } else if (step == "archive") {
            states.AddSnapshot(what == "plan" ? states.Plan() : states.Debugged());
        } else if (step == "remove") {
            Archives().RemoveArchive(what.toInt());
        } else if (step == "max") {
            Archives().SetMaxArchives(what.toUInt());
        } else if (step == "restore") {
            List();
            QVERIFY(project->RestoreArchive(Archives().Archive(Archives().IndexOf(
                [&](const MainAppCfgArchive &archive) { return Text(archive) == what; }))));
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

    static CfgDBCaptureUnit &Unit(const ProjectSections &state)
    {
        return *state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0);
    }
    static CfgDBCaptureControlSettings &Capture(const ProjectSections &state)
    {
        return *state.designDebugging.CaptureUnitSettingsByIndex(0)->CaptureControlSettings();
    }

    static CfgDBWaveViewer &Waves(const ProjectSections &state)
    {
        return *state.designDebugging.CaptureUnitSettingsByIndex(0)
                    ->AllDataGroupsSettings()
                    ->DataGroupSettingsByIndex(0)
                    ->WaveViewer();
    }

    /// The core, what is planned and what debugging has set up, with a "w" for waves: "x2.5".
    static QString Text(const ProjectSections &state)
    {
        const quint32 delay = Capture(state).TriggerDelay();
        return Letter(state.coreInsertion.Uuid()) + QString::number(Unit(state).FifoDepth() / 1024) +
               (delay == 0 ? QString() : '.' + QString::number(delay)) +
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
        project->Cfg()->States().StoreCore(); // as the archive manager does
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
