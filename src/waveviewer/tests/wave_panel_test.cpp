#include "waveviewer/display/wave_panel.h"

#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/zem_msg_box.h"
#include "signaldb/decoder/value_type.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/captures_band.h"
#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_time_scale.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/exchange/import_intf.h"
#include "waveviewer/exchange/rsdf_file.h"
#include "waveviewer/model/object_reorder.h"
#include "waveviewer/model/waves_cfg_action.h"
#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"

#include <QApplication>
#include <QRandomGenerator>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>
#include <QTimer>

/// The panel in a window, over the real refreshes.
class WavePanelTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void ShowsRowsAndValues();
    void LongNamesGetTheirPlace();
    void OneUnreadableWaveLeavesTheOthers();
    void SignedCurvesKeepTheirSizeWhenZoomedOut();
    void MarksTheTriggersInView();
    void RefusesOtherFiles_data();
    void RefusesOtherFiles();
    void KeepsAFileThatIsBeingWritten();
    void OpensAReferenceToAnAppliance();
    void ZoomsAndGoesBack();
    void ZoomsInAtTheMouse();
    void TimeUnitIsChosenFromAMenu();
    void ComesBackAsItWasLeft();
    void AReloadKeepsThePlace();
    void LoadsAgainWhatWasNamed_data();
    void LoadsAgainWhatWasNamed();
    void ANewCaptureGoesOn_data();
    void ANewCaptureGoesOn();
    void AShorterFileKeepsTheMarkersInside();
    void SaysWhyThereIsNothingToSee();
    void OnlyALoadMovesTheMarkers();
    void EveryRefreshSeesTheRowsOfNow();
    void FindsTheExpanderWhereItIsShown();
    void TakesRandomActions_data();
    void TakesRandomActions();

private:
    int Open(quint64 samples = 300);
    /// Waits until the screen shows all that was asked for.
    void Settle();
    WaveCfg *Wave(const QString &name) { return FindWave(*panel->GetWavesCfg(), name); }
    QStringList Values() const;

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<UiLocker> locker;
    std::unique_ptr<WavePanel> panel;
    QString database;
};

void WavePanelTest::init()
{
    WorkFor::SetBoxes(false);
    folder = std::make_unique<QTemporaryDir>();
    database = folder->filePath("small.sdf");
    locker = std::make_unique<UiLocker>([](UiFeatures, bool) {});
    panel = std::make_unique<WavePanel>(locker.get());
    panel->resize(900, 400);
    panel->show();
}

void WavePanelTest::cleanup()
{
    panel.reset();
    locker.reset();
}

int WavePanelTest::Open(quint64 samples)
{
    if (!WriteSmallDatabase(database, samples, 1, 0, "ns"))
        return -1;
    const int result = panel->LoadFile(database);
    Settle();
    return result;
}

void WavePanelTest::Settle()
{
    panel->WaitIdle();
    QCoreApplication::processEvents();
}

QStringList WavePanelTest::Values() const
{
    QStringList values;
    for (const LabelRow &row : panel->GetPicture().values)
        values.append(row.text);
    return values;
}

void WavePanelTest::ShowsRowsAndValues()
{
    const QSignalSpy changes(panel.get(), &WavePanel::DataBaseChanged);
    QCOMPARE(Open(), 0);
    QCOMPARE(changes.count(), 1);
    QCOMPARE(panel->GetPicture().timeLabel.Unit(), "ns");
    // The marker stands in the middle, at sample 149: 1 0010101 in binary, from the lowest signal on.
    QCOMPARE(Values(), (QStringList{"1", "0", "1", "0", "1", "4", "00"}));

    panel->GetMarkers()->MoveCurrentToSample(0x7b);
    panel->Refresh(RefreshValues);
    Settle();
    QCOMPARE(Values(), (QStringList{"1", "1", "0", "1", "1", "3", "00"}));

    panel->CloseSdfFile();
    Settle();
    QVERIFY(panel->GetPicture().names.isEmpty());
    QVERIFY(!panel->GetPicture().hasDatabase);
    locker->Lock(UiFeatures::Load); // nobody holds it
}

