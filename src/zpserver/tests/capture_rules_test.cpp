#include "zpserver/capture/capture_limits.h"
#include "zpserver/capture/sampler.h"
#include "zpserver/tests/capture_xml.h"

#include <deque>
#include <QRandomGenerator>
#include <QTest>

using Cycles = QList<quint64>;
Q_DECLARE_METATYPE(CaptureXml)

class CaptureRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void PicksCycles_data();
    void PicksCycles();
    void AgreesWithAUnitThatSteps();
    void ForcedStartIgnoresEquationsAndCounters();
    void RefusesDocuments_data();
    void RefusesDocuments();
    void SettlesOnTheNearestCounts();
};

static const auto Signal = [](auto... arguments) { return CaptureXml::Signal(arguments...); };
static const auto Eq = [](auto... arguments) { return CaptureXml::Equation(arguments...); };

/// Of a unit with 32 trigger bits and 8 more that are only data.
static ZemRes Read(const QByteArray &xml, quint32 index, CaptureDocument &document,
                   const QString &samplesFile = "cu0_dg0.sdf")
{
    document.config.AddSignal({"data", 8, false});
    document.config.AddSignal({"words", 32, true});
    document.config.setSamplesFile(samplesFile);
    return document.Read(xml, index);
}

/// Those of unit 0. Unit 1 is configured too, and triggers when its lowest byte is 0x13, in cycle 16.
static Cycles CyclesOf(const CaptureXml &xml, qsizetype count, bool forced = false)
{
    const QString lookingBack = R"(<OtherCaptureUnits enable="1" use="4" invert="0"/>)";
    const CaptureXml neighbour{.trigger = Eq(Signal(0, "00010011") + lookingBack), .unit = 1};
    CaptureDocuments documents;
    if (Read(xml.Text(), 0, documents[0]).HasError() || Read(neighbour.Text(), 1, documents[1]).HasError())
        qFatal("A document was refused.");
    Sampler sampler(documents, 0, forced);
    Cycles cycles;
    while (sampler.EverTriggers() && sampler.EverStores() && cycles.size() < count)
        cycles.append(sampler.Next());
    return cycles;
}

