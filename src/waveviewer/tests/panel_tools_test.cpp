#include "waveviewer/interaction/wave_panel_uah.h"
#include "waveviewer/model/dragged_signals.h"

#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/actions/user_action_queue.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/dialogs/analog_wave_cfg.h"
#include "waveviewer/dialogs/create_bus_dialog.h"
#include "waveviewer/dialogs/find_signal.h"
#include "waveviewer/dialogs/find_value.h"
#include "waveviewer/dialogs/rename_dialog.h"
#include "waveviewer/display/marker_view.h"
#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/interaction/drag_and_drop.h"
#include "waveviewer/interaction/panel_command.h"
#include "waveviewer/interaction/panel_dialog.h"
#include "waveviewer/interaction/wave_context_menu.h"
#include "waveviewer/settings/gui_settings_dialog.h"
#include "waveviewer/settings/keyboard_actions_sets.h"
#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"

#include <QCheckBox>
#include <QClipboard>
#include <QColorDialog>
#include <QComboBox>
#include <QDropEvent>
#include <QElapsedTimer>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QPushButton>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
#include <QThreadPool>
#include <QWheelEvent>

/// What a user does with mouse, keys, menu and dialogs, over the real queue.
class PanelToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void SelectsRows_data();
    void SelectsRows();
    void ChangesNothingThatDoesNotFit_data();
    void ChangesNothingThatDoesNotFit();
    void OffersWhatFits_data();
    void OffersWhatFits();
    void AsksForGroupNames();
    void RenamesAndResets();
    void ChangesHeightsAndColors();
    void ScrollsToTheRowsBelowAHighCurve();
    void ACurveGoesByTheRadixOfItsRange();
    void CopiesNamesAndValues();
    void CreatesABus();
    void CreatesABusOfBitsOnly();
    void UnfoldsABusByTheMouse();
    void LocksAMarkerAgainstTheMouse();
    void MarkerSnapsToTransitions_data();
    void MarkerSnapsToTransitions();
    void RefusesTooManyMarkers();
    void MarkersLeaveRoomForWaves();
    void MarkersFollowEachOther();
    void ShowsTriggersWhereTheyAre();
    void FindsSignals_data();
    void FindsSignals();
    void FindsSignalsInFoldedGroups();
    void FindsAValueAndEndsWithItsDialog();
    void TurnsTheWheel_data();
    void TurnsTheWheel();
    void DrawsAZoomRectangle();
    void TakesOnlyItsOwnDrops_data();
    void TakesOnlyItsOwnDrops();
    void DialogsCloseWithTheDatabase();
    void TakesRandomInput_data();
    void TakesRandomInput();

private:
    bool Open(quint64 samples, quint64 captures = 1, quint64 trigger = 0);
    /// Waits until everything that was asked for is done and on the screen.
    void Settle();
    void Do(const QString &command);
    void Select(const QStringList &names);
    QString Selected() const;
    QString Rows() const { return RowsText(*panel->GetWavesCfg()).remove("top/"); }
    /// In the name column.
    QPoint PlaceOf(const QString &name) const;
    QWidget *Names() const { return panel->GetNameView()->Canvas(); }
    QWidget *Waves() const { return panel->GetWaveView()->Canvas(); }
    int ColumnOf(quint64 sample) const
    {
        return panel->GetPicture().samples.Column(sample, Waves()->width());
    }
    quint64 Marker() const { return panel->GetMarkers()->GetCurrentSample().value(); }
    template <typename Dialog>
    Dialog *Shown() const
    {
        for (Dialog *dialog : panel->findChildren<Dialog *>())
            if (dialog->isVisible())
                return dialog;
        return nullptr;
    }

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<UiLocker> locker;
    std::unique_ptr<WavePanel> panel;
    std::unique_ptr<WavePanelUah> uah;
    std::unique_ptr<UserActionQueue> queue;
};

void PanelToolsTest::init()
{
    WorkFor::SetBoxes(false);
    KorvanPersistentSettings::GetInstance()->clear();
    KorvanPersistentSettings::GetInstance()->ApplySettings();
    folder = std::make_unique<QTemporaryDir>();
    locker = std::make_unique<UiLocker>([](UiFeatures, bool) {});
    panel = std::make_unique<WavePanel>(locker.get());
    uah = std::make_unique<WavePanelUah>(panel.get());
    queue = std::make_unique<UserActionQueue>(uah.get());
    connect(panel.get(), &WavePanel::UserActionEvent, queue.get(), &UserActionQueue::Add,
            Qt::DirectConnection);
    panel->resize(900, 400);
    panel->show();
    QVERIFY(Open(300));
}

void PanelToolsTest::cleanup()
{
    queue.reset();
    panel->WaitIdleAndDisable();
    uah.reset();
    panel.reset();
}

