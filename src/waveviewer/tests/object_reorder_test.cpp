#include "waveviewer/model/object_reorder.h"

#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"

#include <QTemporaryDir>
#include <QTest>

/// Moves rows of the tree "a b g(c h(d)) bus[x y] e", in which every wave shows a signal of its own.
class ObjectReorderTest : public QObject
{
    Q_OBJECT

    using Change = std::function<void(ObjectReorderTest &, ObjectReorder &)>;

private slots:
    void init();
    void ChangesTheTree_data();
    void ChangesTheTree();
    void HidesWhatIsDeleted();
    void KeepsHiddenAndShownApart();
    void ShowsSignalsByTheirDatabaseNames();
    void KeepsRowsAliveForTheDisplay();

private:
    CfgObject *Row(const QString &name) const
    {
        CfgObject *found = nullptr;
        ForEachRow(*cfg, true, [&](CfgObject *row) {
            if (!found && row->getName() == name)
                found = row;
        });
        return found;
    }
    QList<CfgObject *> Rows(const QString &names) const
    {
        QList<CfgObject *> rows;
        for (const QString &name : names.split(' '))
            rows.append(Row(name));
        return rows;
    }
    std::unique_ptr<CfgObject> Wave(const QString &name)
    {
        auto wave = std::make_unique<WaveCfg>();
        wave->setName(name);
        wave->setSdfName(name);
        wave->setSignalId(++lastSignal);
        return wave;
    }

    SdfIntf sdfIntf;
    std::unique_ptr<WavesCfg> cfg;
    quint32 lastSignal = 0;
};

void ObjectReorderTest::init()
{
    lastSignal = 0;
    cfg = std::make_unique<WavesCfg>(&sdfIntf);
    cfg->addChild(Wave("a"));
    cfg->addChild(Wave("b"));
    auto group = std::make_unique<GroupCfg>();
    group->setName("g");
    group->setExpanded(true);
    group->addChild(Wave("c"));
    auto inner = std::make_unique<GroupCfg>();
    inner->setName("h");
    inner->setExpanded(true);
    inner->addChild(Wave("d"));
    group->addChild(std::move(inner));
    cfg->addChild(std::move(group));
    std::unique_ptr<CfgObject> bus = Wave("bus");
    bus->setExpanded(true);
    bus->addChild(Wave("x"));
    bus->addChild(Wave("y"));
    cfg->addChild(std::move(bus));
    cfg->addChild(Wave("e"));
    cfg->UpdateObjects();
    QCOMPARE(RowsText(*cfg), "a b g(c h(d)) bus[x y] e");
}

void ObjectReorderTest::ChangesTheTree_data()
{
    QTest::addColumn<Change>("change");
    QTest::addColumn<QString>("rows");

    const auto move = [](bool above, const char *target, const char *names) {
        return Change([=](ObjectReorderTest &test, ObjectReorder &reorder) {
            reorder.MoveWaves(above, target ? test.Row(target) : nullptr, test.Rows(names));
        });
    };
    QTest::newRow("before") << move(true, "a", "e b") << "e b a g(c h(d)) bus[x y]";
    QTest::newRow("after") << move(false, "e", "a g") << "b bus[x y] e a g(c h(d))";
    QTest::newRow("into a group") << move(false, "g", "a b") << "g(a b c h(d)) bus[x y] e";
    QTest::newRow("before a group") << move(true, "h", "a") << "b g(c a h(d)) bus[x y] e";
    QTest::newRow("beside a bus") << move(false, "x", "a") << "b g(c h(d)) bus[x y] a e";
    QTest::newRow("to the end") << move(true, nullptr, "a b") << "g(c h(d)) bus[x y] e a b";
    QTest::newRow("a bit") << move(true, "a", "y") << "y a b g(c h(d)) bus[x] e";
    QTest::newRow("a group and what is inside") << move(true, "a", "g c d") << "g(c h(d)) a b bus[x y] e";
    const char *unchanged = "a b g(c h(d)) bus[x y] e";
    QTest::newRow("onto itself") << move(true, "a", "a b") << unchanged;
    QTest::newRow("into itself, with another") << move(false, "h", "g b") << "a g(c h(b d)) bus[x y] e";
    QTest::newRow("onto its own bit") << move(false, "x", "bus") << unchanged;

    const auto paste = [](bool cut, const char *names, const char *target, int times = 1) {
        return Change([=](ObjectReorderTest &test, ObjectReorder &reorder) {
            reorder.SetSelectObjects(test.Rows(names), cut);
            for (int i = 0; i < times; ++i)
                reorder.PasteSelectedObjects(test.Row(target), false);
        });
    };
    QTest::newRow("copied twice") << paste(false, "a h", "a", 2) << "a a h(d) a h(d) b g(c h(d)) bus[x y] e";
    QTest::newRow("copied onto itself") << paste(false, "g", "g") << "a b g(g(c h(d)) c h(d)) bus[x y] e";
    QTest::newRow("cut twice") << paste(true, "a b", "e", 2) << "g(c h(d)) bus[x y] e a b";
    QTest::newRow("cut and pasted in place") << paste(true, "a b", "a") << unchanged;

    QTest::newRow("cut, deleted, pasted") << Change([](ObjectReorderTest &test, ObjectReorder &reorder) {
        reorder.SetSelectObjects(test.Rows("a h b"), true);
        reorder.Delete(test.Rows("a h"));
        reorder.PasteSelectedObjects(test.Row("e"), false);
    }) << "g(c) bus[x y] e a b";
    QTest::newRow("copied, deleted, pasted") << Change([](ObjectReorderTest &test, ObjectReorder &reorder) {
        reorder.SetSelectObjects(test.Rows("bus b"), false);
        reorder.Delete(test.Rows("bus"));
        reorder.PasteSelectedObjects(test.Row("e"), false);
    }) << "a b g(c h(d)) e bus b";

    QTest::newRow("made a group") << Change([](ObjectReorderTest &test, ObjectReorder &reorder) {
        reorder.MakeGroup("new", test.Rows("b g c x"));
    }) << "a new(b g(c h(d)) x) bus[y] e";
    QTest::newRow("split a group") << Change([](ObjectReorderTest &test, ObjectReorder &reorder) {
        reorder.SplitGroup(static_cast<GroupCfg *>(test.Row("g")));
    }) << "a b c h(d) bus[x y] e";
    QTest::newRow("separated") << Change([](ObjectReorderTest &test, ObjectReorder &reorder) {
        reorder.AddSeparator("s", test.Row("x"));
        reorder.AddSeparator("t", test.Row("g"));
    }) << "a b g(-t- c h(d)) bus[x y] -s- e";
    QTest::newRow("swapped") << Change([](ObjectReorderTest &test, ObjectReorder &reorder) {
        reorder.SwapObjects(test.Rows("a b g c e"));
    }) << "e g(c h(d)) b a bus[x y]";
}

