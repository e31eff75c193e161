#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/script_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "insertion/progress/insertion_progress_impl.h"
#include "insertion/tests/standins/example_pages.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>

static QString Items(const ExamplePages &pages, const char *name)
{
    const QComboBox *selector = pages.Find<QComboBox>(name);
    QStringList items;
    for (int index = 0; index < selector->count(); ++index)
        items += selector->itemText(index);
    return items.join(' ');
}

class LinkPageTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ReadCatalogues(); }

    void ClockingTable()
    {
        Clocking table;
        QVERIFY(!table.Init().HasError());
        QCOMPARE(table.refClocks().size(), 9);
        QCOMPARE(table.lineRates(156.25, 10'000'000'000), QList<double>({10, 8.125, 6.25, 5}));
        QCOMPARE(table.downDiv(16.274414062), QList<qint8>{1});

        const QTemporaryDir folder;
        const auto load = [&](const QByteArray &text) {
            ReplaceFile(folder.filePath("c"), text);
            const ZemRes result = table.Init(folder.filePath(text.isEmpty() ? "none" : "c"));
            return result.HasError() ? quint32(result.ErrAt(0).getErr()) : 0u;
        };
        QCOMPARE(load("<!DOCTYPE C><Any id='cf7ecfc3-854a-4090-8fc0-5199b1edbc6f'><Default>"
                      "<Clocks freqs=' 100 ,,abc,50'><Rates gbps='5,10'/><Rates gbps='7.5,5' "
                      "downDiv='4,300,2.9,-1'/>"
                      "</Clocks><Clocks freqs='100'><Rates gbps='3'/></Clocks></Default>"
                      "<default><Clocks freqs='1'/></default></Any>"),
                 0u);
        QCOMPARE(table.refClocks(), QList<double>({50, 100, 100}));
        QCOMPARE(table.lineRates(100, ~0ull), QList<double>({10, 7.5, 5, 5}));
        QCOMPARE(table.downDiv(5), QList<qint8>({-1, 2, 4}));
        QCOMPARE(load(""), 0x80010a01);
        QCOMPARE(load("<Root"), 0x80010a02);
        QCOMPARE(load("<Root id='other'/>"), 0x80010a03);

        // The empty table takes no line rate away.
        ExamplePages pages;
        FitLinkToPart(pages.settings, table, ~0ull);
        QCOMPARE(pages.link.GetLineRate(), 6'250'000'000);
    }

    void ASearchPassesPartsWithoutTransceivers()
    {
        ExamplePages pages;
        auto *search = pages.Find<QLineEdit>("fpgaSearch_lineEdit");
        QTest::keyClicks(search, "xc7");
        QVERIFY(Items(pages, "upstreamTransceiverBank_comboBox").isEmpty());
        const QLabel *warning = pages.Find<QLabel>("unknownPart_label");
        QVERIFY(!warning->isHidden() && warning->text().contains("no transceivers"));
        QTest::keyClicks(search, "k325tffg900-2");
        QVERIFY(warning->isHidden());
        QCOMPARE(pages.link.GetLineRate(), 6'250'000'000);
        QCOMPARE(pages.log, "");
        search->setText("xc7a15tcpg236-1"); // its transceivers are too slow
        QVERIFY(!warning->isHidden() && warning->text().contains("No line rate"));
    }

    void SaysWhichReferenceClocksThePartTakes()
    {
        ExamplePages pages;
        pages.settings.RefClockSettings()->SetFrequency(750e6); // from a lab's own table
        pages.link.UpdateCfg();
        const QLabel *warning = pages.Find<QLabel>("unknownPart_label");
        QVERIFY2(!warning->isHidden() && warning->text().contains("60 to 670 MHz"),
                 qPrintable(warning->text()));
    }

    void AWheelThatPassesChangesNothing()
    {
        ExamplePages pages;
        pages.run.GetInsertionProgressImpl()->SetImplementDesign(true);
        const CfgDBCoreInsertion before = pages.core;
        for (QComboBox *selector : pages.page->findChildren<QComboBox *>()) {
            for (const int direction : {-120, 120}) {
                QWheelEvent turn({5, 5}, selector->mapToGlobal(QPointF(5, 5)), {}, {0, direction}, {}, {},
                                 Qt::NoScrollPhase, false);
                QCoreApplication::sendEvent(selector, &turn);
                QVERIFY2(pages.core == before, qPrintable(selector->objectName()));
            }
        }
    }

    void SearchAndSelectors()
    {
        ExamplePages pages;
        const CfgDBLinkSettings before = pages.settings;
        const QSignalSpy families(&pages.link, &LinkCfg::DeviceChanged);
        const QSignalSpy rates(&pages.link, &LinkCfg::LineRateChanged);
        auto *search = pages.Find<QLineEdit>("fpgaSearch_lineEdit");
        QTest::keyClicks(search, "none");
        QVERIFY(search->property("error").toBool() && pages.settings == before);
        search->clear(); // every name begins so
        QVERIFY(!search->property("error").toBool());
        QCOMPARE(pages.link.GetFamily(), pages.Find<QComboBox>("fpgaFamily_comboBox")->itemText(0));
        QTest::keyClicks(search, "XC7K325TFFG900-2");
        QVERIFY(pages.settings == before);
        search->setText("XCVU9");
        QCOMPARE(pages.settings.FpgaType()->Part(), "xcvu9p-flga2104-2-i");
        QCOMPARE(pages.link.GetFamily() + ' ' + pages.link.GetPackage(), "Virtex UltraScale+ flga2104");
        QCOMPARE(pages.Find<QLineEdit>("MGTTxP2_lineEdit")->text(), "T1222");
        QCOMPARE(pages.settings.DownstreamSettings()->MgtType(), "GTY");
        QCOMPARE(families.size() + rates.size(), 0); // the units aren't fitted to what the typing passes
        search->setText("XCVU99");
        QCOMPARE(pages.link.GetPart(), "xcvu9p-flga2104-2-i");
        QTest::keyClick(search, Qt::Key_Return);
        QCOMPARE(families.size(), 1);

        QVERIFY(pages.link.SetFamily("artix-7"));
        QVERIFY(!pages.Find<QComboBox>("xilPllType_comboBox")->isEnabled());
        QVERIFY(pages.link.SetPackage("fgg484"));
        QVERIFY(pages.link.SetSpeedGrade("-2"));
        QVERIFY2(pages.settings.FpgaType()->Part().endsWith("fgg484-2"), qPrintable(pages.link.GetPart()));
        QCOMPARE(Items(pages, "refClockLineRate_comboBox"), "6.25 5");
        QCOMPARE(families.size(), 2);

        QVERIFY(pages.Find<QWidget>("generateWrapper_pushButton")->isHidden());
        QVERIFY(pages.link.SetPart("xcvm"));
        QVERIFY(!pages.Find<QWidget>("generateWrapper_pushButton")->isHidden());
        QCOMPARE(Items(pages, "xilPllType_comboBox"), "Automatic RPLL LCPLL");
    }

    void ADeviceStaysAndItsLinkComesBack_data()
    {
        QTest::addColumn<QString>("choices");
        QTest::addColumn<QString>("part");
        QTest::addColumn<bool>("sameLink");
        const auto row = [](const char *choices, const char *part, bool sameLink = false) {
            QTest::newRow(choices) << choices << part << sameLink;
        };
        row("speed_grade -1", "xc7k410tffg900-1");
        row("speed_grade -1, speed_grade -2", "xc7k410tffg900-2", true);
        row("package fbg676", "xc7k410tfbg676-2");
        row("package ffg901, speed_grade -1, package ffg900", "xc7k410tffg900-1");
        row("package ffg901, package ffg900, speed_grade -2", "xc7k410tffg900-2", true);
        row("family Artix-7, family Kintex-7", "xc7k160tfbg484-1"); // the first one
        row("family Artix-7, package fgg484, part xc7k410tffg900-2", "xc7k410tffg900-2", true);
        row("part xc7k325tffg900-2, speed_grade -1", "xc7k325tffg900-1");
        row("part xc7a200tfbg484-2, up_transceiver_lanes 0001, part xc7k410tffg900-2", "xc7k410tffg900-2");
    }
    void ADeviceStaysAndItsLinkComesBack()
    {
        QFETCH(QString, choices);
        ExamplePages pages;
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectName, "example");
        const ScriptUser script(pages.page->GetScriptCmdHandler(), "core_insertion.link_configuration");
        AS_EXPECTED(script.Set({
            {"part", "xc7k410tffg900-2", "Selected part \"xc7k410tffg900-2\"."},
            {"up_transceiver_bank", "117", "Selected upstream transceiver bank 117."},
            {"up_transceiver_lanes", "0111", "Selected upstream lanes 0111."},
            {"clock_transceiver_bank", "118", "Selected clock transceiver bank 118."},
        }));
        const CfgDBLinkSettings before = pages.settings;
        for (const QString &choice : choices.split(", "))
            QVERIFY2(script("set " + choice).startsWith("Selected"), qPrintable(choice));
        QTEST(pages.settings.FpgaType()->Part(), "part");
        QTEST(pages.settings == before, "sameLink");
    }

    void OffersOnlyWhatTheQuadHas()
    {
        ExamplePages pages;
        LinkCfg &link = pages.link;
        link.SetPart("xcvu9p");
        QCOMPARE(Items(pages, "refClockTransceiverBank_comboBox"), "122 123"); // 124 is on another die
        QVERIFY(link.SetClkInput("10") && link.SetUpTransceiverLanes("1111") &&
                link.SetDnTransceiverLane("0100"));
        QCOMPARE(link.GetDnTransceiverLane(), "0100");
        QCOMPARE(link.GetLinkRate(), 25'000'000'000);

        QVERIFY(link.SetUpTransceiverBank("126"));
        QCOMPARE(Items(pages, "refClockTransceiverBank_comboBox"), "124 125 126");
        QCOMPARE(link.GetUpTransceiverLanes() + link.GetDnTransceiverLane() + link.GetClkInput(),
                 "0011000001");
        QVERIFY(!pages.Find<QCheckBox>("MGTTxP2_checkBox")->isEnabled());
        QVERIFY(!link.SetClkInput("10") && !link.SetDnTransceiverLane("100") &&
                !link.SetUpTransceiverBank("1"));
        QVERIFY(link.SetClkTransceiverBank("124") && link.SetClkInput("10"));
        QCOMPARE(pages.Find<QLineEdit>("MGTRefClkP1_lineEdit")->text(), "C1241");
        for (const auto &[given, stored] : {std::pair("10", "0010"), {"1111", "0011"}}) {
            QVERIFY(link.SetUpTransceiverLanes(given));
            QCOMPARE(link.GetUpTransceiverLanes(), stored);
        }
    }

    void DownstreamLaneNeedsItsUpstreamLane()
    {
        ExamplePages pages;
        const WorkFor user(WorkFor::Click);
        const BoxAnswer box(QMessageBox::Ok);
        const QSignalSpy changes(&pages.link, &LinkCfg::LinkChanged);
        pages.Find<QCheckBox>("MGTRxP0_checkBox")->click();
        QVERIFY(pages.Find<QCheckBox>("MGTRxP0_checkBox")->isChecked());
        pages.Find<QCheckBox>("MGTTxP1_checkBox")->click();
        pages.Find<QCheckBox>("MGTTxP0_checkBox")->click();
        QVERIFY(box.text.contains("will now be disabled"));
        pages.Find<QCheckBox>("MGTRxP3_checkBox")->click();
        QVERIFY(!box.text.contains("will now be disabled"));
        QCOMPARE(pages.link.GetDnTransceiverLane(), "0000");
        QCOMPARE(changes.size(), 2);

        pages.link.SetConnectorType(0);
        pages.link.SetDnTransceiverLane("0100");
        QCOMPARE(pages.link.CheckMgtTxRxMatch(false), 2);
        QCOMPARE(box.count, 2);
    }

    void I2cPins()
    {
        ExamplePages pages;
        const CfgDBLinkSettingsDownstream &down = *pages.settings.DownstreamSettings();
        pages.link.SetPart("xcvu9p");
        QVERIFY(!pages.link.SetConnectorType(-1) && !pages.link.SetConnectorType(2) &&
                pages.link.SetConnectorType(0));
        QCOMPARE(down.LinkType(), 0u);
        auto *scl = pages.Find<QComboBox>("sclPackagePin_comboBox");
        QVERIFY(scl->currentText().isEmpty() && scl->property("error").toBool() && down.SclPin().isEmpty());
        QTest::keyClicks(scl, "a");
        QVERIFY(scl->currentText() == "A" && scl->property("error").toBool() && down.SclPin() == "A");
        QTest::keyClick(scl, Qt::Key_Backspace);
        QTest::keyClicks(scl, "a");
        QTest::keyClicks(scl, "5");
        QVERIFY(!scl->property("error").toBool() && down.SclPin() == "A5");
        QVERIFY(!pages.link.SetDnI2CPins("A6", "T1220"));
        QCOMPARE(scl->currentText() + down.SclPin(), "A5A5");
        QVERIFY(pages.link.SetDnI2CPins("A3", "A4") && pages.link.SetDnI2CIoStandard("LVCMOS25", "LVCMOS18"));
        QCOMPARE(down.SclPin() + down.SdaPin() + down.SdaTypeName(), "A3A4LVCMOS18");
        QVERIFY(!pages.Find<QLabel>("ioVoltageWarning_label")->isHidden());
    }

    void LineRates()
    {
        ExamplePages pages;
        pages.link.SetPart("xcvu9p");
        QVERIFY(!pages.link.SetLineRate(25'000'000'000)); // beyond the probe
        QVERIFY(pages.link.SetLineRate(10'000'000'000) && !pages.link.SetClkFrequency(1e6));
        QVERIFY(pages.link.SetClkFrequency(480e6));
        VERIFY_LOGGED(pages, "line rate of 10 Gb/s is not supported, reverting to 12 Gb/s.");

        QVERIFY(pages.link.SetClkFrequency(161'132'812.5) && pages.link.SetLineRate(6'284'179'687));
        pages.log.clear();
        pages.page->UpdateCfg();
        QCOMPARE(pages.Find<QComboBox>("refClockLineRate_comboBox")->currentText(), "6.2841796875");
        QCOMPARE(pages.log, "");

        pages.link.SetClkFrequency(125e6);
        pages.link.SetLineRate(6'250'000'000);
        QCOMPARE(pages.link.GetPllType(), "CPLL");
        pages.Find<QComboBox>("xilPllType_comboBox")->setCurrentIndex(2);
        QVERIFY(pages.link.GetPllType().startsWith("QPLL") && pages.settings.UpstreamSettings()->UseQPllIP());
    }

    void ASavedLinkComesBackUnchanged()
    {
        ExamplePages pages;
        pages.settings.UpstreamSettings()->AdvancedSettings()->SetEnable(true);
        pages.settings.DownstreamSettings()->AdvancedSettings()->SetEnable(true);
        pages.link.SetUpTransceiverBank("117");
        pages.link.SetClkTransceiverBank("116");
        pages.link.SetClkInput("10");
        pages.link.SetDnEqualization(2);
        pages.Find<QComboBox>("MGTTxP0_TxDiffCtrl_comboBox")->setCurrentIndex(2);
        pages.Find<QComboBox>("MGTRxP0_TxDiffCtrl_comboBox")->setCurrentIndex(3);
        QCOMPARE(pages.project.Write(pages.file), 0u);
        const CfgDBLinkSettings saved = pages.settings;

        const QString text = TextOf(pages.file);
        const QString unknownPart = QString(text).replace("xc7k325t", "xc7k999t");
        for (const QString &variant :
             {unknownPart, QString(unknownPart).replace("Kintex-7", "Future"), text}) {
            pages.link.SetPart("xcvm");
            pages.link.SetConnectorType(0);
            ReplaceFile(pages.file, variant.toUtf8());
            pages.Open(pages.file);
            QVERIFY(!pages.project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
            QVERIFY(variant.contains(pages.link.GetPart()) && variant.contains(pages.link.GetFamily()));
            QCOMPARE(pages.link.GetUpTransceiverBank(), "117");
            QCOMPARE(pages.Find<QWidget>("upstreamLink_groupBox")->isEnabled(), variant == text);
        }
        QVERIFY(pages.settings == saved);
        QCOMPARE(pages.Find<QComboBox>("MGTRxP0_TxDiffCtrl_comboBox")->currentIndex(), 3);
    }

    void OnlyWhatAFileLacksIsFilledInWithoutAChange()
    {
        ExamplePages pages;
        QCOMPARE(pages.project.Write(pages.file), 0u);
        const QString text = TextOf(pages.file);
        for (const auto &[setting, value, changed] :
             {std::tuple("Bank", "", false), {"LineRate", "1", true}}) {
            const QRegularExpression stored(QString(" %1=\"\\d+\"").arg(setting));
            const QString other = QString(" %1=\"%2\"").arg(setting, value);
            QVERIFY(ReplaceFile(pages.file, QString(text).replace(stored, other).toUtf8()));
            pages.Open(pages.file);
            QCOMPARE(pages.project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion), changed);
            QVERIFY(pages.link.GetUpTransceiverBank() != "" && pages.link.GetLineRate() > 1);
        }
    }

    void SwingSelectorsFitASmallScreen()
    {
        ExamplePages pages;
        pages.settings.UpstreamSettings()->AdvancedSettings()->SetEnable(true);
        pages.settings.DownstreamSettings()->AdvancedSettings()->SetEnable(true);
        pages.link.UpdateCfg();
        const QWidget *form = pages.link.findChild<QWidget *>("scrollAreaWidgetContents");
        QCOMPARE_LE(form->minimumSizeHint().width(), 1180);
    }

    void ComparesTheClockWithTheDesign()
    {
        ExamplePages pages;
        const VivadoStandIn vivado({"design.tcl", "shared_clock.tcl"});
        QVERIFY(vivado.Link(pages.tool));
        pages.page->UpdateCfg();
        EVENTUALLY(pages.log.contains("is 8.000ns, user defined reference clock period is 8.000ns"));
        QVERIFY(!pages.log.contains("[box]"));
        pages.link.SetClkFrequency(156.25e6);
        pages.Find<QCheckBox>("MGTRefClkP0_checkBox")->click();
        EVENTUALLY(pages.log.contains("reference clock period of 6.400ns. [box]"));
    }
};

QTEST_MAIN(LinkPageTest)
#include "link_page_test.moc"