void WavePanelTest::LongNamesGetTheirPlace()
{
    const QString dump = folder->filePath("long.vcd");
    WriteFile(dump, "$var wire 1 a a_register_whose_name_takes_many_words $end\n$enddefinitions $end\n"
                    "#0\n0a\n#9\n1a\n");
    panel->resize(1600, 400);
    QCOMPARE(panel->LoadFile(dump), 0);
    Settle();
    QVERIFY(panel->GetPicture().nameWidth > 150);
    QVERIFY(panel->GetNameView()->Canvas()->width() >= panel->GetPicture().nameWidth);
    // The first picture of the waves fits into what is left.
    QCOMPARE(panel->GetPicture().waves.first().image.width(), panel->GetWaveView()->Canvas()->width());
}

void WavePanelTest::OneUnreadableWaveLeavesTheOthers()
{
    QCOMPARE(Open(), 0);
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        Wave("top/a")->setSignalId(99);
    }
    panel->GetMarkers()->MoveCurrentToSample(1);
    panel->Refresh(RefreshValues);
    Settle();
    QCOMPARE(Values(), (QStringList{"1", "", "0", "0", "0", "0", "00"}));
    const QImage empty = panel->GetPicture().waves[1].image;
    QVERIFY(!empty.isNull());
    QCOMPARE(empty.pixel(10, 10), RowBackground(false).rgb());
}

void WavePanelTest::SignedCurvesKeepTheirSizeWhenZoomedOut()
{
    QCOMPARE(Open(100'001), 0);
    int busId = 0;
    {
        // The clock is the sign, so that all summaries hold both signs.
        const std::lock_guard lock(panel->getRefreshMutex());
        QCOMPARE(panel->GetSdfIntf()->CreateBus({5, 4, 3, 2, 1}, busId, "top/fast", nullptr, nullptr), 0);
    }
    QCOMPARE(panel->ReloadSdfFile(), 0);
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        QVERIFY(panel->GetSdfIntf()->MaxFoldingLevel(quint32(busId)) > 0);
        WaveCfg *wave = Wave("top/data");
        wave->setSignalId(quint32(busId));
        wave->setWidthInBits(5);
        wave->setRadix(RadixTwosComplement);
        wave->setAnalog(true);
        wave->setHeight(60);
    }
    panel->Refresh(RefreshWaveHeight);
    Settle();
    const QImage curve = panel->GetPicture().waves[5].image;
    int height = 0;
    for (int y = 0; y < curve.height(); ++y)
        height += curve.pixel(curve.width() / 2, y) != RowBackground(false).rgb();
    QVERIFY(height > 45);
}

void WavePanelTest::MarksTheTriggersInView()
{
    QVERIFY(WriteSmallDatabase(database, 3000, 3, 100));
    QCOMPARE(panel->LoadFile(database), 0);
    const auto redColumns = [](QWidget *widget, int y) {
        const QImage image = widget->grab().toImage();
        QList<int> columns;
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, y) == Qt::red)
                columns.append(x);
        return columns;
    };
    auto *band = panel->findChild<CapturesBand *>();
    DrawingWidget *canvas = panel->GetWaveView()->Canvas();
    for (const auto &[range, triggers] : std::initializer_list<std::pair<SampleRange, QList<quint64>>>{
             {{0, 2999}, {100, 1100, 2100}}, {{1000, 1999}, {1100}}, {{1200, 1999}, {}}}) {
        panel->Zoom(range.first, range.last);
        Settle();
        QList<int> expected;
        for (const quint64 trigger : triggers)
            expected.append(range.Column(trigger, canvas->width()));
        QCOMPARE(redColumns(band, band->height() - 1), expected); // the tips of the flags
        QCOMPARE(redColumns(canvas, 0), expected);
    }
}

void WavePanelTest::RefusesOtherFiles_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<int>("result");
    QTest::addColumn<QString>("message");
    QTest::newRow("another suffix") << "a.txt" << QByteArray("text") << int(WavePanel::CannotOpen)
                                    << "Files with a .txt suffix are not supported.";
    QTest::newRow("suffix in capitals") << "a.SDF" << QByteArray("text") << int(WavePanel::CannotOpen)
                                        << "Files with a .SDF suffix are not supported.";
    QTest::newRow("no database")
        << "a.sdf" << QByteArray(10'000, 'x') << int(WavePanel::Corrupted)
        << "Database file %1 is corrupted and can't be read.\nIt may also be in use by another program.";
    QTest::newRow("no appliance") << "a.rsdf" << QByteArray("<x/>") << int(WavePanel::NewerVersion)
                                  << "Zembrel Vantel is not connected.";
}

