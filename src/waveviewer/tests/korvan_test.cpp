#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_progress_dialog.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/dialogs/analog_wave_cfg.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/exchange/sdf_export_dialog.h"
#include "waveviewer/settings/gui_settings_dialog.h"
#include "waveviewer/settings/settings_export_import_dialog.h"
#include "waveviewer/shell/korvan.h"
#include "waveviewer/shell/main_menu.h"
#include "waveviewer/shell/main_toolbar.h"
#include "waveviewer/tests/small_database.h"
#include "waveviewer/tests/small_dump.h"

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QToolButton>
#include <QTreeWidget>
#include <thread>

class KorvanTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();

    void FindsTheChosenEvent_data();
    void FindsTheChosenEvent();
    void ReloadRestsDuringAnEdit();
    void OpensAndClosesDatabases();
    void OffersNoExportDuringAnother();
    void ClosesWithDialogsOpen();
    void ClosesUnderTheBoxOfADialog_data();
    void ClosesUnderTheBoxOfADialog();
    void ClosesWhileAnImportAsks();
    void ClosesDuringAnImport();
    void TakesOverSettingsOfAnotherViewer();
    void BringsSettingsBackFromAnArchive();

private:
    static QToolButton *Button(const QWidget &window, const QString &toolTip)
    {
        for (QToolButton *button : window.findChildren<QToolButton *>())
            if (button->toolTip() == toolTip)
                return button;
        return nullptr;
    }

    QTemporaryDir folder;
    QString database;
};

void KorvanTest::initTestCase()
{
    KorvanPersistentSettings::GetInstance()->clear();
    KorvanPersistentSettings::GetInstance()->ApplySettings();
    database = folder.filePath("run.sdf");
    QVERIFY(WriteSmallDatabase(database));
}

void KorvanTest::FindsTheChosenEvent_data()
{
    QTest::addColumn<QString>("event");
    QTest::addColumn<UserActionFind::Target>("target");
    QTest::newRow("any") << "Any transition" << UserActionFind::Target::AnyEdge;
    QTest::newRow("rising") << "Rising edge" << UserActionFind::Target::RisingEdge;
    QTest::newRow("falling") << "Falling edge" << UserActionFind::Target::FallingEdge;
    QTest::newRow("trigger") << "Trigger" << UserActionFind::Target::Trigger;
    QTest::newRow("marker") << "Marker" << UserActionFind::Target::Marker;
}

void KorvanTest::FindsTheChosenEvent()
{
    QFETCH(const QString, event);
    QFETCH(const UserActionFind::Target, target);
    MainToolbar toolbar(nullptr);
    std::unique_ptr<UserActionFind> action;
    connect(&toolbar, &MainToolbar::UserActionEvent, this,
            [&](UserAction *asked) { action.reset(dynamic_cast<UserActionFind *>(asked)); });
    toolbar.findChild<QComboBox *>()->setCurrentText(event);
    for (const bool forward : {false, true}) {
        Button(toolbar, forward ? "Find next event" : "Find previous event")->click();
        QVERIFY(action);
        QCOMPARE(action->getForward(), forward);
        QCOMPARE(action->getTarget(), target);
    }
}

void KorvanTest::ReloadRestsDuringAnEdit()
{
    MainToolbar toolbar(nullptr);
    const QToolButton *reload = Button(toolbar, "Reload signal database");
    toolbar.SetLock(UiFeatures::Load, true);
    QVERIFY(reload->isEnabled());
    toolbar.SetLock(UiFeatures::Edit, true);
    QVERIFY(!reload->isEnabled());
    toolbar.SetLock(UiFeatures::Edit, false);
    QVERIFY(reload->isEnabled());
}

void KorvanTest::OpensAndClosesDatabases()
{
    Korvan korvan;
    korvan.RemoveMenuBar();
    korvan.RemoveMenuBar();
    korvan.show();
    const QSignalSpy changed(&korvan, &Korvan::DataBaseChanged);

    LoadFileResult loaded, missing;
    korvan.LoadDataBase(database, &loaded);
    korvan.LoadDataBase(folder.filePath("missing.sdf"), &missing);
    QVERIFY(loaded.Wait());
    QVERIFY(!missing.Wait());
    EVENTUALLY_EQUAL(changed.size(), 1);
    QCOMPARE(korvan.SdfFileName(), database);
    korvan.CloseDataBase();
    QCOMPARE(korvan.SdfFileName(), "");
}

