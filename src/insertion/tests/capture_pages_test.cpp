#include "config/captureunits/remap_update_cfg.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/work_for.h"
#include "insertion/capture/status/confirm_remove_dialog.h"
#include "insertion/capture/status/performance_table.h"
#include "insertion/probes/dg_signal_list.h"
#include "insertion/tests/standins/insertion_pages.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QProgressBar>
#include <QRadioButton>
#include <QTest>

namespace
{
constexpr auto Netlist = MainAppCfgDB::Netlist;
constexpr auto Rtl = MainAppCfgDB::Rtl;

struct Pages : InsertionPages {
    explicit Pages(MainAppCfgDB::FlowTypes flow) : InsertionPages(flow)
    {
        page.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&page));
    }

    QLineEdit *Field(const QString &name) const { return Find<QLineEdit>(qPrintable(name + "_lineEdit")); }
    void Type(const QString &name, const QString &text, bool finish = true) const
    {
        QLineEdit *const field = Field(name);
        field->setFocus();
        field->selectAll();
        QTest::keyClick(field, Qt::Key_Delete);
        QTest::keyClicks(field, text);
        if (finish)
            QTest::keyClick(field, Qt::Key_Return);
    }
    void BeginName(QTreeWidgetItem *row, const QString &text)
    {
        tree.setCurrentItem(row);
        QTest::keyClick(&tree, Qt::Key_F2);
        QTest::keyClicks(QApplication::focusWidget(), text);
    }
    QString Status() const
    {
        QStringList texts;
        const auto *status = Find<QWidget>("captureUnitStatus_widget");
        for (const QLabel *label : status->findChildren<QLabel *>()) {
            if (label->isVisibleTo(status)) // lines of before go later
                texts += label->text();
        }
        return texts.join('|');
    }
    void ClickColumn(int column) const
    {
        auto *table = Find<PerformanceTable>();
        QTest::mouseClick(table->viewport(), Qt::LeftButton, {},
                          table->visualItemRect(table->item(0, column)).center());
    }
    /// The picked column, as the table, the check boxes and the project each tell it.
    QList<int> Columns()
    {
        const auto column = [](bool optimized, bool extended) { return 1 + 2 * optimized + extended; };
        return {Find<PerformanceTable>()->selectionModel()->selectedIndexes().value(0).column(),
                column(Find<QCheckBox>("linkBandwidthOptimization_checkBox")->isChecked(),
                       Find<QCheckBox>("extendedSamplingFrequency_checkBox")->isChecked()),
                column(Unit().LinkBandwidthOptimization(), Unit().ExtendedSamplingFrequency())};
    }

    void ShowSignals(const QString &names)
    {
        tree.SelectDataGroup("Data Group 1");
        groupForm.UpdateSignals(names.split(' '));
        QCoreApplication::processEvents();
    }
    QPoint Cell(int row, int column) const
    {
        auto *list = Find<DgSignalList>();
        return row < 0 ? list->viewport()->rect().bottomLeft() + QPoint(5, -5)
                       : list->visualRect(list->model()->index(row, column)).center();
    }
    void FromMenu(const QString &entry, const QList<int> &selected, int rowUnderPointer = 0) const
    {
        auto *list = Find<DgSignalList>();
        list->clearSelection();
        for (const int row : selected)
            QTest::mouseClick(list->viewport(), Qt::LeftButton, Qt::ControlModifier, Cell(row, 0));
        QTimer::singleShot(0, [&] {
            auto *menu = list->findChild<QMenu *>();
            for (QAction *action : menu->actions()) {
                if (action->text() == entry)
                    QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(action).center());
            }
            menu->close();
        });
        QContextMenuEvent click(QContextMenuEvent::Mouse, Cell(rowUnderPointer, 0), {10, 10});
        QCoreApplication::sendEvent(list->viewport(), &click);
    }
};

void WhenAsked(const std::function<void(QDialog &)> &answer)
{
    QTimer::singleShot(
        0, [=] { answer(*qobject_cast<ConfirmRemoveDialog *>(QApplication::activeModalWidget())); });
}
} // namespace

class CapturePagesTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        AppPersistentSettings().clear();
        WorkFor::SetBoxes(true);
    }

    void TypedCountsGiveProbes_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("shown"); // groups, probes, data-only probes
        QTest::addColumn<QString>("lastGroup");
        QTest::newRow("probes") << "P3"
                                << "1 3 0"
                                << "Trig[0] Trig[1] Trig[2]";
        QTest::newRow("fewer") << "P3 P1"
                               << "1 1 0"
                               << "Trig[0]";
        QTest::newRow("nothing typed") << "P3 D1 P G D"
                                       << "1 3 1"
                                       << "Trig[0] Trig[1] -Data[0]";
        QTest::newRow("no groups") << "P1 G3 G0"
                                   << "1 1 0"
                                   << "Trig[0]";
        QTest::newRow("too many groups") << "P1 G99"
                                         << "16 1 0"
                                         << "Trig[0]";
        QTest::newRow("foreign and surplus keys") << "P1.5 G1000"
                                                  << "10 15 0"
                                                  << "*";
        QTest::newRow("too many probes") << "P3000"
                                         << "1 2048 0"
                                         << "*";
        QTest::newRow("data only") << "P4 D2"
                                   << "1 4 2"
                                   << "Trig[0] Trig[1] -Data[0] -Data[1]";
        QTest::newRow("too many data only") << "P2 D9"
                                            << "1 2 2"
                                            << "-Data[0] -Data[1]";
        QTest::newRow("grows by data only") << "P2 D1 P3"
                                            << "1 3 2"
                                            << "Trig[0] -Data[0] -Data[1]";
        QTest::newRow("shrinks by data only") << "P5 D2 P4"
                                              << "1 4 1"
                                              << "Trig[0] Trig[1] Trig[2] -Data[0]";
        QTest::newRow("fewer than triggers") << "P5 D2 P2"
                                             << "1 2 0"
                                             << "Trig[0] Trig[1]";
        QTest::newRow("no trigger yet") << "P2 D2 P3"
                                        << "1 3 2"
                                        << "Trig[0] -Data[0] -Data[1]";
        QTest::newRow("new group") << "P2 D1 G2"
                                   << "2 2 1"
                                   << "Trig[0] -Data[0]";
        QTest::newRow("all groups follow") << "G3 P2 D1 D0"
                                           << "3 2 0"
                                           << "Trig[0] Trig[1]";
    }
    void TypedCountsGiveProbes()
    {
        QFETCH(QString, typed);
        QFETCH(QString, shown);
        QFETCH(QString, lastGroup);
        const QMap<QChar, QString> fields = {
            {'G', "NrOfDataGroups"}, {'P', "NrOfDataProbes"}, {'D', "NrOfDataOnlyProbes"}};
        Pages pages(Rtl);
        for (const QString &input : typed.split(' ')) {
            if (input[0] == 'D' && !pages.Unit().DataOnlyProbesEnable())
                pages.Find<QCheckBox>("NrOfDataOnlyProbes_checkBox")->click();
            pages.Type(fields[input[0]], input.sliced(1));
        }
        const CfgDBCaptureUnit &unit = pages.Unit();
        const int groups = unit.NrOfDataGroups();
        QCOMPARE(QString("%1 %2 %3").arg(groups).arg(unit.NrOfDataProbes()).arg(unit.NrOfDataOnlyProbes()),
                 shown);
        const QStringList counts = shown.split(' ');
        QCOMPARE(pages.Field(fields['G'])->text(), counts[0] + " out of max. 16");
        QCOMPARE(pages.Field(fields['P'])->text(), counts[1] + " out of max. 2048");
        QCOMPARE(pages.Field(fields['D'])->text(), counts[2] + " out of " + counts[1]);
        QCOMPARE(pages.tree.topLevelItem(0)->childCount(), groups + 1);
        if (lastGroup != "*")
            QCOMPARE(pages.Probes(groups - 1).remove(QString("cu0_dg%1_").arg(groups - 1)), lastGroup);
    }

    void ExtendedWidthKeepsItsRanges_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("triggers");
        QTest::addColumn<int>("data");
        QTest::newRow("as switched") << "" << 1 << 512;
        QTest::newRow("nothing") << "T4 T D" << 4 << 512;
        QTest::newRow("too much") << "T3000 D999999999" << 2048 << 63488;
        QTest::newRow("triggers push data out") << "D65535 T4" << 4 << 65532;
        QTest::newRow("fewer triggers need data") << "T600 D0 T12" << 12 << 500;
    }
    void ExtendedWidthKeepsItsRanges()
    {
        QFETCH(QString, typed);
        QFETCH(int, triggers);
        QFETCH(int, data);
        Pages pages(Rtl);
        pages.Find<QRadioButton>("extendedWidthIp_radioButton")->click();
        for (const QString &input : typed.split(' ', Qt::SkipEmptyParts))
            pages.Type(input[0] == 'T' ? "NrOfTriggerInputs" : "NrOfDataInputs", input.sliced(1));
        QCOMPARE(pages.Field("NrOfTriggerInputs")->text(), QString("%1 (Range : 1 to 2048)").arg(triggers));
        QCOMPARE(
            pages.Field("NrOfDataInputs")->text(),
            QString("%1 (Range : %2 to %3)").arg(data).arg(qMax(0, 512 - triggers)).arg(65536 - triggers));
        const QStringList names = pages.Probes().split(' ');
        QCOMPARE(names.size(), triggers + data);
        QCOMPARE(names[triggers - 1], QString("cu0_dg0_Trig[%1]").arg(triggers - 1));
        QCOMPARE(names[triggers], "-cu0_dg0_Data[0]");
        QCOMPARE(names.last(), QString("-cu0_dg0_Data[%1]").arg(data - 1));
    }

    void NothingIsClampedWithoutALane()
    {
        Pages pages(Rtl);
        pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        for (uint lane = 0; lane < 4; ++lane)
            pages.Link().UpstreamSettings()->SetTransceiverEnable(lane, false);
        pages.capture.LinkChanged();
        QCOMPARE(pages.Unit().NrOfDataProbes(), 513);
        pages.unitForm.SetNrOfTriggerProbes(2);
        QCOMPARE(pages.Unit().NrOfDataOnlyProbes(), 512);
        pages.Link().UpstreamSettings()->SetTransceiverEnable(0, true);
        pages.Link().RefClockSettings()->SetLineRate(5'000'000'000);
        pages.Type("NrOfDataInputs", "60000");
        QCOMPARE(pages.Unit().NrOfDataProbes(), 128 * 32);
    }

    void TheProbesOfEveryUnitFollowTheLink()
    {
        Pages pages(Rtl);
        pages.tree.AddCaptureUnit("second");
        pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        QCOMPARE(pages.unitForm.SetNrOfDataProbes(60'000), 0);
        pages.tree.SelectCaptureUnit("Capture Unit 1");
        pages.Link().RefClockSettings()->SetLineRate(5'000'000'000);
        pages.updates = 0;
        pages.capture.LineRateChanged();
        QCOMPARE(pages.Unit(1).NrOfDataProbes(), 128 * 4 * 32);
        QCOMPARE(pages.updates, 1);
    }

    void DataInputsStayDataOnlyWhenTheCoreIsSwitchedBack()
    {
        Pages pages(Rtl);
        pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        pages.tree.AddCaptureUnit("second");
        pages.capture.SelectIpType(CfgDBCoreInsertion::StandardIp);
        pages.tree.AddDataGroup("new");
        QCOMPARE(pages.Probes(1, 1), pages.Probes(0, 1).replace("dg0", "dg1"));
        QCOMPARE(pages.Unit(1).NrOfDataOnlyProbes(), 512);
    }

    void ANumberCanBePastedOrLookedUpMeanwhile_data()
    {
        QTest::addColumn<Qt::FocusReason>("reason");
        QTest::addColumn<QString>("name");
        QTest::newRow("the field's menu") << Qt::PopupFocusReason << "NrOfDataProbes";
        for (const char *name : {"NrOfDataProbes", "NrOfDataInputs", "SamplingClockFrequency"})
            QTest::newRow(name) << Qt::ActiveWindowFocusReason << name;
    }
    void ANumberCanBePastedOrLookedUpMeanwhile()
    {
        QFETCH(Qt::FocusReason, reason);
        QFETCH(QString, name);
        Pages pages(name == "SamplingClockFrequency" ? Netlist : Rtl);
        if (name == "NrOfDataInputs")
            pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        const auto stored = [&] {
            return name == "NrOfDataProbes"   ? pages.Unit().NrOfDataProbes()
                   : name == "NrOfDataInputs" ? pages.Unit().NrOfDataOnlyProbes()
                                              : int(pages.Unit().SamplingFrequency() / 1'000'000);
        };
        pages.Type(name, "600");
        QLineEdit *const field = pages.Field(name);
        for (const char *begun : {"", "7"}) {
            pages.Type(name, begun, false);
            for (const auto change : {QEvent::FocusOut, QEvent::FocusIn}) {
                QFocusEvent event(change, reason);
                QCoreApplication::sendEvent(field, &event);
            }
            QCOMPARE(field->text(), begun);
            QCOMPARE(stored(), 600);
        }
        field->insert("00");
        QTest::keyClick(field, Qt::Key_Tab);
        QCOMPARE(stored(), 700);
    }

    void ABusAcrossTheBoundaryIsSplit()
    {
        Pages pages(Rtl);
        RemapUpdateCfg remap(&pages.project.Plan().probes, pages.Unit().DataGroupByIndex(0));
        remap.SetNewRuvirCfg({{"a[1..0]", 2}, {"b[2..0]", 3}, {"c", 1}});
        remap.Run();
        QCOMPARE(pages.unitForm.SetNrOfDataOnlyProbes(4), 0);
        QCOMPARE(pages.Probes(), "a[1..0] -b[2..0] -c");
        QCOMPARE(pages.unitForm.SetNrOfDataOnlyProbes(2), 0);
        QCOMPARE(pages.Probes(), "a[1..0] cu0_dg0_Trig[2] cu0_dg0_Trig[3] -cu0_dg0_Data[0] -c");

        remap.SetNewRuvirCfg({{"cu0_dg0_Trig[3..0]", 4}, {"cu0_dg0_Trig[4]", 1}, {"cu0_dg0_Trig[5]", 1}});
        remap.Run();
        QCOMPARE(pages.unitForm.SetNrOfDataOnlyProbes(1), 0);
        QCOMPARE(pages.Probes(), "cu0_dg0_Trig[3..0] cu0_dg0_Trig[4] -cu0_dg0_Data[0]");
    }

    void GroupsShareNoGeneratedProbe()
    {
        Pages pages(Rtl);
        QCOMPARE(pages.unitForm.SetNrOfDataGroups(3), 0);
        QCOMPARE(pages.unitForm.SetNrOfDataProbes(3), 0);
        QCOMPARE(pages.tree.RemoveDataGroup("Data Group 1"), 0);
        QCOMPARE(pages.tree.AddDataGroup("new"), 0);
        QCOMPARE(pages.Probes(1), pages.Probes(2)); // the group that moved up keeps its names
        const auto renameNew = [&](int probe, const QString &name) {
            const CfgDBDataGroup &group = *pages.Unit().DataGroupByIndex(2);
            pages.project.Plan().probes.Rename(group.Ruvir(probe)->Ruvir()->Id(), name);
        };
        renameNew(0, "mine");
        QCOMPARE(pages.Probes(1), "cu0_dg2_Trig[0] cu0_dg2_Trig[1] cu0_dg2_Trig[2]");
        QCOMPARE(pages.unitForm.SetNrOfDataOnlyProbes(1), 0); // names some anew
        renameNew(2, "too");
        QCOMPARE(pages.Probes(1), "cu0_dg2_Trig[0] cu0_dg2_Trig[1] -cu0_dg2_Trig[2]");
        QCOMPARE(pages.Probes(2), "mine cu0_dg2_Trig[1] -too");
    }

    void SettersSayWhatTheyRefuse_data()
    {
        QTest::addColumn<QString>("core"); // flow, and whether extended width
        QTest::addColumn<QString>("setting");
        QTest::addColumn<QList<int>>("refused");
        QTest::addColumn<QList<int>>("taken");
        const auto row = [](const char *core, const char *setting, QList<int> refused, QList<int> taken) {
            QTest::addRow("%s %s", core, setting) << core << setting << refused << taken;
        };
        row("netlist", "type", {-1, 2}, {1, 0});
        row("netlist", "counter", {-1, 33}, {32, 0});
        row("netlist", "fifo", {3000}, {4096});
        row("netlist", "pipes", {-1, 9}, {8, 0});
        row("netlist wide", "pipes", {0, 9}, {8, 1});
        row("netlist", "groups", {1, 2}, {});
        row("netlist", "probes", {4}, {});
        row("netlist wide", "triggers", {4}, {});
        row("rtl", "groups", {0, -1, 17}, {16, 1});
        row("rtl wide", "groups", {0, 2}, {1});
        row("rtl", "probes", {-1, 2049}, {2048, 0});
        row("rtl wide", "probes", {-1, 510, 65536}, {600});
        row("rtl", "data only", {-1, 1}, {0});
        row("rtl wide", "data only", {0}, {});
        row("rtl", "triggers", {1}, {});
        row("rtl wide", "triggers", {0, 2049}, {2048});
    }
    void SettersSayWhatTheyRefuse()
    {
        QFETCH(QString, core);
        QFETCH(QString, setting);
        QFETCH(QList<int>, refused);
        QFETCH(QList<int>, taken);
        using Form = CaptureUnit;
        const QMap<QString, std::pair<int (Form::*)(int), int (Form::*)(int &) const>> operations = {
            {"type", {&Form::SetTriggerUnitType, &Form::GetTriggerUnitType}},
            {"counter", {&Form::SetEventCounterWidth, &Form::GetEventCounterWidth}},
            {"fifo", {&Form::SetFifoDepth, &Form::GetFifoDepth}},
            {"pipes", {&Form::SetNrOfPipes, &Form::GetNrOfPipes}},
            {"groups", {&Form::SetNrOfDataGroups, &Form::GetNrOfDataGroups}},
            {"probes", {&Form::SetNrOfDataProbes, &Form::GetNrOfDataProbes}},
            {"data only", {&Form::SetNrOfDataOnlyProbes, &Form::GetNrOfDataOnlyProbes}},
            {"triggers", {&Form::SetNrOfTriggerProbes, &Form::GetNrOfTriggerProbes}}};
        const auto [set, get] = operations[setting];
        InsertionPages pages(core.startsWith("rtl") ? Rtl : Netlist);
        if (core.endsWith("wide"))
            pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        const CfgDBCoreInsertion before = pages.project.Plan().coreInsertion;
        for (const int value : refused)
            QCOMPARE((pages.unitForm.*set)(value), -1);
        QVERIFY(pages.project.Plan().coreInsertion == before);
        for (const int value : taken) {
            QCOMPARE((pages.unitForm.*set)(value), 0);
            pages.page.UpdateCfg(); // only what the project holds survives this
            int answer = -1;
            (pages.unitForm.*get)(answer);
            QCOMPARE(answer, value);
        }
    }

    void SwitchingTheCoreReachesEveryUnit()
    {
        Pages pages(Netlist);
        pages.tree.AddCaptureUnit("b");
        pages.tree.AddDataGroup("second");
        pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        QCOMPARE(pages.tree.GetAllDataGroups(), "\"Data Group 1\"");
        QCOMPARE(pages.groupForm.GetCfg(), pages.Unit(1).DataGroupByIndex(0));
        QCOMPARE(pages.tree.AddDataGroup("third"), -1);
        pages.tree.AddCaptureUnit("c");
        QCOMPARE(pages.unitForm.SetDataInputResync(true), 0);
        QVERIFY(pages.Unit(2).DataResync());
        for (int unit = 0; unit < 3; ++unit)
            QCOMPARE(pages.Unit(unit).NrOfPipes(), 1);

        pages.Find<QRadioButton>("standardIp_radioButton")->click();
        int pipes = 0;
        pages.unitForm.GetNrOfPipes(pipes);
        QCOMPARE(pipes, 1);
        QCOMPARE(pages.tree.AddDataGroup("third"), 0);
    }

    void TableAndCheckBoxesAgree()
    {
        Pages pages(Rtl);
        QVERIFY(pages.Status().contains("Streaming is not possible"));
        pages.Type("SamplingClockFrequency", "100");
        pages.Type("NrOfDataProbes", "8");
        QVERIFY(!pages.Status().contains("Streaming is not possible"));
        const auto *table = pages.Find<PerformanceTable>();
        QCOMPARE(table->item(1, 0)->text(), "Max. probes at 100 MHz");
        QCOMPARE(table->item(0, 1)->text(), "378 MHz");
        QCOMPARE(table->item(0, 3)->text(), "n/a");
        pages.ClickColumn(2);
        QCOMPARE(pages.Columns(), QList<int>(3, 2));
        QCOMPARE(pages.Field("NrOfDataProbes")->text(), "8 out of max. 1024");
        pages.ClickColumn(3); // too few probes for that
        QCOMPARE(pages.Columns(), QList<int>(3, 1));
        QCOMPARE(pages.unitForm.SetLinkBandwithOptimization(true), -1);

        pages.Type("NrOfDataProbes", "1025");
        QCOMPARE(pages.unitForm.SetLinkBandwithOptimization(true), 0);
        QCOMPARE(pages.Columns(), QList<int>(3, 3));
        const BoxAnswer boxes(QMessageBox::Ok);
        pages.ClickColumn(4);
        pages.Find<QCheckBox>("extendedSamplingFrequency_checkBox")->click();
        QCOMPARE(pages.unitForm.SetExtendedSamplingFrequency(true), MessageCode::TooManyForExtendedSampling);
        QCOMPARE(boxes.count, 3);
        QCOMPARE(pages.Columns(), QList<int>(3, 3));
        QCOMPARE(pages.Unit().NrOfDataProbes(), 1025);

        pages.Type("NrOfDataProbes", "8");
        QCOMPARE(pages.Columns(), QList<int>(3, 1));
        pages.Link().UpstreamSettings()->SetTransceiverEnable(3, false);
        pages.capture.LinkChanged();
        QVERIFY(pages.Status().contains("enabling more upstream transceiver lanes"));
    }

    void TheTableFitsAWindowThatShrankOutOfItsSight()
    {
        Pages pages(Netlist);
        const auto *table = pages.Find<PerformanceTable>();
        for (const int width : {1900, 1200}) {
            pages.tree.SelectDataGroup("Data Group 1");
            pages.page.resize(width, 650);
            pages.page.grab();
            pages.tree.SelectCaptureUnit("Capture Unit 1");
            pages.page.grab();
            EVENTUALLY(table->viewport()->rect().contains(table->visualItemRect(table->item(1, 4)).center()));
        }
    }

    void AWheelThatScrollsTheFormChangesNoSetting()
    {
        Pages pages(Rtl);
        const int updates = pages.updates;
        for (QComboBox *box : pages.unitForm.findChildren<QComboBox *>()) {
            QWheelEvent down({5, 5}, box->mapToGlobal(QPointF(5, 5)), {}, {0, -120}, {}, {},
                             Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(box, &down);
        }
        QCOMPARE(pages.updates, updates);
    }

    void BarsShowEachGroup()
    {
        Pages pages(Netlist);
        pages.groupForm.RuvirAdd("a[7..0]");
        pages.tree.AddDataGroup("a group with a longer name");
        pages.groupForm.RuvirAdd("b[1..0]");
        pages.tree.SelectCaptureUnit("Capture Unit 1");
        QVERIFY(pages.Status().contains("(8 / 8)|a group with a longer name|(2 / 8)"));
        QVERIFY(pages.Status().contains("Data group \"a group with a longer name\" is not optimally used."));
        const auto bars = pages.page.findChildren<QProgressBar *>();
        EVENTUALLY(bars[0]->x() > 0 && bars[0]->geometry() == bars[1]->geometry());
    }

    void NamesAreEditedInTheirRows()
    {
        Pages pages(Netlist);
        pages.BeginName(pages.tree.topLevelItem(1), "");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        pages.BeginName(pages.tree.topLevelItem(1), "dropped");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
        pages.BeginName(pages.tree.topLevelItem(1)->child(1), "");
        pages.Field("SamplingClock")->setFocus();
        QCOMPARE(pages.tree.GetAllDataGroups(), "\"Data Group 1\" \"Data Group 2\"");
        pages.BeginName(pages.tree.topLevelItem(0), "A a");
        QCOMPARE(pages.tree.GetAllCaptureUnits(), "\"A a\" \"Capture Unit 2\""); // a script finishes the edit
        QCOMPARE(pages.unitForm.findChild<QLabel *>("title_label")->text(), "A a");
        QCOMPARE(pages.Find<QLabel>("nrCaptureUnits_label")->text(), "(2 out of max. 16)");

        const BoxAnswer boxes(QMessageBox::Ok);
        for (int count = 3; count <= 17; ++count) {
            QCOMPARE(pages.tree.AddCaptureUnit("u"), count <= 16 ? 0 : MessageCode::TooManyCaptureUnits);
            QCOMPARE(boxes.count, count - qMin(count, 16));
        }
        for (int count = 2; count <= 17; ++count)
            QCOMPARE(pages.tree.AddDataGroup("g"), count <= 16 ? 0 : MessageCode::TooManyDataGroups);
        QCOMPARE(boxes.title, "Maximum Number of Data Groups Reached");
    }

    void RemovingAsksUntilToldNotTo()
    {
        Pages pages(Netlist);
        const BoxAnswer boxes(QMessageBox::Ok);
        QTest::keyClick(&pages.tree, Qt::Key_Delete);
        QCOMPARE(boxes.text, "An Zembrel IP shall always have at least one capture unit.");
        for (const char *name : {"b", "c", "d"})
            pages.tree.AddDataGroup(name);
        WhenAsked([](QDialog &dialog) { dialog.findChild<QPushButton *>("yes_pushButton")->click(); });
        QTest::keyClick(&pages.tree, Qt::Key_Delete);
        for (const char *answer : {"no_pushButton", "yes_pushButton"}) { // after "No" it asks again
            QCOMPARE(pages.tree.GetAllDataGroups(), "\"Data Group 1\" \"b\" \"c\"");
            WhenAsked([=](QDialog &dialog) {
                dialog.findChild<QCheckBox *>()->click();
                dialog.findChild<QPushButton *>(answer)->click();
            });
            QTest::keyClick(&pages.tree, Qt::Key_Delete);
        }
        QTest::keyClick(&pages.tree, Qt::Key_Delete);
        QCOMPARE(pages.groupForm.GetCfg()->Name(), "Data Group 1");
        QCOMPARE(pages.tree.RemoveDataGroup("Data Group 1"), -1);
    }

    void ExtendedWidthAsksBeforeItTakesGroups()
    {
        Pages pages(Netlist);
        pages.tree.AddDataGroup("b");
        auto *extended = pages.Find<QRadioButton>("extendedWidthIp_radioButton");
        for (const int left : {2, 1}) {
            WhenAsked([=](QDialog &dialog) {
                dialog.findChild<QPushButton *>(left == 2 ? "no_pushButton" : "yes_pushButton")->click();
            });
            extended->click();
            QCOMPARE(pages.Unit().NrOfDataGroups(), left);
            QCOMPARE(extended->isChecked(), left == 1);
        }
    }

    void EachChangeIsAnnouncedOnce()
    {
        Pages pages(Rtl);
        const std::function<int()> changes[] = {
            [&] { return pages.unitForm.SetNrOfDataProbes(4); },
            [&] { return pages.unitForm.SetNrOfDataOnlyProbes(1); },
            [&] { return pages.unitForm.SetNrOfDataGroups(3); },
            [&] { return pages.tree.AddDataGroup("x"); },
            [&] { return pages.tree.RemoveDataGroup("x"); },
            [&] { return pages.tree.AddCaptureUnit("second"); },
            [&] { return pages.tree.RemoveCaptureUnit("Capture Unit 1"); },
        };
        for (const auto &change : changes) {
            pages.updates = 0;
            QCOMPARE(change(), 0);
            QCOMPARE(pages.updates, 1);
            QVERIFY(pages.groupForm.GetCaptureUnit()->DataGroupById(pages.groupForm.GetCfg()->Id()));
        }
        QCOMPARE(pages.unitForm.GetCfg(), &pages.Unit());
    }

    void CountsReachTheUnitThatIsShown()
    {
        Pages pages(Rtl);
        pages.tree.AddCaptureUnit("second");
        pages.tree.setCurrentItem(pages.tree.topLevelItem(2)); // the row that adds one
        pages.Type("NrOfDataGroups", "3");
        pages.Type("NrOfDataGroups", "5", false);
        pages.tree.SelectCaptureUnit("Capture Unit 1");
        QCOMPARE(pages.Unit(0).NrOfDataGroups(), 1);
        QCOMPARE(pages.Unit(1).NrOfDataGroups(), 3);
    }

    void MergesNames_data()
    {
        QTest::addColumn<bool>("extendedWidth");
        QTest::addColumn<QString>("names");
        QTest::addColumn<QString>("probes");
        QTest::addColumn<bool>("warns");
        QTest::newRow("held keep their order") << false << "c b[999..0] a c"
                                               << "a b[999..0] c" << false;
        QTest::newRow("others go") << false << "c"
                                   << "c" << false;
        QTest::newRow("to the last bit") << false << "b[999..0] d[1047..0]"
                                         << "b[999..0] d[1047..0]" << false;
        QTest::newRow("one too many") << false << "b[999..0] d[1048..0] e"
                                      << "b[999..0]" << true;
        QTest::newRow("no width") << false << "d[0..7]  d[1..2..3] e"
                                  << "e" << false;
        QTest::newRow("absurd width") << false << "a d[2147483647..0]"
                                      << "a" << true;
        QTest::newRow("triggers full") << true << "b[999..0] d[1048..0] e"
                                       << "b[999..0] -d[1048..0] e" << false;
        QTest::newRow("all that the link carries") << true << "b[999..0] d[64534..0] e"
                                                   << "b[999..0] -d[64534..0] e" << false;
    }
    void MergesNames()
    {
        QFETCH(bool, extendedWidth);
        QFETCH(QString, names);
        InsertionPages pages(Netlist);
        if (extendedWidth)
            pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        pages.groupForm.UpdateSignals({"a", "b[999..0]"});
        pages.groupForm.UpdateSignals(names.split(' '));
        QTEST(pages.Probes(), "probes");
        QTEST(pages.log.contains("Discarded the last signals to fit into the maximum of 2048 probes."),
              "warns");
    }

    void ScriptsKeepTheirSignal()
    {
        WorkFor::SetBoxes(false);
        Pages pages(Netlist);
        DataGroup &form = pages.groupForm;
        pages.ShowSignals("a b[3..0] c");
        pages.tree.AddDataGroup("wide");
        QCOMPARE(form.RuvirAdd("w[6..0]"), 0);
        QCOMPARE(form.RuvirAdd("w[6..0]"), 0);
        QCOMPARE(form.RuvirAdd("w[0..6]"), -1);
        QCOMPARE(form.RuvirSetSelect("w[6..0]"), 0);
        pages.tree.SelectDataGroup("Data Group 1");
        QCOMPARE(form.RuvirSetTrigger(false), -1);

        QCOMPARE(form.RuvirSetSelect("b[3..0]"), 0);
        QCOMPARE(form.RuvirRemove("a"), 0);
        QCOMPARE(form.RuvirRemove("a"), -1);
        QCOMPARE(form.RuvirSetTrigger(false), 0);
        QCOMPARE(pages.Probes(), "-b[3..0] c");
        QCOMPARE(pages.Unit().NrOfDataOnlyProbes(), 0); // the other group is as wide in triggers as in data
        form.RuvirRemove("b[3..0]");
        form.RuvirAdd("b[3..0]");
        QCOMPARE(form.RuvirSetTrigger(false), -1);

        pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        form.RuvirAdd("d[2047..0]");
        form.RuvirSetSelect("d[2047..0]");
        QCOMPARE(form.RuvirSetTrigger(true), MessageCode::TooManyTriggers);
        QCOMPARE(form.RuvirAdd("e[99999..0]"), MessageCode::TooManyProbes);
    }

    void SignalsAreOrderedUntickedAndDeleted()
    {
        Pages pages(Netlist);
        pages.ShowSignals("a b c d e");
        QWidget *const list = pages.Find<DgSignalList>()->viewport();
        QTest::mouseClick(list, Qt::LeftButton, {}, pages.Cell(0, 1));
        QTest::mouseClick(list, Qt::LeftButton, {}, pages.Cell(1, 2));
        pages.FromMenu("Cut", {1, 2});
        pages.FromMenu("Paste", {}, 4);
        QCOMPARE(pages.Probes(), "a d e -b c");
        pages.FromMenu("Cut", {4, 2});
        pages.FromMenu("Paste", {}, -1);
        QCOMPARE(pages.Probes(), "e c a d -b");
        pages.FromMenu("Disable Triggers", {0, 4});
        pages.FromMenu("Enable Triggers", {3, 4});
        pages.FromMenu("Cut", {4});
        pages.FromMenu("Delete", {3, 1});
        pages.FromMenu("Paste", {}, 0);
        QCOMPARE(pages.Probes(), "-e a b");
        QCOMPARE(pages.Unit().NrOfDataOnlyProbes(), 1);

        QByteArray rows;
        QDataStream writer(&rows, QIODevice::WriteOnly);
        writer << QList{0, 7};
        QMimeData foreign;
        foreign.setData("DataGroup/Signals", rows);
        QDragEnterEvent enter(pages.Cell(2, 0), Qt::CopyAction, &foreign, Qt::LeftButton, {});
        QDropEvent drop(pages.Cell(2, 0), Qt::CopyAction, &foreign, Qt::LeftButton, {});
        QCoreApplication::sendEvent(list, &enter);
        QCoreApplication::sendEvent(list, &drop);
        QCOMPARE(pages.Probes(), "-e a b");
    }

    void LookingChangesNothing_data()
    {
        QTest::addColumn<QString>("file");
        for (const char *file : {"zp_a_netlist", "zp_b_rtl", "zp_c_rtl_extended_width"})
            QTest::newRow(file) << InProject("src/config/tests/projects/%1.vpf").arg(file);
        QTest::newRow("example") << VivadoStandIn::Example("example.vpf");
        QTest::newRow("extended width") << "";
    }
    void LookingChangesNothing()
    {
        QFETCH(QString, file);
        WorkFor::SetBoxes(false);
        Pages pages(Rtl);
        const QTemporaryDir folder;
        if (file.isEmpty()) {
            pages.tree.AddCaptureUnit("second");
            pages.capture.SelectIpType(CfgDBCoreInsertion::ExtendedWidthIp);
            QCOMPARE(pages.project.Write(file = folder.filePath("wide.vpf")), 0u);
        }
        pages.CloseProject();
        QCOMPARE(pages.project.Read(file, true, false), 0u);
        pages.ShowProject();
        for (QTreeWidgetItemIterator row(&pages.tree); *row; ++row) {
            pages.tree.setCurrentItem(*row);
            QCoreApplication::processEvents();
        }
        QVERIFY(!pages.project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
    }

    void AHiddenPageKeepsNoWidgetsOfFormerRows()
    {
        Pages pages(Netlist);
        pages.page.hide();
        const auto widgetsAfterRefresh = [&] {
            pages.ShowProject();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            return pages.tree.findChildren<QWidget *>().size();
        };
        const qsizetype widgets = widgetsAfterRefresh();
        QCOMPARE(widgetsAfterRefresh(), widgets);
    }

    void TheProjectMayGoAtAnyMoment_data()
    {
        QTest::addColumn<QString>("moment");
        QTest::addColumn<bool>("restore");
        for (const char *moment : {"name", "count", "frequency", "cut", "question"}) {
            QTest::addRow("closed: %s", moment) << moment << false;
            QTest::addRow("restored: %s", moment) << moment << true;
        }
    }
    void TheProjectMayGoAtAnyMoment()
    {
        QFETCH(QString, moment);
        QFETCH(bool, restore);
        Pages pages(moment == "cut" ? Netlist : Rtl);
        pages.project.States().AddSnapshot(pages.project.Plan());
        pages.tree.AddCaptureUnit("second");
        std::optional<CfgDBCoreInsertion> next;
        const auto replaceProject = [&] {
            if (restore) {
                pages.project.RestoreArchive(1);
                pages.page.UpdateCfg();
            } else {
                pages.CloseProject();
            }
            next = pages.project.Plan().coreInsertion;
        };
        if (moment == "name")
            pages.BeginName(pages.tree.topLevelItem(1), "half");
        if (moment == "count" || moment == "frequency")
            pages.Type(moment == "count" ? "NrOfDataGroups" : "SamplingClockFrequency", "7", false);
        if (moment == "cut") {
            pages.ShowSignals("a b c");
            pages.FromMenu("Cut", {2});
        }
        if (moment == "question") {
            WhenAsked([&](QDialog &) { replaceProject(); });
            QTest::keyClick(&pages.tree, Qt::Key_Delete);
        } else {
            replaceProject();
        }
        pages.tree.setFocus();
        pages.page.grab();
        if (moment == "cut")
            pages.FromMenu("Paste", {}, -1);
        QVERIFY(pages.project.Plan().coreInsertion == *next);
        QCOMPARE(pages.tree.GetAllCaptureUnits(), "\"Capture Unit 1\"");
        QCOMPARE(pages.Unit().NrOfDataGroups() + pages.Unit().SamplingFrequency(), 1u);
    }

    void AFrequencyMayBeTakenBack()
    {
        Pages pages(Netlist);
        pages.Type("SamplingClockFrequency", "12,5.0 MHz");
        QCOMPARE(pages.Unit().SamplingFrequency(), 12'500'000u);
        pages.Type("SamplingClockFrequency", "");
        QCOMPARE(pages.Unit().SamplingFrequency(), 0u);
        QCOMPARE(pages.Field("SamplingClockFrequency")->text(), "");
    }

    void CrossTriggeringBelongsToTheAppliance()
    {
        Pages pages(Rtl);
        QVERIFY(!pages.Field("crossTriggeringCounterFreq")->isVisible());
        pages.project.SetTargetPlatform(MainAppCfgDB::Vantel);
        pages.page.UpdateCfg();
        pages.Find<QCheckBox>("crossTriggeringEnable_checkBox")->click();
        pages.Type("crossTriggeringCounterFreq", "12.5");
        QCOMPARE(pages.capture.SetCrossTriggerCounterFreq(1'234'567'890'123), -1);
        quint64 hertz = 0;
        pages.capture.GetCrossTriggerCounterFreq(hertz);
        QCOMPARE(hertz, 12'500'000u);
        QCOMPARE(pages.Units().CrossTriggeringFrequency(), hertz);
        QVERIFY(pages.Units().CrossTriggeringEnable());
    }
};

QTEST_MAIN(CapturePagesTest)
#include "capture_pages_test.moc"