bool PanelToolsTest::Open(quint64 samples, quint64 captures, quint64 trigger)
{
    const QString database = folder->filePath(QString("small%1.sdf").arg(samples));
    const bool open =
        WriteSmallDatabase(database, samples, captures, trigger) && panel->LoadFile(database) == 0;
    Settle();
    return open;
}

void PanelToolsTest::Settle()
{
    QCoreApplication::processEvents(); // dialogs show up and close
    const HandOver done;
    ContinueLater(panel.get(), [done] { done.MarkDone(); });
    done.Wait();
    panel->WaitIdle();
    QCoreApplication::processEvents();
}

void PanelToolsTest::Do(const QString &command)
{
    emit panel->UserActionEvent(MakeCommand(command).release());
    Settle();
}

void PanelToolsTest::Select(const QStringList &names)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    for (CfgObject *row : panel->GetWavesCfg()->Objects())
        row->setSelected(names.contains(row->getName().remove("top/")));
}

QString PanelToolsTest::Selected() const
{
    QStringList names;
    for (const CfgObject *row : panel->GetWavesCfg()->SelectedObjects())
        names.append(row->getName().remove("top/"));
    return names.join(' ');
}

QPoint PanelToolsTest::PlaceOf(const QString &name) const
{
    for (const LabelRow &row : panel->GetPicture().names)
        if (row.text == "top/" + name || row.text == name)
            return {row.TextStart() + 5, row.top + row.height / 2};
    return {5, Names()->height() - 5}; // below all rows
}

void PanelToolsTest::SelectsRows_data()
{
    QTest::addColumn<QString>("clicks"); // + with Control, - with Shift, ! with both
    QTest::addColumn<QString>("selected");
    QTest::newRow("one") << "a b"
                         << "b";
    QTest::newRow("one of several") << "a +c c"
                                    << "c";
    QTest::newRow("more") << "b +d"
                          << "b d";
    QTest::newRow("less") << "b +d +b"
                          << "d";
    QTest::newRow("range") << "b -d"
                           << "b c d";
    QTest::newRow("range from the same row") << "b -d -clk"
                                             << "clk a b";
    QTest::newRow("range of one row") << "b -b"
                                      << "b";
    QTest::newRow("no start of a range") << "b +b -d"
                                         << "d";
    QTest::newRow("other modifiers") << "b !d"
                                     << "b";
    QTest::newRow("below the rows") << "b nothing"
                                    << "";
}

void PanelToolsTest::SelectsRows()
{
    QFETCH(QString, clicks);
    for (QString name : clicks.split(' ')) {
        Qt::KeyboardModifiers modifiers;
        if (name[0] == '+' || name[0] == '!')
            modifiers |= Qt::ControlModifier;
        if (name[0] == '-' || name[0] == '!')
            modifiers |= Qt::ShiftModifier;
        if (modifiers)
            name.remove(0, 1);
        QTest::mouseClick(Names(), Qt::LeftButton, modifiers, PlaceOf(name));
    }
    Settle();
    QTEST(Selected(), "selected");
}

void PanelToolsTest::ChangesNothingThatDoesNotFit_data()
{
    QTest::addColumn<QString>("command");
    QTest::addColumn<QStringList>("selected");
    for (const char *command :
         {"SC_WAVE_RENAME", "SC_WAVE_DELETE", "SC_BUS_CREATE", "SC_BUS_SWAP", "SC_GROUP_CREATE",
          "SC_SEPRATOR_ADD", "SC_COLOR_ALL", "SC_WAVE_HEIGHT", "SC_WAVE_PASTE", "FORMAT_ANALOG"})
        QTest::addRow("%s of nothing", command) << command << QStringList();
    QTest::newRow("split a wave as a group") << "SC_GROUP_SPLIT" << QStringList{"a"};
    QTest::newRow("split a bit") << "SC_BUS_SPLIT" << QStringList{"a"};
    QTest::newRow("swap a bit") << "SC_BUS_SWAP" << QStringList{"a"};
    QTest::newRow("split two buses") << "SC_BUS_SPLIT" << QStringList{"data", "addr"};
    QTest::newRow("a bus of one bit") << "SC_BUS_CREATE" << QStringList{"a", "data"};
}

void PanelToolsTest::ChangesNothingThatDoesNotFit()
{
    QFETCH(QString, command);
    QFETCH(QStringList, selected);
    Select(selected);
    Do(command);
    QVERIFY(!Shown<QDialog>());
    QCOMPARE(Rows(), "clk a b c d data addr");
}

void PanelToolsTest::OffersWhatFits_data()
{
    QTest::addColumn<QStringList>("selected");
    QTest::addColumn<QString>("enabled"); // of those below
    QTest::newRow("nothing") << QStringList() << "";
    QTest::newRow("a bus") << QStringList{"addr"} << "FORMAT_ANALOG SC_BUS_SPLIT SC_RADIX_BIN";
    QTest::newRow("two bits") << QStringList{"a", "b"} << "SC_BUS_CREATE SC_RADIX_BIN SC_WAVE_SWAP";
    QTest::newRow("two unlike buses") << QStringList{"data", "addr"} << "SC_RADIX_BIN SC_WAVE_SWAP";
}