void KorvanTest::OffersNoExportDuringAnother()
{
    Korvan korvan;
    LoadFileResult loaded;
    korvan.LoadDataBase(database, &loaded);
    QVERIFY(loaded.Wait());
    auto *dialog = korvan.findChild<SdfExportDialog *>();
    dialog->SetOutputFolder(folder.path());
    int clicks = 0;
    int answers = 0;
    connect(dialog, &SdfExportDialog::SdfExportProgress, this, [&] {
        ++clicks;
        korvan.ExportWaves();
        answers += dialog->isVisible();
    });
    const BoxAnswer ok(QMessageBox::Ok);
    QVERIFY(dialog->Export({}));
    QVERIFY(clicks > 0);
    QCOMPARE(answers, 0);
    korvan.ExportWaves();
    QVERIFY(dialog->isVisible());
}

void KorvanTest::ClosesWithDialogsOpen()
{
    for (const bool whileLoading : {false, true}) {
        auto korvan = std::make_unique<Korvan>();
        korvan->show();
        LoadFileResult loaded;
        korvan->LoadDataBase(database, &loaded);
        if (!whileLoading)
            QVERIFY(loaded.Wait());
        korvan->EditSettings();
        korvan->ImportSettings();
        korvan->ExportWaves();
        korvan.reset();
        QVERIFY(loaded.IsDone());
        QVERIFY(!QApplication::activeModalWidget());
    }
}

void KorvanTest::ClosesUnderTheBoxOfADialog_data()
{
    using Way = std::function<void(Korvan &)>;
    const auto typeFile = [](const Korvan &korvan, const QString &name) {
        auto *field = korvan.findChild<QFileDialog *>()->findChild<QLineEdit *>("fileNameEdit");
        field->setText(name);
        QTest::keyClick(field, Qt::Key_Return);
    };
    QTest::addColumn<Way>("openBox");
    QTest::newRow("export over a file") << Way([=, this](Korvan &korvan) {
        WriteFile(folder.filePath("old.sef"), "");
        korvan.ExportSettings();
        korvan.findChild<SettingsExportImportDialog *>()->accept();
        typeFile(korvan, folder.filePath("old.sef"));
    });
    QTest::newRow("import of a missing file") << Way([=, this](Korvan &korvan) {
        korvan.ImportSettings();
        typeFile(korvan, folder.filePath("missing.sef"));
    });
    QTest::newRow("default shortcut") << Way([](Korvan &korvan) {
        korvan.EditSettings();
        auto *dialog = korvan.findChild<GuiSettingsDialog *>();
        dialog->findChild<QTabWidget *>()->setCurrentIndex(1);
        auto *shortcuts = dialog->findChild<QTreeWidget *>();
        QTest::mouseDClick(shortcuts->viewport(), Qt::LeftButton, {},
                           shortcuts->visualItemRect(shortcuts->topLevelItem(0)).center());
    });
    QTest::newRow("range of a curve") << Way([](Korvan &korvan) {
        WavePanel *panel = korvan.GetWavePanel();
        panel->GetWavesCfg()->Objects().last()->setSelected(true);
        emit panel->UserActionEvent(
            new UserAction(UserAction::FromWavePane, UserAction::ShowAnalog, UserAction::WorkerThread));
        EVENTUALLY(korvan.findChild<AnalogWaveCfg *>());
        auto *dialog = korvan.findChild<AnalogWaveCfg *>();
        Click(*dialog, "RangeAutomatic_checkBox");
        dialog->findChild<QLineEdit *>("RangeMinimumValue_lineEdit")->setText("x");
        Click(*dialog, "Close_pushButton");
        EVENTUALLY(!QApplication::activeModalWidget());
    });
}

/// As when a capture ends meanwhile.
void KorvanTest::ClosesUnderTheBoxOfADialog()
{
    QFETCH(const std::function<void(Korvan &)>, openBox);
    Korvan korvan;
    korvan.show();
    LoadFileResult loaded;
    korvan.LoadDataBase(database, &loaded);
    QVERIFY(loaded.Wait());
    const DialogUser<QMessageBox> program([&](QMessageBox &) { korvan.CloseDataBase(); });
    openBox(korvan);
    QVERIFY(program.Came());
    QCOMPARE(korvan.SdfFileName(), "");
    QTest::qWait(0);
    QVERIFY(!QApplication::activeModalWidget()); // nor did anything follow
}

