#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "waveviewer/model/object_reorder.h"
#include "waveviewer/model/waves_cfg_action.h"
#include "waveviewer/model/waves_cfg_read.h"
#include "waveviewer/settings/reset_settings.h"
#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"

#include <algorithm>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

/// A viewer without a window.
class Viewer
{
public:
    explicit Viewer(const QString &databasePath) : cfg(&sdfIntf)
    {
        QObject::connect(&sdfIntf, &SdfIntf::Log, [this](const QString &text) { log += text + '\n'; });
        auto file = std::make_unique<SdfFileLocal>();
        file->setFileName(databasePath);
        Open(std::move(file));
    }

    /// The common end of every edit.
    void Store(bool written)
    {
        cfg.StoreCfg(false);
        if (!written)
            return;
        const QString before = LookText(cfg);
        Open(sdfIntf.Source()->New());
        if (LookText(cfg) != before)
            opened = -1;
    }

    void CreateBus(const QList<WaveCfg *> &bits)
    {
        Edited(WavesCfgAction::CreateBus(&cfg, bits, QStringLiteral("new%1").arg(++names), nullptr, written));
    }
    void ToggleBus(WaveCfg *bus)
    {
        bus->setExpanded(!bus->getExpanded());
        Edited(WavesCfgAction::ExpandBus(&cfg, bus, nullptr, written));
    }
    void SplitBus(WaveCfg *bus) { Edited(WavesCfgAction::SplitBus(&cfg, bus, nullptr, written)); }
    void SwapBus(WaveCfg *bus) { Edited(WavesCfgAction::SwapBus(&cfg, bus, nullptr, written)); }

    QString log;
    SdfIntf sdfIntf;
    WavesCfg cfg;
    int opened = -1; // 0 while everything was read as it had been stored

private:
    void Open(std::unique_ptr<SdfFile> file)
    {
        cfg.WaitStoreCfgIdle();
        if (sdfIntf.SetSource(std::move(file)) != 0)
            return;
        const bool stored = cfg.HasCfgFile();
        WavesCfgRead read(&cfg);
        opened = stored ? read.Run(nullptr) : 0;
        if (!stored || opened != 0)
            cfg.UpdateFromSdf(read.Problem());
        cfg.DropRetired();
    }
    void Edited(int result)
    {
        Store(written);
        if (result != 0)
            opened = result;
    }

    bool written = false;
    int names = 0;
};

class ReopeningTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsTheRowsAfterAnySequence_data();
    void KeepsTheRowsAfterAnySequence();
    void ALayoutFitsAnyDatabase_data();
    void ALayoutFitsAnyDatabase();
    void ABusGetsItsOwnBitsBack();
    void NamesStayWithTheirSignals_data();
    void NamesStayWithTheirSignals();
    void ProbesStandWhereTheirBitsWere_data();
    void ProbesStandWhereTheirBitsWere();
    void WithoutALayoutASwappedBusHasItsOwnName();
    void OnlyAWholeBusBecomesAProbe();
    void ABusHasItsPresentBits_data();
    void ABusHasItsPresentBits();
    void ACurveKeepsItsRange();
    void EachRowOfABusKeepsItsName();
    void NoLayoutIsLost_data();
    void NoLayoutIsLost();

private:
    static void AddSeeds();
    static QString Change(Viewer &viewer, QRandomGenerator &random);
};