void CaptureRulesTest::PicksCycles_data()
{
    QTest::addColumn<CaptureXml>("xml");
    QTest::addColumn<Cycles>("cycles"); // the trigger is the third
    const auto row = [](const char *name, const CaptureXml &xml, const Cycles &cycles) {
        QTest::newRow(name) << xml << cycles;
    };
    const auto around = [&](const char *name, const QString &trigger, quint64 cycle,
                            const QString &counters = {}) {
        row(name, {.trigger = trigger, .counters = counters}, {cycle - 2, cycle - 1, cycle, cycle + 1});
    };
    const QString ten = Signal(0, "00001010");
    const QString odd = Signal(0, "1");

    around("no condition", Eq(""), 2);
    around("value", Eq(ten), 10);
    around("too early", Eq(Signal(0, "00000001")), 257);
    row("too far to step", {.trigger = Eq(ten), .position = 1ULL << 40, .size = 1ULL << 41}, {10, 11, 12});
    row("too far to step, qualified",
        {.trigger = Eq(ten), .qualification = Eq(odd), .position = 1ULL << 40, .size = 1ULL << 41},
        {11, 13, 15});
    row("too far to step, every second of a row of four",
        {.trigger = Eq(ten),
         .qualification = Eq(Signal(2, "1")),
         .counters = R"(qualificationCounterEnable="1" qualificationCounterValue="2"
                        qualificationCounterContiguous="1")",
         .position = 1ULL << 40,
         .size = 1ULL << 41},
        {13, 15, 21});
    around("offset", Eq(Signal(4, "11")), 48);
    around("second word is 3t", Eq(Signal(16, "00011110")), 10);
    around("across words", Eq(Signal(15, "11")), 32769);
    around("any", Eq(Signal(0, "1XX1")), 9);
    around("rose", Eq(Signal(3, "R")), 8);
    around("fell", Eq(Signal(3, "F")), 16);
    around("changed", Eq(Signal(2, "B")), 4);
    around("didn't change", Eq(Signal(1, "N")), 3);
    around("not", Eq(Signal(3, "00", 1)), 8);
    around("above", Eq(Signal(0, "00001010", 2)), 11);
    around("below", Eq(Signal(0, "0010", 3)), 16);
    around("at least, letters as 0", Eq(Signal(0, "1X1R", 4)), 10);
    around("at most", Eq(Signal(0, "0010", 5)), 2);
    around("inside", Eq(Signal(0, "0101", 6, "0101")), 5);
    around("outside", Eq(Signal(0, "0001", 7, "0110")), 7);
    around("compares the high word first",
           Eq(Signal(0,
                     "0000000000011110"
                     "1111111111111111",
                     2)),
           11);

    around("and", Eq(odd + Signal(3, "1")), 9);
    around("or", Eq("", ten + Signal(0, "0111"), R"(enableOrInput="1" combineWithAnd="1")"), 7);
    around("inverted part", Eq(Signal(2, "0"), "", R"(enableAndInput="1" invertAndInput="1")"), 4);
    around("both parts",
           Eq(odd, Signal(2, "1"), R"(enableAndInput="1" enableOrInput="1" combineWithAnd="1")"), 5);
    around("either part", Eq(ten, Signal(2, "1"), R"(enableAndInput="1" enableOrInput="1")"), 4);
    around("neither part",
           Eq(Signal(1, "1"), odd, R"(enableAndInput="1" enableOrInput="1" invertCombined="1")"), 4);
    around("other unit", Eq(R"(<OtherCaptureUnits enable="1" use="2" invert="0"/>)"), 16);
    around("unit without a document, inverted",
           Eq(ten + R"(<OtherCaptureUnits enable="1" use="4" invert="4"/>)"), 10);
    row("no part", {.trigger = Eq("", "", R"(invertCombined="1")")}, {});
    row("empty or", {.trigger = Eq("", "", R"(enableOrInput="1")")}, {});

    const QString sixth = R"(triggerCounterEnable="1" triggerCounterValue="6")";
    around("counter", Eq(odd), 13, sixth);
    around("counter off", Eq(odd), 3, R"(triggerCounterValue="6")");
    around("contiguous", Eq(Signal(0, "0110", 3)), 21, sixth + R"( triggerCounterContiguous="1")");
    row("never so long", {.trigger = Eq(odd), .counters = sixth + R"( triggerCounterContiguous="1")"}, {});
    around("huge counter", Eq(ten), 10 + 256 * 1'999'999'999ULL,
           R"(triggerCounterEnable="1" triggerCounterValue="2000000000")");
    around("delay", Eq(ten), 15, R"(triggerDelay="5")");

    row("data group", {.trigger = Eq(ten), .dataGroup = 1}, {3, 4, 5, 6});
    row("position 0, edge from before", {.trigger = Eq(Signal(7, "F")), .position = 0}, {0, 1, 2});
    row("next capture", {.trigger = Eq(Signal(0, "010")), .size = 4}, {0, 1, 2, 3, 8, 9, 10, 11});
    row("qualified", {.trigger = Eq(ten), .qualification = Eq(odd)}, {7, 9, 10, 11, 13});
    row("masked",
        {.trigger = Eq(Signal(3, "1"), "", R"(enableAndInput="1" maskWithQualification="1")"),
         .qualification = Eq(odd)},
        {5, 7, 9, 11});
    row("every third",
        {.trigger = Eq(ten), .counters = R"(qualificationCounterEnable="1" qualificationCounterValue="3")"},
        {5, 8, 10, 11, 14});
}

void CaptureRulesTest::PicksCycles()
{
    QFETCH(CaptureXml, xml);
    QFETCH(Cycles, cycles);
    QCOMPARE(CyclesOf(xml, std::max<qsizetype>(cycles.size(), 1)), cycles);
}

namespace
{
/// Holds while the cycle's lowest bits are below a limit, and counts as the hardware would.
struct SteppingCounter {
    int bits;
    int limit;
    int n;
    bool contiguous;
    int count = 0;

    bool Step(quint64 cycle)
    {
        const bool holds = int(cycle % (1 << bits)) < limit;
        count = holds ? count + 1 : contiguous ? 0 : count;
        return holds && count % n == 0;
    }
    QString Equation() const { return Eq(Signal(0, QString::number(limit, 2).rightJustified(bits, '0'), 3)); }
    QString Attributes(const QString &of) const
    {
        return QString(R"( %1CounterEnable="1" %1CounterValue="%2" %1CounterContiguous="%3")")
            .arg(of)
            .arg(n)
            .arg(int(contiguous));
    }
};
} // namespace

