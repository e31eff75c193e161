#include "appliance/memory/memory_allocation_graph.h"
#include "appliance/memory/memory_allocation_ui.h"
#include "appliance/memory/memory_cfg_file.h"
#include "appliance/memory/resize_memory_dialog.h"
#include "appliance/memory/unit_link_memory_management.h"
#include "appliance/memory/vt_memory_management.h"
#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"

#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTableWidget>
#include <QTemporaryDir>
#include <QTest>

using Numbers = QList<quint32>;

static QList<MemoryAllocationItem> Items(const Numbers &sizes, const Numbers &probes = {})
{
    QList<MemoryAllocationItem> items(sizes.size());
    for (int i = 0; i < items.size(); ++i) {
        items[i].setSizeInMBytes(sizes[i]);
        items[i].setNrOfProbes(probes.value(i));
    }
    return items;
}

static Numbers Sizes(const QList<MemoryAllocationItem> &items) { return MemConfigOf(items).values(); }

class MemoryAllocationTest : public QObject
{
    Q_OBJECT

private slots:
    void SharesOut()
    {
        QList<MemoryAllocationItem> items = Items({7, 7, 7}, {0, 0, 0});
        VtMemoryManagement(4096, &items).DistributeBySamples();
        QCOMPARE(Sizes(items), Numbers({7, 7, 7}));
        VtMemoryManagement(4096, &items).DistributeBySize();
        QCOMPARE(Sizes(items), Numbers({1365, 1365, 1365}));

        items = Items({0, 0}, {49'152, 16'384}); // the products pass 32 bits
        VtMemoryManagement(262'144, &items).DistributeBySamples();
        QCOMPARE(Sizes(items), Numbers({196'608, 65'536}));
        QCOMPARE(items[0].getSizeInSamples(), 33'554'432u);
        QCOMPARE(items[1].getSizeInSamples(), 33'554'432u);
    }

    void FindsTheUnitUnderThePointer()
    {
        MemoryAllocationGraph graph;
        graph.resize(400, 80);
        graph.Draw(1 << 26, Items({1 << 24, 0, 1 << 25})); // edges at 100, 100 and 300
        const QMap<int, int> unitAt{{1, -1},   {2, 0},   {98, 0},  {99, -1}, {100, -1},
                                    {101, -1}, {102, 2}, {298, 2}, {350, -1}};
        for (const int x : unitAt.keys())
            QVERIFY2(graph.FindItem({x, 40}) == unitAt[x], qPrintable(QString::number(x)));

        QSignalSpy changed(&graph, &MemoryAllocationGraph::ItemChanged);
        for (const int x : {50, 60, 100, 350, 50}) {
            QMouseEvent move(QEvent::MouseMove, QPointF(x, 40), QPointF(), Qt::NoButton, {}, {});
            QCoreApplication::sendEvent(&graph, &move);
        }
        QCOMPARE(changed, QList<QVariantList>({{0}, {-1}, {0}}));
        const QImage picture = graph.grab().toImage();
        QVERIFY(picture.pixelColor(10, 10).red() > picture.pixelColor(110, 10).red()); // highlighted
        QVERIFY(picture.pixelColor(310, 10).blue() > picture.pixelColor(310, 10).red());
    }

    void OffersOnlySizesThatFit()
    {
        ResizeMemoryDialog dialog(100, 50);
        const QMap<QString, bool> allowed{
            {"", false}, {"0", false}, {"1", true}, {"150", true}, {"151", false}};
        for (const QString &text : allowed.keys()) {
            dialog.findChild<QLineEdit *>()->setText(text);
            QCOMPARE(dialog.findChild<QPushButton *>("apply_pushButton")->isEnabled(), allowed[text]);
        }
    }

    void ChecksALoadedFile_data()
    {
        QTest::addColumn<QString>("content");
        QTest::addColumn<Numbers>("codes");
        QTest::addColumn<Numbers>("sizes");
        const QString id = "54d86e18-1201-11ec-82a8-0242ac130003";
        const auto file = [&](const QString &inside) { return "<Any id='" + id + "'>" + inside + "</Any>"; };
        const auto memory = [](const QString &sizes, const QString &total = "100") {
            return "<Memory memorySize='" + total + "' segments='" + sizes + "'/>";
        };
        const Numbers before{5, 6};
        const Numbers mismatch{0x90020007};
        QTest::newRow("empty parts") << file("<Other/>" + memory("10,,20")) << Numbers() << Numbers{10, 20};
        QTest::newRow("more than the total") << file(memory("100,100")) << Numbers() << Numbers{100, 100};
        QTest::newRow("empty file") << "" << Numbers{0x90020005, 0x90020006} << before;
        QTest::newRow("cut off") << file(memory("10,20")).chopped(3) << Numbers{0x90020005} << before;
        QTest::newRow("other id") << "<Root id='" + id.toUpper() + "'/>" << Numbers{0x90020006} << before;
        QTest::newRow("other total") << file(memory("10,20", "200")) << mismatch << before;
        QTest::newRow("second element") << file(memory("10,20") + memory("10")) << mismatch << before;
        for (const char *sizes : {"10", "10,20,30", "10,0", "10,-1", "10,x", "10,101"})
            QTest::newRow(sizes) << file(memory(sizes)) << mismatch << before;
    }
    void ChecksALoadedFile()
    {
        QFETCH(QString, content);
        const QString path = folder.filePath("loaded.mcfg");
        QVERIFY(ReplaceFile(path, content.toUtf8()));
        QList<MemoryAllocationItem> items = Items({5, 6});
        const ZemRes result = ReadMemoryCfg(path, 100, items);
        Numbers codes;
        for (int i = 0; i < result.ErrCount(); ++i)
            codes += quint32(result.ErrAt(i).getErr());
        QTEST(codes, "codes");
        QTEST(Sizes(items), "sizes");
    }

    void KeepsTheOldFileWhenTheDiskIsFull()
    {
        const QString path = folder.filePath("kept.mcfg");
        QVERIFY(!WriteMemoryCfg(path, 4096, Items({1024, 2048})).HasError());
        {
            const SmallDisk full;
            QCOMPARE(WriteMemoryCfg(path, 4096, Items({1, 2})).ErrAt(0).getErr(), int(0x90020004));
        }
        QCOMPARE(Content(path), "<!DOCTYPE HwUnits>\n<Root id=\"54d86e18-1201-11ec-82a8-0242ac130003\">\n"
                                " <Memory memorySize=\"4096\" segments=\"1024,2048\"/>\n</Root>\n");
        QList<MemoryAllocationItem> items;
        QCOMPARE(WriteMemoryCfg(path + "/x", 1, items).ErrAt(0).getErr(), int(0x90020003));
        QCOMPARE(ReadMemoryCfg(path + "/x", 1, items).ErrAt(0).getErr(), int(0x90020005));
    }

    void EditsSavesAndLoads()
    {
        MemoryAllocationUi editor;
        editor.setMemorySize(101);
        editor.setItems(Items({10, 10}, {8, 24}));
        editor.show();
        const auto chooseFile = [&](const char *button, const QString &name) {
            const DialogUser<QFileDialog> user([&](QFileDialog &dialog) {
                dialog.findChild<QLineEdit *>("fileNameEdit")->setText(folder.filePath(name));
                QMetaObject::invokeMethod(&dialog, "accept");
            });
            Click(editor, button);
        };
        {
            const DialogUser<QDialog> user([](QDialog &dialog) { Click(dialog, "bySamples_pushButton"); });
            Click(editor, "distribute_pushButton");
        }
        QCOMPARE(editor.findChild<QLabel *>("freeMemory_label")->text(), ": 1 MByte");
        chooseFile("save_pushButton", "shares");

        editor.findChild<QTableWidget *>()->selectRow(1);
        {
            const DialogUser<QDialog> user([](QDialog &dialog) {
                dialog.findChild<QLineEdit *>()->setText("76");
                Click(dialog, "apply_pushButton");
            });
            Click(editor, "resize_pushButton");
        }
        QCOMPARE(Sizes(editor.getItems()), Numbers({25, 76}));
        {
            const BoxAnswer keep(QMessageBox::No);
            chooseFile("save_pushButton", "shares");
            QCOMPARE(keep.count, 1);
        }
        chooseFile("load_pushButton", "shares.mcfg");
        QCOMPARE(editor.findChild<QTableWidget *>()->item(1, 2)->text(), "75");

        editor.setMemorySize(200);
        const BoxAnswer read(QMessageBox::Ok);
        chooseFile("load_pushButton", "shares.mcfg");
        QVERIFY(read.text.startsWith("Memory configuration file mismatch."));
    }

private:
    QTemporaryDir folder;
};

QTEST_MAIN(MemoryAllocationTest)
#include "memory_allocation_test.moc"