void PanelToolsTest::OffersWhatFits()
{
    QFETCH(QStringList, selected);
    Select(selected);
    const WaveContextMenu menu(*panel->GetWavesCfg());
    QStringList enabled;
    for (const char *command :
         {"FORMAT_ANALOG", "SC_BUS_CREATE", "SC_BUS_SPLIT", "SC_GROUP_SPLIT", "SC_RADIX_BIN", "SC_WAVE_SWAP"})
        if (const auto *action = menu.findChild<QAction *>(command); action && action->isEnabled())
            enabled.append(command);
    QTEST(enabled.join(' '), "enabled");
}

void PanelToolsTest::AsksForGroupNames()
{
    const auto answer = [this](const QString &text, bool accept) {
        auto *dialog = Shown<QInputDialog>();
        QVERIFY(dialog);
        dialog->setTextValue(text);
        accept ? dialog->accept() : dialog->reject();
        Settle();
    };
    Select({"a", "c"});
    Do("SC_GROUP_CREATE");
    answer("group", false);
    Do("SC_SEPRATOR_ADD");
    answer("text", false);
    Do("SC_SEPRATOR_ADD");
    answer("", true);
    QCOMPARE(Rows(), "clk a b c d data addr");

    Do("SC_SEPRATOR_ADD");
    answer("text", true);
    Do("SC_GROUP_CREATE");
    answer("", true);
    QCOMPARE(Rows(), "clk (a c) -text- b d data addr");
    Select({""});
    Do("SC_GROUP_SPLIT");
    QCOMPARE(Rows(), "clk a c -text- b d data addr");
}

void PanelToolsTest::RenamesAndResets()
{
    Select({"a"});
    Do("SC_WAVE_RENAME");
    Shown<RenameDialog>()->setTextValue("new");
    Shown<RenameDialog>()->accept();
    Settle();
    QCOMPARE(Rows(), "clk new b c d data addr");
    Do("SC_WAVE_RENAME");
    Shown<RenameDialog>()->setTextValue("");
    Shown<RenameDialog>()->accept();
    Settle();
    QCOMPARE(Rows(), "clk new b c d data addr");
    Do("SC_WAVE_RENAME");
    Shown<RenameDialog>()->findChild<QPushButton *>("action_pushButton")->click();
    Settle();
    QCOMPARE(Rows(), "clk a b c d data addr");

    // Of several rows the one clicked last, as for the menu.
    QTest::mouseClick(Names(), Qt::RightButton, {}, PlaceOf("c"));
    Settle();
    delete QApplication::activePopupWidget();
    Do("SC_WAVE_RENAME");
    QCOMPARE(Selected(), "a c");
    QCOMPARE(Shown<RenameDialog>()->textValue(), "top/c");
}

void PanelToolsTest::ChangesHeightsAndColors()
{
    const auto rows = [this] { return panel->GetPicture().names; };
    const int before = rows().first().height;
    Select({"a", "data"});
    Do("SC_WAVE_HEIGHT");
    QCOMPARE(Shown<QInputDialog>()->intValue(), 18);
    Shown<QInputDialog>()->setIntValue(40);
    Shown<QInputDialog>()->accept();
    Settle();
    Do("SC_COLOR_NAME");
    Shown<QColorDialog>()->setCurrentColor(Qt::red);
    Shown<QColorDialog>()->accept();
    Settle();
    for (const LabelRow &row : rows()) {
        const bool selected = row.text == "top/a" || row.text == "top/data";
        QCOMPARE(row.height, selected ? 40 : before);
        QCOMPARE(row.color, QColor(selected ? Qt::red : Qt::white));
    }

    Do("SC_WAVE_HEIGHT");
    Shown<QInputDialog>()->setIntValue(0);
    Shown<QInputDialog>()->accept();
    Settle();
    QTest::mouseClick(Names(), Qt::LeftButton, {}, PlaceOf("data")); // it can still be found
    Settle();
    QCOMPARE(Selected(), "data");
}

void PanelToolsTest::ScrollsToTheRowsBelowAHighCurve()
{
    Select({"data"});
    Do("FORMAT_ANALOG");
    auto *dialog = Shown<AnalogWaveCfg>();
    dialog->findChild<QLineEdit *>("HeightInPixels_lineEdit")->setText("1000");
    dialog->accept();
    Settle();
    panel->VScrollBottom();
    Settle();
    QCOMPARE(panel->GetPicture().names.last().text, "top/addr");
    Do("FORMAT_LITERAL");
    QCOMPARE(panel->GetPicture().names.first().text, "top/clk"); // everything fits again
}

