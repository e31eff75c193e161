#include "debugging/equations/dual_equation_widget.h"
#include "debugging/equations/equation_operation.h"
#include "debugging/equations/trigger_and_qualification_widget.h"
#include "debugging/equations/value_widget.h"
#include "debugging/outputlogic/tu_logic.h"
#include "debugging/page/design_debugging.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/multi_capture_widget.h"
#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/remapping/data_probes_remapping.h"
#include "debugging/remapping/remap_data_group_table.h"
#include "debugging/remapping/remap_errors.h"
#include "debugging/settings/capture_settings_widget.h"
#include "debugging/settings/counter_rows.h"
#include "debugging/tests/standins/captures_stand_in.h"
#include "debugging/tests/standins/debug_project.h"
#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/work_for.h"

#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QListWidget>
#include <QPushButton>
#include <QSignalSpy>
#include <QSlider>
#include <QTemporaryDir>
#include <QTest>

namespace
{

/// The page without an appliance, on the tab of the first of three capture units.
struct Page {
    Page()
    {
        project
            .AddUnit(
                "first",
                {{{"a", 1}, {"b", 1}, {"c", 1}, {"bus", 8}, {"word", 16}, {"x", 1, false}, {"y", 1, false}},
                 {{"other", 4}}})
            .SetCounterWidth(32);
        project.AddUnit("second", {{{"a", 1}, {"bus", 8}}});
        project.AddUnit("third", {{{"z", 2}}});
        page.SetCfg(&project);
        page.UpdateCfg(false);
        page.resize(1280, 700);
        page.show();
        page.SelectCaptureUnitByIndex(1);
    }

    DesignDebuggingSingleCaptureUnit &Tab() const { return *page.GetCaptureUnit(); }
    CaptureSettingsWidget &Panel() const { return *Tab().CaptureSettings(); }
    DataGroupSelectionWidget &Groups() const { return *Tab().DataGroupSelection(); }
    DualEquationWidget &Trigger() const { return *Tab().TriggerAndQualification()->Trigger(); }
    EquationWidget &And() const { return *Trigger().AndEquation(); }
    EquationWidget &Or() const { return *Trigger().OrEquation(); }
    QLineEdit *ValueField(int row) const
    {
        return And().findChild<EquationTableView *>()->Cell(row)->findChild<QLineEdit *>();
    }
    QLineEdit *Field(const char *name) const { return Panel().findChild<QLineEdit *>(name); }
    CfgDBEquationSignal &Condition(int row)
    {
        return *project.Trigger(0).AndEquation()->EquationSignals().at(row);
    }
    QString Probes() const
    {
        QString text;
        Groups().GetProbes("Data Group 1", text);
        return text.section('\n', 1).simplified();
    }

    /// A start is followed by a first report.
    void StartOn(const char *unit)
    {
        page.SelectCaptureUnitByName(unit);
        appliance.answer = [this](const QString &, const CaptureTarget &target) {
            QTimer::singleShot(0, &page,
                               [this, target] { appliance.Report(target, CaptureInfo::WaitingForTrigger); });
            return ZemRes();
        };
        QCOMPARE(Panel().StartCapture(), 0);
    }

    DebugProject project;
    CapturesStandIn appliance{&project};
    DesignDebugging page{appliance};
};

const QString unchangedProbes = "a,1,0 b,1,1 c,1,2 bus,8,3 word,16,11 x,1,27 y,1,28";

void Retype(QLineEdit *field, const QString &keys)
{
    field->selectAll();
    QTest::keyClicks(field, keys);
}

void Click(const QWidget &parent, const char *name)
{
    QTest::mouseClick(parent.findChild<QWidget *>(name), Qt::LeftButton);
}

} // namespace

class EditorsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { WorkFor::SetBoxes(false); }

    void TakesWhatTheProbeCanHold_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<QString>("radix");
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("keys"); // after "paste " the clipboard, after "all " the menu's letter
        QTest::addColumn<QString>("after");
        const auto row = [](const char *name, int width, const char *radix, const char *before,
                            const char *keys, const char *after) {
            QTest::newRow(name) << width << QString(radix) << QString(before) << QString(keys)
                                << QString(after);
        };
        row("padded", 16, "hex", "", "5", "XXX5 hex");
        row("a key that is no digit", 8, "dec", "12", "1.5", "15 dec");
        row("a key without room", 8, "dec", "12", "2551", "255 dec");
        row("prefix", 8, "hex", "5A", "0x1ff", "1F hex");
        row("prefix of a single digit", 3, "hex", "2", "0x5", "5 hex");
        row("prefix that would fit as digits", 16, "hex", "", "0x1f", "XX1F hex");
        row("any digit", 16, "hex", "", "0X1f", "0X1F hex");
        row("any digit behind a 0", 8, "hex", "5A", "0x", "0X hex");
        row("any digits behind a 0", 16, "hex", "", "0xxx", "0XXX hex");
        row("binary", 8, "bin", "", "1_r 1", "XXXXX1R1 bin");
        row("emptied", 8, "dec", "12", "<delete>", "X dec");
        row("more bits than there are", 7, "hex", "03", "83", "03 hex");
        row("as many bits", 7, "hex", "03", "7f", "7F hex");
        row("negative", 8, "sdec", "-100", "-12", "-12 sdec");
        row("too low", 8, "sdec", "7", "-999", "7 sdec");
        row("too high", 8, "dec", "12", "259", "12 dec");
        row("no number", 8, "sdec", "-100", "1-2", "-100 sdec");
        row("beyond 64 bits", 64, "dec", "12", "paste 99999999999999999999", "12 dec");
        row("pasted sign", 8, "sdec", "", "paste -100", "-100 sdec");
        row("pasted prefix", 16, "hex", "", "paste 0x1f", "XX1F hex");
        row("pasted prefix behind another", 16, "hex", "", "paste 0x0x1f", "XX1F hex");
        row("pasted digits behind a 0", 16, "hex", "", "paste 0xxx", "0XXX hex");
        row("pasted separators", 8, "bin", "", "paste 1010_01 01", "10100101 bin");
        row("pasted surplus", 8, "hex", "5A", "paste 1FF", "FF hex");
        row("all X of no number", 16, "dec", "X", "all X", "XXXX hex");
        row("all R", 4, "hex", "3", "all R", "RRRR bin");
        row("all 1", 8, "sdec", "3", "all 1", "-1 sdec");
        row("radix of a short text", 8, "hex", "5", "radix bin", "XXXX0101 bin");
        row("radix without such a digit", 4, "bin", "10X1", "radix hex", "10X1 bin");
        row("radix that knows no letters", 8, "hex", "X7", "radix dec", "X7 hex");
        row("radix of any value", 8, "hex", "XX", "radix sdec", "X sdec");
        row("radix of any number", 8, "dec", "X", "radix hex", "XX hex");
        row("radix of a single bit", 1, "hex", "F", "radix dec", "F dec");
    }
    void TakesWhatTheProbeCanHold()
    {
        QFETCH(int, width);
        QFETCH(QString, radix);
        QFETCH(QString, before);
        QFETCH(QString, keys);
        ValueWidget editor;
        editor.Show(before, {width, TriggerRadixOf(radix).value()});
        editor.show();
        const QSignalSpy reports(&editor, &ValueWidget::ValueChanged);
        auto *field = editor.findChild<QLineEdit *>();
        QTest::mouseDClick(field, Qt::LeftButton); // selects all of it
        QApplication::clipboard()->setText(keys.section(' ', 1));
        if (keys.startsWith("paste"))
            QTest::keyClick(field, Qt::Key_V, Qt::ControlModifier);
        else if (keys.startsWith("all"))
            editor.SetAll(keys.section(' ', 1));
        else if (keys.startsWith("radix"))
            editor.SetRadix(TriggerRadixOf(keys.section(' ', 1)).value());
        else if (keys == "<delete>")
            QTest::keyClick(field, Qt::Key_Delete);
        else
            QTest::keyClicks(field, keys);
        QTest::keyClick(field, Qt::Key_Return);
        const QList<QVariant> report = reports.last();
        QTEST(report[0].toString() + ' ' + RowOf(report[1].value<TriggerRadix>()).word, "after");
    }

    void TabGoesFromValueToValue()
    {
        Page p;
        p.And().AddSignals(QStringList{"a", "bus", "word"});
        p.And().SelectSignals({"bus"});
        QCOMPARE(p.And().SetOperation("[...]", "0", "0"), 0);
        p.page.activateWindow();
        EVENTUALLY(p.page.isActiveWindow());
        const auto type = [](const char *keys) {
            QTest::keyClicks(QApplication::focusWidget(), keys);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        };
        QTest::mouseClick(p.ValueField(0), Qt::LeftButton);
        for (const char *keys : {"r", "42", "90", "1234"})
            type(keys);
        QCOMPARE(p.Condition(0).Value1(), "R");
        QCOMPARE(p.Condition(1).Value1() + p.Condition(1).Value2(), "4290");
        QCOMPARE(p.Condition(2).Value1(), "1234");
        QVERIFY(!p.And().findChild<EquationTableView *>()->isAncestorOf(QApplication::focusWidget()));
        QTest::mouseClick(p.ValueField(2), Qt::LeftButton);
        QTest::keyClick(p.ValueField(2), Qt::Key_Backtab, Qt::ShiftModifier);
        QTest::keyClicks(QApplication::focusWidget(), "77\r");
        QCOMPARE(p.Condition(1).Value2(), "77");
    }

    void ARangeBeginsWithTheRadixOfItsFirstValue()
    {
        Page p;
        p.And().AddSignals(QStringList{"bus"});
        p.page.activateWindow();
        EVENTUALLY(p.page.isActiveWindow());
        QTest::mouseClick(p.ValueField(0), Qt::LeftButton);
        QTest::keyClick(p.ValueField(0), Qt::Key_D, Qt::ControlModifier);
        EquationOperation &cell = *p.And().findChild<EquationTableView *>()->Cell(0);
        cell.findChild<QComboBox *>()->setCurrentText("[...]");
        for (QWidget *field : cell.ValueFields())
            QTest::keyClicks(field, field == cell.ValueFields().first() ? "10\r" : "20\r");
        QCOMPARE(p.Condition(0).Value1Binary() + ' ' + p.Condition(0).Value2Binary(), "00001010 00010100");
    }

    void WhatIsRefusedChangesNothing()
    {
        Page p;
        p.And().AddSignals(QStringList{"bus", "word"});
        p.Or().AddSignals(QStringList{"a"});
        const auto all = [&] {
            p.And().SelectSignals({"bus", "word"});
            QString text;
            QString radixes;
            p.And().Operation(text);
            p.And().SignalsRadix(radixes);
            return text + ' ' + radixes;
        };
        p.And().SelectSignals({"word"});
        QCOMPARE(p.And().SetOperation(">", "5"), 0);
        const QString before = all();
        QCOMPARE(before, R"("==, XX", " >, XXX5" "hex", "hex")");
        // "XX" has a decimal text, and "XXX5" has none.
        QVERIFY(p.And().SetSignalsRadix(TriggerRadix::Decimal) != 0);
        QCOMPARE(all(), before);

        // One range in a trigger, and none beside a comparison of the other equation.
        QCOMPARE(p.And().SetOperation("[...]", "1", "2"), MessageCode::SecondRange);
        QCOMPARE(all(), before);
        p.Or().SelectSignals({"a"});
        QCOMPARE(p.Or().SetOperation("[...]", "0", "1"), MessageCode::SecondRange);
        p.And().SelectSignals({"bus"});
        QCOMPARE(p.And().SetOperation("![...]", "3", "1F"), 0);
        const QString withRange = all();
        EquationOperation &word = *p.And().findChild<EquationTableView *>()->Cell(1);
        word.findChild<QComboBox *>()->setCurrentText("[...]");
        QCOMPARE(all(), withRange);
    }

    void AComparisonWaitsForAUnitThatCanMakeIt()
    {
        Page p;
        p.project.AddCondition(0, 3).SetOperation(TriggerOperation::Greater);
        p.project.Unit(0).SetTriggerUnitType(CfgDBCaptureUnit::LevelsAndEdges);
        p.page.UpdateCfg(false);
        QCOMPARE(p.Condition(0).Operation(), TriggerOperation::Greater);
    }

    void RemovesTheSelectedConditions()
    {
        Page p;
        p.And().AddSignals(QStringList{"word", "bus"});
        QCOMPARE(p.And().AllEquationSignals(), QStringList({"bus", "word"}));
        p.And().SelectSignals({"bus"});
        p.And().RemoveSignals();
        QCOMPARE(p.Condition(0).Ruvir()->Name(), "word");
        QCOMPARE(p.And().AllEquationSignals(), QStringList{"word"});
    }

    void ThePickerKeepsBusesOutOfTheOrEquation()
    {
        Page p;
        p.And().AddSignals(QStringList{"a", "word"});
        Click(p.Or(), "addSignals_label");
        auto *list = p.Trigger().findChild<QListWidget *>();
        QCOMPARE(list->count(), 3); // b, c and bus
        list->selectAll();
        Click(p.Trigger(), "addSelected_pushButton");
        QCOMPARE(p.Or().AllEquationSignals(), QStringList());
        list->setCurrentRow(1, QItemSelectionModel::ClearAndSelect);
        Click(p.Trigger(), "addSelected_pushButton");
        QCOMPARE(p.Or().AllEquationSignals(), QStringList{"c"});
        QCOMPARE(list->count(), 2);
        QVERIFY(p.project.Trigger(0).OutputEquation()->EnableOrInput());
    }

    void RowsOfOtherUnitsStandForTheirUnits()
    {
        Page p;
        p.page.SelectCaptureUnitByName("second");
        p.Or().findChild<QCheckBox *>("useOtherCaptureUnits_checkBox")->click();
        Click(p.Or(), "editOtherCaptureUnits_label");
        const QList<QCheckBox *> boxes = p.Or().findChild<QDialog *>()->findChildren<QCheckBox *>();
        for (const int box : {0, 2, 3, 4})
            boxes.at(box)->click();
        Click(p.Or(), "done_pushButton");
        const CfgDBOtherCaptureUnits &others = *p.project.Trigger(1).OrEquation()->OtherCaptureUnits();
        QCOMPARE(others.CaptureUnitEnable(), 0b101);
        QCOMPARE(others.CaptureUnitInvert(), 0b100);
        QCOMPARE(p.project.Control(1).OtherCaptureUnitsCommonClock(), 0b001);
        QVERIFY(p.project.Trigger(1).OutputEquation()->EnableOrInput());
        Click(p.Or(), "showLongNames_label");
        const auto &units = *p.Or().findChild<QLabel *>("otherCaptureUnits_label");
        QVERIFY(units.text().endsWith(">CU1</font>, !CU3"));

        p.page.resize(1100, 700);
        Click(p.Trigger(), "show_pushButton"); // the diagram leaves little room beside it
        QCoreApplication::processEvents();
        QVERIFY(units.width() >= units.sizeHint().width());
    }

    void ClicksInTheDiagramChooseTheRoute()
    {
        DebugProject project;
        CfgDBCaptureUnit &unit = project.AddUnit("unit", {{}});
        const CfgDBOutputEquation &output = *project.Trigger(0).OutputEquation();
        TULogic diagram;
        diagram.UseQualification(true);
        diagram.SetCfg(&project.Trigger(0), &unit);
        diagram.SetAndInputPos(diagram.mapToGlobal(QPoint(0, 50)), {});
        const auto click = [&](int x, int y) { QTest::mouseClick(&diagram, Qt::LeftButton, {}, {x, y}); };
        click(90, 52); // in the triangle, which lies within the bypass
        QVERIFY(output.InvertAndInput());
        click(115, 43);
        QVERIFY(!output.InvertAndInput());
        click(212, 105);
        QVERIFY(!output.CombineWithAnd());
        click(275, 105);
        QVERIFY(!output.MaskWithQualification());
        unit.SetStorageQualification(true);
        diagram.SetCfg(&project.Trigger(0), &unit);
        click(275, 105);
        QVERIFY(output.MaskWithQualification());

        click(42, 55); // the gate: now nothing comes through, and nothing else reacts
        const CfgDBOutputEquation off = output;
        for (const auto &[x, y] : {std::pair{90, 52}, {212, 60}, {275, 105}})
            click(x, y);
        QVERIFY(output == off && !off.EnableAndInput());
    }

    void AnEquationWithoutConditionsCountsOnlyAlone_data()
    {
        // a and o add a condition to the AND or the OR equation, A and O remove it, & and | click the gate
        // of the equation, and > clicks the OR gate that joins both.
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("inUse");
        for (const QString row : {": AND", "o: OR", "oO: AND", "o>O: AND", "o|: AND", "o||: OR",
                                  "o&O: ", "o&&O: AND", "aA: ", "aA&: AND", "ao: AND OR", "aoA: OR",
                                  "oaA: OR", "oaAO: ", "oaOA: ", "ao&: OR", "a|: AND"})
            QTest::newRow(qPrintable(row)) << row.section(": ", 0, 0) << row.section(": ", 1);
    }
    void AnEquationWithoutConditionsCountsOnlyAlone()
    {
        QFETCH(QString, steps);
        Page p;
        TULogic &diagram = *p.Trigger().OutputLogic();
        diagram.SetAndInputPos(diagram.mapToGlobal(QPoint(0, 50)), {});
        diagram.SetOrInputPos(diagram.mapToGlobal(QPoint(0, 200)), {});
        const auto click = [&](int x, int y) { QTest::mouseClick(&diagram, Qt::LeftButton, {}, {x, y}); };
        const QMap<QChar, std::function<void()>> actions = {
            {'a', [&] { p.And().AddSignals(QStringList{"a"}); }},
            {'o', [&] { p.Or().AddSignals(QStringList{"b"}); }},
            {'A', [&] { p.And().RemoveAllSignals(); }},
            {'O', [&] { p.Or().RemoveAllSignals(); }},
            {'&', [&] { click(42, 55); }},
            {'|', [&] { click(42, 205); }},
            {'>', [&] { click(212, 105); }},
        };
        for (const QChar step : std::as_const(steps))
            actions[step]();
        const CfgDBOutputEquation output = p.project.Trigger(0).OutputInUse();
        QStringList inUse;
        if (output.EnableAndInput())
            inUse += "AND";
        if (output.EnableOrInput())
            inUse += "OR";
        QTEST(inUse.join(' '), "inUse");
    }

    void ARefreshChangesNothing()
    {
        Page p;
        p.And().AddSignals(QStringList{"bus", "word"});
        p.And().SelectSignals({"bus"});
        p.project.Trigger(0).OutputEquation()->SetEnableAndInput(false);
        const QByteArray before = p.project.GetByteArray();
        Retype(p.ValueField(1), "5");
        Retype(p.Field("numberOfSegments_lineEdit"), "7");
        p.page.UpdateCfg(false);
        QCOMPARE(p.project.GetByteArray(), before);
        QCOMPARE(p.And().SelectedSignals(), QStringList{"bus"});
        QCOMPARE(p.ValueField(1)->text(), "5");

        // A start takes what has been typed so far.
        QString sent;
        p.appliance.answer = [&](auto, auto &) {
            sent = p.Condition(1).Value1() + QString(" %1").arg(p.project.Control(0).NrOfSegments());
            return CoreHasGone();
        };
        p.Panel().StartCapture();
        QCOMPARE(sent, "XXX5 7");
        Retype(p.ValueField(1), "6");
        p.page.MultiCapture()->StartCapture({"first"}, false);
        QCOMPARE(sent, "XXX6 7");
    }

    void ABurstFitsIntoAShallowerCore()
    {
        Page p;
        p.project.Control(0).SetSamplesPerSegment(4096);
        p.project.Unit(0).SetFifoDepth(1024);
        p.page.UpdateCfg(false);
        QCOMPARE(p.Panel().SamplesPerCapture(), 1024);
    }

    void CountsHave64Bits()
    {
        Page p;
        p.appliance.ranges = [](const CaptureRangesRequest &request) {
            CaptureRangesReply reply;
            reply.setSuccess(true);
            reply.setNrOfCaptures(request.getNrOfCaptures());
            reply.setSamplesPerCapture(request.getSamplesPerCapture());
            reply.setTriggerPositionRangeMax(request.getSamplesPerCapture() - 1);
            reply.setTriggerPosition(request.getTriggerPosition());
            return [reply] { return reply; };
        };
        p.page.SessionConnected(true);
        p.Panel().SetTransferMode(1);
        Retype(p.Field("samplesPerSegmentStreaming_lineEdit"), "5,000,000,000\r");
        QCOMPARE(p.project.Control(0).SamplesPerSegment(), 5'000'000'000);
        QVERIFY(p.Panel().WaitForRanges());
        QCOMPARE(p.Panel().findChild<QLabel *>("triggerPositionRange_label")->text(), "0  to  4,999,999,999");
        QTest::keyClick(p.Panel().findChild<QSlider *>(), Qt::Key_End);
        QVERIFY(p.project.Control(0).TriggerPosition() > 4'999'999'990);

        p.Panel().TriggerCounter().SetEnable(true);
        Retype(p.Field("triggerCounter_lineEdit"), "3000000000\r");
        QCOMPARE(p.project.Control(0).TriggerCounterValue(), 2'147'483'647);
        for (const auto &[width, shown] : {std::pair{8, "256"}, {0, ""}, {32, "2147483647"}}) {
            p.project.Unit(0).SetCounterWidth(width);
            p.page.UpdateCfg(false);
            QCOMPARE(p.Field("triggerCounter_lineEdit")->text(), shown);
            QCOMPARE(p.Panel().TriggerCounter().Enable(), width > 0);
        }
    }

    void TabsFollowTheUnits()
    {
        Page p;
        p.And().AddSignals(QStringList{"word"});
        p.project.MakeArchive(true);
        Retype(p.ValueField(0), "5");
        QLineEdit *const halfTyped = p.ValueField(0);
        p.project.Debugged().coreInsertion.CaptureUnits()->RemoveCaptureUnit(&p.project.Unit(0));
        p.project.FollowUnits();
        p.page.Rebind();
        emit halfTyped->editingFinished(); // its condition is gone
        QCOMPARE(p.page.SelectCaptureUnitByName("first"), -1);
        QCOMPARE(p.page.SelectCaptureUnitByIndex(2), 2);
        p.And().AddSignals(QStringList{"z"});
        QCOMPARE(p.project.Trigger(1).AndEquation()->NrOfEnabledSignals(), 1);

        p.project.RestoreArchive(0);
        p.project.Debugged().coreInsertion.SetIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        p.page.UpdateCfg(true);
        p.page.SelectCaptureUnitByIndex(1);
        QCOMPARE(p.page.CaptureUnitName(), "first");
        QCOMPARE(p.ValueField(0)->text(), "XXXX");
        QCOMPARE(p.Tab().TriggerAndQualification()->SelectTab(1), -1);
        QCOMPARE(p.Panel().TransferMode(), 1);
        QCOMPARE(p.Panel().SetTransferMode(0), -1);
        p.project.Debugged().coreInsertion.SetIpType(CfgDBCoreInsertion::StandardIp);
        p.project.Unit(0).SetStorageQualification(true);
        p.page.UpdateCfg(true);
        QCOMPARE(p.Panel().TransferMode(), 0); // has waited for such a core
        QCOMPARE(p.Tab().TriggerAndQualification()->SelectTab(1), 1);
        QVERIFY(p.Tab().TriggerAndQualification()->Qualification()->isEnabled());
        p.page.LetGo(true);
        p.page.UpdateCfg(true);
        QCOMPARE(p.Tab().TriggerAndQualification()->SelectedTab(), 1);
    }

    /// What still runs has to be stopped before the next core can capture at its place.
    void ACoreShowsNoFormerCapture()
    {
        Page p;
        const CoreId former = p.project.InsertCore();
        CfgDBCaptureUnits &planned = *p.project.Plan().coreInsertion.CaptureUnits();
        planned.RemoveCaptureUnit(planned.CaptureUnitByIndex(0));
        planned.AddCaptureUnit(true)->SetName("first");
        p.project.FollowCaptureUnits();
        const CoreId next = p.project.InsertCore(); // with that behind the others
        const auto load = [&](const CoreId &core) {
            p.page.LetGo(true);
            p.project.LoadCore(core);
            p.page.UpdateCfg(false);
        };
        load(former);
        p.StartOn("second");

        load(next);
        QCOMPARE(p.page.CaptureUnitName(), "second");
        QCOMPARE(p.Panel().Status(), "-");
        p.page.SelectCaptureUnitByIndex(3);
        QCOMPARE(p.page.CaptureUnitName(), "first");
        p.page.SelectCaptureUnitByIndex(2);
        QCOMPARE(p.page.CaptureUnitName(), "third");
        QCOMPARE(p.Panel().Status(), "Waiting for trigger...");
        p.appliance.answer = [&](auto, const CaptureTarget &target) {
            p.appliance.Report(target, CaptureInfo::Done);
            return ZemRes();
        };
        QCOMPARE(p.Panel().StopCapture(), 0);
        QCOMPARE(p.Panel().Status(), "-");
        for (const QLabel *status : p.page.MultiCapture()->findChildren<QLabel *>("statusValue_label"))
            QCOMPARE(status->text(), "-");

        load(former);
        p.page.SelectCaptureUnitByName("second");
        QCOMPARE(p.Panel().Status(), "Done");
    }

    void TheProjectMayGoWhileTheApplianceIsAsked()
    {
        Page p;
        p.StartOn("second");
        quint32 stopped = CaptureTarget::none;
        p.appliance.answer = [&](auto, const CaptureTarget &target) {
            p.page.SetCfg(&p.project);
            p.appliance.LetGo();
            stopped = target.CaptureUnitIndexAt(0);
            return CoreHasGone();
        };
        p.Panel().StopCapture();
        QCOMPARE(stopped, 1);
    }

    void ACoreWaitsForTheProbeEditor()
    {
        Page p;
        const QSignalSpy freed(&p.page, &DesignDebugging::CoreIsFree);
        QVERIFY(!p.page.KeepsCore());
        Click(p.Groups(), "editProbes_pushButton");
        auto *const editor = p.Groups().findChild<DataProbesRemapping *>();
        Click(*editor, "readCfg_pushButton");
        QVERIFY(p.page.KeepsCore());
        editor->findChild<QFileDialog *>()->reject();
        QTest::qWait(0);
        QVERIFY(p.page.KeepsCore() && freed.isEmpty());
        editor->accept();
        EVENTUALLY_EQUAL(freed.size(), 1);
        QVERIFY(!p.page.KeepsCore());
    }

    void RemappingMovesNoBit()
    {
        Page p;
        p.project.AddCondition(1, 0);
        p.project.AddCondition(0, 3);
        p.page.UpdateCfg(false);
        QString name;
        QCOMPARE(p.Groups().MakeBus(2, 2, "n", name), RemapError::AlreadyInBus);
        QCOMPARE(p.Groups().MakeBus(6, 2, "n", name), RemapError::InvalidRow);
        QCOMPARE(p.Groups().SplitBus(0, name), RemapError::NotABus);
        QCOMPARE(p.Groups().Rename(7, "n"), RemapError::InvalidRow);
        QCOMPARE(p.Probes(), unchangedProbes);

        QCOMPARE(p.Groups().Rename(0, "alpha"), 0);
        QCOMPARE(p.Groups().MakeBus(1, 2, "bc", name), 0);
        QCOMPARE(p.Groups().Restore(5, name), 0);
        QCOMPARE(p.Probes(), "alpha,1,0 bc,2,1 bus,8,3 word,16,11 x,1,27 cu0_dg0_Data[1],1,28");
        const QSignalSpy told(&p.page, &DesignDebugging::Log);
        QCOMPARE(p.Groups().Restore(2, name), 0);
        QCOMPARE(name, "cu0_dg0_Trig[3]");
        QCOMPARE(p.And().AllEquationSignals(), QStringList());
        QCOMPARE(told.size(), 1);
        QVERIFY(told[0][0].toString().contains("condition on bus was removed"));
        QCOMPARE(p.Groups().SplitBus(10, name), 0);
        QVERIFY(p.Probes().contains("word[0],1,11 word[1],1,12"));
        QCOMPARE(p.Groups().MakeBus(25, 2, "mixed", name), RemapError::InvalidRow);
        p.page.SelectCaptureUnitByName("second"); // shares the probe
        QCOMPARE(p.And().AllEquationSignals(), QStringList{"alpha"});
    }

    void ANameBelongsToOneProbeOfAGroup()
    {
        Page p;
        QString name;
        QCOMPARE(p.Groups().Rename(0, "b"), 0);
        QVERIFY2(p.Probes().startsWith("b,1,0 b_2,1,1 c,1,2"), qPrintable(p.Probes()));
        QCOMPARE(p.Groups().Rename(1, "a"), 0); // a script that names all of them anew meets no obstacle
        QVERIFY2(p.Probes().startsWith("b,1,0 a,1,1 c,1,2"), qPrintable(p.Probes()));
        QCOMPARE(p.Groups().MakeBus(0, 2, "word", name), 0);
        QCOMPARE(p.Groups().Rename(2, "bits[7..0]"), 0);
        QCOMPARE(p.Groups().Rename(1, "bits[7..0]"), 0);
        QVERIFY2(p.Probes().startsWith("word,2,0 bits[7..0],1,2 bits_2[7..0],8,3 word_2,16,11"),
                 qPrintable(p.Probes()));
    }

    void RestoredBitsAreNamedAfterTheirPins()
    {
        DebugProject project;
        project.AddUnit("unit", {{{"state", 2}, {"valid", 1, false}, {"zero", 1}}});
        EditedProbes core{project.Plan(), true};
        RemapDataGroupModel probes(core, 0, 0);
        probes.Restore({0, 1, 2});
        QStringList names;
        for (int row = 0; row < probes.rowCount(); ++row)
            names += probes.Name(row).section('_', 2);
        QCOMPARE(names.join(' '), "Trig[0] Trig[1] Data[0] Trig[2]");
    }

    void RtlGroupsShareNoNewProbe()
    {
        Page p;
        QString name;
        QCOMPARE(p.Groups().SplitBus(3, name), 0);
        p.page.SelectCaptureUnitByName("second");
        QCOMPARE(p.Groups().SplitBus(1, name), 0);
        QCOMPARE(p.Groups().Rename(1, "mine"), 0);
        QVERIFY2(p.Probes().startsWith("a,1,0 mine,1,1 bus[1],1,2"), qPrintable(p.Probes()));
        p.page.SelectCaptureUnitByName("first");
        QVERIFY2(p.Probes().contains("bus[0],1,3 bus[1],1,4"), qPrintable(p.Probes()));
    }

    void TheDialogWorksOnACopy()
    {
        Page p;
        for (const char *end : {"cancel_pushButton", "done_pushButton"}) {
            QCOMPARE(p.Probes(), unchangedProbes);
            Click(p.Groups(), "editProbes_pushButton");
            const auto &dialog = *p.Groups().findChild<DataProbesRemapping *>();
            RemapDataGroupTable &table = *dialog.CurrentDataGroupTable();
            const auto select = [&](int row) {
                table.selectionModel()->select(table.model()->index(row, 0),
                                               QItemSelectionModel::Toggle | QItemSelectionModel::Rows);
            };
            select(0);
            select(2);
            QVERIFY(!dialog.findChild<QPushButton *>("makeBus_pushButton")->isEnabled());
            QVERIFY(dialog.findChild<QLabel *>("userFeedback_label")->text().contains("Warning : Bits must"));
            select(1);
            Click(dialog, "makeBus_pushButton");
            Click(dialog, end);
        }
        QVERIFY2(p.Probes().startsWith("a[2..0],3,0 bus,8,3"), qPrintable(p.Probes()));
    }

    void TheDialogTellsHowManyRowsAreSelected()
    {
        Page p;
        Click(p.Groups(), "editProbes_pushButton");
        auto &dialog = *p.Groups().findChild<DataProbesRemapping *>();
        const auto told = [&] { return dialog.findChild<QLabel *>("userFeedback_label")->text(); };
        dialog.SetdataGroup(1);
        QVERIFY(told().startsWith("Select one or more probes"));
        dialog.CurrentDataGroupTable()->selectRow(0);
        QCOMPARE(told(), "Number of selected rows : 1");
        dialog.SetdataGroup(0);
        QCOMPARE(told(), "Number of selected rows : 0");
        dialog.SetdataGroup(1);
        QCOMPARE(told(), "Number of selected rows : 1");
        dialog.CurrentDataGroupTable()->RestoreAll(); // as a file may do it
        QCOMPARE(told(), "Number of selected rows : 0");
    }

    void ABusThatIsSplitAndJoinedKeepsItsName()
    {
        Page p;
        QString name;
        QCOMPARE(p.Groups().MakeBus(0, 3, "phase[6..4]", name), 0);
        QCOMPARE(p.Groups().SplitBus(0, name), 0);
        QVERIFY2(p.Probes().startsWith("phase[4],1,0 phase[5],1,1 phase[6],1,2"), qPrintable(p.Probes()));
        Click(p.Groups(), "editProbes_pushButton");
        const auto &dialog = *p.Groups().findChild<DataProbesRemapping *>();
        dialog.CurrentDataGroupTable()->selectionModel()->select(
            {dialog.CurrentDataGroupTable()->model()->index(0, 0),
             dialog.CurrentDataGroupTable()->model()->index(2, 0)},
            QItemSelectionModel::Select | QItemSelectionModel::Rows);
        Click(dialog, "makeBus_pushButton");
        Click(dialog, "done_pushButton");
        QVERIFY2(p.Probes().startsWith("phase[6..4],3,0"), qPrintable(p.Probes()));
    }

    void RunsRemappingFiles_data()
    {
        QTest::addColumn<QString>("json"); // ' for "
        QTest::addColumn<int>("code");     // without 0x80010000
        QTest::addColumn<QString>("text"); // a part of the message, or of the probes afterwards
        const auto actions = [](const QString &list) { return "{'ruvir_actions': [" + list + "]}"; };
        const auto bus = [](const char *first, const char *last) {
            return QString("{'make_bus': {'first_ruvir': '%1', 'last_ruvir': '%2', 'name': 'n'}}")
                .arg(first, last);
        };
        const auto units = [](const QString &unit, const QString &group) {
            return QString("{'capture_units': [{'name': %1, 'data_groups': [{'name': %2, 'ruvir_actions': "
                           "[1]}]}]}")
                .arg(unit, group);
        };
        const QString renameY = "{'rename': {'ruvir': 'y', 'name': 'why'}}, ";
        QTest::newRow("round the end")
            << actions(renameY + "{}, " + bus("a", "c")) << 0 << "n,3,0 bus,8,3 word,16,11 x,1,27 why";
        QTest::newRow("after a probe of the bus")
            << actions("{'rename': {'ruvir': 'b', 'name': 'bee'}}, " + bus("a", "c")) << 0x78C
            << "last probe \"c\" was found before";
        QTest::newRow("reset") << actions("{'reset': true}, " + bus("cu0_dg0_Data[0]", "cu0_dg0_Data[1]"))
                               << 0 << "Trig[26],1,26 n,2,27";
        QTest::newRow("no JSON") << "{" << 0x705 << "Invalid JSON file.";
        QTest::newRow("no object") << "[]" << 0x783 << "The first key";
        QTest::newRow("two keys") << "{'a': 1, 'b': 2}" << 0x786 << "exactly one key";
        QTest::newRow("name is no text")
            << units("1", "'g'") << 0x783 << "\"name\" key for a capture unit must be a string.";
        QTest::newRow("empty name") << units("'first'", "''") << 0x783
                                    << "No \"name\" key found for one of the data groups.";
        QTest::newRow("two actions") << actions("{'reset': true, 'rename': {}}") << 0x786
                                     << "2 actions (rename, reset).";
        QTest::newRow("unknown action") << actions("{'Reset': true}") << 0x784 << "command Reset.";
        QTest::newRow("reset of a text") << actions("{'reset': 'yes'}") << 0x785 << "but got 'yes'.";
        QTest::newRow("type before key")
            << actions("{'rename': {'x': 1}}") << 0x788 << "key x, but got type number.";
        QTest::newRow("missing") << actions("{'rename': {'name': 'n'}}") << 0x78A
                                 << "field 'probe' in action 'rename'.";
        QTest::newRow("unknown unit") << units("'u'", "'g'") << 0x78D << "\"u\" not found.";
        QTest::newRow("unknown group") << units("'second'", "'g'") << 0x78F << "for capture unit \"second\".";
        QTest::newRow("one probe") << actions(renameY + bus("a", "a")) << 0x78B
                                   << "Ruvir 'a' not found for data group \"Data Group 1\"";
        QTest::newRow("backwards") << actions(bus("c", "a")) << 0x78C << "last probe \"a\" was found before";
        QTest::newRow("mixed") << actions(bus("c", "x")) << 0x790 << "is a trigger while";
        QTest::newRow("bus within") << actions(bus("c", "bus")) << 0x703 << "already part of a bus.";
    }
    void RunsRemappingFiles()
    {
        QFETCH(QString, json);
        QFETCH(int, code);
        QFETCH(QString, text);
        const QTemporaryDir folder;
        QVERIFY(ReplaceFile(folder.filePath("a.pcf"), json.replace('\'', '"').toUtf8()));
        Page p;
        ZemRes result = p.Groups().RenameProbes("Data Group 1", folder.filePath("a.pcf"));
        QCOMPARE(result.HasError() ? result.ErrAt(0).getErr() - int(0x80010000) : 0, code);
        const QString found = code ? result.getErrMsgs(true) : p.Probes();
        QVERIFY2(found.contains(text), qPrintable(found));
        QCOMPARE(p.Probes() == unchangedProbes, code != 0);
    }
};

QTEST_MAIN(EditorsTest)
#include "editors_test.moc"