void KorvanTest::ClosesWhileAnImportAsks()
{
    WriteFile(folder.filePath("run.vcd"), smallDump); // its database is there already
    Korvan korvan;
    const DialogUser<QMessageBox> program([&](QMessageBox &) { korvan.CloseDataBase(); });
    LoadFileResult loaded, imported;
    korvan.LoadDataBase(database, &loaded);
    korvan.LoadDataBase(folder.filePath("run.vcd"), &imported);
    QVERIFY(loaded.Wait());
    QVERIFY(!imported.Wait());
    QCOMPARE(korvan.SdfFileName(), "");
}

void KorvanTest::ClosesDuringAnImport()
{
    const LateDump dump(folder.filePath("late.vcd"));
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    {
        Korvan korvan;
        korvan.LoadDataBase(dump.path);
        EVENTUALLY(std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget *window) {
            return qobject_cast<const ZemProgressDialog *>(window) && window->isVisible();
        }));
        QTimer::singleShot(0, [&dump] { dump.Come(); }); // the viewer is closing by then
    }
    QCOMPARE(messages.size(), 0); // it was cancelled, and didn't fail
    QCOMPARE(QDir(folder.path()).entryList({"late*"}), QStringList());
}

void KorvanTest::TakesOverSettingsOfAnotherViewer()
{
    Korvan korvan, other;
    connect(&korvan, &Korvan::DefaultSettingsChanged, &other, &Korvan::RefreshDefaultSettingsChanged);
    LoadFileResult loaded;
    other.LoadDataBase(database, &loaded);
    QVERIFY(loaded.Wait());
    const QList<CfgObject *> rows = other.GetWavePanel()->GetWavesCfg()->Objects();
    rows[1]->setHeight(50);

    korvan.EditSettings();
    auto *dialog = korvan.findChild<GuiSettingsDialog *>();
    dialog->findChild<QLineEdit *>("defaultWaveHeight_lineEdit")->setText("30");
    dialog->findChild<QLineEdit *>("waveSpacing_lineEdit")->setText("6");
    // The viewer has to wait for a refresh, and delivers events meanwhile: the closed dialog goes.
    const HandOver refreshing, waiting;
    const std::jthread refresh([&] {
        const std::lock_guard lock(korvan.GetWavePanel()->getRefreshMutex());
        refreshing.MarkDone();
        waiting.Wait();
    });
    refreshing.Wait();
    QTimer::singleShot(0, [waiting] { waiting.MarkDone(); });
    dialog->accept();
    QCOMPARE(rows[0]->getHeight(), 32u);
    QCOMPARE(rows[1]->getHeight(), 52u);
}

void KorvanTest::BringsSettingsBackFromAnArchive()
{
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    settings->clear();
    settings->ApplySettings();
    settings->setWaveSpacing(4); // a setting that was never made isn't in the archive
    const QString archive = folder.filePath("version.2.sef");
    const auto chooseFile = [&](const Korvan &korvan, const QString &fileName) {
        auto *files = korvan.findChild<QFileDialog *>();
        files->selectFile(fileName);
        static_cast<QDialog *>(files)->accept();
    };
    Korvan korvan;
    LoadFileResult loaded;
    korvan.LoadDataBase(database, &loaded);
    QVERIFY(loaded.Wait());
    WavesCfg *wavesCfg = korvan.GetWavePanel()->GetWavesCfg();
    wavesCfg->Objects().first()->setName("my clock");

    korvan.ExportSettings();
    korvan.findChild<SettingsExportImportDialog *>()->accept();
    chooseFile(korvan, folder.filePath("version.2")); // the ending comes by itself
    EVENTUALLY(QFile::exists(archive));

    wavesCfg->Objects().first()->setName("other");
    settings->setWaveSpacing(10);
    korvan.ImportSettings();
    chooseFile(korvan, archive);
    korvan.findChild<SettingsExportImportDialog *>()->accept();
    EVENTUALLY_EQUAL(wavesCfg->Objects().value(0)->getName(), "my clock");
    QCOMPARE(settings->getWaveSpacing(), 4u);
    QCOMPARE(wavesCfg->Objects().first()->getHeight(), 18u);
}

QTEST_MAIN(KorvanTest)
#include "korvan_test.moc"