void PanelToolsTest::ACurveGoesByTheRadixOfItsRange()
{
    const auto curve = [this] { return panel->GetPicture().waves.last().image; };
    Select({"addr"});
    Do("FORMAT_ANALOG");
    Shown<AnalogWaveCfg>()->accept();
    Settle();
    const QImage automatic = curve();
    Do("SC_RADIX_TWOS_COMPLEMENT");
    QVERIFY(curve() != automatic);
    Do("FORMAT_ANALOG");
    const auto range = [this] {
        auto *dialog = Shown<AnalogWaveCfg>();
        return dialog->findChild<QLineEdit *>("RangeMinimumValue_lineEdit")->text() + " to " +
               dialog->findChild<QLineEdit *>("RangeMaximumValue_lineEdit")->text();
    };
    Shown<AnalogWaveCfg>()->findChild<QCheckBox *>("RangeAutomatic_checkBox")->setChecked(false);
    Shown<AnalogWaveCfg>()->findChild<QLineEdit *>("RangeMinimumValue_lineEdit")->setText("-20");
    Shown<AnalogWaveCfg>()->findChild<QLineEdit *>("RangeMaximumValue_lineEdit")->setText("20");
    Shown<AnalogWaveCfg>()->accept();
    Settle();
    const QImage fixed = curve();
    Do("SC_RADIX_HEX");
    QCOMPARE(panel->GetPicture().values.last().text, "00");
    QCOMPARE(curve(), fixed);
    Do("FORMAT_ANALOG");
    QCOMPARE(range(), "-20 to 20");
    Shown<AnalogWaveCfg>()->reject(); // which leaves all as it is
    Settle();
    QCOMPARE(panel->GetPicture().values.last().text, "00");
    QCOMPARE(curve(), fixed);
    Do("FORMAT_ANALOG");
    Shown<AnalogWaveCfg>()->findChild<QCheckBox *>("RangeAutomatic_checkBox")->setChecked(true);
    Shown<AnalogWaveCfg>()->accept();
    Settle();
    QCOMPARE(panel->GetPicture().values.last().text, "0"); // both go by the radix that the dialog has shown
}

void PanelToolsTest::CopiesNamesAndValues()
{
    Select({"a", "data"});
    Do("SC_RADIX_BIN");
    Do("SC_COPY_NAME_AND_VALUE");
    QCOMPARE(QGuiApplication::clipboard()->text(), "top/a, 0\ntop/data, 0100\n"); // at sample 149

    panel->resize(900, 150); // now data is out of view
    Settle();
    panel->GetMarkers()->MoveCurrentToSample(200);
    Do("SC_COPY_VALUE");
    QCOMPARE(QGuiApplication::clipboard()->text(), "0\n0110\n");
}

void PanelToolsTest::CreatesABus()
{
    Select({"clk", "a", "b"}); // bits 0 to 2 of the sample number
    panel->GetMarkers()->MoveCurrentToSample(0b001);
    Do("SC_BUS_CREATE");
    Shown<CreateBusDialog>()->findChild<QComboBox *>()->setCurrentIndex(
        KorvanPersistentSettings::SwappedList);
    Shown<CreateBusDialog>()->findChild<QCheckBox *>()->click();
    Shown<CreateBusDialog>()->reject(); // nothing of this counts
    Settle();
    const auto create = [this](int order, const QString &name) {
        Do("SC_BUS_CREATE");
        auto *dialog = Shown<CreateBusDialog>();
        QVERIFY(dialog);
        auto *orders = dialog->findChild<QComboBox *>("signalOrder_comboBox");
        QCOMPARE(orders->currentIndex(), int(KorvanPersistentSettings::OriginalList));
        orders->setCurrentIndex(order);
        if (!name.isEmpty())
            dialog->findChild<QLineEdit *>("busName_lineEdit")->setText(name);
        dialog->accept();
        Settle();
    };
    create(KorvanPersistentSettings::OriginalList, {});
    QCOMPARE(Rows(), "clk[2..0]{clk a b} c d data addr");
    QCOMPARE(panel->GetPicture().values.first().text, "4"); // clk is the highest bit

    Select({"c", "d"});
    create(KorvanPersistentSettings::SwappedList, "x");
    QCOMPARE(Rows(), "clk[2..0]{clk a b} x[1..0]{d c} data addr");
}

void PanelToolsTest::CreatesABusOfBitsOnly()
{
    KorvanPersistentSettings::GetInstance()->setShowBusSignalOrderDialog(false);
    Select({"a", "b", "data"});
    Do("SC_BUS_CREATE");
    QVERIFY(!Shown<QDialog>());
    QCOMPARE(Rows(), "clk a[1..0]{a b} c d data addr");
    Select({"a[1..0]"});
    Do("SC_BUS_SPLIT");
    QCOMPARE(Rows(), "clk a b c d data addr");

    GuiSettingsDialog().findChild<QCheckBox *>("askForOrder_checkBox")->click();
    Select({"a", "b"});
    Do("SC_BUS_CREATE");
    QVERIFY(Shown<CreateBusDialog>());
}

