#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_table_view.h"
#include "foundation/widgets/zem_table_widget.h"

#include <QLabel>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QTest>

class SelfScalingTableTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup() { table.reset(); }

    void SharesTheWidth();
    void KeepsMinimumWidths();
    void ColumnsNeverDisappear();
    void ADraggedColumnStopsTheScaling();
    void HidingAColumnIsNoDragging();
    void Texts();
    void PicturesFollowTheirColumn();
    void ViewWaitsForItsModel();

private:
    void Show(int availableWidth);
    QList<int> Widths() const
    {
        return {table->columnWidth(0), table->columnWidth(1), table->columnWidth(2)};
    }

    std::unique_ptr<ZemTableWidget> table;
};

// Two columns that scale and one that is fixed.
void SelfScalingTableTest::init()
{
    table = std::make_unique<ZemTableWidget>();
    table->setColumnCount(3);
    table->setRowCount(2);
    table->verticalHeader()->hide();
    table->horizontalHeader()->setMinimumSectionSize(20);
    table->setColumnWidth(0, 100);
    table->setColumnWidth(1, 100);
    table->SetColumnProperty(2, {50, true});
    table->SetColumnProperty(3, {50, true}); // there is no such column
}

void SelfScalingTableTest::Show(int availableWidth)
{
    table->show();
    table->resize(availableWidth + table->width() - table->viewport()->width(), 200);
}

void SelfScalingTableTest::SharesTheWidth()
{
    table->resize(300 + 2 * table->frameWidth() + table->verticalScrollBar()->sizeHint().width(), 200);
    table->show();
    QCOMPARE(table->viewport()->width(), 300);
    QCOMPARE(Widths(), QList<int>({125, 125, 50}));
    Show(200);
    QCOMPARE(Widths(), QList<int>({75, 75, 50}));
    QVERIFY(!table->horizontalScrollBar()->isVisible());
}

void SelfScalingTableTest::KeepsMinimumWidths()
{
    table->SetColumnProperty(0, {100, false});
    Show(160);
    QCOMPARE(table->columnWidth(0), 100);
    QVERIFY(table->horizontalScrollBar()->isVisible());
    QCOMPARE(table->horizontalScrollBar()->maximum(), table->horizontalHeader()->length() - 160);
}

void SelfScalingTableTest::ColumnsNeverDisappear()
{
    Show(30);
    QCOMPARE(Widths(), QList<int>({20, 20, 50}));
    Show(450);
    QCOMPARE(Widths(), QList<int>({200, 200, 50}));
}

void SelfScalingTableTest::ADraggedColumnStopsTheScaling()
{
    Show(250);
    table->horizontalHeader()->resizeSection(0, 140);
    QVERIFY(table->horizontalScrollBar()->isVisible());
    const QList<int> widths = Widths();
    Show(500);
    QCOMPARE(Widths(), widths);
    QVERIFY(!table->horizontalScrollBar()->isVisible());
}

void SelfScalingTableTest::HidingAColumnIsNoDragging()
{
    Show(250);
    table->hideColumn(0);
    Show(350);
    QVERIFY(table->columnWidth(1) > 250);
    table->showColumn(0);
    QVERIFY(table->columnWidth(0) >= 100);
}

void SelfScalingTableTest::Texts()
{
    table->SetText(0, 0, "text");
    table->SetText(0, 1, "text", QColor(Qt::red), Qt::AlignCenter, "more");
    QCOMPARE(table->item(0, 0)->toolTip(), "text");
    QCOMPARE(table->item(0, 0)->textAlignment(), int(Qt::AlignCenter));
    QCOMPARE(table->item(0, 1)->toolTip(), "more");
    QCOMPARE(table->item(0, 1)->foreground().color(), QColor(Qt::red));
}

void SelfScalingTableTest::PicturesFollowTheirColumn()
{
    Show(250);
    table->setRowHeight(0, 30);
    QPixmap picture(64, 64);
    picture.fill(Qt::blue);
    table->SetPixmap(0, 1, picture, 0.5);
    auto *label = qobject_cast<QLabel *>(table->cellWidget(0, 1));
    QCOMPARE(label->pixmap().size(), QSize(15, 15));
    table->SetPixmap(0, 1, picture, 1.0);
    QCOMPARE(table->cellWidget(0, 1), label);
    QCOMPARE(label->pixmap().size(), QSize(30, 30));
    table->SetTooltip(0, 1, "running");
    QCOMPARE(label->toolTip(), "running");
    table->SetTooltip(1, 1, "no widget here");

    const auto cell = [this] { return table->visualRect(table->model()->index(0, 1)); };
    Show(400);
    QCOMPARE(label->geometry(), cell());
    table->horizontalHeader()->resizeSection(0, 60);
    QCOMPARE(label->geometry(), cell());
}

void SelfScalingTableTest::ViewWaitsForItsModel()
{
    ZemTableView view;
    view.resize(400, 200);
    view.show();
    view.SetColumnProperty(0, {50, true});
    QStandardItemModel model(3, 2);
    view.setModel(&model);
    view.SetColumnProperty(0, {50, true});
    EVENTUALLY_EQUAL(view.columnWidth(1), view.viewport()->width() - 50);
    QCOMPARE(view.columnWidth(0), 50);
}

QTEST_MAIN(SelfScalingTableTest)
#include "self_scaling_table_test.moc"