void WavePanelTest::RefusesOtherFiles()
{
    QFETCH(QString, name);
    QFETCH(QByteArray, content);
    QFETCH(QString, message);
    const QString path = folder->filePath(name);
    WriteFile(path, content);

    QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QTEST(panel->LoadFile(path), "result");
    Settle();
    QCOMPARE(messages.count(), 1);
    QCOMPARE(messages.first().first().toString(), message.contains("%1") ? message.arg(path) : message);
    QCOMPARE(panel->LoadFile(folder->filePath("missing.sdf")), int(WavePanel::CannotOpen));
    QCOMPARE(messages.count(), 1);
    locker->Lock(UiFeatures::Load); // nobody holds it
}

void WavePanelTest::KeepsAFileThatIsBeingWritten()
{
    QCOMPARE(Open(), 0);
    const auto setFirstByte = [this](char value) {
        QFile file(database);
        return file.open(QIODevice::ReadWrite) && file.putChar(value);
    };
    QFile file(database);
    QVERIFY(file.open(QIODevice::ReadOnly));
    const QByteArray complete = file.read(1);

    QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QVERIFY(setFirstByte(0));
    QCOMPARE(panel->LoadFile(database), int(WavePanel::Corrupted));
    QCOMPARE(panel->ReloadSdfFile(), int(WavePanel::Corrupted));
    QCOMPARE(messages.count(), 2);
    QVERIFY(setFirstByte(complete[0]));
    QCOMPARE(panel->ReloadSdfFile(), 0);
}

void WavePanelTest::OpensAReferenceToAnAppliance()
{
    QVERIFY(WriteSmallDatabase(database));
    QFile file(database);
    QVERIFY(file.open(QIODevice::ReadOnly));
    VantelStandIn vantel;
    vantel.files["/captures/remote.sdf"] = file.readAll();
    RsdfFile reference;
    reference.setFilePath("/captures/remote.sdf");
    QCOMPARE(reference.WriteFile(folder->filePath("a.rsdf")), 0);

    panel->SetVantelIntf(&vantel);
    QCOMPARE(panel->LoadFile(folder->filePath("a.rsdf")), 0);
    Settle();
    QCOMPARE(Values().size(), 7);
    QCOMPARE(Values().first(), "1");
    panel.reset();
}

void WavePanelTest::ZoomsAndGoesBack()
{
    QCOMPARE(Open(), 0);
    const auto shown = [this] {
        quint64 first = 0;
        quint64 last = 0;
        panel->GetVisibleSamples(first, last);
        return std::pair(first, last);
    };
    QCOMPARE(shown(), std::pair(0ULL, 299ULL));
    panel->Zoom(60, 50);
    QCOMPARE(shown(), std::pair(50ULL, 60ULL));
    panel->ZoomOut();
    QCOMPARE(shown(), std::pair(45ULL, 65ULL));
    panel->CenterOnSample(65);
    QCOMPARE(shown(), std::pair(45ULL, 65ULL));
    panel->CenterOnSample(100);
    QCOMPARE(shown(), std::pair(90ULL, 110ULL));
    panel->CenterOnSample(0);
    QCOMPARE(shown(), std::pair(0ULL, 20ULL));
    panel->ZoomLast();
    QCOMPARE(shown(), std::pair(50ULL, 60ULL));

    for (int i = 0; i < 17; ++i) {
        panel->Zoom(quint64(i), 100);
        panel->StoreZoomPosition();
    }
    for (int i = 0; i < 20; ++i)
        panel->ZoomLast();
    QCOMPARE(shown(), std::pair(1ULL, 100ULL));

    panel->StoreZoomPosition();
    QCOMPARE(Open(10), 0); // the ranges of another database are forgotten
    panel->ZoomLast();
    QCOMPARE(shown(), std::pair(0ULL, 9ULL));
}