void PanelToolsTest::UnfoldsABusByTheMouse()
{
    const QPoint expander = {5, PlaceOf("data").y()};
    for (const char *rows : {"clk a b c d data[data[3] data[2] data[1] data[0]] addr",
                             "clk a b c d data{data[3] data[2] data[1] data[0]} addr"}) {
        QTest::mouseClick(Names(), Qt::LeftButton, {}, expander);
        Settle();
        QCOMPARE(Rows(), rows);
        QCOMPARE(Selected(), "data");
    }
    locker->Lock(UiFeatures::Edit); // nobody holds it
}

void PanelToolsTest::LocksAMarkerAgainstTheMouse()
{
    panel->GetMarkers()->MoveCurrentToSample(101);
    Do("SC_ZOOM_FULL");
    emit panel->UserActionEvent(
        new UserAction(UserAction::FromWavePane, UserAction::LockMarker, UserAction::WorkerThread));
    QTest::mouseClick(Waves(), Qt::LeftButton, {}, {ColumnOf(101) + 1, 50});
    QTest::mouseClick(Waves(), Qt::LeftButton, {}, {ColumnOf(200), 50});
    Settle();
    QCOMPARE(Marker(), 101U);
    Select({"d"}); // changes every 16 samples
    Do("SC_FIND_TRANSITION_ANY_EDGE_FORWARDS");
    QCOMPARE(Marker(), 112U);
    emit panel->UserActionEvent(
        new UserAction(UserAction::FromWavePane, UserAction::LockMarker, UserAction::WorkerThread));
    QTest::mouseClick(Waves(), Qt::LeftButton, {}, {ColumnOf(200), 50});
    Settle();
    QCOMPARE(Marker(), 200U);
}

void PanelToolsTest::MarkerSnapsToTransitions_data()
{
    QTest::addColumn<QString>("selected");
    QTest::addColumn<int>("distance"); // of the click from sample 128, in pixels
    QTest::addColumn<bool>("snaps");
    QTest::newRow("10 pixels before") << "addr" << -10 << true;
    QTest::newRow("11 pixels before") << "addr" << -11 << false;
    QTest::newRow("10 pixels behind") << "addr" << 10 << true;
    QTest::newRow("at it") << "addr" << 0 << true;
    QTest::newRow("nothing selected") << "" << 5 << false;
}

void PanelToolsTest::MarkerSnapsToTransitions()
{
    QFETCH(QString, selected);
    QFETCH(int, distance);
    QFETCH(bool, snaps);
    QVERIFY(Open(1001)); // addr changes at 512
    Select({selected});
    const QPoint place(ColumnOf(512) + distance, 50);
    QTest::mousePress(Waves(), Qt::LeftButton, {}, place);
    QTest::mouseMove(Waves(), place + QPoint(1, 1)); // an unsteady hand
    Settle();
    QCOMPARE(Marker() == 512, snaps);
}

void PanelToolsTest::RefusesTooManyMarkers()
{
    for (size_t i = 1; i <= WaveMarkers::maxMarkers; ++i)
        emit panel->UserActionEvent(new UserAction(UserAction::FromWavePane, UserAction::AddMarker,
                                                   i % 2 ? UserAction::GuiThread : UserAction::WorkerThread));
    Settle();
    // Equal requests that wait together count once.
    while (panel->GetMarkers()->AddMarker(1))
        ;
    const WorkFor user(WorkFor::Click); // is told, though a script has left the boxes off
    const BoxAnswer box(QMessageBox::Ok);
    emit panel->UserActionEvent(
        new UserAction(UserAction::FromWavePane, UserAction::AddMarker, UserAction::WorkerThread));
    Settle();
    QCOMPARE(panel->GetMarkers()->Markers().size(), WaveMarkers::maxMarkers);
    QCOMPARE(box.text, "The maximum number of 16 markers has been reached.");
}