/// Does what a user might do next, and says what.
QString ReopeningTest::Change(Viewer &viewer, QRandomGenerator &random)
{
    ObjectReorder reorder(&viewer.cfg);
    QList<CfgObject *> rows = viewer.cfg.Objects();
    std::shuffle(rows.begin(), rows.end(), random);
    QList<WaveCfg *> bits, buses;
    QList<GroupCfg *> groups;
    for (CfgObject *row : std::as_const(rows)) {
        if (auto *wave = AsWave(row))
            (wave->getWidthInBits() == 1 ? bits : buses).append(wave);
        else if (auto *group = dynamic_cast<GroupCfg *>(row))
            groups.append(group);
    }
    CfgObject *target = rows.value(0);
    const QList<CfgObject *> some = rows.mid(random.bounded(2), 1 + random.bounded(3));

    switch (random.bounded(16)) {
    case 0:
    case 1:
        if (bits.size() < 3)
            return {};
        viewer.CreateBus(bits.first(2 + random.bounded(2)));
        return "create";
    case 2:
    case 3:
    case 4:
        if (buses.isEmpty())
            return {};
        viewer.ToggleBus(buses.first());
        return "expand";
    case 5:
        if (buses.isEmpty())
            return {};
        viewer.SplitBus(buses.first());
        return "split";
    case 6:
    case 7:
        if (buses.isEmpty())
            return {};
        viewer.SwapBus(buses.first());
        return "swap";
    case 8:
        if (!target)
            return {};
        target->setName(random.bounded(2) ? "<100 %2 & \u00e9>" : rows.last()->getName());
        viewer.Store(false);
        return "rename";
    case 9:
        if (!target)
            return {};
        target->setHeight(random.bounded(100u));
        target->setNameColor(QColor::fromRgba(random.generate()));
        if (!buses.isEmpty())
            buses.first()->setRadix(random.bounded(1u, 6u));
        viewer.Store(false);
        return "paint";
    case 10:
        reorder.Delete(some);
        viewer.Store(false);
        return "delete";
    case 11:
        reorder.MakeGroup("group", some);
        viewer.Store(false);
        return "group";
    case 12:
        if (groups.isEmpty())
            return {};
        if (random.bounded(3) == 0) {
            reorder.SplitGroup(groups.first());
        } else {
            groups.first()->setExpanded(!groups.first()->getExpanded());
            viewer.cfg.UpdateObjects();
        }
        viewer.Store(false);
        return "fold";
    case 13:
        reorder.SetSelectObjects(some, random.bounded(2));
        reorder.PasteSelectedObjects(target, random.bounded(2));
        viewer.Store(false);
        return "paste";
    case 14:
        reorder.AddSignals(random.bounded(2), target, {smallSignals[random.bounded(7)].name});
        viewer.Store(false);
        return "add";
    default:
        reorder.AddSeparator("line", target);
        viewer.Store(false);
        return "separate";
    }
}

void ReopeningTest::AddSeeds()
{
    QTest::addColumn<quint32>("seed");
    const int seeds = qEnvironmentVariable("SEEDS", "12").toInt(); // more of them find rarer faults
    for (int seed = 1; seed <= seeds; ++seed)
        QTest::addRow("seed %d", seed) << quint32(seed);
}

void ReopeningTest::KeepsTheRowsAfterAnySequence_data() { AddSeeds(); }

void ReopeningTest::KeepsTheRowsAfterAnySequence()
{
    QFETCH(quint32, seed);
    QRandomGenerator random(seed);
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    WriteFile(folder.filePath("small.rawi"), "<RawDataInfo Core=\"core\"/>");
    QVERIFY(WriteSmallDatabase(path));
    QStringList changes;
    QString rows;
    QString hidden;
    const auto isAsLeft = [&](bool sameDatabase) {
        Viewer viewer(path);
        const QString now = LookText(viewer.cfg);
        const QString hiddenNow = LookText(*viewer.cfg.getHiddenWaves());
        bool same = now == rows && viewer.opened == 0 && !QFile::exists(folder.filePath("small.cfg.old"));
        if (sameDatabase)
            same &= hiddenNow == hidden;
        const auto checkName = [&](const CfgObject *row) {
            if (const auto *wave = AsWave(row))
                same &= wave->getSdfName() == viewer.sdfIntf.GetSignalInfo(wave->getSignalId())->getName();
        };
        ForEachRow(viewer.cfg, true, checkName);
        ForEachRow(*viewer.cfg.getHiddenWaves(), true, checkName);
        if (!same)
            qWarning("After %s:\n%s\nhidden\n%s\nbecame\n%s\nhidden\n%s", qPrintable(changes.join(", ")),
                     qPrintable(rows), qPrintable(hidden), qPrintable(now), qPrintable(hiddenNow));
        return same;
    };

    Viewer viewer(path);
    for (int step = 0; step < 25; ++step) {
        changes.append(Change(viewer, random));
        QVERIFY2(viewer.opened == 0, qPrintable(changes.join(", ")));
        rows = LookText(viewer.cfg);
        hidden = LookText(*viewer.cfg.getHiddenWaves());
        viewer.cfg.WaitStoreCfgIdle();
        if (step % 5 == 4)
            QVERIFY(isAsLeft(true));
    }

    // The same capture made anew from its samples has none of the buses and bits.
    viewer.sdfIntf.Close();
    QVERIFY(WriteSmallDatabase(path));
    QVERIFY(isAsLeft(false));
    QVERIFY(isAsLeft(false));

    // The same probes under other names, and back.
    std::vector<SmallSignal> renamed(std::begin(smallSignals), std::end(smallSignals));
    for (SmallSignal &signal : renamed)
        signal.name += strlen("top/");
    std::ranges::reverse(renamed.begin(), renamed.begin() + 5); // of one bit each
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, renamed));
    const QRegularExpression name("'.*'");
    for (int i = 0; i < 2; ++i) {
        const Viewer again(path);
        QVERIFY(again.opened == 0);
        QCOMPARE(LookText(again.cfg).remove(name), QString(rows).remove(name));
    }
    QVERIFY(WriteSmallDatabase(path));
    QVERIFY(isAsLeft(false));

    // With one signal more, all others have other ids.
    std::vector<SmallSignal> more(std::begin(smallSignals), std::end(smallSignals));
    more.insert(more.begin() + random.bounded(int(more.size()) + 1), {"top/new", 1});
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, more));
    const QString names = RowsText(viewer.cfg);
    for (int i = 0; i < 2; ++i) {
        const Viewer again(path);
        QVERIFY(again.opened == 0);
        QCOMPARE(RowsText(again.cfg), names.isEmpty() ? "top/new" : names + " top/new");
    }
}

