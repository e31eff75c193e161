#include "config/debugging/cfg_db_design_debugging.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "config/storage/project_paths.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/text/xml_element.h"

#include <QTest>

namespace
{

RuvirPtr MakeProbe(int width)
{
    const auto probe = std::make_shared<CfgDBRuvir>();
    probe->SetWidth(width);
    return probe;
}

XmlElement Parse(const QString &text) { return XmlElement::Root(text.toUtf8()); }

} // namespace

class DesignDebuggingTest : public QObject
{
    Q_OBJECT

private slots:
    void ConvertsValues_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<QString>("radix");
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("bits");
        const auto row = [](int width, const char *radix, const char *value, const char *bits) {
            QTest::addRow("%s %s", radix, value)
                << width << QString(radix) << QString(value) << QString(bits);
        };
        row(8, "bin", "1X", "1X");
        row(8, "hex", "1F", "00011111");
        row(8, "hex", "0x1", "");
        row(5, "hex", "XX", "XXXXX");
        row(8, "dec", "5", "00000101");
        row(8, "dec", "X", "XXXXXXXX");
        row(8, "sdec", "-", "XXXXXXXX");
        row(8, "sdec", "-2", "11111110");
        row(8, "sdec", "2-", "");
        for (const char *radix : {"hex", "dec", "sdec"}) {
            for (const char *bit : {"0", "1", "X", "R", "F", "B", "N"})
                row(1, radix, bit, bit);
        }
    }

    void ConvertsValues()
    {
        QFETCH(int, width);
        QFETCH(QString, radix);
        QFETCH(QString, value);
        QTEST(CfgDBEquationSignal::ValueToBinary(value, TriggerRadixOf(radix).value(), width), "bits");
    }

    void StartsWithoutAValue()
    {
        CfgDBEquationSignal condition;
        condition.SetRuvir(MakeProbe(12));
        QCOMPARE(condition.Value2(), QString("XXX"));
        QCOMPARE(condition.Value2Radix(), TriggerRadix::Hexadecimal);
        condition.SetRuvir(MakeProbe(1));
        QCOMPARE(condition.Value1(), QString("X"));
        QCOMPARE(condition.Value1Radix(), TriggerRadix::Binary);
    }

    void FindsComparisons()
    {
        CfgDBAndOrEquation equation;
        for (int operation : {0, 1}) {
            CfgDBEquationSignal &condition = *equation.AddSignal(std::make_unique<CfgDBEquationSignal>());
            condition.SetRuvir(MakeProbe(operation + 1));
            condition.SetOperation(TriggerOperation(operation));
        }
        QVERIFY(!equation.ComparesSizes());
        equation.Signal(*MakeProbe(2))->SetOperation(TriggerOperation::Greater);
        equation.Signal(*MakeProbe(2))->SetEnable(false);
        QVERIFY(equation.ComparesSizes());
        QCOMPARE(equation.NrOfEnabledSignals(), 1);

        CfgDBAndOrEquation copy = equation;
        QVERIFY(copy == equation);
        copy.EquationSignals()[0]->SetAllowedOperation(3);
        QVERIFY(copy == equation);
        copy.EquationSignals()[0]->SetValue1Radix(TriggerRadix::Hexadecimal);
        QVERIFY(!(copy == equation));
        copy = equation;
        QCOMPARE(copy.EquationSignals()[0]->AllowedOperation(), 0);
    }

    void FollowsTheCaptureUnits()
    {
        CfgDBCoreInsertion core;
        CfgDBCaptureUnits &units = *core.CaptureUnits();
        CfgDBDesignDebugging debugging;
        for (int i = 0; i < 3; ++i)
            units.AddCaptureUnit(true);
        debugging.UpdateCfg(units);
        QCOMPARE(debugging.NrOfCaptureUnits(), 3);
        const auto settings = [&](int index) { return debugging.CaptureUnitSettingsByIndex(index); };
        settings(2)->CaptureControlSettings()->SetTriggerDelay(3);
        settings(2)->SetDataGroup(1); // one that goes
        QCOMPARE(settings(2)->getCaptureTarget()->CaptureUnitIndexAt(0), 2u);

        units.RemoveCaptureUnit(units.CaptureUnitById(2));
        debugging.UpdateCfg(units);
        QCOMPARE(debugging.NrOfCaptureUnits(), 2);
        QCOMPARE(settings(1)->Id(), 3);
        QCOMPARE(settings(1)->CaptureControlSettings()->TriggerDelay(), 3);
        QCOMPARE(settings(1)->getCaptureTarget()->CaptureUnitIndexAt(0), 1u); // where the unit is now
        QCOMPARE(settings(1)->DataGroup(), 0);
        QVERIFY(!settings(2));

        // Removed and added between two calls: as many settings as units, whatever the ids.
        for (int i = 0; i < 2; ++i)
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
        units.AddCaptureUnit(true)->AddDataGroup();
        debugging.UpdateCfg(units);
        QCOMPARE(debugging.NrOfCaptureUnits(), 1);
        QCOMPARE(settings(0)->AllDataGroupsSettings()->NrDataGroupsSettings(), 2);
        QCOMPARE(settings(0)->AllDataGroupsSettings()->DataGroupSettingsByIndex(3)->Id(), -1);
        QCOMPARE(settings(0)->AllDataGroupsSettings()->NrDataGroupsSettings(), 4);
    }

    void StaysWithTheCaptureUnitsAfterAReplacement()
    {
        CfgDBCoreInsertion core;
        CfgDBCaptureUnits &units = *core.CaptureUnits();
        for (int i = 0; i < 3; ++i)
            units.AddCaptureUnit(true);
        CfgDBDesignDebugging debugging;
        debugging.UpdateCfg(units);

        units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
        const CfgDBCaptureUnit *const replacement = units.AddCaptureUnit(true);
        debugging.UpdateCfg(units);
        debugging.CaptureUnitSettingsByIndex(0)->CaptureControlSettings()->SetTriggerDelay(7);
        units.RemoveCaptureUnit(replacement);
        debugging.UpdateCfg(units);
        QCOMPARE(debugging.CaptureUnitSettingsByIndex(0)->CaptureControlSettings()->TriggerDelay(), 7);
    }

    void DropsConditionsWithTheirSignals()
    {
        CfgDBCoreInsertion core;
        CfgDBDataGroup &group = *core.CaptureUnits()->AddCaptureUnit(true)->DataGroupByIndex(0);
        CfgDBDesignDebugging debugging;
        debugging.UpdateCfg(*core.CaptureUnits());
        CfgDBTriggerSettings &trigger = *debugging.CaptureUnitSettingsByIndex(0)
                                             ->AllDataGroupsSettings()
                                             ->DataGroupSettingsByIndex(0)
                                             ->TriggerSettings();
        for (int width : {1, 2}) {
            const RuvirPtr probe = MakeProbe(width);
            auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
            signal->SetRuvir(probe);
            group.AddRuvir(std::move(signal));
            trigger.QualificationEquation()
                ->OrEquation()
                ->AddSignal(std::make_unique<CfgDBEquationSignal>())
                ->SetRuvir(probe);
        }
        CfgDBOutputEquation &output = *trigger.QualificationEquation()->OutputEquation();
        output.SetEnableOrInput(true);
        group.RemoveRuvir(0);
        debugging.UpdateCfg(*core.CaptureUnits());
        const auto left = trigger.QualificationEquation()->OrEquation()->EquationSignals();
        QCOMPARE(left.size(), 1);
        QCOMPARE(left[0]->Ruvir()->Width(), 2);
        QVERIFY(output.EnableOrInput());

        group.RemoveRuvir(0);
        debugging.UpdateCfg(*core.CaptureUnits());
        QVERIFY(!output.EnableOrInput()); // else no sample would be stored any more
        QVERIFY(output.EnableAndInput());
    }

    void ReadsConditions()
    {
        CfgDBProbesDictionary probes;
        probes.DocToCfg(Parse("<P><Ruvir Id=\"0\" Name=\"a\"/></P>"));
        CfgDBAndOrEquation equation;
        equation.DocToCfg(
            Parse("<E><Signals><Signal Value1Radix=\"hex\"/><Signal RuvirId=\"4\"/></Signals></E>"), probes);
        QCOMPARE(equation.EquationSignals().size(), 1);
        QCOMPARE(equation.EquationSignals()[0]->Ruvir(), probes.Ruvir(0));
        QCOMPARE(equation.EquationSignals()[0]->Value1Radix(), TriggerRadix::Binary);
        QVERIFY(!equation.EquationSignals()[0]->Enable());

        probes.DocToCfg(Parse("<P><Ruvir Id=\"7\" Name=\"seven\" Width=\"7\"/></P>"));
        CfgDBEquationSignal tooMuch;
        const QString later = "<Signal RuvirId=\"7\" Operation=\"%1\" Value1=\"83\" Value1Radix=\"hex\" "
                              "Value2Radix=\"oct\"/>"; // a later program's
        tooMuch.DocToCfg(Parse(later.arg(int(TriggerOperation::OperationCount))), probes);
        QCOMPARE(tooMuch.Operation(), TriggerOperation::Equal);
        QCOMPARE(tooMuch.Value2Radix(), TriggerRadix::Hexadecimal);
        QCOMPARE(tooMuch.Value1(), "03"); // as it was sent
        CfgDBEquationSignal decimal;
        decimal.DocToCfg(Parse("<Signal RuvirId=\"7\" Value1=\"10\" Value1Radix=\"dec\" Value2=\"XX\" "
                               "Value2Radix=\"hex\"/>"),
                         probes);
        QCOMPARE(decimal.Value2(), "X");
        QCOMPARE(decimal.Value2Radix(), TriggerRadix::Decimal);
    }

    void FillsInMissingCaptureSettings()
    {
        CfgDBCaptureControlSettings settings;
        settings.SetManualDataDownload(true);
        settings.SetCrossTriggerMode(CfgDBCaptureControlSettings::Slave);
        settings.DocToCfg(Parse("<CaptureUnit TriggerDelay=\"-1\"/>"));
        QCOMPARE(settings.SamplesPerSegmentBurst(), 32u);
        QCOMPARE(settings.SamplesPerSegmentStream(), 2048u);
        QCOMPARE(settings.NrOfSegments(), 0u);
        QCOMPARE(settings.TriggerDelay(), 0);
        QVERIFY(settings.ManualDataDownload());
        QCOMPARE(settings.CrossTriggerMode(), CfgDBCaptureControlSettings::PassThrough);
        settings.DocToCfg(Parse("<CaptureUnit CrossTriggering=\"x\"/>"));
        QCOMPARE(settings.CrossTriggerMode(), CfgDBCaptureControlSettings::Master);

        settings.SetTransferMode(CfgDBCaptureControlSettings::Stream);
        settings.SetSamplesPerSegment(7);
        QCOMPARE(settings.SamplesPerSegmentBurst(), 32u);
        QCOMPARE(settings.SamplesPerSegmentStream(), 7u);
    }

    void StoresWaveFilesRelativeToTheProject_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("stored");
        QTest::addColumn<QString>("readBack");
        QTest::newRow("beside it") << "/home/a/proj/1.sdf"
                                   << "1.sdf"
                                   << "/home/a/proj/1.sdf";
        QTest::newRow("similar folder") << "/home/a/proj2/x.sdf"
                                        << "/home/a/proj2/x.sdf"
                                        << "/home/a/proj2/x.sdf";
        QTest::newRow("elsewhere") << "/data/x.sdf"
                                   << "/data/x.sdf"
                                   << "/data/x.sdf";
        QTest::newRow("none") << ""
                              << ""
                              << "";
    }

    void StoresWaveFilesRelativeToTheProject()
    {
        QFETCH(QString, path);
        const QString folder = "/home/a/proj";
        const QString stored = MakeRelative(path, folder);
        QTEST(stored, "stored");
        QTEST(MakeAbsolute(stored, folder), "readBack");
    }

    void ReadsWhereTheWaveFileIs()
    {
        CfgDBWaveViewer viewer;
        viewer.DocToCfg(Parse("<WaveViewer SdfFile=\"/a.sdf\"/>"), {});
        QVERIFY(viewer.IsRemoteFile() && !viewer.OpenSdfFile());
        viewer.DocToCfg(Parse("<WaveViewer Remote=\"0\"/>"), {});
        QVERIFY(viewer.IsRemoteFile());
        viewer.DocToCfg(Parse("<WaveViewer SdfFile=\"/a.sdf\" Remote=\"0\"/>"), {});
        QVERIFY(!viewer.IsRemoteFile() && viewer.OpenSdfFile());
    }

    void PlacesTheOutputFolder_data()
    {
        QTest::addColumn<QString>("project");
        QTest::addColumn<QString>("folder");
        QTest::addColumn<QString>("absolute");
        QTest::newRow("backslashes") << "/p/q"
                                     << "out\\sub"
                                     << "/p/q/out/sub";
        QTest::newRow("beside the project") << "/p/q"
                                            << "../out"
                                            << "/p/out";
        QTest::newRow("absolute") << "/p/q"
                                  << "/x/../y"
                                  << "/x/../y";
        QTest::newRow("no project") << ""
                                    << "out"
                                    << "/out";
        QTest::newRow("none") << "/p/q"
                              << ""
                              << "";
    }

    void PlacesTheOutputFolder()
    {
        QFETCH(QString, project);
        QFETCH(QString, folder);
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFolder, project);
        CfgDBRunInsertion run;
        run.SetOutputFolder(folder);
        QTEST(run.OutputFolderAbsolute(), "absolute");
        run.SetIpInstanceIndex(3);
        run.SetIpInstanceName("core1");
        QCOMPARE(run.IndexedIpInstanceName(), QString("u3_core1"));
        QCOMPARE(run.IpWrapperName(), QString("core1_wrapper"));
    }
};

QTEST_GUILESS_MAIN(DesignDebuggingTest)
#include "design_debugging_test.moc"