void WavePanelTest::ZoomsInAtTheMouse()
{
    QCOMPARE(Open(), 0);
    const QWidget *canvas = panel->GetWaveView()->Canvas();
    const auto zoomIn = [this](const QPoint &mouse) {
        panel->ZoomFull();
        QCursor::setPos(mouse);
        panel->ZoomIn();
        return panel->GetViewPort()->Samples();
    };
    QVERIFY((zoomIn(canvas->mapToGlobal(QPoint(0, 10))) == SampleRange{0, 149}));
    QVERIFY((zoomIn(canvas->mapToGlobal(QPoint(canvas->width() / 2, -100))) == SampleRange{75, 224}));
    QVERIFY((zoomIn(canvas->mapToGlobal(QPoint(-10, 10))) == SampleRange{0, 149}));

    // However often, what is below the mouse stays there.
    for (const int column : {0, canvas->width() - 1}) {
        panel->Zoom(100, 200);
        QCursor::setPos(canvas->mapToGlobal(QPoint(column, 10)));
        for (int i = 0; i < 20; ++i)
            panel->ZoomIn();
        const SampleRange nearest = panel->GetViewPort()->Samples();
        QVERIFY(nearest.Span() < 4);
        QCOMPARE(column == 0 ? nearest.first : nearest.last, column == 0 ? 100U : 200U);
    }
}

void WavePanelTest::TimeUnitIsChosenFromAMenu()
{
    QCOMPARE(Open(), 0);
    QStringList units;
    connect(panel.get(), &WavePanel::UserActionEvent, this, [&](UserAction *action) {
        const std::unique_ptr<UserAction> owned(action);
        if (const auto *unit = dynamic_cast<UserActionTimeUnit *>(action))
            units.append(unit->getUnit());
    });
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return}) {
        QTest::mouseClick(panel->findChild<WaveTimeScaleRuler *>(), Qt::RightButton);
        QWidget *menu = QApplication::activePopupWidget();
        QTest::keyClick(menu, Qt::Key_Down);
        QTest::keyClick(menu, key);
    }
    QCOMPARE(units, QStringList{"s"});

    panel->TimeUnit("us");
    panel->TimeUnit({});
    Settle();
    QCOMPARE(panel->GetPicture().timeLabel.Unit(), "us");
}

void WavePanelTest::ComesBackAsItWasLeft()
{
    QCOMPARE(Open(), 0);
    panel->Zoom(100, 200);
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        ObjectReorder(panel->GetWavesCfg()).Delete({Wave("top/b")});
    }
    panel->GetWavesCfg()->StoreCfg(false);
    panel->Refresh(RefreshWavesMoved);
    panel->CloseSdfFile();
    QCOMPARE(panel->LoadFile(database), 0);
    Settle();
    QCOMPARE(panel->GetPicture().names.size(), 6);
    QVERIFY((panel->GetPicture().samples == SampleRange{100, 200}));

    panel->ResetAllSettings();
    Settle();
    QCOMPARE(panel->GetPicture().names.size(), 7);
}

void WavePanelTest::AReloadKeepsThePlace()
{
    QCOMPARE(Open(), 0);
    panel->resize(900, 150); // too low for all rows
    Settle();
    panel->Zoom(100, 200);
    panel->ZoomFull();
    panel->VScrollBottom();
    const int offset = panel->GetViewPort()->VerticalOffset();
    QVERIFY(offset > 0);

    QCOMPARE(panel->ReloadSdfFile(), 0);
    Settle();
    QCOMPARE(panel->GetViewPort()->VerticalOffset(), offset);
    panel->ZoomLast();
    QVERIFY((panel->GetViewPort()->Samples() == SampleRange{100, 200}));
}

void WavePanelTest::LoadsAgainWhatWasNamed_data()
{
    QTest::addColumn<QString>("name");
    QTest::newRow("capture") << "run_cu0_dg0.sdf";
    QTest::newRow("raw capture") << "run_cu0_dg0.rawi";
    QTest::newRow("dump") << "run.vcd";
}

