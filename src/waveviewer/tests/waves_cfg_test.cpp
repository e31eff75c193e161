#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "waveviewer/model/object_reorder.h"
#include "waveviewer/model/waves_cfg_action.h"
#include "waveviewer/model/waves_cfg_read.h"
#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"

#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QTest>
#include <semaphore>
#include <thread>

/// The appliance has the database and its configuration, so that no test is stopped by the check of local
/// files.
class WavesCfgTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void ListsWhatIsUnfolded();
    void WritesOnceAfterAPause();
    void WritesWhileTheWindowGoesOn();
    void KeepsWhatCouldNotBeWritten();
    void StoresRowsThatChange();
    void StoresNothingBeforeTheFileIsRead();
    void StoresBesideTheDatabase();
    void LeavesWhatAnotherWindowHasStored();
    void LeavesTheLayoutOfALaterCapture();
    void KnowsWhatItHasWrittenItself();
    void AgreesWithTheDatabase_data();
    void AgreesWithTheDatabase();
    void OrdersBusEdits_data();
    void OrdersBusEdits();
    void MakesBusEditsInTheirOrder();
    void GoesOnAfterAFailedBusEdit();
    void LogsAFailedBusEditOfTheUser();
    void SetsAsideWhatCannotBeRead();

private:
    void Open(const QByteArray &configuration = {})
    {
        if (!configuration.isEmpty())
            vantel.files["/small.cfg"] = "<!DOCTYPE SdbCfg><Root>" + configuration + "</Root>";
        auto file = std::make_unique<SdfFileRemote>();
        file->setFileName("/small.sdf");
        file->setVantelIntf(&vantel);
        file->setCapture("mark");
        QCOMPARE(sdfIntf->SetSource(std::move(file)), 0);
    }

    /// Knows what buses it was asked for, and adds nothing to the database.
    class Appliance : public VantelStandIn
    {
    public:
        ZemRes SdfCreateBus(const QString &, const QList<int> &, int &busId, const QString &name,
                            Percent *) override
        {
            return Note(QStringLiteral("%1 as %2").arg(name).arg(busId));
        }
        ZemRes SdfExpandBus(const QString &, int busId, QList<int> &, Percent *) override
        {
            return Note(QStringLiteral("bits of %1").arg(busId));
        }
        ZemRes FileWrite(const quint32 &handle, const uchar *data, const quint64 &length) override
        {
            const ZemRes result = VantelStandIn::FileWrite(handle, data, length);
            return answersGetLost ? Refusal() : result;
        }
        ZemRes FileExists(const QString &name, bool &exists) override
        {
            const bool isAskedForCapture = !RemotePath::FromName(name).capture.isEmpty();
            return isReplaced && isAskedForCapture ? ZemErrCodes::Failure(ZemErrCodes::CaptureReplaced)
                                                   : VantelStandIn::FileExists(name, exists);
        }
        ZemRes Note(const QString &edit)
        {
            edits.append(edit);
            return edit == refused ? Refusal() : ZemRes();
        }

        QStringList edits;
        QString refused;
        bool answersGetLost = false;
        bool isReplaced = false;
    };

    Appliance vantel;
    std::unique_ptr<SdfIntf> sdfIntf;
    std::unique_ptr<WavesCfg> cfg;
};

void WavesCfgTest::init()
{
    const QTemporaryDir folder;
    QVERIFY(WriteSmallDatabase(folder.filePath("small.sdf")));
    QFile file(folder.filePath("small.sdf"));
    QVERIFY(file.open(QIODevice::ReadOnly));
    vantel.files = {{"/small.sdf", file.readAll()}};
    vantel.edits.clear();
    vantel.refused.clear();
    vantel.isReplaced = false;
    cfg.reset();
    sdfIntf = std::make_unique<SdfIntf>();
    cfg = std::make_unique<WavesCfg>(sdfIntf.get());
}

