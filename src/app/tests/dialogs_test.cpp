#include "app/banner.h"
#include "app/dialogs/new_project_dialog.h"
#include "app/dialogs/options_dialog.h"
#include "app/dialogs/recent_cfg_file_dialog.h"
#include "app/dialogs/recent_cfg_files.h"
#include "app/dialogs/save_changes_dialog.h"
#include "app/dialogs/select_target_platform_dialog.h"
#include "app/web_addresses.h"
#include "applianceclient/records/vt_cfg.h"
#include "config/main_app_cfg_db.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDesktopServices>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <span>

class DialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { AppPersistentSettings().clear(); }

    void CreateChecksNameAndFolder_data();
    void CreateChecksNameAndFolder();
    void PlatformChangesOnlyByApply();

    void RecentFilesKeepTheirOrder();
    void RecentDialogChoosesTheLatest();

    void ClosingAsksUnlessAnsweredForGood_data();
    void ClosingAsksUnlessAnsweredForGood();
    void AnswerIsRememberedByOkAlone();

    void OptionsKeepTheirMeaningWhenOnlyOkIsPressed();
    void OptionsOfTheUserComeBack();
    void RestoredDefaultsCountOnlyAfterOk();

    void BothBannerPicturesOpenTheHomePage();
    void WithoutAPageTheReasonIsTold();

public slots:
    void OpenPage(const QUrl &url) { openedPages += url; }

private:
    QList<QUrl> openedPages;
};

static QVariant Stored(const char *key) { return AppPersistentSettings().value(key); }

static void ExpectStored(std::span<const std::pair<const char *, QVariant>> settings)
{
    for (const auto &[key, value] : settings)
        QCOMPARE(QString("%1=%2").arg(key, Stored(key).toString()),
                 QString("%1=%2").arg(key, value.toString()));
}

void DialogsTest::CreateChecksNameAndFolder_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("folder"); // below the one that holds demo.vpf
    QTest::addColumn<int>("answer");
    QTest::addColumn<QString>("boxTitle");
    QTest::addColumn<bool>("created");

    const auto none = int(QMessageBox::NoButton), ok = int(QMessageBox::Ok), yes = int(QMessageBox::Yes),
               no = int(QMessageBox::No);
    QTest::newRow("new file") << "other"
                              << "" << none << "" << true;
    QTest::newRow("no name") << ""
                             << "" << ok << "Project Name Missing" << false;
    QTest::newRow("blank name") << "  "
                                << "" << ok << "Project Name Missing" << false;
    QTest::newRow("no such folder") << "other"
                                    << "/missing" << ok << "Folder Does Not Exist" << false;
    QTest::newRow("existing file, kept") << "demo"
                                         << "" << no << "File Already Exists" << false;
    QTest::newRow("existing file, replaced") << "demo"
                                             << "" << yes << "File Already Exists" << true;
    QTest::newRow("existing file, typed whole") << "demo.vpf"
                                                << "" << no << "File Already Exists" << false;
    QTest::newRow("other letter case") << "demo.VPF"
                                       << "" << none << "" << true;
}

void DialogsTest::CreateChecksNameAndFolder()
{
    QFETCH(const QString, name);
    QFETCH(const QString, folder);
    QFETCH(const int, answer);
    QFETCH(const bool, created);
    const QTemporaryDir projects;
    QVERIFY(QFile(projects.filePath("demo.vpf")).open(QIODevice::WriteOnly));

    MainAppCfgDB cfg;
    NewProjectDialog dialog(&cfg, nullptr);
    dialog.findChild<QLineEdit *>("projecName_lineEdit")->setText(name);
    dialog.findChild<QLineEdit *>("createIn_lineEdit")->setText(projects.path() + folder);
    dialog.findChild<QComboBox *>("projectType_comboBox")->setCurrentText("RTL IP insertion");
    const BoxAnswer box{QMessageBox::StandardButton(answer)};
    QTimer::singleShot(0, &dialog, [&] {
        Click(dialog, "create_pushButton");
        QCOMPARE(dialog.isVisible(), !created);
        dialog.close();
    });
    QCOMPARE(dialog.exec(), int(created ? QDialog::Accepted : QDialog::Rejected));
    QTEST(box.title, "boxTitle");
    QCOMPARE(cfg.TargetPlatform(), created ? MainAppCfgDB::ZpB : MainAppCfgDB::Undefined);
    QCOMPARE(cfg.FlowType(), created ? MainAppCfgDB::Rtl : MainAppCfgDB::Netlist);
    QCOMPARE(dialog.GetProjectFile(), projects.path() + folder + '/' + name);
}