/// The usual name of a capture is a link to the last one. Of a dump, the database made of it is loaded again.
void WavePanelTest::LoadsAgainWhatWasNamed()
{
    QFETCH(const QString, name);
    const bool isCapture = name != "run.vcd";
    const WorkFor script(WorkFor::Script); // agrees to a new import
    const auto path = [this](const QString &file) { return folder->filePath(file); };
    const auto run = [&](int samples) {
        WriteFile(path("run.vcd"), "$var wire 1 a a $end\n$enddefinitions $end\n#0\n0a\n#" +
                                       QByteArray::number(samples - 1) + "\n1a\n");
        const QString own = QString("run_cu0_dg0_%1.").arg(20261231235959000 + samples);
        WriteFile(path(own + "rawd"), QByteArray(2 * samples, 'x'));
        WriteFile(path(own + "rawi"), "<R Core='c' CaptureUnit='u' DataGroup='g' "
                                      "Uuid='da9cf284-1b1f-4852-9de5-1849e0804fd0'><Signals><Signal "
                                      "Name='a' Width='9'/></Signals><Capture NrOfCaptures='1'/></R>");
        QString made;
        if (ImportIntf().Run(path(own + "rawi"), made) != 0)
            return false;
        for (const char *part : {"rawd", "rawi", "sdf"}) {
            QFile::remove(path(QString("run_cu0_dg0.") + part));
            QFile::link(path(own + part), path(QString("run_cu0_dg0.") + part));
        }
        return true;
    };
    QVERIFY(run(100));
    QCOMPARE(panel->LoadFile(path(name)), 0);
    panel->GetMarkers()->MoveCurrentToSample(7);
    for (const int samples : {200, 300}) {
        QVERIFY(run(samples));
        const QString arranged = QString("after %1").arg(samples);
        panel->GetWavesCfg()->Objects().first()->setName(arranged);
        panel->GetWavesCfg()->StoreCfg(false);
        QCOMPARE(panel->LoadAgain(), 0);
        QCOMPARE(panel->GetSdfIntf()->GetNrOfSamples(), quint64(isCapture ? samples : 100));
        QCOMPARE(panel->GetMarkers()->GetCurrentSample().value(), 7U);
        if (!name.endsWith(".rawi"))
            QCOMPARE(panel->GetWavesCfg()->Objects().first()->getName(), arranged);
    }
    QVERIFY(QFileInfo(path("run_cu0_dg0.sdf")).isSymLink()); // no import has taken its place

    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QVERIFY(QFile::remove(path(name)));
    QCOMPARE(panel->LoadAgain(), isCapture ? int(WavePanel::CannotOpen) : 0);
    QCOMPARE(messages.size(), int(isCapture));
    QCOMPARE(panel->GetSdfIntf()->GetNrOfSamples(), isCapture ? 300U : 100U);
}

void WavePanelTest::ANewCaptureGoesOn_data()
{
    QTest::addColumn<bool>("closes"); // as the capture page does before a capture
    QTest::addColumn<bool>("sameSignals");
    QTest::newRow("closed before") << true << true;
    QTest::newRow("opened over the other") << false << true;
    QTest::newRow("other signals") << true << false;
}

void WavePanelTest::ANewCaptureGoesOn()
{
    QFETCH(bool, closes);
    QFETCH(bool, sameSignals);
    QCOMPARE(Open(), 0);
    panel->resize(900, 150); // too low for all rows
    Settle();
    for (const SampleRange zoom : {SampleRange{100, 150}, {100, 250}, {20, 40}}) {
        panel->Zoom(zoom.first, zoom.last);
        panel->StoreZoomPosition();
    }
    panel->Zoom(50, 120);
    panel->VScrollBottom();
    const int offset = panel->GetViewPort()->VerticalOffset();
    QVERIFY(offset > 0);
    QVERIFY(panel->GetMarkers()->AddMarker(60));

    if (closes) {
        panel->CloseSdfFile();
        Settle();
    }
    if (sameSignals) {
        QCOMPARE(Open(200), 0); // too short for one of the zooms
    } else {
        const QString dump = folder->filePath("other.vcd");
        QByteArray content;
        for (char name = 'a'; name <= 'z'; ++name)
            content += QByteArray("$var wire 1 ") + name + " signal_" + name + " $end\n";
        WriteFile(dump, content + "$enddefinitions $end\n#0\n0a\n#299\n1a\n");
        QCOMPARE(panel->LoadFile(dump), 0);
        Settle();
    }
    QCOMPARE(panel->GetViewPort()->VerticalOffset(), sameSignals ? offset : 0);
    const SampleRange shown = panel->GetViewPort()->Samples();
    QVERIFY((shown == (sameSignals ? SampleRange{50, 120} : SampleRange{0, 299})));
    QCOMPARE(panel->GetMarkers()->Markers().size(), 1U);
    QCOMPARE(panel->GetMarkers()->GetCurrentSample().value(), sameSignals ? 85U : 149U); // in the middle
    for (const SampleRange zoom : {SampleRange{20, 40}, {100, 150}}) {
        panel->ZoomLast();
        QVERIFY(panel->GetViewPort()->Samples() == (sameSignals ? zoom : shown));
    }
}

