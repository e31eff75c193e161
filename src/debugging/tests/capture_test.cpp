#include "debugging/capture/capture_control.h"
#include "debugging/capture/cu_capture_config.h"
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