void DialogsTest::PlatformChangesOnlyByApply()
{
    MainAppCfgDB cfg;
    for (const auto &[button, platform] : {std::pair{"cancel_pushButton", MainAppCfgDB::Undefined},
                                           {"apply_pushButton", MainAppCfgDB::Vantel},
                                           {"apply_pushButton", MainAppCfgDB::Vantel}}) {
        SelectTargetPlatformDialog dialog(&cfg, nullptr);
        QCOMPARE(dialog.findChild<QComboBox *>()->currentText(), QString("Vantel"));
        Click(dialog, button);
        QCOMPARE(cfg.TargetPlatform(), platform);
        QCOMPARE(dialog.getUpdated(), platform == MainAppCfgDB::Vantel);
    }
}

void DialogsTest::RecentFilesKeepTheirOrder()
{
    const QTemporaryDir folder;
    QStringList latestFirst;
    for (int i = 0; i < 17; ++i) {
        const QString path = folder.filePath(QString("p%1.vpf").arg(i));
        QVERIFY(QFile(path).open(QIODevice::WriteOnly));
        RecentCfgFiles().AppendFile(path);
        latestFirst.prepend(path);
    }
    latestFirst.removeLast(); // sixteen stay
    QCOMPARE(RecentCfgFiles().GetFiles(), latestFirst);

    latestFirst.move(5, 0);
    RecentCfgFiles().AppendFile(latestFirst.first());
    QCOMPARE(RecentCfgFiles().GetFiles(), latestFirst);

    QVERIFY(QFile::remove(latestFirst.takeAt(3)));
    QCOMPARE(RecentCfgFiles().GetFiles(), latestFirst);
    QCOMPARE(Stored("RecentCfgFiles/File_a").toString(), latestFirst.first());
    QVERIFY(AppPersistentSettings().contains("RecentCfgFiles/File_p"));
}

void DialogsTest::RecentDialogChoosesTheLatest()
{
    RecentCfgFileDialog dialog(nullptr);
    dialog.SetFiles({"/b.vpf", "/a.vpf"});
    Click(dialog, "select_pushButton");
    QCOMPARE(dialog.SelectedFile(), QString("/b.vpf"));

    RecentCfgFileDialog withoutFiles(nullptr);
    withoutFiles.SetFiles({});
    Click(withoutFiles, "select_pushButton");
    QCOMPARE(withoutFiles.SelectedFile(), QString());
}

void DialogsTest::ClosingAsksUnlessAnsweredForGood_data()
{
    QTest::addColumn<QVariant>("confirm");
    QTest::addColumn<QVariant>("save");
    QTest::addColumn<bool>("boxes");
    QTest::addColumn<bool>("accepted"); // although it is cancelled when it shows
    QTest::addColumn<bool>("saves");

    QTest::newRow("first time") << QVariant() << QVariant() << true << false << false;
    QTest::newRow("asks again") << QVariant(true) << QVariant(true) << true << false << true;
    QTest::newRow("always save") << QVariant(false) << QVariant(true) << true << true << true;
    QTest::newRow("never save") << QVariant(false) << QVariant(false) << true << true << false;
    QTest::newRow("boxes off") << QVariant() << QVariant() << false << true << false;
}

void DialogsTest::ClosingAsksUnlessAnsweredForGood()
{
    QFETCH(const QVariant, confirm);
    QFETCH(const QVariant, save);
    QFETCH(const bool, boxes);
    if (confirm.isValid())
        AppPersistentSettings().setValue("OnClose/Confirm", confirm);
    if (save.isValid())
        AppPersistentSettings().setValue("OnClose/SaveProject", save);

    WorkFor::SetBoxes(boxes);
    SaveChangesDialog dialog(nullptr);
    QTimer::singleShot(0, &dialog, &QDialog::close);
    const bool accepted = dialog.exec() == QDialog::Accepted;
    WorkFor::SetBoxes(true);
    QTEST(accepted, "accepted");
    QTEST(dialog.SaveProjectFile(), "saves");
}

void DialogsTest::AnswerIsRememberedByOkAlone()
{
    for (const char *button : {"cancel_pushButton", "ok_pushButton"}) {
        SaveChangesDialog dialog(nullptr);
        for (QCheckBox *box : dialog.findChildren<QCheckBox *>())
            box->setChecked(true);
        QVERIFY(!AppPersistentSettings().contains("OnClose/Confirm"));
        Click(dialog, button);
    }
    QCOMPARE(Stored("OnClose/Confirm"), QVariant(false));
    QCOMPARE(Stored("OnClose/SaveProject"), QVariant(true));
}