void ObjectReorderTest::ChangesTheTree()
{
    QFETCH(Change, change);
    ObjectReorder reorder(cfg.get());
    change(*this, reorder);
    QTEST(RowsText(*cfg), "rows");

    // The list of rows and the tree agree.
    QList<CfgObject *> rows;
    ForEachRow(*cfg, false, [&](CfgObject *row) {
        rows.append(row);
        QCOMPARE(row->getIndentLevel(), row->getParent()->getIndentLevel() + 1);
        QCOMPARE(cfg->Object(row->getObjectId()), row);
    });
    QCOMPARE(cfg->Objects(), rows);
}

void ObjectReorderTest::HidesWhatIsDeleted()
{
    ObjectReorder reorder(cfg.get());
    reorder.CopyWaves(true, nullptr, Rows("c"));
    reorder.Delete(Rows("g bus x"));
    QCOMPARE(RowsText(*cfg), "c a b e");
    QCOMPARE(RowsText(*cfg->getHiddenWaves()), "bus x y d"); // not c, which another row shows
    reorder.Delete(Rows("c"));
    QVERIFY(cfg->getHiddenWaves()->HasWave(3));
}

void ObjectReorderTest::KeepsHiddenAndShownApart()
{
    // The only other row that shows the signal is inside a folded group.
    ObjectReorder reorder(cfg.get());
    reorder.CopyWaves(false, Row("h"), Rows("a"));
    Row("g")->setExpanded(false);
    cfg->UpdateObjects();
    reorder.Delete({cfg->getChildren().front().get()});
    QCOMPARE(RowsText(*cfg), "b g{c h(a d)} bus[x y] e");
    QCOMPARE(cfg->getHiddenWaves()->getChildren().size(), 0u);
}

void ObjectReorderTest::ShowsSignalsByTheirDatabaseNames()
{
    const QTemporaryDir folder;
    QVERIFY(WriteSmallDatabase(folder.filePath("small.sdf")));
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(folder.filePath("small.sdf"));
    QCOMPARE(sdfIntf.SetSource(std::move(file)), 0);
    cfg->UpdateFromSdf();
    QCOMPARE(RowsText(*cfg), "top/clk top/a top/b top/c top/d top/data top/addr");

    ObjectReorder reorder(cfg.get());
    Row("top/clk")->setName("top/a"); // its name is no sign of the signal
    Row("top/a")->setNameColor(Qt::red);
    Row("top/b")->setNameColor(Qt::blue);
    reorder.Delete(Rows("top/b top/addr"));
    cfg->Retire(
        cfg->getHiddenWaves()->TakeWaves([](const WaveCfg *wave) { return wave->getSignalId() == 7; }));
    reorder.AddSignals(true, Row("top/c"), {"top/a", "top/b", "nobody", "top/addr"});
    QCOMPARE(RowsText(*cfg), "top/a top/a top/a top/b top/addr top/c top/d top/data");
    QCOMPARE(static_cast<WaveCfg *>(cfg->Objects()[2])->getSignalId(), 2u);
    QCOMPARE(Row("top/b")->getNameColor(), QColor(Qt::blue));
    QCOMPARE(static_cast<WaveCfg *>(Row("top/addr"))->getWidthInBits(), 8u);
    QCOMPARE(cfg->getHiddenWaves()->getChildren().size(), 0u);
    sdfIntf.Close();
}

void ObjectReorderTest::KeepsRowsAliveForTheDisplay()
{
    const QList<CfgObject *> shown = cfg->Objects();
    cfg->SetVisibleObjects(shown);
    ObjectReorder(cfg.get()).Delete(Rows("g a"));
    cfg->Clear(true);
    QCOMPARE(shown.first()->getName(), "a"); // the address sanitizer looks on
    QCOMPARE(shown.last()->getHeight(), 18u);
    cfg->DropRetired();
    QVERIFY(cfg->VisibleObjects().isEmpty());
}

QTEST_MAIN(ObjectReorderTest)
#include "object_reorder_test.moc"