/// What a signal is made of, whatever its id.
static QString MadeOf(const SdfIntf &sdfIntf, quint32 id)
{
    const SignalInfo &signal = *sdfIntf.GetSignalInfo(id);
    if (const SignalInfo *bus = sdfIntf.GetSignalInfo(signal.getParentId()))
        return MadeOf(sdfIntf, bus->getId()) + '.' + QString::number(bus->getChildIds().indexOf(id));
    if (signal.getBaseId() != 0)
        return "reversed " + MadeOf(sdfIntf, signal.getBaseId());
    QStringList bits;
    if (signal.getType() == SignalDefinition::CreatedBus) {
        for (const int bit : signal.getChildIds())
            bits += MadeOf(sdfIntf, quint32(bit));
    }
    return bits.isEmpty() ? signal.getName() : '(' + bits.join(' ') + ')';
}

void ReopeningTest::ALayoutFitsAnyDatabase_data() { AddSeeds(); }

/// Its buses and bits have other ids in one that was edited otherwise.
void ReopeningTest::ALayoutFitsAnyDatabase()
{
    QFETCH(quint32, seed);
    QRandomGenerator random(seed);
    const QTemporaryDir folder;
    const auto rowsOf = [](const Viewer &viewer) {
        QStringList rows;
        for (const WaveCfg *wave : viewer.cfg.AllWaves())
            rows += wave->getName() + ": " + MadeOf(viewer.sdfIntf, wave->getSignalId());
        rows.sort();
        return rows;
    };
    const QString path = folder.filePath("here.sdf");
    QStringList rows;
    for (const QString &place : {path, folder.filePath("there.sdf")}) {
        QVERIFY(WriteSmallDatabase(place));
        Viewer viewer(place);
        for (int step = 0; step < 12; ++step)
            Change(viewer, random);
        QCOMPARE(viewer.opened, 0);
        rows = rowsOf(viewer);
    }
    WriteFile(folder.filePath("here.cfg"), Content(folder.filePath("there.cfg")));
    for (int i = 0; i < 2; ++i) { // the next capture, too
        const Viewer viewer(path);
        const QStringList now = rowsOf(viewer);
        QVERIFY2(std::ranges::includes(now, rows),
                 qPrintable(rows.join('\n') + "\nbecame\n" + now.join('\n')));
        QVERIFY(!QFile::exists(folder.filePath("here.cfg.old")));
        QVERIFY(WriteSmallDatabase(path));
    }
}

