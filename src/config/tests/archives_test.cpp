#include "config/captureunits/remap_update_cfg.h"
#include "config/current_project.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using Edit = std::function<void(MainAppCfgDB &)>;

/// What becomes of a project's state when another core or an archive takes its place.
class ArchivesTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { project = std::make_unique<CurrentProject>(); }

    void EachStateIsFoundAgain()
    {
        Be('x', 0);
        project->Cfg()->MakeArchive(true);
        Be('y', 5);
        QVERIFY(Restore("x0+"));
        QCOMPARE(List(), "x0+ Replaced:y5");
        QCOMPARE(Archives().MaxArchives(), 5u);

        // The next state of a core takes the place of the former.
        Be('x', 7);
        QVERIFY(Restore("Replaced:y5"));
        QCOMPARE(List(), "x0+ Replaced:y5 Replaced:x7+");
        QCOMPARE(TakenUp('x'), "Replaced:x7+");
        QCOMPARE(TakenUp('y'), ""); // nothing says that it is in the design
        Be('y', 6);
        QVERIFY(Restore("Replaced:x7+"));
        QCOMPARE(List(), "x0+ Replaced:x7+ Replaced:y6");

        // What is there already isn't kept twice, but the core's last state comes last.
        QVERIFY(Restore("x0+"));
        QCOMPARE(List(), "x0+ Replaced:x7+ Replaced:y6");
        QVERIFY(Restore("Replaced:y6"));
        QCOMPARE(List(), "Replaced:x7+ Replaced:y6 x0+");
        QCOMPARE(TakenUp('x'), "x0+");

        // The one that is restored stays.
        Be('x', 8);
        QVERIFY(Restore("Replaced:x7+"));
        QCOMPARE(List(), "Replaced:x7+ Replaced:y6 x0+ Replaced:x8+");

        // Edited after the insertion: another core, though with the same UUID.
        project->Cfg()->CoreInsertion()->CaptureUnits()->AddCaptureUnit(true);
        Archives().SetMaxArchives(4);
        QVERIFY(Restore("x0+"));
        QCOMPARE(List(), "Replaced:x7+ Replaced:y6 x0+ Replaced:x8+ Replaced:x7");
        QCOMPARE(Archives().MaxArchives(), 5u);
        QCOMPARE(TakenUp('x'), "Replaced:x8+");
    }

    void TheCoreInTheFpgaStays_data()
    {
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("list");
        QTest::addColumn<uint>("maximum");
        const auto row = [](const char *name, const char *steps, const char *list, uint maximum) {
            QTest::newRow(name) << steps << list << maximum;
        };
        row("until the next bitstream", "insert x, delay 5, insert y", "x5+ y5+", 5);
        row("with a name", "insert x, name good, delay 5, insert y", "good:x0+ x5+ y5+", 5);
        row("with a name, unchanged", "insert x, name good, insert y", "good:x0+ y0+", 5);
        row("the same from the cache", "insert x, delay 5, announce x, insert x", "x5+", 1);
        row("oldest of many", "max 5, insert x, archive, archive, archive, archive, insert y",
            "x0+ x0 x0 x0 x0 y0+", 10);
        row("never loaded", "max 5, insert a, insert b, insert c, insert d, insert e, insert f",
            "b0+ c0+ d0+ e0+ f0+", 5);
        row("not loaded yet", "insert a, fpga a, insert b, insert c, insert d, insert e, insert f, insert g",
            "a0+ d0+ e0+ f0+ g0+", 5);
        row("not loaded yet, nor connected today",
            "insert a, fpga a, insert b, restart, insert c, insert d, insert e, insert f, insert g",
            "a0+ d0+ e0+ f0+ g0+", 5);
        row("beside an idea", "insert x, fpga x, delay 5, archive", "x0+ x5", 5);
        row("an idea alone", "insert x, delay 5, archive", "x5", 1);

        row("used on after an archive was restored", "insert x, delay 5, restore x0+, delay 7, insert y",
            "x0+ Replaced:x5+ x7+ y7+", 5);
        row("the same, when the state before was kept already",
            "insert x, name good, delay 5, keep, restore good:x0+, delay 7, keep",
            "good:x0+ Replaced:x5+ x7+", 5);

        row("announced", "insert x, announce y", "y0 x0+", 1);
        row("announced, and the program gone", "insert x, announce y, reopen", "x0+", 1);
        row("taken out again", "insert x, announce y, delay 5, withdraw y", "x0+", 1);
        row("announced and inserted", "insert x, announce y, name new, insert y", "x0+ new:y0+", 5);
        row("removed meanwhile", "insert x, announce y, remove, withdraw y, insert y", "x0+ y0+", 5);
    }
    void TheCoreInTheFpgaStays()
    {
        QFETCH(QString, steps);
        for (const QString &step : steps.split(", "))
            Do(step.section(' ', 0, 0), step.section(' ', 1));
        QTEST(List(), "list");
        QTEST(Archives().MaxArchives(), "maximum");
    }

    void AFormerCoreHasItsProbesAndItsLastTriggers_data()
    {
        QTest::addColumn<Edit>("edit");
        QTest::addColumn<QString>("former"); // probes, then those with a condition
        const auto row = [](const char *name, const char *former, const Edit &edit) {
            QTest::newRow(name) << edit << QString(former);
        };
        row("unchanged", "a b c, a c", [](MainAppCfgDB &) {});
        row("other conditions", "a b c, b c", [](MainAppCfgDB &p) {
            Conditions(p, 0).RemoveAllSignals();
            Trigger(p, 0, 1);
        });
        row("renamed", "first b c, c first", [](MainAppCfgDB &p) {
            p.ProbesDictionary()->Rename(Group(p, 0).Ruvir(0)->Ruvir()->Id(), "first");
        });
        row("joined", "ab c, ab c", [](MainAppCfgDB &p) {
            CfgDBDataGroup &group = Group(p, 0);
            const QStringList bits = group.Ruvir(0)->ChosenBits() + group.Ruvir(1)->ChosenBits();
            group.RemoveRuvir(0);
            group.RemoveRuvir(0);
            AddProbe(p, 0, "ab", 2);
            group.Ruvir(0)->SetChosenBits(bits);
            Trigger(p, 0, 0);
        });
        row("more probes", "a b c, a b c", [](MainAppCfgDB &p) {
            AddProbe(p, 0, "z");
            Trigger(p, 0, 1);
            Trigger(p, 0, 2);
        });
        row("fewer probes", "a b c, a b c", [](MainAppCfgDB &p) {
            Trigger(p, 0, 1);
            Group(p, 0).RemoveRuvir(1);
        });
        row("more units", "a b c, a b c", [](MainAppCfgDB &p) {
            p.CoreInsertion()->CaptureUnits()->AddCaptureUnit(true);
            AddProbe(p, 2, "z");
            Trigger(p, 2, 0);
            Trigger(p, 0, 1);
        });
        row("another first unit", "a b c, a c", [](MainAppCfgDB &p) {
            CfgDBCaptureUnits &units = *p.CoreInsertion()->CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
            units.AddCaptureUnit(true);
        });
    }
    void AFormerCoreHasItsProbesAndItsLastTriggers()
    {
        QFETCH(Edit, edit);
        MainAppCfgDB &cfg = *project->Cfg();
        cfg.CoreInsertion()->CaptureUnits()->AddCaptureUnit(true);
        for (const auto &[unit, name] : {std::pair(0, "a"), {0, "b"}, {1, "c"}})
            AddProbe(cfg, unit, name);
        Trigger(cfg, 0, 0);
        Trigger(cfg, 1, 0);
        Do("insert", "x");
        edit(cfg);
        cfg.FollowCaptureUnits();
        Do("reopen", {}); // which numbers the units anew
        Do("insert", "y");

        QVERIFY(cfg.RestoreArchive(0));
        QStringList probes;
        for (const int unit : {0, 1}) {
            for (const CfgDBCaptureUnitSignal *signal : Group(cfg, unit).AllProbes())
                probes += signal->Ruvir()->Name();
        }
        QStringList conditions = cfg.DesignDebugging()->Conditions().values();
        conditions.sort();
        QTEST(probes.join(' ') + ", " + conditions.join(' '), "former");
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
        while (Core(letter) != core && letter < 'z')
            ++letter;
        return QChar(letter);
    }
    static CfgDBDataGroup &Group(MainAppCfgDB &cfg, int unit)
    {
        return *cfg.CoreInsertion()->CaptureUnits()->CaptureUnitByIndex(unit)->DataGroupByIndex(0);
    }
    static void AddProbe(MainAppCfgDB &cfg, int unit, const QString &name, int width = 1)
    {
        Group(cfg, unit).AddRuvir(RemapUpdateCfg::MakeSignal(*cfg.ProbesDictionary(), {name, width, true}));
        cfg.DesignDebugging()->UpdateCfg(*cfg.CoreInsertion()->CaptureUnits());
    }
    static CfgDBAndOrEquation &Conditions(MainAppCfgDB &cfg, int unit)
    {
        return *cfg.DesignDebugging()
                    ->CaptureUnitSettingsByIndex(unit)
                    ->AllDataGroupsSettings()
                    ->DataGroupSettingsByIndex(0)
                    ->TriggerSettings()
                    ->TriggerEquation()
                    ->AndEquation();
    }
    static void Trigger(MainAppCfgDB &cfg, int unit, int probe)
    {
        Conditions(cfg, unit)
            .AddSignal(std::make_unique<CfgDBEquationSignal>())
            ->SetRuvir(Group(cfg, unit).Ruvir(probe)->Ruvir());
    }

    void Do(const QString &step, const QString &what)
    {
        MainAppCfgDB &cfg = *project->Cfg();
        ProjectSections core = cfg.Sections();
        core.coreInsertion.SetUuid(Core(what.isEmpty() ? 0 : what[0].toLatin1()));
        if (step == "insert") {
            cfg.ArchiveCore(core, cfg.Sections());
            cfg.CoreInsertion()->SetUuid(core.coreInsertion.Uuid());
        } else if (step == "announce") {
            Archives().AnnounceCore(core);
        } else if (step == "withdraw") {
            Archives().WithdrawCore(core);
        } else if (step == "fpga") {
            Archives().SetCoreInFpga(core.coreInsertion.Uuid(), 0);
        } else if (step == "delay") {
            Capture(*cfg.DesignDebugging()).SetTriggerDelay(what.toInt());
        } else if (step == "name") {
            Archives().Rename(*Archives().Archive(0), what);
        } else if (step == "archive") {
            cfg.MakeArchive(false);
        } else if (step == "remove") {
            Archives().RemoveArchive(0);
        } else if (step == "max") {
            Archives().SetMaxArchives(what.toUInt());
        } else if (step == "keep") {
            Archives().KeepLaterUse(cfg.Sections(), true);
        } else if (step == "restore") {
            QVERIFY(Restore(what));
        } else if (step == "reopen" || step == "restart") {
            const QString path = folder.filePath("project.vpf");
            QCOMPARE(project->Save(path), 0);
            if (step == "restart")
                init();
            QCOMPARE(project->Open(path, true), 0);
        } else {
            QFAIL(qPrintable(step));
        }
    }

    CfgDBCaptureControlSettings &Capture(const CfgDBDesignDebugging &debugging) const
    {
        return *debugging.CaptureUnitSettingsByIndex(0)->CaptureControlSettings();
    }

    /// Has this core and this trigger.
    void Be(char core, int delay)
    {
        project->Cfg()->CoreInsertion()->SetUuid(Core(core));
        Capture(*project->Cfg()->DesignDebugging()).SetTriggerDelay(delay);
    }
    /// Core and trigger, such as "Replaced:x7+"; the plus is for an inserted one.
    QString Text(const MainAppCfgArchive &archive) const
    {
        return archive.Name() + (archive.Name().isEmpty() ? "" : ":") +
               Letter(archive.CoreInsertion()->Uuid()) +
               QString::number(Capture(*archive.DesignDebugging()).TriggerDelay()) +
               (archive.Implemented() ? "+" : "");
    }
    QString List()
    {
        QStringList texts;
        for (int i = 0; i < Archives().NrOfArchives(); ++i)
            texts += Text(*Archives().Archive(i));
        return texts.join(' ');
    }
    QString TakenUp(char core)
    {
        const MainAppCfgArchive *archive = Archives().Archive(project->Cfg()->GetArchiveIndex(Core(core), 0));
        return archive ? Text(*archive) : QString();
    }
    bool Restore(const QString &text)
    {
        return project->RestoreArchive(Archives().Archive(
            Archives().IndexOf([&](const MainAppCfgArchive &archive) { return Text(archive) == text; })));
    }

    const QTemporaryDir folder;
    std::unique_ptr<CurrentProject> project;
};

QTEST_GUILESS_MAIN(ArchivesTest)
#include "archives_test.moc"
