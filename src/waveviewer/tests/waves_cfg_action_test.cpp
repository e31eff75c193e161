#include "waveviewer/model/waves_cfg_action.h"

#include "foundation/tests/standins/test_files.h"
#include "waveviewer/model/object_reorder.h"
#include "waveviewer/model/text_width.h"
#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"

#include <QTemporaryDir>
#include <QTest>

/// Edits buses of the rows "clk a b c d data addr", of which data has 4 bits.
class WavesCfgActionTest : public QObject
{
    Q_OBJECT

    using Edits = std::function<void(WavesCfgActionTest &)>;
    using BusEdit = int (*)(WavesCfg *, WaveCfg *, SdfIntf::Percent *, bool &);

private slots:
    void init();
    void EditsTheRows_data();
    void EditsTheRows();
    void BitsKeepTheirOrder();
    void LeavesAFileAloneThatIsNotTheOpenOne_data();
    void LeavesAFileAloneThatIsNotTheOpenOne();

private:
    WaveCfg *Wave(const QString &name) const { return FindWave(*cfg, name); }
    void Edit(BusEdit edit, const QString &name)
    {
        bool written = false;
        QCOMPARE(edit(cfg.get(), Wave(name), nullptr, written), 0);
        Reload(written);
    }
    void Create(const QStringList &names, const QString &busName)
    {
        QList<WaveCfg *> bits;
        for (const QString &name : names)
            bits.append(Wave(name));
        bool written = false;
        QCOMPARE(WavesCfgAction::CreateBus(cfg.get(), bits, busName, nullptr, written), 0);
        Reload(written);
    }
    void Reload(bool written)
    {
        cfg->StoreCfg(true);
        if (written)
            QCOMPARE(sdfIntf->ReloadSource(), 0);
    }

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<SdfIntf> sdfIntf;
    std::unique_ptr<WavesCfg> cfg;
};

void WavesCfgActionTest::init()
{
    cfg.reset();
    sdfIntf = std::make_unique<SdfIntf>();
    cfg = std::make_unique<WavesCfg>(sdfIntf.get());
    folder = std::make_unique<QTemporaryDir>();
    QVERIFY(WriteSmallDatabase(folder->filePath("small.sdf")));
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(folder->filePath("small.sdf"));
    QCOMPARE(sdfIntf->SetSource(std::move(file)), 0);
    cfg->UpdateFromSdf();
    for (WaveCfg *wave : cfg->AllWaves())
        wave->setName(VisibleName(wave->getName(), true));
}

void WavesCfgActionTest::EditsTheRows_data()
{
    using Test = WavesCfgActionTest;
    using namespace WavesCfgAction;
    QTest::addColumn<Edits>("edits");
    QTest::addColumn<QString>("rows");
    QTest::addColumn<QString>("hidden");

    QTest::newRow("expand") << Edits([](Test &test) { test.Edit(ExpandBus, "data"); })
                            << "clk a b c d data{data[3] data[2] data[1] data[0]} addr"
                            << "";
    QTest::newRow("expand twice") << Edits([](Test &test) {
        test.Edit(ExpandBus, "data");
        ObjectReorder(test.cfg.get()).Delete({test.Wave("data[2]")});
        test.Edit(ExpandBus, "data");
    }) << "clk a b c d data{data[3] data[1] data[0]} addr"
                                  << "data[2]";
    QTest::newRow("expand under a strange name") << Edits([](Test &test) {
        test.Wave("data")->setName("50%2");
        test.Edit(ExpandBus, "50%2");
    }) << "clk a b c d 50%2{50%2[3] 50%2[2] 50%2[1] 50%2[0]} addr"
                                                 << "";
    QTest::newRow("split") << Edits([](Test &test) { test.Edit(SplitBus, "data"); })
                           << "clk a b c d data[0] data[1] data[2] data[3] addr"
                           << "data";
    QTest::newRow("expand, split") << Edits([](Test &test) {
        test.Edit(ExpandBus, "data");
        test.Edit(SplitBus, "data");
    }) << "clk a b c d data[3] data[2] data[1] data[0] addr"
                                   << "data";
    QTest::newRow("swap, expand") << Edits([](Test &test) {
        test.Edit(SwapBus, "data");
        test.Edit(ExpandBus, "data");
    }) << "clk a b c d data{data[0] data[1] data[2] data[3]} addr"
                                  << "data";
    QTest::newRow("expand, swap") << Edits([](Test &test) {
        test.Edit(ExpandBus, "data");
        test.Edit(SwapBus, "data");
    }) << "clk a b c d data{data[0] data[1] data[2] data[3]} addr"
                                  << "data";
    QTest::newRow("create") << Edits([](Test &test) {
        test.Create({"d", "a", "c"}, "bus");
    }) << "clk b bus{d a c} data addr"
                            << "";
    QTest::newRow("create of bits") << Edits([](Test &test) {
        test.Edit(ExpandBus, "data");
        test.Create({"data[3]", "a"}, "bus");
    }) << "clk b c d bus{data[3] a} data{data[3] data[2] data[1] data[0]} addr"
                                    << "";
    QTest::newRow("create, split") << Edits([](Test &test) {
        test.Create({"a", "b"}, "bus");
        test.Edit(SplitBus, "bus");
    }) << "clk a b c d data addr"
                                   << "bus";
}