/// Former versions have shown those of another bus after an import.
void ReopeningTest::ABusGetsItsOwnBitsBack()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"data", 2}, {"addr", 3}}));
    {
        Viewer viewer(path);
        viewer.ToggleBus(FindWave(viewer.cfg, "addr"));
    }
    WriteFile(folder.filePath("small.cfg"),
              "<!DOCTYPE SdbCfg><Root><SdfActionList><SdfAction Type='ExpandBus' SrcId='1' DstIds='3,4'/>"
              "<SdfAction Type='ExpandBus' SrcId='2' DstIds='3,4,5'/></SdfActionList>"
              "<Wave Name='data' Expanded='1' SignalId='1' Width='2'><Wave Name='addr[1]' SignalId='4'/>"
              "<Wave Name='addr[0]' SignalId='3'/></Wave><Wave Name='addr' SignalId='2' Width='3'/></Root>");
    QCOMPARE(RowsText(Viewer(path).cfg), "data[data[1] data[0]] addr{addr[2] addr[1] addr[0]}");
}

void ReopeningTest::NamesStayWithTheirSignals_data()
{
    QTest::addColumn<QList<SmallSignal>>("next");
    QTest::addColumn<QString>("core");
    QTest::addColumn<QString>("rows");
    QTest::addColumn<bool>("isWhole");
    QTest::newRow("one less") << QList<SmallSignal>{{"x", 1}, {"x", 1}, {"data", 2}} << "other"
                              << "group(first second data)" << false;
    QTest::newRow("another design") << QList<SmallSignal>{{"y", 1}, {"word", 3}} << "other"
                                    << "y word" << false;
    QTest::newRow("a wider bus") << QList<SmallSignal>{{"clk", 1}, {"x", 1}, {"x", 1}, {"data", 3}} << "other"
                                 << "clk group(first second data)" << true;
    const QList<SmallSignal> renamed{{"clk", 1}, {"x", 1}, {"y", 1}, {"word", 2}};
    QTest::newRow("renamed probes") << renamed << "core"
                                    << "clk group(first second word)" << true;
    QTest::newRow("probes of another core") << renamed << "other"
                                            << "clk group(first) y word" << false;
}

/// Two signals have one name, as two probes may.
void ReopeningTest::NamesStayWithTheirSignals()
{
    QFETCH(QList<SmallSignal>, next);
    QFETCH(QString, core);
    QFETCH(QString, rows);
    QFETCH(bool, isWhole);
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    const auto describe = [&](const QString &core) {
        WriteFile(folder.filePath("small.rawi"), "<RawDataInfo Core=\"" + core.toUtf8() + "\"/>");
    };
    describe("core");
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"clk", 1}, {"x", 1}, {"x", 1}, {"data", 2}}));
    {
        Viewer viewer(path);
        viewer.SwapBus(FindWave(viewer.cfg, "data"));
        const QList<WaveCfg *> waves = viewer.cfg.AllWaves();
        waves[1]->setName("first");
        waves[2]->setName("second");
        ObjectReorder(&viewer.cfg).MakeGroup("group", {waves[1], waves[2], waves[3]});
        viewer.Store(false);
    }
    describe(core);
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {next.begin(), next.end()}));
    const Viewer viewer(path);
    QCOMPARE(RowsText(viewer.cfg), rows);
    const QList<WaveCfg *> waves = viewer.cfg.AllWaves();
    QVERIFY(std::ranges::is_sorted(waves, {}, &WaveCfg::getSignalId));
    QVERIFY(isWhole == !QFile::exists(folder.filePath("small.cfg.old")));
    for (const WaveCfg *wave : waves)
        QCOMPARE(wave->getWidthInBits(), viewer.sdfIntf.GetSignalInfo(wave->getSignalId())->getWidthInBits());
}

void ReopeningTest::ProbesStandWhereTheirBitsWere_data()
{
    QTest::addColumn<QList<SmallSignal>>("probes");
    QTest::addColumn<QString>("rows");
    QTest::addColumn<bool>("keepsBus");
    const SmallSignal a{"a", 1}, b{"b", 1}, c{"c", 1}, d{"d", 1}, data{"data", 4};
    const QString bits = "data[data[3] data[2] data[1] data[0]]";
    QTest::newRow("joined") << QList<SmallSignal>{a, b, {"cd", 2}, data} << "new1{b a} group(cd) " + bits
                            << true;
    QTest::newRow("joined as in the waves")
        << QList<SmallSignal>{{"ab", 2}, c, d, data} << "ab group(c d) " + bits << true;
    QTest::newRow("joined otherwise")
        << QList<SmallSignal>{a, {"bc", 2}, d, data} << "bc a group(d) " + bits << false;
    QTest::newRow("split") << QList<SmallSignal>{a, b, c, d, {"w", 1}, {"x", 1}, {"y", 1}, {"z", 1}}
                           << "new1{b a} group(c d) z y x w" << true;
    QTest::newRow("cut anew") << QList<SmallSignal>{a, b, {"low", 4}, {"high", 2}}
                              << "new1{b a} group(low) high" << true;
}