void DialogsTest::OptionsKeepTheirMeaningWhenOnlyOkIsPressed()
{
    // No limit, as an empty field stored it, means the usual one.
    AppPersistentSettings().setValue("Vivado/MaxThreadCount", 0);
    MainAppCfgDB cfg;
    OptionsDialog dialog(&cfg, nullptr, nullptr);
    Click(dialog, "ok_pushButton");
    const std::pair<const char *, QVariant> expected[] = {
        {"VivadoInt/DefaultTimeout", 900000},
        {"Vivado/MaxThreadCount", 32},
        {"CoreInsertion/CaptureUnit/ConfirmRemove", true},
        {"CoreInsertion/DataGroup/ConfirmRemove", true},
        {"OnClose/Confirm", true},
        {"OnClose/SaveProject", false},
        {"OnClose/DeleteRemoteProject", true},
        {"Settings/DigitGrouping", ","},
    };
    ExpectStored(expected);
}

void DialogsTest::OptionsOfTheUserComeBack()
{
    const std::pair<const char *, QVariant> chosen[] = {
        {"VivadoInt/DefaultTimeout", 0},
        {"Vivado/MaxThreadCount", 4},
        {"CoreInsertion/CaptureUnit/ConfirmRemove", false},
        {"CoreInsertion/DataGroup/ConfirmRemove", false},
        {"OnClose/Confirm", false},
        {"OnClose/SaveProject", true},
        {"OnClose/DeleteRemoteProject", false},
        {"Settings/DigitGrouping", "."},
    };
    for (const auto &[key, value] : chosen)
        AppPersistentSettings().setValue(key, value);

    MainAppCfgDB cfg;
    VtCfg client;
    AdvancedTransceiverSettings *advanced =
        cfg.Debugged().coreInsertion.LinkSettings()->UpstreamSettings()->AdvancedSettings();
    advanced->SetEnable(true);
    OptionsDialog dialog(&cfg, &client, nullptr);
    Click(dialog, "ok_pushButton");
    ExpectStored(chosen);
    QVERIFY(advanced->Enabled());
    QVERIFY(!client.getDeleteVpfFileOnClose());
}

void DialogsTest::RestoredDefaultsCountOnlyAfterOk()
{
    MainAppCfgDB cfg;
    for (const bool ok : {false, true}) {
        OptionsDialog dialog(&cfg, nullptr, nullptr);
        const QSignalSpy timeout(&dialog, &OptionsDialog::VivadoLinkTimeoutChanged);
        const QSignalSpy advanced(&dialog, &OptionsDialog::AdvancedTransceiverSettings);
        Click(dialog, "restoreDefaults_pushButton");
        Click(dialog, ok ? "ok_pushButton" : "cancel_pushButton");
        QCOMPARE(timeout.value(0).value(0), ok ? QVariant(60000) : QVariant());
        QCOMPARE(advanced.value(0).value(0), ok ? QVariant(false) : QVariant());
        QCOMPARE(Stored("OnClose/SaveProject"), ok ? QVariant(true) : QVariant());
    }
}

void DialogsTest::BothBannerPicturesOpenTheHomePage()
{
    AppPersistentSettings().setValue(homePage.setting, "test:home");
    QDesktopServices::setUrlHandler("test", this, "OpenPage");
    Banner banner;
    banner.resize(1200, 110);
    banner.show();
    // The window finds out itself which picture is hit: nothing may lie over them.
    for (const int x : {10, 1190})
        QTest::mouseClick(banner.windowHandle(), Qt::LeftButton, {}, {x, 50});
    QDesktopServices::unsetUrlHandler("test");
    QCOMPARE(openedPages, QList<QUrl>(2, QUrl("test:home")));
}

void DialogsTest::WithoutAPageTheReasonIsTold()
{
    WorkFor::SetBoxes(false);
    const QSignalSpy told(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    knowledgeBasePage.Open();
    AppPersistentSettings().setValue(knowledgeBasePage.setting, "https://pages.example/"); // but no browser
    knowledgeBasePage.Open();
    WorkFor::SetBoxes(true);
    QCOMPARE(told.size(), 2);
    const QString missing = told[0][0].toString();
    QVERIFY(missing.contains("\"Web/KnowledgeBase\"") &&
            missing.contains(AppPersistentSettings().fileName()));
    QVERIFY(told[1][0].toString().contains("https://pages.example/"));
}

QTEST_MAIN(DialogsTest)
#include "dialogs_test.moc"
