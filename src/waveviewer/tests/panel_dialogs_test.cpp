#include "foundation/widgets/zem_msg_box.h"
#include "signaldb/decoder/value_type.h"
#include "waveviewer/dialogs/all_signals_tree_model.h"
#include "waveviewer/dialogs/analog_wave_cfg.h"
#include "waveviewer/dialogs/create_bus_dialog.h"
#include "waveviewer/dialogs/go_to_sample_dialog.h"
#include "waveviewer/model/dragged_signals.h"

#include <QAbstractItemModelTester>
#include <QCheckBox>
#include <QLineEdit>
#include <QMimeData>
#include <QRadioButton>
#include <QSignalSpy>
#include <QTest>

/// The dialogs that need no panel.
class PanelDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { WorkFor::SetBoxes(false); }

    void ProposesABus_data();
    void ProposesABus();
    void TakesOnlyValidSamples();
    void ShowsTheRangeAsTheRadixReadsIt();
    void RefusesARangeThatIsNone_data();
    void RefusesARangeThatIsNone();
    void LeavesOpenWhichOfTwoRadicesCounts();
    void AutomaticRangeFillsEachWave();
    void DividesNamesIntoATree();
    void DragsSignals_data();
    void DragsSignals();
};

void PanelDialogsTest::ProposesABus_data()
{
    QTest::addColumn<QStringList>("names");
    QTest::addColumn<int>("order");
    QTest::addColumn<QList<int>>("signalOrder");
    QTest::addColumn<QString>("busName");
    const QStringList bits = {"d[0]", "d[1]", "d[2]"};
    using Settings = KorvanPersistentSettings;
    QTest::newRow("as listed") << bits << int(Settings::OriginalList) << QList{0, 1, 2} << "d[0][2..0]";
    QTest::newRow("swapped") << bits << int(Settings::SwappedList) << QList{2, 1, 0} << "d[2][2..0]";
    QTest::newRow("detected") << bits << int(Settings::BusDetection) << QList{2, 1, 0} << "d[2..0]";
    QTest::newRow("with gaps") << QStringList{"a[1][5]", "a[1][7]", "a[1][3]"} << int(Settings::BusDetection)
                               << QList{1, 0, 2} << "a[1][7..3]";
    QTest::newRow("two names") << QStringList{"a[1]", "b[0]"} << int(Settings::BusDetection) << QList{0, 1}
                               << "a[1][1..0]";
    QTest::newRow("no index") << QStringList{"a", "a[0]"} << int(Settings::BusDetection) << QList{0, 1}
                              << "a[1..0]";
}

void PanelDialogsTest::ProposesABus()
{
    QFETCH(QStringList, names);
    QFETCH(int, order);
    const BusProposal bus = ProposeBus(names, KorvanPersistentSettings::BusSignalOrder(order));
    QTEST(bus.signalOrder, "signalOrder");
    QTEST(bus.busName, "busName");
}