/// The same core, whose probes are joined and split between two captures.
void ReopeningTest::ProbesStandWhereTheirBitsWere()
{
    QFETCH(QList<SmallSignal>, probes);
    QFETCH(QString, rows);
    QFETCH(bool, keepsBus);
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    WriteFile(folder.filePath("small.rawi"), "<RawDataInfo Core=\"core\"/>");
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"a", 1}, {"b", 1}, {"c", 1}, {"d", 1}, {"data", 4}}));
    {
        Viewer viewer(path);
        viewer.CreateBus({FindWave(viewer.cfg, "b"), FindWave(viewer.cfg, "a")});
        viewer.ToggleBus(FindWave(viewer.cfg, "data"));
        FindWave(viewer.cfg, "new1")->setRadix(RadixUnsigned);
        ObjectReorder(&viewer.cfg).MakeGroup("group", {FindWave(viewer.cfg, "c"), FindWave(viewer.cfg, "d")});
        viewer.Store(false);
    }
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {probes.begin(), probes.end()}));
    const Viewer viewer(path);
    QCOMPARE(RowsText(viewer.cfg), rows);
    QCOMPARE(viewer.cfg.AllWaves().first()->getRadix() == RadixUnsigned, keepsBus);
    QCOMPARE(viewer.log.isEmpty(), keepsBus);
    QCOMPARE(QFile::exists(folder.filePath("small.cfg.old")), !keepsBus);
}

void ReopeningTest::WithoutALayoutASwappedBusHasItsOwnName()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    WriteFile(folder.filePath("small.rawi"), "<RawDataInfo Core=\"core\"/>");
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"data", 2}}));
    {
        Viewer viewer(path);
        viewer.SwapBus(FindWave(viewer.cfg, "data"));
    }
    QVERIFY(QFile::remove(folder.filePath("small.cfg")));
    {
        Viewer viewer(path);
        QCOMPARE(RowsText(viewer.cfg), "data data[0..1]");
        viewer.Store(false);
    }
    for (const auto &[renamed, rows] : {std::pair("word", "word word[0..1]"),
                                        {"x[1..0]", "x[1..0] x[0..1]"},
                                        {"x[0..1]", "x[0..1] x[1..0]"}}) {
        QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{renamed, 2}}));
        Viewer viewer(path);
        QCOMPARE(RowsText(viewer.cfg), rows);
        viewer.Store(false);
    }
}

/// One with a bit from elsewhere isn't what its other bits are now.
void ReopeningTest::OnlyAWholeBusBecomesAProbe()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    WriteFile(folder.filePath("small.rawi"), "<RawDataInfo Core=\"core\"/>");
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"a", 1}, {"b", 1}, {"data", 2}}));
    {
        Viewer viewer(path);
        viewer.SwapBus(FindWave(viewer.cfg, "data"));
        viewer.ToggleBus(FindWave(viewer.cfg, "data"));
        viewer.CreateBus(
            {FindWave(viewer.cfg, "data[0]"), FindWave(viewer.cfg, "b"), FindWave(viewer.cfg, "a")});
    }
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"ab", 2}, {"data", 2}}));
    QVERIFY(Viewer(path).log.contains(": new1."));
}

void ReopeningTest::ABusHasItsPresentBits_data()
{
    QTest::addColumn<bool>("isReversed");
    QTest::addColumn<bool>("isUnfolded");
    QTest::addColumn<bool>("isSplit");
    QTest::addColumn<QStringList>("rows"); // of a wider and of a narrower bus
    QTest::newRow("unfolded") << false << true << false
                              << QStringList{"data[data[3] data[2] data[1] data[0]] clk",
                                             "data[data[1] data[0]] clk"};
    QTest::newRow("split") << false << false << true
                           << QStringList{"data[0] data[1] data[2] data[3] clk", "data[0] data[1] clk"};
    QTest::newRow("unfolded, then split")
        << false << true << true << QStringList{"data[3] data[2] data[1] data[0] clk", "data[1] data[0] clk"};
    QTest::newRow("reversed, then split")
        << true << false << true << QStringList{"data[3] highest data[1] data[0] clk", "data[1] data[0] clk"};
}