void WavesCfgTest::ListsWhatIsUnfolded()
{
    Open();
    cfg->UpdateFromSdf();
    ObjectReorder reorder(cfg.get());
    GroupCfg *outer = reorder.MakeGroup("outer", {cfg->Objects()[1], cfg->Objects()[2]});
    GroupCfg *inner = reorder.MakeGroup("inner", {cfg->Objects()[2]});
    QCOMPARE(RowsText(*cfg), "top/clk outer(inner(top/a) top/b) top/c top/d top/data top/addr");
    inner->getChildren().front()->setSelected(true);
    cfg->Objects().last()->setSelected(true);
    QCOMPARE(cfg->SelectedWaves().size(), 2);
    inner->setHeight(30);
    outer->setExpanded(false);
    cfg->UpdateObjects();
    cfg->UpdateVerticalOffsets();
    cfg->UpdateObjectWidths();

    QCOMPARE(cfg->Objects().size(), 6);
    QCOMPARE(cfg->Objects()[2]->getVerticalOffset(), 36u);
    QVERIFY(cfg->Objects()[2]->getNameStringWidth() > 0);
    QCOMPARE(cfg->SelectedObjects(), QList({cfg->Objects().last()}));
    QVERIFY(!cfg->Object(inner->getObjectId()));
    QCOMPARE(cfg->AllWaves().size(), 7);
}

void WavesCfgTest::WritesOnceAfterAPause()
{
    constexpr int pause = 300;
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.cfg");
    WavesCfgWriteCache cache{std::chrono::milliseconds(pause)};
    const auto write = [&](quint64 sample) {
        cache.Write(CfgFile(path), {false, sample, 0, "", {}, {}, {}});
    };
    write(1);
    QTest::qWait(pause / 2);
    QElapsedTimer sinceLastRequest;
    sinceLastRequest.start();
    for (const quint64 sample : {2, 3, 4})
        write(sample);
    const auto isWritten = [&path] { return Content(path).contains("FirstSample=\"4\""); };
    EVENTUALLY(isWritten());
    QVERIFY(sinceLastRequest.elapsed() >= pause * 9 / 10); // timers may be a little early

    QVERIFY(QFile::remove(path));
    cache.Flush(); // nothing is left to write
    QVERIFY(!QFile::exists(path));
    EVENTUALLY((write(5), QFile::exists(path))); // nor does it wait for ever for a pause
}

void WavesCfgTest::WritesWhileTheWindowGoesOn()
{
    struct SlowAppliance : VantelStandIn {
        ZemRes FileWrite(const quint32 &, const uchar *, const quint64 &) override
        {
            windowGoesOn = event.try_acquire_for(std::chrono::seconds(10));
            return {};
        }
        std::binary_semaphore event{0};
        bool windowGoesOn = false;
    };
    SlowAppliance slow;
    {
        WavesCfgWriteCache cache{std::chrono::milliseconds(0)};
        cache.Write(CfgFile("/a.cfg", &slow), {});
        QTest::qWait(50);
        slow.event.release();
    }
    QVERIFY(slow.windowGoesOn);
}

void WavesCfgTest::KeepsWhatCouldNotBeWritten()
{
    QStringList log;
    const auto content = [](quint64 sample) { return WavesCfgContent{false, sample, 0, "", {}, {}, {}}; };
    {
        WavesCfgWriteCache cache;
        connect(&cache, &WavesCfgWriteCache::Log, [&](const QString &text) { log.append(text); });
        vantel.failing = true;
        cache.Write(CfgFile("/a.cfg", &vantel), content(1));
        cache.Write(CfgFile("/missing folder/b.cfg"), content(2));
        cache.Flush();
        cache.Flush(); // tries again, and says it once
        QCOMPARE(log.count("Failed to write file /a.cfg."), 1);
        QCOMPARE(log.count("Failed to write file /missing folder/b.cfg: No such file or directory."), 1);
        vantel.failing = false;
        cache.Write(CfgFile("/c.cfg", &vantel), content(3)); // another database is open now
    }
    QVERIFY(vantel.files["/a.cfg"].contains("FirstSample=\"1\""));
    QVERIFY(vantel.files["/c.cfg"].contains("FirstSample=\"3\""));
}