void WavePanelTest::AShorterFileKeepsTheMarkersInside()
{
    QCOMPARE(Open(), 0);
    panel->GetMarkers()->MoveCurrentToSample(250);
    QVERIFY(panel->GetMarkers()->AddMarker(7));
    QVERIFY(WriteSmallDatabase(database, 100));
    QCOMPARE(panel->ReloadSdfFile(), 0);
    QCOMPARE(panel->GetMarkers()->Markers()[0].sample, 99U);
    QCOMPARE(panel->GetMarkers()->Markers()[1].sample, 7U);
}

void WavePanelTest::SaysWhyThereIsNothingToSee()
{
    QCOMPARE(Open(), 0);
    QStringList log;
    connect(panel.get(), &WavePanel::Log, this, [&](const QString &text) { log.append(text); });
    const QString failure = "Database file " + database + " can't be opened.\nNo such file or directory";
    QVERIFY(QFile::rename(database, database + ".away"));
    QCOMPARE(panel->ReloadSdfFile(), int(WavePanel::CannotOpen));
    Settle();
    QCOMPARE(panel->GetPicture().failure, failure);
    QCOMPARE(log, QStringList(failure));
    const QImage view = panel->GetWaveView()->Canvas()->grab().toImage();
    QImage black = view;
    black.fill(RowBackground(false));
    QVERIFY(view != black);

    panel->CloseSdfFile(); // as at the end of a project
    Settle();
    QCOMPARE(panel->GetPicture().failure, "");
    QVERIFY(QFile::rename(database + ".away", database));
    QCOMPARE(panel->LoadFile(database), 0);

    QVERIFY(QFile::remove(database));
    panel->ResetAllSettings();
    Settle();
    QCOMPARE(panel->GetPicture().failure, failure);
    QVERIFY(panel->GetPicture().names.isEmpty()); // whose buses nobody could edit
}

void WavePanelTest::OnlyALoadMovesTheMarkers()
{
    QCOMPARE(Open(), 0);
    QVERIFY(panel->GetMarkers()->AddMarker(7));
    for (const RefreshFlags request :
         {RefreshWaveRenamed, RefreshSettings, RefreshMarkers, RefreshAfterReload})
        panel->Refresh(request);
    Settle();
    QCOMPARE(panel->GetMarkers()->Markers().size(), 2U);
    QCOMPARE(panel->GetMarkers()->GetCurrentSample().value(), 7U);

    QCOMPARE(panel->LoadFile(database), 0);
    QCOMPARE(panel->GetMarkers()->Markers().size(), 1U);
    panel->GetMarkers()->MoveCurrentToSample(9); // the refresh that is under way leaves it there
    Settle();
    QCOMPARE(panel->GetMarkers()->GetCurrentSample().value(), 9U);
}

void WavePanelTest::EveryRefreshSeesTheRowsOfNow()
{
    QCOMPARE(Open(), 0);
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        ObjectReorder reorder(panel->GetWavesCfg());
        for (int i = 0; i < 100; ++i)
            reorder.CopyWaves(false, nullptr, {Wave("top/clk")});
    }
    panel->Refresh(RefreshZoom); // which says nothing of new rows
    Settle();
    const QList<LabelRow> &rows = panel->GetPicture().names;
    QVERIFY(rows.size() < 30);
    for (qsizetype i = 1; i < rows.size(); ++i)
        QCOMPARE(rows[i].top, rows[i - 1].top + rows[i - 1].height);
}

void WavePanelTest::FindsTheExpanderWhereItIsShown()
{
    QCOMPARE(Open(), 0);
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        Wave("top/data")->setName(QString(200, 'x'));
    }
    panel->Refresh(RefreshWaveRenamed);
    Settle();
    const LabelRow row = panel->GetPicture().names[5];
    const int y = row.top + row.height / 2;
    QCOMPARE(panel->ExpanderAt({row.TextStart() - 1, y}), panel->GetWavesCfg()->Objects()[5]);
    QVERIFY(!panel->ExpanderAt({row.TextStart(), y}));
    QVERIFY(!panel->ExpanderAt({0, 5})); // a single bit has none

    panel->GetNameView()->findChild<QScrollBar *>()->setValue(row.TextStart());
    QVERIFY(!panel->ExpanderAt({0, y})); // the text stands there now
}

