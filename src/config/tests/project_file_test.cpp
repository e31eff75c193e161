#include "capturetypes/netlist_signal.h"
#include "config/main_app_cfg_db.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/text/xml_element.h"
#include "fpga/catalogue/fpga_db.h"

#include <QDomDocument>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

namespace
{

QDomElement Parse(const QByteArray &text)
{
    QDomDocument document;
    return document.setContent(text) ? document.documentElement() : QDomElement();
}

/// Every attribute of a document with its place: the order of attributes means nothing.
QSet<QString> Flatten(const QDomElement &element, const QString &path = {})
{
    QSet<QString> lines;
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        lines.insert(path + '@' + attributes.item(i).nodeName() + '=' + attributes.item(i).nodeValue());
    QMap<QString, int> count;
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        lines +=
            Flatten(child, QString("%1/%2[%3]").arg(path, child.tagName()).arg(count[child.tagName()]++));
    return lines;
}

/// The references to probes that the dictionary of the same project or archive lacks.
int UnresolvedProbes(const QDomElement &element, QSet<QString> ids = {})
{
    const QDomElement dictionary = element.firstChildElement("ProbesDictionary");
    if (!dictionary.isNull()) {
        ids.clear();
        for (QDomElement probe = dictionary.firstChildElement(); !probe.isNull();
             probe = probe.nextSiblingElement())
            ids.insert(probe.attribute("Id"));
    }
    int count = element.hasAttribute("RuvirId") && !ids.contains(element.attribute("RuvirId"));
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        count += UnresolvedProbes(child, ids);
    return count;
}

RuvirPtr AddProbe(ProjectSections &plan, const QString &name, int width)
{
    NetlistSignal net;
    net.SetName(name);
    net.SetWidth(width);
    const RuvirPtr probe = plan.probes.AddNetlistSignal(net);
    auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
    signal->SetRuvir(probe);
    plan.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->DataGroupByIndex(0)->AddRuvir(
        std::move(signal));
    return probe;
}

/// The trigger's conditions that all must hold, of the first data group.
CfgDBAndOrEquation &Conditions(MainAppCfgDB &project)
{
    return *project.DesignDebugging()
                ->CaptureUnitSettingsByIndex(0)
                ->AllDataGroupsSettings()
                ->DataGroupSettingsByIndex(0)
                ->TriggerSettings()
                ->TriggerEquation()
                ->AndEquation();
}

void AddCondition(MainAppCfgDB &project, const RuvirPtr &probe)
{
    auto condition = std::make_unique<CfgDBEquationSignal>();
    condition->SetRuvir(probe);
    Conditions(project).AddSignal(std::move(condition));
}

bool SameSections(MainAppCfgDB &a, MainAppCfgDB &b)
{
    return a.Debugged().probes == b.Debugged().probes &&
           a.Debugged().coreInsertion == b.Debugged().coreInsertion &&
           *a.DesignDebugging() == *b.DesignDebugging();
}

} // namespace

class ProjectFileTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Settings of its own, in case the test runs twice at the same time.
        QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope, account.path());
        projects = InProject("src/config/tests/projects/");
        FpgaDb::GetInstance()->ReadFpgaDb(projects + "devices.xml");
    }

    void init()
    {
        folder = std::make_unique<QTemporaryDir>();
        path = folder->filePath("saved.vpf");
        AppPersistentSettings().setValue("Vivado/Path", "/tools/account/bin");
    }

    void WritesBackWhatItReads_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QStringList>("exceptions");
        QTest::newRow("ZP-A, netlist") << "zp_a_netlist.vpf"
                                       << QStringList{"/CoreInsertion[0]/RunInsertion[0]@UseCache=1",
                                                      "/Archives[0]/Archive[0]/CoreInsertion[0]/"
                                                      "RunInsertion[0]@UseCache=1"};
        QTest::newRow("Vantel, a part that no database knows")
            << "vantel_netlist_unknown_part.vpf"
            << QStringList{"/CoreInsertion[0]/LinkSettings[0]/"
                           "Fpga[0]@TileType=GTYP"};
    }

    void WritesBackWhatItReads()
    {
        QFETCH(QString, file);
        QFETCH(QStringList, exceptions);
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + file, true, false), 0u);
        QFile original(projects + file);
        QVERIFY(original.open(QIODevice::ReadOnly));
        QStringList lost =
            (Flatten(Parse(original.readAll())) - Flatten(Parse(project.GetByteArray(projects)))).values();
        lost.sort();
        exceptions.sort();
        QCOMPARE(lost, exceptions);
    }

    void SurvivesSavingAndOpening_data()
    {
        QTest::addColumn<QString>("file");
        for (const QString &file : QDir(projects).entryList({"*.vpf"}))
            QTest::newRow(qPrintable(file)) << file;
    }

    void SurvivesSavingAndOpening()
    {
        QFETCH(QString, file);
        MainAppCfgDB first;
        QCOMPARE(first.Read(projects + file, true, false), 0u);
        QVERIFY(!first.ProjectChanged(MainAppCfgDB::MatchSections));
        QCOMPARE(first.Write(path), 0u);
        QVERIFY(!first.ProjectChanged(MainAppCfgDB::MatchSections));

        MainAppCfgDB second;
        QCOMPARE(second.Read(path, true, false), 0u);
        QVERIFY(SameSections(first, second));
        QCOMPARE(second.TargetPlatform(), first.TargetPlatform());
        QCOMPARE(second.FlowType(), first.FlowType());
        QCOMPARE(second.GetByteArray(), first.GetByteArray());
        QCOMPARE(UnresolvedProbes(Parse(second.GetByteArray())), 0);
    }

    void ReadsOlderFiles()
    {
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + "zp_b_rtl.vpf", true, false), 0u);
        QCOMPARE(project.TargetPlatformName(), QString("ZP-B"));
        QCOMPARE(project.MaxLineRateForTargetPlatform(), 16'250'000'000u);
        QCOMPARE(project.FlowTypeName(), QString("RTL"));
        QCOMPARE(project.Debugged().coreInsertion.LinkSettings()->FpgaType()->Part(),
                 QString("xc7a200tfbg676-2"));
        QCOMPARE(project.Debugged().coreInsertion.CaptureUnits()->CrossTriggeringFrequency(), 250'000'000u);
        QCOMPARE(Parse(project.GetByteArray()).attribute("VendorName"), QString("AMD"));
    }

    void ReadsTheExtendedWidthCore()
    {
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + "zp_c_rtl_extended_width.vpf", true, false), 0u);
        const CfgDBCaptureUnit &unit =
            *project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0);
        QVERIFY(unit.DataOnlyProbesEnable());
        QCOMPARE(unit.NrOfPipes(), 1);
        QCOMPARE(unit.MaxNrOfProbes(), 512 + 128 * 4 * 128 - 528);
        const CfgDBLinkSettings &link = *project.Debugged().coreInsertion.LinkSettings();
        QCOMPARE(link.UpstreamSettings()->AdvancedSettings()->GetTxDiffCtrl(0), 1040);
        QCOMPARE(link.UpstreamSettings()->AdvancedSettings()->GetTxDiffCtrl(1), 950);
        QCOMPARE(link.DownstreamSettings()->AdvancedSettings()->GetTxDiffCtrl(0), 390);
        QCOMPARE(link.RefClockSettings()->Frequency(), 161132812.5);
    }

    void KeepsAPartThatTheDatabaseLacks()
    {
        MainAppCfgDB project;
        QSignalSpy warnings(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        QCOMPARE(project.Read(projects + "zp_a_netlist.vpf", true, false), 0u);
        QCOMPARE(warnings.size(), 0);
        QCOMPARE(project.Read(projects + "vantel_netlist_unknown_part.vpf", true, false), 0u);
        QCOMPARE(warnings.size(), 1);
        QCOMPARE(warnings[0][0].toString(), QString("Fpga not found."));
        QCOMPARE(warnings[0][1].toUInt(), quint32(LogMessage::Warning));

        QCOMPARE(project.Write(path), 0u);
        QCOMPARE(project.Read(path, true, false), 0u);
        QCOMPARE(project.Debugged().coreInsertion.LinkSettings()->FpgaType()->Part(), QString());
        QCOMPARE(project.Debugged().coreInsertion.LinkSettings()->FpgaType()->GivenPart(),
                 QString("xcvm9999-vfvc1760-2MP-e-S"));
        QCOMPARE(project.Debugged().coreInsertion.CaptureUnits()->NrOfCaptureUnits(), 1);
    }

    void KeepsAProjectWithoutAPart()
    {
        MainAppCfgDB project;
        QVERIFY(!project.ProjectChanged(MainAppCfgDB::MatchSections));
        CfgDBCaptureUnits &units = *project.Debugged().coreInsertion.CaptureUnits();
        for (int i = 0; i < 3; ++i)
            units.AddCaptureUnit(true);
        units.RemoveCaptureUnit(units.CaptureUnitByIndex(1));
        AddProbe(project.Plan(), "clk_count", 4);
        for (int i = 0; i < units.NrOfCaptureUnits(); ++i)
            units.CaptureUnitByIndex(i)->UpdateNrOfProbes();
        project.Debugged().coreInsertion.SetUuid(QUuid("{0f2a7c11-52e3-4b0e-9c3d-1a6b8f40d2e7}"));
        project.MakeArchive(false);
        QSignalSpy warnings(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        QCOMPARE(project.Write(path), 0u);
        MainAppCfgDB again;
        QCOMPARE(again.Read(path, true, false), 0u);
        QCOMPARE(warnings.size(), 0);
        // The core that was built for the project still fits it.
        QCOMPARE(again.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(1)->Name(),
                 QString("Capture Unit 3"));
        QVERIFY(*again.Debugged().coreInsertion.CaptureUnits() == units);
        QVERIFY(again.Debugged().coreInsertion.InsertionCompatible(project.Debugged().coreInsertion));
        QCOMPARE(again.Debugged().coreInsertion.Uuid(), project.Debugged().coreInsertion.Uuid());
        QCOMPARE(again.Archives()->NrOfArchives(), 1);
    }

    void KeepsProbesApartFromArchives()
    {
        MainAppCfgDB project;
        CfgDBCaptureUnits &units = *project.Debugged().coreInsertion.CaptureUnits();
        units.AddCaptureUnit(true);
        project.DesignDebugging()->UpdateCfg(units);
        AddProbe(project.Plan(), "state", 3);
        AddCondition(project, AddProbe(project.Plan(), "data", 8));
        project.MakeArchive(false);

        // Saving drops the probe from the project, but not from the archive.
        units.CaptureUnitByIndex(0)->DataGroupByIndex(0)->RemoveRuvir(1);
        QCOMPARE(project.Write(path), 0u);
        QVERIFY(!project.Debugged().probes.Ruvir("data", 8));
        QCOMPARE(UnresolvedProbes(Parse(project.GetByteArray())), 0);

        // What was restored doesn't need the archive any more.
        QVERIFY(project.RestoreArchive(0));
        project.Archives()->RemoveArchive(0);
        QVERIFY(project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
        QCOMPARE(project.Write(path), 0u);
        QVERIFY(!project.ProjectChanged(MainAppCfgDB::MatchSections));
        QCOMPARE(UnresolvedProbes(Parse(project.GetByteArray())), 0);

        MainAppCfgDB again;
        QCOMPARE(again.Read(path, true, false), 0u);
        QVERIFY(*again.DesignDebugging() == *project.DesignDebugging());
        QVERIFY(again.Debugged().probes.Ruvir("data", 8));
        QCOMPARE(Conditions(again).NrOfEnabledSignals(), 1);
    }

    void RestoresTheSettingsButNotTheSession()
    {
        MainAppCfgDB whole;
        QCOMPARE(whole.Read(projects + "zp_a_netlist.vpf", true, false), 0u);
        MainAppCfgDB project; // this is about the plan alone
        QCOMPARE(project.Read(projects + "zp_a_netlist.vpf", true, true), 0u);
        project.States().AddArchive(whole.Archives()->Archive(0)->Sections(), false);
        project.TakeAsSaved();
        project.MakeArchive(false);
        QCOMPARE(project.Archives()->NrOfArchives(), 2);

        CfgDBCaptureUnits &units = *project.Debugged().coreInsertion.CaptureUnits();
        const auto firstSettings = [&] { return project.DesignDebugging()->CaptureUnitSettingsByIndex(0); };
        const std::pair<int, std::function<void()>> changes[] = {
            {1, [&] { units.SetCrossTriggeringEnable(false); }},
            {1, [&] { units.SetCrossTriggeringFrequency(1); }},
            {1, [&] { units.CaptureUnitByIndex(0)->SetSamplingFrequency(1); }},
            {2,
             [&] {
                 firstSettings()->CaptureControlSettings()->SetCrossTriggerMode(
                     CfgDBCaptureControlSettings::PassThrough);
             }},
        };
        for (const auto &[section, change] : changes) {
            change();
            QVERIFY(project.ProjectChanged(section));
            QVERIFY(!project.ProjectChanged(MainAppCfgDB::MatchSections - section));
            QVERIFY(project.RestoreArchive(1));
            QVERIFY(!project.ProjectChanged(MainAppCfgDB::MatchSections));
        }

        QVERIFY(firstSettings()
                    ->AllDataGroupsSettings()
                    ->DataGroupSettingsByIndex(1)
                    ->WaveViewer()
                    ->IsRemoteFile());

        // The connection stays up while an archive is restored.
        firstSettings()->getCaptureTarget()->setDeviceSerialNr("VT-1042");
        firstSettings()->CaptureControlSettings()->SetCaptureMemory(4096);
        firstSettings()->SetDataGroup(1);
        QVERIFY(project.RestoreArchive(0)); // has one capture unit with one data group
        QCOMPARE(project.DesignDebugging()->NrOfCaptureUnits(), 1);
        QCOMPARE(firstSettings()->getCaptureTarget()->getDeviceSerialNr(), QString("VT-1042"));
        QCOMPARE(firstSettings()->CaptureControlSettings()->CaptureMemory(),
                 0u); // as then: it is shared anew
        QCOMPARE(firstSettings()->DataGroup(), 0);
        QCOMPARE(units.CaptureUnitByIndex(0)->Index(), 0);
        QCOMPARE(units.CaptureUnitByIndex(0)->IpType(), 0);
        QVERIFY(project.RestoreArchive(1));
        QCOMPARE(
            project.DesignDebugging()->CaptureUnitSettingsByIndex(1)->getCaptureTarget()->CaptureUnitIndexAt(
                0),
            1u);
        QVERIFY(!project.RestoreArchive(project.Archives()->NrOfArchives()));
    }

    void FindsTheArchiveOfADebugCore()
    {
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + "zp_a_netlist.vpf", true, false), 0u);
        const QUuid archived("{b1d4c8a0-7f35-4e62-8a19-5c0e9d2f7b66}");
        QCOMPARE(project.GetArchiveIndex(archived, 0), 0);
        QCOMPARE(project.GetArchiveIndex(archived, 1), -1);
        QCOMPARE(project.RestoreArchive(project.Archives()->Archive(0))->Name(), QString("before the DMA"));
        QCOMPARE(project.Debugged().coreInsertion.Uuid(), archived);
    }

    void KeepsAllArchives()
    {
        MainAppCfgDB project;
        for (int i = 0; i < 3; ++i)
            project.MakeArchive(i == 2);
        project.Archives()->SetMaxArchives(1);
        QCOMPARE(project.Write(path), 0u);
        QCOMPARE(project.Read(path, true, false), 0u);
        QCOMPARE(project.Archives()->NrOfArchives(), 3);
        QVERIFY(project.Archives()->Archive(2)->Implemented());
        QCOMPARE(project.Read(path, true, true), 0u);
        QCOMPARE(project.Archives()->NrOfArchives(), 0);
    }

    void StartsANewProjectWithoutTheLastOne()
    {
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + "zp_a_netlist.vpf", true, false), 0u);
        project.Reset();
        QVERIFY(project.Debugged().coreInsertion.Uuid().isNull());
        QCOMPARE(project.Debugged().coreInsertion.EcoFlow()->getBitstreamFileName(), QString());
        QVERIFY(!project.Debugged().coreInsertion.EcoFlow()->getEnableDesignCheckpoint());
        QCOMPARE(project.Debugged().coreInsertion.RunInsertion()->EdaToolPath(),
                 QString("/tools/account/bin"));
    }

    void TakesOverEditedProbes()
    {
        MainAppCfgDB project;
        project.Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        project.DesignDebugging()->UpdateCfg(*project.Debugged().coreInsertion.CaptureUnits());
        const RuvirPtr renamed = AddProbe(project.Plan(), "a", 1);
        const RuvirPtr widened = AddProbe(project.Plan(), "b", 1);
        const RuvirPtr removed = AddProbe(project.Plan(), "c", 1);
        for (const RuvirPtr &probe : {renamed, widened, removed})
            AddCondition(project, probe);

        ProjectSections edited = project.Plan();
        CfgDBDataGroup &group =
            *edited.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->DataGroupByIndex(0);
        edited.probes.Rename(renamed->Id(), "state");
        group.RemoveRuvir(2);
        group.RemoveRuvir(1);
        AddProbe(edited, "b", 2);
        AddProbe(edited, "new", 5);
        QCOMPARE(renamed->Name(), QString("a"));

        project.UpdateProbes(edited);
        QCOMPARE(renamed->Name(), QString("state")); // the same object as before
        QVERIFY(project.Debugged().probes == edited.probes);
        const CfgDBDataGroup &mine =
            *project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->DataGroupByIndex(0);
        QCOMPARE(mine.NrOfDataProbes(), 1 + 2 + 5);
        const auto conditions = Conditions(project).EquationSignals();
        QCOMPARE(conditions.size(), 1);
        QCOMPARE(conditions[0]->Ruvir(), renamed);
    }

    void LeavesTheAccountsToolAlone()
    {
        const auto setting = [] { return AppPersistentSettings().value("Vivado/Path").toString(); };
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + "zp_b_rtl.vpf", true, false), 0u); // an empty path
        QCOMPARE(project.Debugged().coreInsertion.RunInsertion()->EdaToolPath(),
                 QString("/tools/account/bin"));
        QCOMPARE(setting(), QString("/tools/account/bin"));

        CfgDBCoreInsertion cached;
        QFile file(projects + "zp_a_netlist.vpf");
        QVERIFY(file.open(QIODevice::ReadOnly));
        const XmlElement root = XmlElement::Root(file.readAll());
        cached.DocToCfg(*std::ranges::find(root.Children(), "CoreInsertion", &XmlElement::Name), {});
        QCOMPARE(cached.RunInsertion()->EdaToolPath(), QString("/tools/vendor/bin"));
        QCOMPARE(setting(), QString("/tools/account/bin"));

        QCOMPARE(project.Read(file.fileName(), true, false), 0u);
        QCOMPARE(project.Debugged().coreInsertion.RunInsertion()->EdaToolPath(),
                 QString("/tools/vendor/bin"));
        QCOMPARE(setting(), QString("/tools/account/bin"));

        AppPersistentSettings().remove("Vivado/Path"); // a new account
        QCOMPARE(project.Read(file.fileName(), true, false), 0u);
        QCOMPARE(setting(), QString("/tools/vendor/bin"));
    }

    void KeepsTheOldFileWhenTheDiskIsFull()
    {
        MainAppCfgDB project;
        QCOMPARE(project.Read(projects + "zp_a_netlist.vpf", true, false), 0u);
        QCOMPARE(project.Write(path), 0u);
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        const QByteArray before = file.readAll();
        project.Debugged().coreInsertion.SetEcoId(99);

        QSignalSpy messages(UserFeedback::GetInstance(), &UserFeedback::ShowDialogMessage);
        {
            const SmallDisk smallDisk(512);
            QCOMPARE(project.Write(path), 0x80010004u);
        }
        QCOMPARE(messages.size(), 1);
        QVERIFY(messages[0][1].toString().contains(path + "\nFile too large"));
        QVERIFY(project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
        file.seek(0);
        QCOMPARE(file.readAll(), before);
        QCOMPARE(QDir(folder->path()).entryList(QDir::Files), QStringList{"saved.vpf"});
    }

    void SaysWhyAFileCannotBeRead_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("reason");
        QTest::newRow("truncated") << QByteArray("<Cfg VendorName=\"AMD\"><ProbesDictionary>") << "Line : 1";
        QTest::newRow("empty") << QByteArray() << "Line : 1";
        QTest::newRow("nested without end") << QByteArray("<Cfg>").repeated(1'000'000) << "Line : 1";
        QTest::newRow("another vendor")
            << QByteArray("<Cfg VendorName=\"amd\"/>")
            << "The project file is targeting amd FPGAs, but the application is targeting AMD FPGAs.";
    }

    void SaysWhyAFileCannotBeRead()
    {
        QFETCH(QByteArray, content);
        QFETCH(QString, reason);
        WriteFile(path, content);
        QSignalSpy dialogs(UserFeedback::GetInstance(), &UserFeedback::ShowDialogMessage);
        QSignalSpy status(UserFeedback::GetInstance(), &UserFeedback::ShowStatusMessage);
        MainAppCfgDB project;
        QCOMPARE(project.Read(path, false, false), 0x80010003u);
        QCOMPARE(dialogs.size(), 1);
        QVERIFY2(dialogs[0][1].toString().contains(reason), qPrintable(dialogs[0][1].toString()));
        QCOMPARE(status.size(), 1);
        QVERIFY(status[0][0].toString().contains(path));

        QCOMPARE(project.Read(folder->filePath("missing.vpf"), true, false), 0x80010002u);
        QCOMPARE(dialogs.size(), 1);
        QCOMPARE(project.Read(folder->filePath("missing.vpf"), false, false), 0x80010002u);
        QCOMPARE(project.Write(folder->filePath("missing/project.vpf")), 0x80010001u);
        QCOMPARE(dialogs.size(), 3);
        for (const int box : {1, 2})
            QVERIFY(dialogs[box][1].toString().contains("\nNo such file or directory\n"));
    }

    /// A project must open whatever a damaged number says, and be there to save again.
    void SurvivesDamagedNumbers()
    {
        QFile file(projects + "zp_a_netlist.vpf");
        QVERIFY(file.open(QIODevice::ReadOnly));
        const QByteArray text = file.readAll();
        for (qsizetype at = text.indexOf('"'); at >= 0;
             at = text.indexOf('"', text.indexOf('"', at + 1) + 1)) {
            const qsizetype end = text.indexOf('"', at + 1);
            for (const char *value : {"2147483647", "-2147483648", "x"}) {
                QFile::remove(path); // emptying it would wait for the disk
                WriteFile(path, text.first(at + 1) + value + text.sliced(end));
                MainAppCfgDB project;
                if (project.Read(path, true, false) != 0)
                    continue; // the vendor's name
                CfgDBCaptureUnits &units = *project.Debugged().coreInsertion.CaptureUnits();
                for (int i = 0; i < units.NrOfCaptureUnits(); ++i) {
                    CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(i);
                    unit.CalcStreamingLimits(2, 10'000'000'000, unit.NrOfDataProbes(),
                                             unit.SamplingFrequency());
                }
                project.DesignDebugging()->UpdateCfg(units);
                project.Debugged().probes.AddNetlistSignal({});
                const QByteArray attribute = text.first(at).sliced(text.lastIndexOf(' ', at) + 1) + value;
                QVERIFY2(UnresolvedProbes(Parse(project.GetByteArray())) == 0, attribute);
            }
        }
    }

    void KeepsUnusualNames()
    {
        const QString name = QString::fromUtf8("a <b> & \"c\"\n\té 😀");
        MainAppCfgDB project;
        CfgDBCaptureUnits &units = *project.Debugged().coreInsertion.CaptureUnits();
        units.AddCaptureUnit(true)->SetName(QChar(0xD800)); // half a character
        units.AddCaptureUnit(true)->SetName(name + '\f');
        QCOMPARE(project.Write(path), 0u);
        QCOMPARE(project.Read(path, true, false), 0u);
        QCOMPARE(units.CaptureUnitByIndex(1)->Name(), name);
    }

private:
    QTemporaryDir account;
    QString projects;
    std::unique_ptr<QTemporaryDir> folder;
    QString path;
};

QTEST_GUILESS_MAIN(ProjectFileTest)
#include "project_file_test.moc"