/// The window stores its view while another thread edits rows.
void WavesCfgTest::StoresRowsThatChange()
{
    Open();
    cfg->UpdateFromSdf();
    CfgObject *row = cfg->Objects().first();
    std::thread editor([&] {
        for (int i = 0; i < 20'000; ++i) {
            row->setName(QStringLiteral("name %1").arg(i));
            cfg->setViewerUnit(row->getName());
        }
    });
    for (int i = 0; i < 20'000; ++i)
        cfg->StoreCfg(false);
    editor.join();
    cfg->StoreCfg(true);
    QVERIFY(vantel.files["/small.cfg"].contains("ViewerUnit=\"name 19999\""));
    QVERIFY(vantel.files["/small.cfg"].contains("Wave Name=\"name 19999\""));
}

/// The user may scroll while a database is being opened.
void WavesCfgTest::StoresNothingBeforeTheFileIsRead()
{
    const QByteArray stored =
        "<!DOCTYPE SdbCfg><Root><Wave Name='mine' SdfName='top/a' SignalId='2'/></Root>";
    vantel.files["/small.cfg"] = stored;
    Open();
    cfg->StoreCfg(true);
    QCOMPARE(vantel.files["/small.cfg"], stored);
    QCOMPARE(cfg->ReadCfg(), 0);
    cfg->setFirstSample(7);
    cfg->StoreCfg(true);
    QVERIFY(vantel.files["/small.cfg"].contains("FirstSample=\"7\""));

    // The same after the file was replaced, by an import for instance.
    cfg->DropPendingStore();
    vantel.files["/small.cfg"] = stored;
    cfg->StoreCfg(true);
    QCOMPARE(vantel.files["/small.cfg"], stored);
}

void WavesCfgTest::StoresBesideTheDatabase()
{
    cfg->StoreCfg(true);
    QVERIFY(!cfg->HasCfgFile());
    QVERIFY(!cfg->GetCfgZemFile());

    Open();
    cfg->UpdateFromSdf();
    QVERIFY(!cfg->HasCfgFile());
    cfg->setLastSample(299); // the last of all: no figure that a longer capture would keep
    cfg->StoreCfg(false);
    QVERIFY(cfg->HasCfgFile()); // what is pending counts
    QVERIFY(!vantel.files["/small.cfg"].contains("LastSample"));

    cfg->setFirstSample(20);
    cfg->StoreCfg(false);
    cfg->DropPendingStore();
    QCOMPARE(cfg->ReadCfg(), 0);
    QCOMPARE(cfg->getFirstSample(), 0u);
    cfg->setFirstSample(30);
    cfg->StoreCfg(false);
    cfg.reset();
    QVERIFY(vantel.files["/small.cfg"].contains("FirstSample=\"30\""));
}

void WavesCfgTest::LeavesWhatAnotherWindowHasStored()
{
    Open("<Wave Name='mine' SdfName='top/a' SignalId='2'/>");
    QCOMPARE(cfg->ReadCfg(), 0);
    vantel.files["/small.cfg"].replace("mine", "theirs");
    cfg->setFirstSample(7);
    cfg->StoreCfg(true);
    const QByteArray merged = vantel.files["/small.cfg"];
    QVERIFY(merged.contains("theirs"));
    QVERIFY(merged.contains("FirstSample=\"7\""));

    FindWave(*cfg, "mine")->setName("renamed");
    cfg->StoreCfg(true);
    QVERIFY(vantel.files["/small.cfg"].contains("renamed"));
    QCOMPARE(vantel.files["/small.cfg.old"], merged);

    vantel.files.remove("/small.cfg"); // the other window has reset the rows
    cfg->setFirstSample(8);
    cfg->StoreCfg(true);
    QVERIFY(!vantel.files.contains("/small.cfg"));
    FindWave(*cfg, "renamed")->setName("again");
    cfg->StoreCfg(true);
    QVERIFY(vantel.files["/small.cfg"].contains("again"));
}

/// The next one of the same data group goes on with the layout.
void WavesCfgTest::LeavesTheLayoutOfALaterCapture()
{
    const QByteArray rows = "<Wave Name='mine' SdfName='top/a' SignalId='2'/>";
    Open(rows);
    QCOMPARE(cfg->ReadCfg(), 0);
    vantel.isReplaced = true;
    cfg->AllWaves().first()->setName("next");
    cfg->StoreCfg(true);
    QVERIFY(vantel.files["/small.cfg"].contains("next"));

    const QByteArray theirs = "<!DOCTYPE SdbCfg><Root><Global Captor='other'/>" + rows + "</Root>";
    vantel.files["/small.cfg"] = theirs;
    cfg->AllWaves().first()->setName("late");
    cfg->StoreCfg(true);
    QCOMPARE(vantel.files["/small.cfg"], theirs);
    QVERIFY(!vantel.files.contains("/small.cfg.old"));
}

/// Also when it never learned that the appliance took it.
void WavesCfgTest::KnowsWhatItHasWrittenItself()
{
    Open("<Wave Name='mine' SdfName='top/a' SignalId='2'/>");
    QCOMPARE(cfg->ReadCfg(), 0);
    for (const QString name : {"first", "second", "third"}) {
        cfg->AllWaves().first()->setName(name);
        vantel.answersGetLost = name == "first";
        cfg->StoreCfg(true);
        QVERIFY(vantel.files["/small.cfg"].contains(name.toUtf8()));
    }
    QVERIFY(!vantel.files.contains("/small.cfg.old"));
}

void WavesCfgTest::AgreesWithTheDatabase_data()
{
    QTest::addColumn<QByteArray>("configuration");
    QTest::addColumn<QString>("rows");
    QTest::addColumn<QString>("hidden");
    QTest::addColumn<bool>("rowsLeave"); // and are kept in the old file
    const QByteArray others = "<Wave Name='top/c' SignalId='4'/><Wave Name='top/d' SignalId='5'/>"
                              "<Wave Name='top/data' SignalId='6' Width='4'/>"
                              "<Wave Name='top/addr' SignalId='7' Width='8'/>";
    const QString otherRows = " top/c top/d top/data top/addr";

    QTest::newRow("renamed by the user, deep inside a folded group")
        << "<Group Name='g'><Group Name='h'><Wave Name='mine' SdfName='top/clk' "
           "SignalId='1'/></Group></Group>"
           "<HiddenWaves><Wave Name='top/a' SignalId='2'/><Wave Name='top/b' SignalId='3'/></HiddenWaves>" +
               others
        << "g{h{mine}}" + otherRows << "top/a top/b" << false;
    QTest::newRow("other signals under known ids, shown twice")
        << "<Wave Name='top/clk' SignalId='1'/><Wave Name='gone' SignalId='2'/><Group Name='g' Expanded='1'>"
           "<Wave Name='gone' SignalId='2'/></Group><HiddenWaves><Wave Name='lost' "
           "SignalId='3'/></HiddenWaves>" +
               others
        << "top/clk g()" + otherRows + " top/a top/b"
        << "" << true;
    QTest::newRow("unknown ids")
        << "<Wave Name='top/clk' SignalId='1'/><Wave Name='x' SignalId='70'/>"
           "<HiddenWaves><Wave Name='top/a' SignalId='2'/><Wave Name='top/b' SignalId='3'/>"
           "<Wave Name='y' SignalId='71'/></HiddenWaves>" +
               others
        << "top/clk" + otherRows << "top/a top/b" << true;
    QTest::newRow("shown and hidden") << "<Wave Name='top/clk' SignalId='1'/><Wave Name='top/a' "
                                         "SignalId='2'/><Wave Name='top/b' SignalId='3'/>"
                                         "<HiddenWaves><Wave Name='top/a' SignalId='2'/></HiddenWaves>" +
                                             others
                                      << "top/clk top/a top/b" + otherRows << "" << false;
    QTest::newRow("other width")
        << "<Wave Name='top/clk' SignalId='1'/><Wave Name='top/a' SignalId='2' Width='3'/>"
           "<Wave Name='top/b' SignalId='3'/>" +
               others
        << "top/clk top/b" + otherRows + " top/a"
        << "" << true;
}

void WavesCfgTest::AgreesWithTheDatabase()
{
    QFETCH(QByteArray, configuration);
    Open(configuration);
    for (int i = 0; i < 2; ++i) { // the second time changes nothing
        QCOMPARE(WavesCfgRead(cfg.get()).Run(nullptr), 0);
        QTEST(RowsText(*cfg), "rows");
        QTEST(RowsText(*cfg->getHiddenWaves()), "hidden");
    }
    QVERIFY(vantel.edits.isEmpty());
    QTEST(vantel.files.value("/small.cfg.old").contains(configuration), "rowsLeave");
    QVERIFY(!vantel.files.contains("/small.cfg.old2"));
}

void WavesCfgTest::OrdersBusEdits_data()
{
    using Ids = QList<int>;
    QTest::addColumn<QList<Ids>>("edits"); // the source and the result of each
    QTest::addColumn<QList<Ids>>("ordered");
    QTest::newRow("of the open database")
        << QList<Ids>{{3, 4}, {7, 3}, {5, 6}} << QList<Ids>{{7, 3}, {3, 4}, {5, 6}};
    QTest::newRow("still to be made")
        << QList<Ids>{{31, 32}, {5, 31}, {80, 81}} << QList<Ids>{{5, 31}, {31, 32}};
    QTest::newRow("in a circle") << QList<Ids>{{2, 3}, {3, 2}, {1, 4}} << QList<Ids>{{1, 4}, {2, 3}, {3, 2}};
}

void WavesCfgTest::OrdersBusEdits()
{
    QFETCH(QList<QList<int>>, edits);
    Open();
    QList<SdfAction> actions;
    for (const QList<int> &edit : edits)
        actions.append({SdfAction::SwapBus, {edit[0]}, {edit[1]}});
    SdfActionTree tree(sdfIntf.get());
    tree.PopulateTree(actions);
    QList<QList<int>> ordered;
    for (const SdfAction &action : tree.AllActions())
        ordered.append(action.srcIds + action.dstIds);
    QTEST(ordered, "ordered");
}

void WavesCfgTest::MakesBusEditsInTheirOrder()
{
    // The file names the edits in a bad order, one without a source and one that nobody needs.
    Open("<SdfActionList><SdfAction Type='CreateBus' SrcIds='2,21' DstId='22'/>"
         "<SdfAction Type='SwapBus' SrcId='80' DstId='81'/><SdfAction Type='ExpandBus' SrcId='7' "
         "DstIds='30,31'/>"
         "<SdfAction Type='ExpandBus' SrcId='6' DstIds='20,21'/></SdfActionList>"
         "<Wave Name='my bus' SdfName='bus' SignalId='22' Width='2'/><Wave Name='top/clk' SignalId='1'/>");
    QStringList shown;
    connect(cfg.get(), &WavesCfg::ShowProgressBusDialog, this,
            [&](const QString &text, bool show) { shown.append(show ? text : "end"); });
    QCOMPARE(WavesCfgRead(cfg.get()).Run(nullptr), 0);
    QCOMPARE(vantel.edits, QStringList({"bits of 6", "my bus as 22"}));
    QCOMPARE(shown, QStringList({"Expanding bus...", "Creating bus...", "end"}));
}

void WavesCfgTest::GoesOnAfterAFailedBusEdit()
{
    Open("<SdfActionList><SdfAction Type='ExpandBus' SrcId='6' DstIds='20,21'/>"
         "<SdfAction Type='ExpandBus' SrcId='7' DstIds='30,31'/></SdfActionList>"
         "<Wave Name='top/clk' SignalId='1'/><Wave Name='x' SignalId='20'/><Wave Name='y' SignalId='30'/>");
    QStringList log;
    connect(sdfIntf.get(), &SdfIntf::Log, this, [&](const QString &text) { log.append(text); });
    vantel.refused = "bits of 6";
    QCOMPARE(WavesCfgRead(cfg.get()).Run(nullptr), 0);
    QCOMPARE(vantel.edits.size(), 2);
    QCOMPARE(log.size(), 2);
    QVERIFY(log[0].startsWith("Expanding bus failed"));
    QVERIFY(log[1].contains("/small.cfg.old")); // which has the row of the missing bit

    vantel.refused = "bits of 7"; // the last one decides
    Open("<SdfActionList><SdfAction Type='ExpandBus' SrcId='7' DstIds='30,31'/></SdfActionList>"
         "<Wave Name='y' SignalId='30'/>");
    QVERIFY(WavesCfgRead(cfg.get()).Run(nullptr) != 0);
    QVERIFY(vantel.files["/small.cfg"].contains("'30'")); // the file stays as it is
}

void WavesCfgTest::LogsAFailedBusEditOfTheUser()
{
    Open();
    cfg->UpdateFromSdf();
    QStringList log;
    connect(sdfIntf.get(), &SdfIntf::Log, this, [&](const QString &text) { log.append(text); });
    vantel.refused = "bits of 6";
    bool written = true;
    QVERIFY(WavesCfgAction::ExpandBus(cfg.get(), FindWave(*cfg, "top/data"), nullptr, written) != 0);
    QVERIFY(!written);
    QCOMPARE(log.size(), 1);
    QVERIFY(log[0].startsWith("Expanding bus failed"));
}

void WavesCfgTest::SetsAsideWhatCannotBeRead()
{
    Open("<Separator Name='no wave'/>");
    vantel.files["/small.cfg.old"] = "older";
    QCOMPARE(WavesCfgRead(cfg.get()).Run(nullptr), -1);
    cfg->UpdateFromSdf();
    QCOMPARE(RowsText(*cfg), "top/clk top/a top/b top/c top/d top/data top/addr");
    QVERIFY(!vantel.files.contains("/small.cfg"));
    QCOMPARE(vantel.files["/small.cfg.old"], "older");
    QVERIFY(vantel.files["/small.cfg.old2"].contains("no wave"));
}

QTEST_MAIN(WavesCfgTest)
#include "waves_cfg_test.moc"