void PanelToolsTest::MarkersLeaveRoomForWaves()
{
    panel->resize(900, 250);
    for (quint64 sample = 0; panel->GetMarkers()->AddMarker(sample); ++sample)
        ;
    panel->Refresh(RefreshMarkers);
    Settle();
    QCOMPARE(panel->height(), 250);
    QVERIFY(Waves()->height() >= 36);
    EVENTUALLY_EQUAL(Names()->height(), Waves()->height()); // the rows stand in one line

    // The current one, added last, is in view and can be dragged.
    auto *rows = panel->findChild<MarkerView *>();
    QVERIFY(rows->height() >= 2 * MarkerView::rowHeight);
    QTest::mouseClick(rows, Qt::LeftButton, {}, {ColumnOf(250), rows->height() - 5});
    Settle();
    QCOMPARE(Marker(), 250U);
    QCOMPARE(panel->GetMarkers()->Markers().back().sample, 250U);
    QTest::mouseClick(rows, Qt::LeftButton, {}, {ColumnOf(200), rows->height() - MarkerView::rowHeight - 5});
    Settle();
    QCOMPARE(panel->GetMarkers()->Markers()[WaveMarkers::maxMarkers - 2].sample, 200U);

    // A menu is about its row, wherever the markers stand.
    QTest::mouseClick(rows, Qt::RightButton, {}, {ColumnOf(200), rows->height() - 5});
    QCOMPARE(Marker(), 250U);
    delete QApplication::activePopupWidget();
}

void PanelToolsTest::MarkersFollowEachOther()
{
    WaveMarkers *markers = panel->GetMarkers();
    for (const quint64 sample : {50, 100, 100, 200}) // the first one stands at 149
        QVERIFY(markers->AddMarker(sample));
    for (const quint64 sample : {149, 100, 50, 50}) {
        Do("SC_FIND_MARKER_BACKWARDS");
        QCOMPARE(Marker(), sample);
    }
    Do("SC_FIND_MARKER_FORWARDS");
    markers->RemoveCurrentMarker();
    QCOMPARE(Marker(), 149U);
    QCOMPARE(markers->Markers().size(), 4U);
    for (int i = 0; i < 5; ++i)
        markers->RemoveCurrentMarker();
    QCOMPARE(markers->Markers().size(), 1U);
}

void PanelToolsTest::ShowsTriggersWhereTheyAre()
{
    QVERIFY(Open(3000, 3, 100));
    const auto isMarked = [this](quint64 sample) { // by a dotted line below the rows
        const QImage picture = Waves()->grab().toImage();
        const int column = std::min(ColumnOf(sample), picture.width() - 1);
        return picture.pixelColor(column, 200) == Qt::red || picture.pixelColor(column, 201) == Qt::red ||
               picture.pixelColor(column, 202) == Qt::red;
    };
    for (const quint64 trigger : {100, 1100, 2100})
        QVERIFY(isMarked(trigger));
    QVERIFY(!isMarked(1000));
    panel->Zoom(1200, 2500); // the second trigger lies before it
    Settle();
    QVERIFY(!isMarked(1200));
    QVERIFY(isMarked(2100));
}

void PanelToolsTest::FindsSignals_data()
{
    QTest::addColumn<QString>("anchor");
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("forward");
    QTest::addColumn<bool>("wrapAround");
    QTest::addColumn<QString>("found");
    QTest::newRow("the first row") << ""
                                   << "clk" << true << false << "clk";
    QTest::newRow("the last row") << ""
                                  << "addr" << false << false << "addr";
    QTest::newRow("the next one") << "clk"
                                  << "c" << true << false << "c";
    QTest::newRow("round the end") << "data"
                                   << "clk" << true << true << "clk";
    QTest::newRow("not round the end") << "data"
                                       << "clk" << true << false << "";
    QTest::newRow("in small letters only") << ""
                                           << "CLK" << true << true << "";
}

void PanelToolsTest::FindsSignals()
{
    QFETCH(QString, anchor);
    QFETCH(QString, text);
    QFETCH(bool, forward);
    QFETCH(bool, wrapAround);
    if (!anchor.isEmpty())
        QTest::mouseClick(Names(), Qt::LeftButton, {}, PlaceOf(anchor));
    Do("SC_FIND_SIGNAL");
    auto *dialog = Shown<FindSignal>();
    dialog->findChild<QComboBox *>()->setCurrentText(text);
    dialog->findChildren<QCheckBox *>().last()->setChecked(wrapAround);
    dialog->findChild<QPushButton *>(forward ? "findNext_pushButton" : "findPrevious_pushButton")->click();
    Settle();
    QTEST(Selected(), "found");
    QCOMPARE(panel->GetViewPort()->VerticalOffset(), 0);
}

void PanelToolsTest::FindsSignalsInFoldedGroups()
{
    panel->resize(900, 150); // too low for all rows
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        WavesCfg *cfg = panel->GetWavesCfg();
        ObjectReorder reorder(cfg);
        GroupCfg *inner =
            reorder.MakeGroup("inner", {FindWave(*cfg, "top/data"), FindWave(*cfg, "top/addr")});
        GroupCfg *outer = reorder.MakeGroup("outer", {inner});
        bool written = false;
        QCOMPARE(WavesCfgAction::ExpandBus(cfg, FindWave(*cfg, "top/addr"), nullptr, written), 0);
        inner->setExpanded(false);
        outer->setExpanded(false);
        cfg->UpdateObjects();
    }
    panel->Refresh(RefreshGroups);
    Settle();
    QVERIFY(WaveSelection(panel.get()).Find("addr", true));
    Settle();
    QCOMPARE(Selected(), "addr");
    QCOMPARE(panel->GetPicture().names.last().text, "top/addr"); // scrolled to it
    QVERIFY(!WaveSelection(panel.get()).Find("addr[3]", true));  // its bits are folded
}