void PanelDialogsTest::TakesOnlyValidSamples()
{
    GoToSampleDialog dialog(12, 10'000'000'000);
    auto *field = dialog.findChild<QLineEdit *>();
    QTest::keyClicks(field, "9999999999");
    QCOMPARE(dialog.getValue(), 9'999'999'999U);
    QTest::keyClicks(field, "1x-");
    QCOMPARE(dialog.getValue(), 9'999'999'999U);
    QCOMPARE(field->text(), "9999999999");
    field->clear();
    QCOMPARE(field->text(), "9999999999");
    QTest::keyClicks(field, "34");
    QCOMPARE(dialog.getValue(), 34U);
}

namespace
{

AnalogWave Wave(quint32 widthInBits, quint32 radix, quint64 minimum, quint64 maximum)
{
    return {widthInBits, radix, 18, {false, minimum, maximum, radix}};
}

void Click(const QDialog &dialog, const QString &radix)
{
    for (QRadioButton *button : dialog.findChildren<QRadioButton *>())
        if (button->text() == radix)
            button->click();
}

} // namespace

void PanelDialogsTest::ShowsTheRangeAsTheRadixReadsIt()
{
    AnalogWaveCfg dialog({Wave(8, RadixUnsigned, 10, 20)});
    const auto *minimum = dialog.findChild<QLineEdit *>("RangeMinimumValue_lineEdit");
    const auto *maximum = dialog.findChild<QLineEdit *>("RangeMaximumValue_lineEdit");
    Click(dialog, "Signed (Two's complement)");
    QCOMPARE(minimum->text(), "-118");
    QCOMPARE(maximum->text(), "-108");
    Click(dialog, "Unsigned");
    QCOMPARE(minimum->text(), "10");

    AnalogWaveCfg wide({Wave(64, RadixTwosComplement, 0, ~0ULL)});
    QCOMPARE(wide.findChild<QLineEdit *>("RangeMinimumValue_lineEdit")->text(), "-9223372036854775808");
    QCOMPARE(wide.findChild<QLineEdit *>("RangeMaximumValue_lineEdit")->text(), "9223372036854775807");
    wide.accept();
    QVERIFY((wide.Waves().first().range == CfgAnalogWave{false, 0, ~0ULL, RadixTwosComplement}));
}

void PanelDialogsTest::RefusesARangeThatIsNone_data()
{
    QTest::addColumn<quint32>("radix");
    QTest::addColumn<QString>("minimum");
    QTest::addColumn<QString>("maximum");
    QTest::addColumn<bool>("accepted");
    const quint32 plain = RadixUnsigned;
    const quint32 withSign = RadixTwosComplement;
    QTest::newRow("valid") << plain << "0"
                           << "255" << true;
    QTest::newRow("too large") << plain << "0"
                               << "256" << false;
    QTest::newRow("below 0") << plain << "-1"
                             << "255" << false;
    QTest::newRow("turned round") << plain << "20"
                                  << "10" << false;
    QTest::newRow("empty") << plain << ""
                           << "10" << true;
    QTest::newRow("signed") << withSign << "-128"
                            << "127" << true;
    QTest::newRow("signed, too large") << withSign << "-128"
                                       << "128" << false;
    QTest::newRow("signed, too small") << withSign << "-129"
                                       << "127" << false;
}

void PanelDialogsTest::RefusesARangeThatIsNone()
{
    QFETCH(quint32, radix);
    QFETCH(QString, minimum);
    QFETCH(QString, maximum);
    QFETCH(bool, accepted);
    QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    AnalogWaveCfg dialog({Wave(8, radix, 3, 4)});
    dialog.findChild<QLineEdit *>("RangeMinimumValue_lineEdit")->setText(minimum);
    dialog.findChild<QLineEdit *>("RangeMaximumValue_lineEdit")->setText(maximum);
    dialog.show();
    dialog.reject();
    QCOMPARE(dialog.isVisible(), !accepted);
    QCOMPARE(messages.count(), accepted ? 0 : 1);
    QCOMPARE(dialog.result() == QDialog::Accepted, accepted);
}

void PanelDialogsTest::LeavesOpenWhichOfTwoRadicesCounts()
{
    AnalogWaveCfg dialog({Wave(8, RadixUnsigned, 10, 20), Wave(8, RadixTwosComplement, 3, 4)});
    const auto *minimum = dialog.findChild<QLineEdit *>("RangeMinimumValue_lineEdit");
    for (const QRadioButton *button : dialog.findChildren<QRadioButton *>())
        QVERIFY(!button->isChecked());
    QCOMPARE(minimum->text(), "10");
    Click(dialog, "Signed (Two's complement)");
    QCOMPARE(minimum->text(), "-128");
    dialog.accept();
    QVERIFY((dialog.Waves()[1].range == CfgAnalogWave{false, 0, 255, RadixTwosComplement}));
}

void PanelDialogsTest::AutomaticRangeFillsEachWave()
{
    AnalogWaveCfg dialog({Wave(8, RadixHex, 3, 4), Wave(4, RadixBin, 3, 4)});
    dialog.findChild<QCheckBox *>("RangeAutomatic_checkBox")->click();
    dialog.findChild<QLineEdit *>("HeightInPixels_lineEdit")->clear();
    dialog.accept();
    QVERIFY((dialog.Waves()[0].range == CfgAnalogWave{true, 0, 255, RadixHex}));
    QVERIFY((dialog.Waves()[1].range == CfgAnalogWave{true, 0, 15, RadixHex}));
    QCOMPARE(dialog.Waves()[1].height, 18U);
}

/// The rows as text: "a(b c) d".
static QString TreeText(const QAbstractItemModel &model, const QModelIndex &around = {})
{
    QStringList rows;
    for (int row = 0; row < model.rowCount(around); ++row) {
        const QModelIndex index = model.index(row, 0, around);
        const QString inside = TreeText(model, index);
        rows.append(index.data().toString() + (inside.isEmpty() ? "" : "(" + inside + ")"));
    }
    return rows.join(' ');
}

void PanelDialogsTest::DividesNamesIntoATree()
{
    AllSignalsTreeModel model;
    const QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::Fatal);
    const QStringList names = {"a/b/c", "/tb/clk", "a/b/d", "x", "a/e", "x/y"};
    model.setSignals(names, false);
    QCOMPARE(TreeText(model), "a(b(c d) e) /tb(clk) x x(y)");
    model.setExpanded(model.index(0, 0), true);
    model.setNameFilter("b"); // finds the group, not what is in it
    QCOMPARE(TreeText(model), "a(b) /tb");
    model.setNameFilter("y");
    QCOMPARE(TreeText(model), "x(y)");
    QVERIFY(model.ExpandedGroups().isEmpty());
    model.setNameFilter("d");
    QCOMPARE(TreeText(model), "a(b(d))");
    QCOMPARE(model.ExpandedGroups(), QModelIndexList{model.index(0, 0)});
    const std::unique_ptr<QMimeData> data(model.mimeData({model.index(0, 0)}));
    QCOMPARE(data->data(draggedSignalNames), "a/b/c\na/b/d\na/e"); // all that is inside

    model.setNameFilter("b");
    model.setSignals(names, true);
    model.setShortNames(true);
    QCOMPARE(TreeText(model), "c clk d");

    // As an exported dump has them when it is imported again.
    model.setNameFilter({});
    model.setShortNames(false);
    model.setSignals({"/DUT//tb/clk", "/DUT//tb/x", "/DUT/y"}, false);
    QCOMPARE(TreeText(model), "/DUT(/tb(clk x) y)");
}

void PanelDialogsTest::DragsSignals_data()
{
    QTest::addColumn<QStringList>("names");
    QTest::addColumn<QByteArray>("dragged"); // with the first row
    QTest::newRow("group") << QStringList{"a/b/c", "x", "a/b/d"} << QByteArray("a/b/c\na/b/d");
    QTest::newRow("signal twice") << QStringList{"a/b", "a/b"} << QByteArray("a/b");
    QTest::newRow("beyond ASCII") << QStringList{"tür/größe"}
                                  << QByteArray("t\xc3\xbcr/gr\xc3\xb6\xc3\x9f"
                                                "e");
}

void PanelDialogsTest::DragsSignals()
{
    QFETCH(QStringList, names);
    AllSignalsTreeModel model;
    model.setSignals(names, false);
    const std::unique_ptr<QMimeData> data(model.mimeData({model.index(0, 0)}));
    QTEST(data->data(draggedSignalNames), "dragged");
}

QTEST_MAIN(PanelDialogsTest)
#include "panel_dialogs_test.moc"