void ReopeningTest::ABusHasItsPresentBits()
{
    QFETCH(bool, isReversed);
    QFETCH(bool, isUnfolded);
    QFETCH(bool, isSplit);
    QFETCH(QStringList, rows);
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    const auto simulate = [&](int width) {
        return WriteSmallDatabase(path, 300, 1, 0, {}, {{"data", width}, {"clk", 1}});
    };
    QVERIFY(simulate(3));
    {
        Viewer viewer(path);
        if (isReversed)
            viewer.SwapBus(viewer.cfg.AllWaves().first());
        if (isUnfolded)
            viewer.ToggleBus(viewer.cfg.AllWaves().first());
        if (isSplit)
            viewer.SplitBus(viewer.cfg.AllWaves().first());
        if (isReversed)
            viewer.cfg.AllWaves().first()->setName("highest");
        viewer.Store(false);
    }
    QVERIFY(simulate(4));
    QCOMPARE(RowsText(Viewer(path).cfg), rows[0]);
    QVERIFY(simulate(2));
    QCOMPARE(RowsText(Viewer(path).cfg), rows[1]);
}

/// The limits of a signed one count from the lowest value that the bus can have.
void ReopeningTest::ACurveKeepsItsRange()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"data", 4}}));
    {
        Viewer viewer(path);
        FindWave(viewer.cfg, "data")->setRadix(RadixTwosComplement);
        FindWave(viewer.cfg, "data")->setCfgAnalogWave({false, 8 - 3, 8 + 2});
        viewer.Store(false);
    }
    for (const auto &[width, lowest, highest] : {std::tuple{8, 128 - 3, 128 + 2}, {2, 0, 2 + 2}}) {
        QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, {{"data", width}}));
        const CfgAnalogWave range = FindWave(Viewer(path).cfg, "data")->getCfgAnalogWave();
        QCOMPARE(range, (CfgAnalogWave{false, quint64(lowest), quint64(highest)}));
    }
}

void ReopeningTest::EachRowOfABusKeepsItsName()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    const std::vector<SmallSignal> probes{{"a", 1}, {"b", 1}};
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, probes));
    {
        Viewer viewer(path);
        viewer.CreateBus({FindWave(viewer.cfg, "b"), FindWave(viewer.cfg, "a")});
        CfgObject *const bus = FindWave(viewer.cfg, "new1");
        ObjectReorder reorder(&viewer.cfg);
        reorder.SetSelectObjects({bus}, false);
        reorder.PasteSelectedObjects(bus, false);
        bus->setName("mine");
        viewer.Store(false);
    }
    QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, probes));
    QCOMPARE(RowsText(Viewer(path).cfg), "mine{b a} new1{b a}");
}

/// Ways to lose a layout.
enum class Fate {
    OpenedAgain,
    CapturedAgain,
    Nameless,
    SeenBeside,
    ArrangedBeside,
    BrokenOff,
    OtherSignals,
    OtherBit,
    OtherSwappedBus,
    OtherSplitBus,
    FullDisk,
    Reset
};

void ReopeningTest::NoLayoutIsLost_data()
{
    QTest::addColumn<Fate>("fate");
    QTest::addColumn<bool>("isBack"); // else it is kept beside
    QTest::newRow("opened again") << Fate::OpenedAgain << true;
    QTest::newRow("captured again") << Fate::CapturedAgain << true;
    QTest::newRow("a bus without a name, captured again") << Fate::Nameless << true;
    QTest::newRow("seen in another window") << Fate::SeenBeside << true;
    QTest::newRow("arranged in another window, too") << Fate::ArrangedBeside << false;
    QTest::newRow("broken off") << Fate::BrokenOff << false;
    QTest::newRow("a capture of other signals") << Fate::OtherSignals << false;
    QTest::newRow("a capture with another signal in a bus") << Fate::OtherBit << false;
    QTest::newRow("a capture with another bus, which was swapped") << Fate::OtherSwappedBus << false;
    QTest::newRow("a capture with another bus, which was split") << Fate::OtherSplitBus << false;
    QTest::newRow("captured again, but the disk is full") << Fate::FullDisk << false;
    QTest::newRow("reset") << Fate::Reset << false;
}

