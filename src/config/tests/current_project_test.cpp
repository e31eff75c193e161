#include "config/capture_files.h"
#include "config/captures_for_copy.h"
#include "config/current_project.h"
#include "config/waves_of_core.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/read_only_folder.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/work_stop.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <sys/resource.h>

/// Who owns the open project, and what becomes of the one before and of its file.
class CurrentProjectTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        folder = std::make_unique<QTemporaryDir>();
        current = std::make_unique<CurrentProject>();
        QCOMPARE(current->Create(Path("first.vpf"), MainAppCfgDB::Rtl, MainAppCfgDB::ZpC), 0u);
        Units().CaptureUnitByIndex(0)->SetName("of the first");
    }

    /// Listeners meet the old project whole, then the new one, in the same place.
    void IsReplacedInOneStep()
    {
        QStringList seen;
        const CfgDBCaptureUnits *const place = &Units();
        const auto note = [&](CurrentProject::Replacement) {
            QCOMPARE(&Units(), place);
            seen += Units().CaptureUnitByIndex(0)->Name() + ' ' + Status(VolatileKeys::ProjectName);
        };
        connect(current.get(), &CurrentProject::AboutToBeReplaced, this, note);
        connect(current.get(), &CurrentProject::Replaced, this, note);

        MainAppCfgDB other;
        other.Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(true)->SetName("of the second");
        QCOMPARE(other.Write(Path("second.vpf")), 0u);
        QCOMPARE(current->Open(Path("second.vpf"), true), 0u);
        current->Close();
        QCOMPARE(seen, QStringList({"of the first first", "of the second second", "of the second second",
                                    "Capture Unit 1 "}));
        QCOMPARE(current->FilePath(), "");
        QCOMPARE(Status(VolatileKeys::ProjectFolder), folder->path());
    }

    /// When that is copied, or the project saved elsewhere.
    void PathsInItsFolderGoAlong()
    {
        QVERIFY(QDir(folder->path()).mkdir("copy"));
        const auto paths = [](CfgDBCoreInsertion &core) {
            return std::pair(core.RunInsertion()->OutputFolder(), core.EcoFlow()->getBitstreamFileName());
        };
        CfgDBCoreInsertion &core = current->Cfg()->Plan().coreInsertion;
        for (const auto &[typed, stored] : {std::pair(Path("out/x"), QString("out/x")),
                                            {folder->path(), "."},
                                            {folder->path() + "2/x", folder->path() + "2/x"},
                                            {Path("../x"), Path("../x")},
                                            {"out", "out"},
                                            {"", ""}}) {
            core.RunInsertion()->SetOutputFolder(typed);
            core.EcoFlow()->setBitstreamFileName(typed);
            QCOMPARE(current->Save(Path("first.vpf")), 0);
            QCOMPARE(paths(core), std::pair(typed, typed));
            MainAppCfgDB copy;
            QCOMPARE(copy.Read(Path("first.vpf"), true, false), 0);
            QCOMPARE(paths(copy.Plan().coreInsertion), std::pair(stored, stored));
            QCOMPARE(current->Save(Path("copy/first.vpf")), 0);
            QCOMPARE(paths(core), std::pair(stored, stored));
            QCOMPARE(current->Save(Path("first.vpf")), 0);
        }
    }

    void ACopyThatIsGivenUpLeavesNothing()
    {
        Capture(QByteArray(3 << 20, 'x'));
        {
            CapturesForCopy captures(Path("copy.vpf"));
            QVERIFY(captures.Choose(current->Cfg()->States()));
            std::stop_source stop;
            int calls = 0;
            DoStoppable(stop.get_token(), [&] {
                captures.Copy([&](int percent) {
                    QCOMPARE(percent, 33);
                    QVERIFY(QFile::exists(Path("copy")));
                    ++calls;
                    stop.request_stop();
                });
            });
            QCOMPARE(calls, 1);
        }
        QVERIFY(!QFile::exists(Path("copy")));
    }

    void ACopyOfACaptureReplacesNone()
    {
        Capture("raw");
        const QString there = Path("copy/copy_cu0_dg0_20260102030405006.sdf");
        WriteFile(there, "of a former copy");
        PlanAndCores &states = current->Cfg()->States();
        {
            const ReadOnlyFolder readOnly(folder->path());
            CapturesForCopy captures(Path("copy.vpf"));
            QVERIFY(captures.Choose(states));
            QVERIFY(captures.Copy([](int) {}).startsWith(Path("copy/copy_cu0_dg0_")));
        }
        CapturesForCopy captures(Path("copy.vpf"));
        QVERIFY(captures.Choose(states));
        QCOMPARE(captures.Copy([](int) {}), "");
        captures.Refer(states);
        captures.Keep();
        const QString copy = Waves().SdfFile();
        QVERIFY(copy != there && UsualName(copy) == Path("copy/copy_cu0_dg0.sdf"));
        QCOMPARE(Content(QString(copy).replace(".sdf", ".rawd")), "raw");
        QCOMPARE(Content(there), "of a former copy");
        QVERIFY(!captures.Choose(states));
    }

    void TheUsualNamesLeadToTheLastCapture()
    {
        const QString project = Path("first.vpf"), usual = Path("first/first_cu0_dg0.sdf");
        const QString here = OwnName(usual, "20260102030405006");
        const QString onAppliance = Path("first_cu0_dg0_20260102030405007.rsdf");
        WriteFile(onAppliance, "later");
        for (int round = 0; round < 2; ++round) {
            Capture("raw");
            LinkUsualNames(project, here);
            QCOMPARE(Content(Path("first/first_cu0_dg0.rawd")), "raw");
            QVERIFY(QFile::exists(usual) && !QFile::exists(UsualName(onAppliance)));
            LinkUsualNames(project, onAppliance);
            QCOMPARE(Content(UsualName(onAppliance)), "later");
            QVERIFY(!QFileInfo(usual).isSymLink() && QFile::exists(here));
        }
        QSignalSpy warnings(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        {
            const ReadOnlyFolder readOnly(folder->path());
            UnlinkUsualNames(project, "cu0_dg0");
        }
        QCOMPARE(warnings.size(), 1);
        UnlinkUsualNames(project, "cu0_dg0");
        QVERIFY(!QFile::exists(UsualName(onAppliance)) && QFile::exists(onAppliance));
        QCOMPARE(warnings.size(), 1);
    }

    /// Whichever of them was renamed: the project file, its capture folder or both.
    void CapturesAreFoundAfterRenaming()
    {
        const QString file = "first_cu0_dg0_20260102030405006.sdf";
        Capture("raw");
        QCOMPARE(current->Save(Path("first.vpf")), 0);
        QVERIFY(QFile::copy(Path("first.vpf"), Path("copy.vpf")));
        QVERIFY(QFile::rename(Path("first.vpf"), Path("new.vpf")));
        QCOMPARE(current->Open(Path("new.vpf"), true), 0);
        QCOMPARE(Waves().SdfFile(), Path("first/" + file));
        QVERIFY(QFile::rename(Path("first"), Path("new")));
        for (const char *project : {"new.vpf", "copy.vpf"}) {
            QCOMPARE(current->Open(Path(project), true), 0);
            QCOMPARE(Waves().SdfFile(), Path("new/" + file));
        }
    }

    /// People put copies and captures of others there. But they are the project's as long as another file has
    /// the name of its capture folder.
    void CapturesBesideTheProjectFileAreNobodys()
    {
        Capture("raw");
        QCOMPARE(current->Save(Path("first.vpf")), 0);
        const QString own = Waves().SdfFile();
        const CfgDBCaptureUnit &unit = *Units().CaptureUnitByIndex(0);
        StoredCapture other(Path("first_cu0_dg0.sdf"));
        for (const char *extension : {"sdf", "rawd", "rawi"})
            WriteFile(Path("first_cu0_dg0.") + extension, "<RawDataInfo/>");
        other.captor = {current->Cfg()->Debugged().coreInsertion.Id(), unit.identity,
                        unit.DataGroupByIndex(0)->identity};
        other.time = "20991231235959999";
        QVERIFY(Note(other));
        QCOMPARE(current->Open(Path("first.vpf"), true), 0);
        QCOMPARE(Waves().SdfFile(), own);
        QVERIFY(!QFileInfo(other.file).isSymLink());

        QVERIFY(QDir(Path("first")).removeRecursively());
        WriteFile(Path("first"), "");
        QCOMPARE(current->Open(Path("first.vpf"), true), 0);
        QCOMPARE(Waves().SdfFile(), OwnName(other.file, other.time));
        QVERIFY(QFile::remove(Path("first"))); // it stays the project's, which refers to it
        QCOMPARE(CapturesOf(current->Cfg()->States(), Path("first.vpf")).size(), 1);
    }

    void ARemovedCaptureLeavesNothing()
    {
        Capture("raw");
        const QString layout = LayoutOf(Waves().SdfFile());
        for (const char *setAside : {"", ".old", ".old2"})
            WriteFile(layout + setAside, "rows");
        RemoveCapture(Waves().SdfFile());
        QVERIFY(QDir(Path("first")).isEmpty());
    }

    /// Also one that somebody has opened by hand, under either of its names.
    void WhatAWindowRefersToIsHeld()
    {
        const QString usual = Path("first/first_cu0_dg0.sdf");
        CfgDBWaveViewer other;
        for (const char *time : {"20260102030405006", "20260102030405007"}) {
            const QString own = OwnName(usual, time);
            WriteFile(QString(own).replace(".sdf", ".rawd"), "raw");
            WriteFile(own, "waves");
            QVERIFY(!IsHeld(own));
            LinkUsualNames(Path("first.vpf"), own);
            for (const QString &name : {own, usual}) {
                Waves().SetSdfFile(name, false);
                QVERIFY(IsHeld(own));
            }
            std::swap(Waves(), other); // refers to the former one by the usual name
        }
    }

    void ManyCapturesLeaveRoomForOtherFiles()
    {
        rlimit before;
        getrlimit(RLIMIT_NOFILE, &before);
        const rlimit usual{1024, before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &usual);
        const auto restore = qScopeGuard([&] { setrlimit(RLIMIT_NOFILE, &before); });
        std::vector<std::shared_ptr<QFile>> held;
        for (int i = 0; i < 1100; ++i) {
            WriteFile(Path(QString::number(i) + ".rawd"), "raw");
            held.push_back(HoldCapture(Path(QString::number(i) + ".sdf")));
        }
        QVERIFY(IsHeld(Path("0.sdf")));
        std::vector<std::unique_ptr<QFile>> others;
        for (int i = 0; i < 400; ++i) {
            others.push_back(std::make_unique<QFile>(Path("0.rawd")));
            QVERIFY(others.back()->open(QIODevice::ReadOnly));
        }
    }

    void StaysWhenTheNextOneFails()
    {
        QSignalSpy replaced(current.get(), &CurrentProject::AboutToBeReplaced);
        WriteFile(Path("bad.vpf"), "<Cfg");
        WriteFile(Path("foreign.vpf"), "<Cfg VendorName=\"amd\"/>");
        for (const char *name : {"bad.vpf", "foreign.vpf", "missing.vpf"})
            QVERIFY(current->Open(Path(name), true) != 0);
        QVERIFY(current->Create(Path("missing/x.vpf"), MainAppCfgDB::Rtl, MainAppCfgDB::ZpA) != 0);
        QVERIFY(current->Save(Path("missing/x.vpf")) != 0);
        QCOMPARE(replaced.size(), 0);
        QCOMPARE(Units().CaptureUnitByIndex(0)->Name(), "of the first");
        QCOMPARE(current->Cfg()->TargetPlatform(), MainAppCfgDB::ZpC);
        QCOMPARE(current->FilePath(), Path("first.vpf"));
        QCOMPARE(Status(VolatileKeys::ProjectFilePath), Path("first.vpf"));
    }

    void KeepsTheVersionsOfOthers()
    {
        QSignalSpy warnings(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        QCOMPARE(current->Save(Path("first.vpf")), 0u); // its own last version
        QCOMPARE(Files(), "first.vpf");

        WriteFile(Path("first.vpf"), "edited outside");
        WriteFile(Path("other.vpf"), "of another project");
        QCOMPARE(current->Save(Path("first.vpf")), 0u);
        QCOMPARE(current->Save(Path("first.vpf")), 0u);
        QCOMPARE(current->Save(Path("other.vpf")), 0u);
        QCOMPARE(Content(Path("first.vpf.old")), "edited outside");
        QCOMPARE(Content(Path("other.vpf.old")), "of another project");
        QCOMPARE(warnings.size(), 2);

        // A backup that somebody has put back, even one of a version that this project has written.
        const QByteArray backup = Content(Path("other.vpf"));
        Units().CaptureUnitByIndex(0)->SetName("later");
        QCOMPARE(current->Save(Path("other.vpf")), 0u);
        WriteFile(Path("other.vpf"), backup);
        Units().CaptureUnitByIndex(0)->SetName("last");
        QCOMPARE(current->Save(Path("other.vpf")), 0u);
        QCOMPARE(Content(Path("other.vpf.old2")), backup);

        // What this program has written belongs to another project now.
        const QByteArray former = Content(Path("first.vpf"));
        QCOMPARE(current->Create(Path("first.vpf"), MainAppCfgDB::Rtl, MainAppCfgDB::ZpA), 0u);
        QCOMPARE(Content(Path("first.vpf.old2")), former);

        WriteFile(Path("other.vpf"), "agreed to lose");
        QCOMPARE(current->Save(Path("other.vpf"), MainAppCfgDB::ReplaceForeignFile), 0u);
        QCOMPARE(Files(), "first.vpf first.vpf.old first.vpf.old2 other.vpf other.vpf.old other.vpf.old2");
    }

    /// The next core is being planned, but the FPGA still has the former one.
    void ThePlanStaysBesideTheCoreInTheFpga()
    {
        MainAppCfgDB &cfg = *current->Cfg();
        const auto delay = [&]() -> CfgDBCaptureControlSettings & {
            return *cfg.DesignDebugging()->CaptureUnitSettingsByIndex(0)->CaptureControlSettings();
        };
        CfgDBCaptureUnits &planned = *cfg.Plan().coreInsertion.CaptureUnits();
        cfg.Debugged().coreInsertion.SetUuid(QUuid::createUuid());
        cfg.MakeArchive(true);
        QSignalSpy told(current.get(), &CurrentProject::Replaced);
        QVERIFY(current->FollowCoreToDebug() && !current->FollowCoreToDebug());
        QCOMPARE(told.size(), 1);
        planned.CaptureUnitByIndex(0)->SetName("planned");
        for (int round = 1; round <= 3; ++round) {
            QCOMPARE(current->Save(Path("first.vpf")), 0u);
            QVERIFY(!cfg.ProjectChanged(MainAppCfgDB::MatchAll));
            planned.AddCaptureUnit(true)->SetName(QString::number(round));
            QVERIFY(cfg.ProjectChanged(MainAppCfgDB::MatchSections)); // by the plan alone
            QCOMPARE(current->Save(Path("first.vpf")), 0u);
            delay().SetTriggerDelay(round);
            QVERIFY(cfg.ProjectChanged(MainAppCfgDB::MatchSections)); // by debugging alone
            QCOMPARE(current->Save(Path("first.vpf")), 0u);
            QCOMPARE(current->Open(Path("first.vpf"), true), 0u);
            QVERIFY(!cfg.ProjectChanged(MainAppCfgDB::MatchAll)); // the file has it all
            QCOMPARE(planned.CaptureUnitByIndex(round)->Name(), QString::number(round));
            QCOMPARE(Units().CaptureUnitByIndex(0)->Name(), "of the first");
            QVERIFY(!Units().CaptureUnitByIndex(1));
            QCOMPARE(delay().TriggerDelay(), round);
        }
        QCOMPARE(cfg.Archives()->NrOfArchives(), 1);
    }

    void TheListOfArchivesIsWorthSaving()
    {
        const auto lost = [this] { return current->Cfg()->ProjectChanged(MainAppCfgDB::MatchAll); };
        MainAppCfgArchives &archives = *current->Cfg()->Archives();
        const std::function<void()> changes[] = {
            [&] { archives.SetMaxArchives(5); },
            [&] { current->Cfg()->MakeArchive(false); },
            [&] { archives.Rename(*archives.Archive(0), "good"); },
            [&] { archives.RemoveArchive(0); },
        };
        for (const auto &change : changes) {
            QCOMPARE(current->Save(Path("first.vpf")), 0u);
            QVERIFY(!lost());
            QSignalSpy told(current.get(), &CurrentProject::ArchivesChanged);
            change();
            QCOMPARE(told.size(), 1);
            QVERIFY(lost() && !current->Cfg()->ProjectChanged(MainAppCfgDB::MatchSections));
        }
        QCOMPARE(current->Open(Path("first.vpf"), true), 0u);
        QVERIFY(!lost());
    }

private:
    CfgDBWaveViewer &Waves() const { return *current->Cfg()->DesignDebugging()->WaveViewers()[0]; }
    /// The open project refers to it.
    void Capture(const QByteArray &samples) const
    {
        const QString name = Path("first/first_cu0_dg0_20260102030405006");
        WriteFile(name + ".rawd", samples);
        WriteFile(name + ".sdf", "");
        Waves().SetCapture(name + ".sdf", "20260102030405006");
    }
    QString Path(const QString &name) const { return folder->filePath(name); }
    QString Files() const { return QDir(folder->path()).entryList(QDir::Files, QDir::Name).join(' '); }
    CfgDBCaptureUnits &Units() const { return *current->Cfg()->Debugged().coreInsertion.CaptureUnits(); }
    static QString Status(VolatileKey<QString> key) { return AppVolatileSettings::GetInstance()->Value(key); }

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<CurrentProject> current;
};

QTEST_GUILESS_MAIN(CurrentProjectTest)
#include "current_project_test.moc"