void WavePanelTest::TakesRandomActions_data()
{
    QTest::addColumn<quint64>("samples");
    for (const quint64 samples : {2, 3, 100'001})
        QTest::addRow("%llu samples", samples) << samples;
}

/// Many users' actions after another, in a thread of their own like that of the action queue, while the
/// window paints. More of them, and others, with RANDOM_ACTIONS.
void WavePanelTest::TakesRandomActions()
{
    QFETCH(quint64, samples);
    QCOMPARE(Open(samples), 0);
    WavesCfg *cfg = panel->GetWavesCfg();
    ObjectReorder reorder(cfg);
    const int count =
        qEnvironmentVariableIsSet("RANDOM_ACTIONS") ? qEnvironmentVariableIntValue("RANDOM_ACTIONS") : 300;
    QRandomGenerator random{quint32(count)};
    const auto anyRow = [&]() -> CfgObject * {
        const QList<CfgObject *> rows = cfg->Objects();
        return rows.isEmpty() ? nullptr : rows[random.bounded(rows.size())];
    };
    const auto anyWave = [&] {
        const QList<WaveCfg *> waves = cfg->AllWaves();
        return waves.isEmpty() ? nullptr : waves[random.bounded(waves.size())];
    };
    const auto edit = [&](RefreshFlags request, const std::function<void()> &change) {
        {
            const std::lock_guard lock(panel->getRefreshMutex());
            if (!cfg->AllWaves().isEmpty())
                change();
        }
        cfg->StoreCfg(false);
        panel->Refresh(request);
    };
    const std::function<void()> actions[] = {
        [&] { panel->Zoom(random.generate64() % samples, random.generate64() % samples); },
        [&] { panel->ZoomIn(); },
        [&] { panel->ZoomOut(); },
        [&] { panel->HScroll(random.bounded(2), 3); },
        [&] { panel->VScroll(random.bounded(2), random.bounded(2)); },
        [&] {
            panel->Pan({random.bounded(100) - 50, random.bounded(100) - 50});
        },
        [&] { panel->CenterOnSample(random.generate64() % samples); },
        [&] {
            panel->GetMarkers()->MoveCurrentToSample(random.generate64() % samples),
                panel->Refresh(RefreshValues);
        },
        [&] { edit(RefreshWavesMoved, [&] { reorder.CopyWaves(false, anyRow(), {anyWave()}); }); },
        [&] { edit(RefreshWavesMoved, [&] { reorder.Delete({anyRow()}); }); },
        [&] { edit(RefreshGroups, [&] {
                  reorder.MakeGroup("group", {anyRow(), anyWave()});
              }); },
        [&] {
            edit(RefreshGroups, [&] {
                CfgObject *row = anyRow();
                row->setExpanded(!row->getExpanded()), cfg->UpdateObjects();
            });
        },
        [&] { edit(RefreshWaveHeight, [&] { anyRow()->setHeight(quint32(random.bounded(60))); }); },
        [&] { edit(RefreshFormat, [&] { anyWave()->setAnalog(random.bounded(2)); }); },
        [&] { edit(RefreshRadix, [&] { anyWave()->setRadix(quint32(random.bounded(7))); }); },
        [&] { edit(RefreshSelection, [&] { anyRow()->setSelected(random.bounded(2)); }); },
        [&] {
            bool written = false;
            edit(RefreshBusExpanded, [&] {
                WaveCfg *bus = anyWave();
                if (bus->getWidthInBits() > 1)
                    WavesCfgAction::ExpandBus(cfg, bus, nullptr, written);
            });
            if (written)
                panel->ReloadSdfFile();
        },
        [&] { panel->ReloadSdfFile(); },
        [&] {
            panel->CloseSdfFile();
            if (random.bounded(4) > 0)
                panel->LoadFile(database);
        },
        [&] { panel->LoadFile(database); },
    };

    const HandOver done;
    const std::unique_ptr<QThread> user(QThread::create([&] {
        for (int i = 0; i < count; ++i)
            actions[random.bounded(int(std::size(actions)))]();
        done.MarkDone();
    }));
    user->start();
    for (int step = 0; !done.WaitFor(std::chrono::milliseconds(5)); ++step)
        panel->resize(300 + step * 37 % 900, 60 + step * 13 % 500);
    user->wait();
    Settle();
}

QTEST_MAIN(WavePanelTest)
#include "wave_panel_test.moc"
