#include "app/updates/version_check.h"
#include "app/updates/version_file.h"
#include "app/updates/version_info_dialog.h"
#include "app/updates/version_reminder.h"
#include "app/web_addresses.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/system/os_info.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QApplication>
#include <QComboBox>
#include <QDateTime>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QPointer>
#include <QRegularExpression>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

// A script stands in for wget and copies, fails or hangs as a test wants.
class UpdateCheckTest : public QObject
{
    Q_OBJECT

private slots:
    void init();

    void ReadsVersionNumbers();
    void FindsTheReleaseForThisHost_data();
    void FindsTheReleaseForThisHost();
    void RemindsWhenTheIntervalIsOver_data();
    void RemindsWhenTheIntervalIsOver();

    void TellsWhatTheUserWantsToKnow_data();
    void TellsWhatTheUserWantsToKnow();
    void DownloadsIntoAFolderOfItsOwn();
    void GivesUpOnAHangingDownload();
    void EndsAtOnceWhenTheProgramCloses();
    void WithoutAddressOnlyTheUserIsAnswered();

    void DialogStoresTheInterval();
    void DownloadLinkOpensThePage();

public slots:
    void OpenPage(const QUrl &url) { openedPage = url; }

private:
    QUrl openedPage;
};

static QString ResourcesFile(const QString &name)
{
    return QCoreApplication::applicationDirPath() + "/../Resources/" + name;
}

static void SetDownload(const QByteArray &commands)
{
    WriteProgram(ResourcesFile("wget"), "#!/bin/sh\nprintf '%s\\n' \"$@\" > \"${0%/*}/arguments\"\n"
                                        "while [ \"$1\" != --directory-prefix ]; do shift; done\n"
                                        "file=\"$2/ZpVersion.xml\"\n" +
                                            commands);
}

static QByteArray VersionFile(const QByteArray &release, const QByteArray &build)
{
    return "<Versions><Vendor Name='amd'><OS Release='" + release + "' Build='" + build +
           "'/></Vendor></Versions>";
}

static void Serve(const QByteArray &versionFile)
{
    WriteFile(ResourcesFile("ZpVersion.xml"), versionFile);
    SetDownload("cp \"${0%/*}/ZpVersion.xml\" \"$file\"\n");
}

void UpdateCheckTest::init()
{
    AppPersistentSettings settings;
    settings.clear();
    settings.setValue(versionFile.setting, "https://updates.example/ZpVersion.xml");
}

void UpdateCheckTest::ReadsVersionNumbers()
{
    for (const auto &[text, number] : {std::pair{"2.4.3", 0x020403u},
                                       {"2.300.1", 0x32c01u},
                                       {"2.4", 0u},
                                       {"2.4.3.1", 0u},
                                       {"2.x.1", 0x020001u},
                                       {"", 0u}})
        QCOMPARE(VersionStrToUint(text), number);
}

void UpdateCheckTest::FindsTheReleaseForThisHost_data()
{
    QTest::addColumn<QByteArray>("xml");
    QTest::addColumn<QString>("expected");

    const auto row = [](const char *name, const QByteArray &content, const char *expected) {
        QTest::newRow(name) << QByteArray("<All>" + content + "</All>") << QString(expected);
    };
    row("fits every host", "<Vendor Name='amd'><OS Release='3.0.0' Build='7'/></Vendor>", "3.0.0/7");
    row("named host",
        "<Vendor Name='amd'><OS Name='ubuntu' Release='1.0.0' Build='1'/>"
        "<OS Name='debian' Kernel='linux' Version='12' Release='3.0.0' Build='7'/></Vendor>",
        "3.0.0/7");
    row("other version of the host",
        "<Vendor Name='amd'><OS Name='debian' Version='11' Release='3.0.0' Build='7'/>"
        "</Vendor>",
        "/");
    row("texts are inherited, the vendor's name isn't",
        "<Vendor Name='amd' Release='3.0.0' Kernel='linux'><OS Build='7'/></Vendor>", "3.0.0/7");
    row("other vendor", "<Vendor Name='other'><OS Release='3.0.0' Build='7'/></Vendor>", "/");
    row("before any vendor", "<OS Release='3.0.0' Build='7'/>", "/");
    row("incomplete match, then a complete one",
        "<Vendor Name='amd'><OS Release='2.0.0'><OS Build='5'/></OS><OS Release='3.0.0' Build='7'/>"
        "<OS Release='4.0.0' Build='9'/></Vendor>",
        "3.0.0/7");
    row("nested deeply", QByteArray("<a>").repeated(100'000) + QByteArray("</a>").repeated(100'000), "/");
}

void UpdateCheckTest::FindsTheReleaseForThisHost()
{
    QFETCH(const QByteArray, xml);
    VersionStructure structure;
    QCOMPARE(structure.Read(xml), 0u);
    QString release, build;
    structure.FindReleaseAndBuild("amd", OSInfo("linux", "debian", "12"), release, build);
    QTEST(release + '/' + build, "expected");
}