void WavesCfgActionTest::EditsTheRows()
{
    QFETCH(Edits, edits);
    edits(*this);
    QTEST(RowsText(*cfg), "rows");
    QTEST(RowsText(*cfg->getHiddenWaves()), "hidden");
    for (const WaveCfg *wave : cfg->AllWaves())
        QCOMPARE(wave->getSdfName(), sdfIntf->GetSignalInfo(wave->getSignalId())->getName());
}

/// Without the layout, the rows come from the database alone.
void WavesCfgActionTest::BitsKeepTheirOrder()
{
    Edit(WavesCfgAction::ExpandBus, "data");
    const QString rows = RowsText(*cfg);
    QCOMPARE(sdfIntf->ReloadSource(), 0);
    cfg->UpdateFromSdf();
    QCOMPARE(RowsText(*cfg).remove("top/"), rows);
}

void WavesCfgActionTest::LeavesAFileAloneThatIsNotTheOpenOne_data()
{
    using namespace WavesCfgAction;
    using Happening = std::function<void(const QString &path)>;
    QTest::addColumn<Happening>("happens");
    QTest::addColumn<Edits>("edits");
    QTest::addColumn<QString>("problem");

    const auto edit = [](BusEdit edit) {
        return Edits([edit](WavesCfgActionTest &test) {
            bool written = false;
            QVERIFY(edit(test.cfg.get(), test.Wave("data"), nullptr, written) != 0);
        });
    };
    const Edits create = [](WavesCfgActionTest &test) {
        bool written = false;
        const QList<WaveCfg *> bits = {test.Wave("a"), test.Wave("b")};
        QVERIFY(CreateBus(test.cfg.get(), bits, "bus", nullptr, written) != 0);
    };
    // A file without the right to write gives another reason.
    const Happening removed = [](const QString &path) { QVERIFY(QFile::remove(path)); };
    const Happening replaced = [](const QString &path) { QVERIFY(WriteSmallDatabase(path)); };
    const Happening copiedOver = [](const QString &path) {
        const qint64 size = QFileInfo(path).size();
        QVERIFY(WriteSmallDatabase(path + ".other", 300, 1, 7));
        QTest::qSleep(20); // the clock of files is slow
        WriteFile(path, Content(path + ".other"));
        QCOMPARE(QFileInfo(path).size(), size);
    };
    const Happening editedElsewhere = [](const QString &path) {
        auto file = std::make_unique<SdfFileLocal>();
        file->setFileName(path);
        SdfIntf other;
        QCOMPARE(other.SetSource(std::move(file)), 0);
        QList<int> bits;
        QCOMPARE(other.ExpandBus(7, bits, nullptr, nullptr), 0);
    };
    const QString reload = "has changed since it was opened. Please reload the signal database.";
    QTest::newRow("gone") << removed << edit(ExpandBus) << "can't be written: No such file or directory.";
    QTest::newRow("replaced, expand") << replaced << edit(ExpandBus) << reload;
    QTest::newRow("replaced, swap") << replaced << edit(SwapBus) << reload;
    QTest::newRow("replaced, create") << replaced << create << reload;
    QTest::newRow("another one copied over it") << copiedOver << edit(ExpandBus) << reload;
    QTest::newRow("edited elsewhere") << editedElsewhere << edit(SplitBus) << reload;
}

void WavesCfgActionTest::LeavesAFileAloneThatIsNotTheOpenOne()
{
    QFETCH(std::function<void(const QString &)>, happens);
    QFETCH(Edits, edits);
    QFETCH(QString, problem);
    const QString path = folder->filePath("small.sdf");
    happens(path);
    const QByteArray before = Content(path);
    QString log;
    connect(sdfIntf.get(), &SdfIntf::Log, this, [&](const QString &text) { log += text; });
    edits(*this);
    QVERIFY2(log.endsWith(" failed. File '" + path + "' " + problem), qPrintable(log));
    QVERIFY(Content(path) == before);
}

QTEST_MAIN(WavesCfgActionTest)
#include "waves_cfg_action_test.moc"