void ReopeningTest::NoLayoutIsLost()
{
    QFETCH(Fate, fate);
    QFETCH(bool, isBack);
    const QTemporaryDir folder;
    const QString path = folder.filePath("small.sdf");
    const QString layout = folder.filePath("small.cfg");
    QVERIFY(WriteSmallDatabase(path));
    QString rows;
    std::optional<Viewer> other; // a window that has the database open all the time
    const auto look = [&](quint64 sample) {
        other->cfg.setFirstSample(sample);
        other->Store(false);
        other->cfg.WaitStoreCfgIdle();
    };
    {
        Viewer viewer(path);
        if (fate == Fate::SeenBeside || fate == Fate::ArrangedBeside) {
            other.emplace(path);
            look(20);
        }
        viewer.CreateBus({FindWave(viewer.cfg, "top/a"), FindWave(viewer.cfg, "top/b")});
        viewer.SwapBus(FindWave(viewer.cfg, "top/data"));
        viewer.ToggleBus(FindWave(viewer.cfg, "top/data"));
        viewer.SplitBus(FindWave(viewer.cfg, "top/addr"));
        ObjectReorder(&viewer.cfg)
            .MakeGroup("group", {FindWave(viewer.cfg, "new1"), FindWave(viewer.cfg, "top/c")});
        if (fate == Fate::Nameless)
            FindWave(viewer.cfg, "new1")->setName({});
        viewer.Store(false);
        rows = RowsText(viewer.cfg);
    }
    QByteArray stored = Content(layout);
    if (fate == Fate::BrokenOff)
        WriteFile(layout, stored = stored.chopped(30));
    if (fate == Fate::CapturedAgain || fate == Fate::Nameless || fate == Fate::FullDisk)
        QVERIFY(WriteSmallDatabase(path));
    if (fate == Fate::OtherSignals)
        WriteFile(layout, stored.replace("top/clk", "top/rst")); // as if the capture had changed
    // With the place of the signal that is replaced.
    const QMap<Fate, std::pair<int, QString>> lostBuses{
        {Fate::OtherBit, {2, "new1"}},
        {Fate::OtherSwappedBus, {5, "top/data"}},
        {Fate::OtherSplitBus, {6, "top/addr"}},
    };
    const auto [replaced, lostBus] = lostBuses.value(fate);
    if (!lostBus.isEmpty()) {
        std::vector<SmallSignal> signalList(std::begin(smallSignals), std::end(smallSignals));
        signalList[size_t(replaced)].name = "top/other";
        QVERIFY(WriteSmallDatabase(path, 300, 1, 0, {}, signalList));
    }

    QString log;
    if (other) {
        if (fate == Fate::ArrangedBeside)
            FindWave(other->cfg, "top/clk")->setName("mine");
        look(30);
        QCOMPARE(Viewer(path).cfg.getFirstSample(), 30U);
        log = other->log;
    }
    {
        std::optional<SmallDisk> full;
        if (fate == Fate::FullDisk)
            full.emplace();
        Viewer viewer(path);
        if (fate == Fate::Reset)
            ResetSettings(&viewer.cfg);
        QVERIFY(lostBus.isEmpty() || !RowsText(viewer.cfg).contains(lostBus));
        QVERIFY(lostBus.isEmpty() || viewer.log.contains(": " + lostBus + '.'));
        log += viewer.log;
    }
    QCOMPARE(QFile::exists(layout + ".old"), !isBack);
    QCOMPARE(log.contains(layout + ".old"), !isBack);
    if (!isBack)
        QCOMPARE(Content(layout + ".old"), stored);
    for (int i = 0; i < 2 && isBack; ++i) { // a second capture, too
        const Viewer viewer(path);
        QCOMPARE(RowsText(viewer.cfg), fate == Fate::Nameless ? rows.replace("({", "(bus8{") : rows);
        QVERIFY(WriteSmallDatabase(path));
    }
}

QTEST_MAIN(ReopeningTest)
#include "reopening_test.moc"