void UpdateCheckTest::RemindsWhenTheIntervalIsOver_data()
{
    QTest::addColumn<int>("interval");
    QTest::addColumn<QString>("last");
    QTest::addColumn<bool>("due"); // at noon of 15 March 2026

    QTest::newRow("never told") << 3 << "" << true;
    QTest::newRow("unreadable") << 3 << "yesterday - noon" << true;
    QTest::newRow("clock was wrong") << 3 << "15 Mar 2027 - 12:00:00" << true;
    QTest::newRow("always") << 0 << "15 Mar 2026 - 12:00:00" << true;
    QTest::newRow("unknown interval")
        << int(std::size(reminderIntervals)) << "15 Mar 2026 - 12:00:00" << true;
    QTest::newRow("hour, not yet") << 1 << "15 Mar 2026 - 10:00:01" << false;
    QTest::newRow("hour") << 1 << "15 Mar 2026 - 10:00:00" << true;
    QTest::newRow("hour, told yesterday afternoon") << 1 << "14 Mar 2026 - 18:00:00" << true;
    QTest::newRow("day, not yet") << 2 << "15 Mar 2026 - 00:00:00" << false;
    QTest::newRow("day") << 2 << "14 Mar 2026 - 23:59:59" << true;
    QTest::newRow("week, not yet") << 3 << "09 Mar 2026 - 00:00:00" << false;
    QTest::newRow("week") << 3 << "08 Mar 2026 - 23:00:00" << true;
    QTest::newRow("month, not yet") << 4 << "14 Feb 2026 - 00:00:00" << false;
    QTest::newRow("month") << 4 << "13 Feb 2026 - 23:00:00" << true;
}

void UpdateCheckTest::RemindsWhenTheIntervalIsOver()
{
    QFETCH(const int, interval);
    QFETCH(const QString, last);
    VersionReminder::setInterval(interval);
    AppPersistentSettings().setValue("Version/Reminder/Last", last);
    QTEST(VersionReminder::ShowReminder(QDateTime({2026, 3, 15}, {12, 0})), "due");
}

void UpdateCheckTest::TellsWhatTheUserWantsToKnow_data()
{
    QTest::addColumn<QByteArray>("content"); // empty: the download fails
    QTest::addColumn<QString>("announced");
    QTest::addColumn<bool>("asked");
    QTest::addColumn<bool>("boxes");
    QTest::addColumn<QString>("shown"); // newest version and status in the dialog
    QTest::addColumn<QString>("logged");

    const QString release = AppVersion();
    const QByteArray newer = VersionFile("99.0.0", "1");
    const QByteArray same = VersionFile(release.toLatin1(), QByteArray::number(appBuildNumber));
    const QString news = "99.0.0 (Build 1): New version available.";
    const QString line = "New Zembrel Ruvir Client version 99.0.0 (Build 1) available for download.";
    const QString unknown = "???: Unable to retrieve version information.";
    QTest::newRow("newer") << newer << "" << false << true << news << "";
    QTest::newRow("newer build") << VersionFile(release.toLatin1(), "99999999") << "" << false << true
                                 << release + " (Build 99999999): New version available."
                                 << "";
    QTest::newRow("newer, told lately") << newer << "99.0.0 Build 1" << false << true << "" << line;
    QTest::newRow("newer than the one told") << newer << "99.0.0 Build 0" << false << true << news << "";
    QTest::newRow("newer, nobody at the screen") << newer << "" << false << false << "" << line;
    QTest::newRow("asked, told lately") << newer << "99.0.0 Build 1" << true << true << news << "";
    QTest::newRow("up to date") << same << "" << false << true << ""
                                << "";
    QTest::newRow("older with a higher build")
        << VersionFile("1.0.0", "99999999") << "" << false << true << ""
        << "";
    QTest::newRow("asked, up to date")
        << same << "" << true << true << release + " (" + AppBuild() + "): Up to date."
        << "";
    QTest::newRow("asked, not for this host") << QByteArray("<All/>") << "" << true << true << unknown << "";
    QTest::newRow("asked, no download")
        << QByteArray() << "" << true << true << unknown << "Version file failed to download.";
    QTest::newRow("no download") << QByteArray() << "" << false << true << ""
                                 << "Version file failed to download.";
    QTest::newRow("rubbish") << QByteArray("<html><p>Sign in") << "" << false << true << ""
                             << "Version file could not be loaded.";
    QTest::newRow("markup") << VersionFile("&lt;b&gt;.99999999.1", "&lt;i&gt;1") << "" << false << true
                            << "<b>.99999999.1 (Build <i>1): New version available."
                            << "";
}