void PanelToolsTest::FindsAValueAndEndsWithItsDialog()
{
    QThreadPool::globalInstance()->setMaxThreadCount(1); // as with one processor
    QVERIFY(Open(1'000'000));
    panel->GetMarkers()->MoveCurrentToSample(0);
    Select({"data"});
    Do("SC_FIND_VALUE");
    auto *dialog = Shown<FindValue>();
    dialog->findChild<QLineEdit *>()->setText("a");
    auto *next = dialog->findChild<QPushButton *>("findNext_pushButton");
    next->setFocus();
    next->click();
    EVENTUALLY_EQUAL(Marker(), 320U);
    QVERIFY(next->hasFocus()); // the next one is a key away

    QTest::mouseClick(Names(), Qt::LeftButton, {}, PlaceOf("clk"));
    EVENTUALLY_EQUAL(dialog->findChild<QLabel *>("selectedSignals_label")->text(), "top/clk");
    dialog->findChild<QLineEdit *>()->setText("no such value");
    next->click();
    next->click(); // one at a time
    delete dialog;
    Settle();
    QCOMPARE(Marker(), 320U);

    Select({});
    Do("SC_FIND_VALUE");
    dialog = Shown<FindValue>();
    dialog->findChild<QPushButton *>("findNext_pushButton")->click();
    const QList<QLabel *> labels = dialog->findChildren<QLabel *>();
    QVERIFY(std::ranges::find(labels, "No signal is selected.", &QLabel::text) != labels.end());
    delete dialog;

    panel->GetMarkers()->RemoveAllMarkers();
    Do("SC_FIND_VALUE");
    QVERIFY(!Shown<FindValue>()); // a search has to start somewhere
}

void PanelToolsTest::TurnsTheWheel_data()
{
    QTest::addColumn<bool>("onWaves");
    QTest::addColumn<QPoint>("angle");
    QTest::addColumn<int>("modifiers");
    QTest::addColumn<quint64>("first"); // of the samples in view, which are 100 to 200
    QTest::addColumn<bool>("scrolled"); // downwards
    const int none = Qt::NoModifier;
    QTest::newRow("downwards") << true << QPoint(0, -120) << none << 100ULL << true;
    QTest::newRow("half a step") << true << QPoint(0, -60) << none << 100ULL << false;
    QTest::newRow("sideways") << true << QPoint(-120, 0) << none << 110ULL << false;
    QTest::newRow("sideways on names") << false << QPoint(-120, 0) << none << 100ULL << false;
    QTest::newRow("with Shift") << true << QPoint(0, 120) << int(Qt::ShiftModifier) << 90ULL << false;
    QTest::newRow("with Control") << true << QPoint(0, -120) << int(Qt::ControlModifier) << 50ULL << false;
}