/// The sampler leaps over cycles; this unit looks at each.
void CaptureRulesTest::AgreesWithAUnitThatSteps()
{
    QRandomGenerator random(1);
    const auto draw = [&](int mostBits) {
        const int bits = random.bounded(2, mostBits + 1);
        const int limit = random.bounded(1, std::min(1 << bits, 12));
        return SteppingCounter{bits, limit, random.bounded(1, limit + 1), random.bounded(2) == 0};
    };
    for (int round = 0; round < 40; ++round) {
        const SteppingCounter trigger = draw(round % 4 == 0 ? 16 : 6);
        const SteppingCounter storing = draw(5);
        const int delay = round % 8 == 1 ? 300'000 : random.bounded(4);
        const int before = round % 8 == 2 ? 70'000 : 0; // more samples than a period has
        const CaptureXml xml{.trigger = trigger.Equation(),
                             .qualification = storing.Equation(),
                             .counters = trigger.Attributes("trigger") + storing.Attributes("qualification") +
                                         QString(R"( triggerDelay="%1")").arg(delay),
                             .position = quint64(before + random.bounded(8)),
                             .size = quint64(before + 8)};
        Cycles expected;
        for (quint64 cycle = 0; quint64(expected.size()) < 3 * xml.size;) {
            SteppingCounter triggers = trigger;
            SteppingCounter stores = storing;
            std::deque<quint64> samples;
            for (quint64 due = ~0ULL; cycle <= due || samples.size() < xml.size; ++cycle) {
                if (due == ~0ULL && samples.size() >= xml.position && triggers.Step(cycle))
                    due = cycle + quint64(delay);
                if (stores.Step(cycle) || cycle == due)
                    samples.push_back(cycle);
                if (cycle < due && samples.size() > xml.position)
                    samples.pop_front();
            }
            expected.append(Cycles(samples.begin(), samples.end()));
        }
        QVERIFY2(CyclesOf(xml, expected.size()) == expected, xml.Text());
    }
}

void CaptureRulesTest::ForcedStartIgnoresEquationsAndCounters()
{
    const CaptureXml xml{.trigger = Eq("", "", ""),
                         .qualification = Eq(Signal(0, "1")),
                         .counters =
                             R"(triggerDelay="9" qualificationCounterEnable="1" qualificationCounterValue="3"
                                        triggerCounterEnable="1" triggerCounterValue="3")",
                         .size = 4};
    QCOMPARE(CyclesOf(xml, 9, true), (Cycles{0, 1, 2, 3, 4, 5, 6, 7, 8}));
}

void CaptureRulesTest::RefusesDocuments_data()
{
    QTest::addColumn<QByteArray>("xml");
    QTest::addColumn<QString>("samplesFile");
    const auto row = [](const char *reason, const QByteArray &xml, const QString &samplesFile = "a.sdf") {
        QTest::newRow(reason) << xml << samplesFile;
    };
    const auto with = [](const QString &signal) { return CaptureXml{.trigger = Eq(signal)}.Text(); };
    row("not well-formed", CaptureXml().Text().chopped(3));
    row("Its id", CaptureXml().Text().replace("f569", "f570"));
    row("index is 1", CaptureXml{.unit = 1}.Text());
    row("outside the trigger signals", with(Signal(31, "11")));
    row("value1 of", with(Signal(0, "1Z")));
    row("value2 of", with(Signal(0, "10", 6, "1")));
    row("operation is '8'", with(Signal(0, "1", 8)));
    row("triggerDelay is '-1'", CaptureXml{.counters = R"(triggerDelay="-1")"}.Text());
    row("no plain name", CaptureXml().Text(), "../a.sdf");
}

void CaptureRulesTest::RefusesDocuments()
{
    QFETCH(QByteArray, xml);
    QFETCH(QString, samplesFile);
    CaptureDocument document;
    const QString reason = Read(xml, 0, document, samplesFile).getErrMsgs(false);
    QVERIFY2(reason.contains(QTest::currentDataTag()), qPrintable(reason));
}

void CaptureRulesTest::SettlesOnTheNearestCounts()
{
    using Counts = CaptureLimits::Counts;
    const CaptureLimits limits(1, 17, 1024); // rows of 4 bytes
    QCOMPARE(limits.getBurstSizes(), (Cycles{32, 64, 128, 256, 512, 1024}));
    QCOMPARE(limits.Nearest({0, 0, 40}, false), (Counts{32, 1, 31}));
    QCOMPARE(limits.Nearest({100, 5, 7}, false), (Counts{128, 5, 7}));
    QCOMPARE(limits.Nearest({5000, 999, 4999}, false), (Counts{1024, 256, 1023}));
    QCOMPARE(limits.Nearest({100'000, 3, 99'999}, true), (Counts{100'000, 2, 99'999}));
    QCOMPARE(limits.Nearest({~0ULL, 3, 0}, true), (Counts{262'144, 1, 0}));
    QVERIFY(!CaptureLimits(0, 17, 1024).HasMemory());
}

QTEST_GUILESS_MAIN(CaptureRulesTest)
#include "capture_rules_test.moc"