void UpdateCheckTest::TellsWhatTheUserWantsToKnow()
{
    QFETCH(const QByteArray, content);
    QFETCH(const QString, announced);
    QFETCH(const bool, asked);
    QFETCH(const bool, boxes);
    if (content.isEmpty())
        SetDownload("exit 4");
    else
        Serve(content);
    AppPersistentSettings().setValue("Version/Reminder/FromVersion", announced);
    VersionReminder::UpdateTime();
    WorkFor::SetBoxes(boxes);

    QString shown;
    const DialogUser<VersionInfoDialog> user([&shown](VersionInfoDialog &dialog) {
        QString status = dialog.findChild<QLabel *>("statusValue_label")->text();
        const auto *newest = dialog.findChild<QLabel *>("newVersionValue_label");
        QCOMPARE(newest->textFormat(), Qt::PlainText);
        shown = newest->text() + ": " + status.remove(QRegularExpression("<[^>]*>"));
        dialog.close();
    });

    const QPointer<VersionCheck> check = new VersionCheck;
    QSignalSpy log(check, &VersionCheck::Log);
    check->CheckForNewVersion(asked);
    EVENTUALLY(!check);
    WorkFor::SetBoxes(true);
    QTEST(shown, "shown");
    QTEST(log.value(0).value(0).toString().section('\n', 0, 0), "logged");
    // What nobody saw is still news for the next time.
    QCOMPARE(AppPersistentSettings().value("Version/Reminder/FromVersion").toString() == announced,
             !shown.contains("New version") || announced == "99.0.0 Build 1");
}

void UpdateCheckTest::DownloadsIntoAFolderOfItsOwn()
{
    const QTemporaryDir temporary;
    const QByteArray former = qgetenv("TMPDIR");
    qputenv("TMPDIR", temporary.path().toUtf8());
    // Left over from before, or put there by somebody else.
    WriteFile(QDir::temp().filePath("ZpVersion.xml"), VersionFile("9.9.9", "9"));
    Serve("<Now/>");
    const ZemResV<QByteArray> file = DownloadVersionFile(versionFile.Url());
    former.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", former);
    QVERIFY(!file.HasError());
    QCOMPARE(file.getValue(), QByteArray("<Now/>"));

    const QStringList words = TextOf(ResourcesFile("arguments")).split('\n');
    QCOMPARE(words.value(0), QString("https://updates.example/ZpVersion.xml"));
    QVERIFY(!words.contains("--no-check-certificate"));
    QVERIFY(!QFile::exists(words.value(2))); // the folder is gone
}

void UpdateCheckTest::GivesUpOnAHangingDownload()
{
    SetDownload("echo '<Versions/>' > \"$file\"; exec sleep 60");
    QElapsedTimer timer;
    timer.start();
    ZemResV<QByteArray> file = DownloadVersionFile(versionFile.Url());
    QVERIFY(timer.elapsed() < 30'000);
    QVERIFY(file.getErrMsgs(true).startsWith("Version file could not be loaded."));
}

void UpdateCheckTest::EndsAtOnceWhenTheProgramCloses()
{
    SetDownload("exec sleep 60");
    QElapsedTimer timer;
    timer.start();
    for (const int runningFor : {0, 1, 20, 100}) {
        VersionCheck check;
        check.CheckForNewVersion(true);
        QTest::qWait(runningFor);
    }
    QVERIFY(timer.elapsed() < 30'000);
}

void UpdateCheckTest::WithoutAddressOnlyTheUserIsAnswered()
{
    AppPersistentSettings().remove(versionFile.setting);
    WorkFor::SetBoxes(false);
    QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    for (const bool asked : {false, true}) {
        const QPointer<VersionCheck> check = new VersionCheck;
        check->CheckForNewVersion(asked);
        EVENTUALLY(!check);
        QCOMPARE(messages.size(), asked ? 1 : 0);
    }
    WorkFor::SetBoxes(true);
    QVERIFY(messages[0][0].toString().contains("No address is set"));
}

void UpdateCheckTest::DialogStoresTheInterval()
{
    {
        VersionInfoDialog dialog;
        auto *reminder = dialog.findChild<QComboBox *>();
        QCOMPARE(reminder->currentText(), QString("1 week"));
        reminder->setCurrentIndex(4);
        QCOMPARE(VersionReminder::getInterval(), 4u);
        QVERIFY(VersionReminder::ShowReminder());
    }
    QVERIFY(!VersionReminder::ShowReminder()); // closing it starts the interval
}

void UpdateCheckTest::DownloadLinkOpensThePage()
{
    AppPersistentSettings().setValue(downloadPage.setting, "test:page");
    QDesktopServices::setUrlHandler("test", this, "OpenPage");
    VersionInfoDialog dialog;
    QTest::mouseClick(dialog.findChild<ClickableLabel *>(), Qt::LeftButton);
    QDesktopServices::unsetUrlHandler("test");
    QCOMPARE(openedPage, QUrl("test:page"));
}

QTEST_MAIN(UpdateCheckTest)
#include "update_check_test.moc"