void PanelToolsTest::TurnsTheWheel()
{
    QFETCH(bool, onWaves);
    QFETCH(QPoint, angle);
    QFETCH(int, modifiers);
    panel->resize(900, 200); // not all rows fit
    Settle();
    panel->Zoom(100, 200);
    QWidget *canvas = onWaves ? Waves() : Names();
    const QPoint place(20, 20);
    QWheelEvent event(place, canvas->mapToGlobal(place), {}, angle, Qt::NoButton,
                      Qt::KeyboardModifiers(modifiers), Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(canvas, &event);
    Settle();
    QTEST(panel->GetViewPort()->Samples().first, "first");
    QTEST(panel->GetViewPort()->VerticalOffset() > 0, "scrolled");
}

void PanelToolsTest::DrawsAZoomRectangle()
{
    const int from = ColumnOf(200);
    const int to = ColumnOf(100);
    QTest::mousePress(Waves(), Qt::LeftButton, Qt::ControlModifier, {from, 20});
    QTest::mouseRelease(Waves(), Qt::LeftButton, Qt::ControlModifier, {to, 60});
    Settle();
    QVERIFY((panel->GetPicture().samples == SampleRange{100, 200}));
    QCOMPARE(Selected(), "");
    QTest::mouseClick(Waves(), Qt::MiddleButton, {}, {from, 20}); // no rectangle
    Do("SC_ZOOM_LAST");
    QVERIFY((panel->GetPicture().samples == SampleRange{0, 299}));
}

void PanelToolsTest::TakesOnlyItsOwnDrops_data()
{
    QTest::addColumn<QString>("format");
    QTest::addColumn<QByteArray>("payload");
    QTest::addColumn<bool>("taken");
    const QByteArray number = QByteArray::number(quintptr(this));
    QTest::newRow("signals") << draggedSignalNames << QByteArray("top/a\ntop/data") << true;
    QTest::newRow("unknown signal") << draggedSignalNames << QByteArray("top/x") << false;
    QTest::newRow("rows of somebody else") << "Korvan_v2/Waves/Move" << number << false;
    QTest::newRow("copies of somebody else") << "Korvan_v2/Waves/Copy" << number << false;
    QTest::newRow("nothing") << "Korvan_v2/Waves/Move" << QByteArray() << false;
}

void PanelToolsTest::TakesOnlyItsOwnDrops()
{
    QFETCH(QString, format);
    QFETCH(QByteArray, payload);
    QFETCH(bool, taken);
    Select({"a", "data"});
    Do("SC_WAVE_DELETE");
    QMimeData data;
    data.setData(format, payload);
    const QPoint place = PlaceOf("c") - QPoint(0, 5); // in its upper half
    QDragEnterEvent enter(place, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(Names(), &enter);
    QDropEvent drop(place, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(Names(), &drop);
    Settle();
    QCOMPARE(Rows(), taken ? "clk b a data c d addr" : "clk b c d addr");
}

void PanelToolsTest::DialogsCloseWithTheDatabase()
{
    Select({"data"});
    for (const char *command : {"SC_WAVE_RENAME", "FORMAT_ANALOG", "SC_GO_TO_SAMPLE", "SC_WAVE_HEIGHT"})
        Do(command);
    QVERIFY(Shown<QDialog>());
    Shown<QDialog>();
    panel->CloseSdfFile();
    Settle();
    QVERIFY(!Shown<QDialog>());
    QVERIFY(Open(300));
    QCOMPARE(Rows(), "clk a b c d data addr");
}

void PanelToolsTest::TakesRandomInput_data()
{
    QTest::addColumn<quint64>("samples");
    for (const quint64 samples : {2, 3, 100'001})
        QTest::addRow("%llu samples", samples) << samples;
}

/// Keys, mouse and answers of dialogs at random. More of them with RANDOM_ACTIONS, and each number gives
/// others.
void PanelToolsTest::TakesRandomInput()
{
    QFETCH(quint64, samples);
    QVERIFY(Open(samples));
    const int actions = std::max(200, qEnvironmentVariableIntValue("RANDOM_ACTIONS"));
    QRandomGenerator random{quint32(actions)};
    QWidget *const canvases[] = {Names(), panel->GetValueView()->Canvas(), Waves()};
    const KeyboardActions keys = KeyboardActionsSets().Selected();
    const Qt::MouseButton buttons[] = {Qt::LeftButton, Qt::LeftButton, Qt::MiddleButton};
    const Qt::KeyboardModifiers modifiers[] = {Qt::NoModifier, Qt::NoModifier, Qt::ControlModifier,
                                               Qt::ShiftModifier};
    const auto anyOf = [&](const auto &list) { return list[random.bounded(int(std::size(list)))]; };
    QElapsedTimer wait;
    wait.start();
    for (int i = 0; i < actions; ++i) {
        QVERIFY2(wait.restart() < 5000, "The user had to wait too long.");
        if (auto *dialog = Shown<QDialog>()) {
            random.bounded(3) == 0 ? dialog->reject() : dialog->accept();
            QCoreApplication::processEvents();
            continue;
        }
        QWidget *canvas = anyOf(canvases);
        const auto anywhere = [&] {
            return QPoint(random.bounded(canvas->width()), random.bounded(std::min(200, canvas->height())));
        };
        if (random.bounded(2) == 0) {
            const QList<QKeySequence> shortcuts = anyOf(keys.actions).shortcuts;
            if (!shortcuts.isEmpty())
                QTest::keyClick(canvas, shortcuts.first()[0].key(), shortcuts.first()[0].keyboardModifiers());
        } else {
            const Qt::MouseButton button = anyOf(buttons);
            const Qt::KeyboardModifiers held = anyOf(modifiers);
            QTest::mousePress(canvas, button, held, anywhere());
            if (canvas == Waves())
                QTest::mouseMove(canvas, anywhere());
            QTest::mouseRelease(canvas, button, held, anywhere());
        }
        if (random.bounded(50) == 0)
            panel->resize(300 + random.bounded(900), 100 + random.bounded(500));
        if (random.bounded(100) == 0)
            panel->ReloadSdfFile();
        if (random.bounded(200) == 0)
            random.bounded(2) == 0 ? panel->CloseSdfFile() : panel->ResetAllSettings();
        if (random.bounded(5) == 0)
            Settle();
        if (panel->GetPicture().names.isEmpty()) // closed, or all rows were deleted
            QVERIFY(Open(samples));
    }
    Settle();
}

QTEST_MAIN(PanelToolsTest)
#include "panel_tools_test.moc"
