#include "appliance/admin/admin_connection_dialog.h"
#include "appliance/admin/admin_panel.h"
#include "appliance/admin/disk_usage_widget.h"
#include "appliance/admin/edit_session_dialog.h"
#include "appliance/admin/log_file_view.h"
#include "appliance/admin/network_settings_dialog.h"
#include "appliance/admin/user_account_dialog.h"
#include "appliance/recovery/emergency_dialog.h"
#include "appliance/recovery/emergency_login.h"
#include "appliance/remotefiles/remote_file_browser_ui.h"
#include "appliance/remotefiles/remote_file_dialogs.h"
#include "appliance/tests/standins/administered_appliance.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/records/vt_user_accounts.h"
#include "foundation/files/replace_file.h"
#include "foundation/files/zip_archive.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/impatient_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_for.h"

#include <QCheckBox>
#include <QLabel>
#include <QListWidget>
#include <QSignalSpy>
#include <QTableWidget>
#include <QTreeView>

namespace
{

enum Page { RemoteFiles, Sessions, Users, DiskUsage, LogFiles, Network, SystemUpdate };

void Type(const QWidget &window, const char *field, const QString &text)
{
    window.findChild<QLineEdit *>(field)->setText(text);
}

void Write(const QString &path, const QByteArray &content)
{
    QDir().mkpath(QFileInfo(path).path());
    ReplaceFile(path, content);
}

QString LastText(const QSignalSpy &boxes) { return boxes.value(boxes.size() - 1).value(0).toString(); }

QByteArray Noise(qsizetype size)
{
    QByteArray bytes(size, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32 *>(bytes.data()), size / 4);
    return bytes;
}

DialogUser<QFileDialog> Choose(const QString &path)
{
    return DialogUser<QFileDialog>([path](QFileDialog &dialog) {
        dialog.setOption(QFileDialog::DontConfirmOverwrite);
        Type(dialog, "fileNameEdit", path);
        static_cast<QDialog &>(dialog).accept();
    });
}

/// Its panel is open, as the client runs it.
struct OpenPanel : AdministeredAppliance {
    OpenPanel()
    {
        user.LogIn(link, "ann", "secret", true);
        ReadLog(panel);
        panel.show();
        QCoreApplication::processEvents();
    }
    void Show(Page page)
    {
        panel.findChild<QListWidget *>("listWidget")->setCurrentRow(page);
        QCoreApplication::processEvents(); // the page reads the appliance
    }
    QTableWidget &Table(const char *name) { return *panel.findChild<QTableWidget *>(name); }
    bool Select(const char *table, const QString &text)
    {
        Table(table).setCurrentItem(Table(table).findItems(text, Qt::MatchExactly).value(0));
        return Table(table).currentItem();
    }
    void Tick(const QString &name)
    {
        QAbstractItemModel *model = panel.findChild<QTreeView *>("treeView")->model();
        const QModelIndexList found =
            model->match(model->index(0, 0), Qt::DisplayRole, name, 1, Qt::MatchRecursive);
        model->setData(found.value(0), Qt::Checked, Qt::CheckStateRole);
    }
    void Transfer(const char *button, const QString &folder, bool mayReplace = true)
    {
        const DialogUser<RemoteFileSelectionDialog> confirm(
            [=](QDialog &dialog) { dialog.done(mayReplace || dialog.windowTitle() != "Replace Files"); },
            Works::EachTime);
        const auto choose = Choose(folder);
        Click(panel, button);
    }
    QString Home(const QString &path) const { return server.getHomeFolder() + '/' + path; }

    AdminPanel panel{user.client->Emitter(), link, user.client->getShutDownToken()};
};

/// Types a login into the dialog that leads to the panel.
void Administrate(AdministeredAppliance &site, const QString &name, const QString &password)
{
    AdminConnectionDialog dialog(site.user.client.get());
    site.ReadLog(dialog);
    dialog.show();
    EVENTUALLY(dialog.findChild<QWidget *>("connect_pushButton")->isEnabled());
    Type(dialog, "userName_lineEdit", name);
    Type(dialog, "password_lineEdit", password);
    Click(dialog, "connect_pushButton");
}

/// What the question says that the work asks, and that is answered with No.
QString QuestionOf(const std::function<void()> &work)
{
    const BoxAnswer no(QMessageBox::No);
    const WorkFor user(WorkFor::Click);
    work();
    return no.count == 1 ? no.text : QString();
}

/// Runs the work as soon as the condition holds, also while a window waits.
struct When : QTimer {
    When(const std::function<bool()> &condition, const std::function<void()> &work)
    {
        callOnTimeout([=, this] {
            if (condition()) {
                stop();
                work();
            }
        });
        start(5);
    }
};

} // namespace

class AdministrationTest : public QObject
{
    Q_OBJECT

    const WorkFor script{WorkFor::Script}; // its calls are those of a script

private slots:
    void init() { WorkFor::SetBoxes(false); }

    void OnlyAnAdministratorGetsThePanel()
    {
        AdministeredAppliance site;
        QFile::remove(VtUserAccounts::StoreFile());
        site.link->setUserName("eve");
        site.link->setPassword("eve's bytes");
        int pages = 0;
        const DialogUser<AdminPanel> administrator([&](AdminPanel &panel) {
            QTest::keyClick(&panel, Qt::Key_Escape);
            pages = panel.isVisible() ? panel.findChild<QListWidget *>("listWidget")->count() : -1;
            panel.close();
        });
        Administrate(site, "bob", "word");
        EVENTUALLY(site.Logged("user 'bob' is a standard user"));
        Administrate(site, "ann", "wrong");
        EVENTUALLY(site.Logged("Failed to connect"));
        QVERIFY(!administrator.Came() && !site.link->getVantelConnected());
        Administrate(site, "ann", "secret");
        EVENTUALLY(pages == 7 && site.Logged("User ann successfully disconnected"));

        // It may have been a user's machine.
        QCOMPARE(site.link->getUserName(), "eve");
        QCOMPARE(site.link->getPassword(), "eve's bytes");
        QVERIFY(!QFile::exists(VtUserAccounts::StoreFile()));
        QVERIFY(!Content(VtCfg::CfgFile()).contains("ann") && Content(VtCfg::CfgFile()).contains("eve"));
    }

    void AsksBeforeItEndsTheUsersSession()
    {
        AdministeredAppliance site;
        QVERIFY(!site.user.LogIn(site.link, "bob", "word").HasError());
        QVERIFY(!site.user.Take(site.link, 1).HasError());
        const QString question = QuestionOf([&] { Administrate(site, "ann", "secret"); });
        QVERIFY2(question.contains("connected to session 1"), qPrintable(question));
        QVERIFY(site.link->getSessionConnected());
    }

    void ChangesTheAccountsOfItsOwnAppliance()
    {
        OpenPanel site;
        ZpServerProcess other(site.Accounts(), {"--appliance", "--trace"});
        QVERIFY(!site.user.LogIn(site.user.Add(other), "ann", "secret").HasError());
        for (const Page page : {Sessions, DiskUsage, LogFiles, RemoteFiles, Users})
            site.Show(page);
        const auto fill = [&](const char *button, const QMap<QByteArray, QString> &texts) {
            const DialogUser<UserAccountDialog> typist([&](UserAccountDialog &dialog) {
                for (const auto &[field, text] : texts.asKeyValueRange())
                    Type(dialog, field + "_lineEdit", text);
                Click(dialog, "action_pushButton");
                if (dialog.isVisible()) // refused: what was typed must do for the second try
                    Click(dialog, "action_pushButton");
                dialog.close();
            });
            Click(site.panel, button);
            return typist.Came();
        };
        ClientUser colleague;
        VtCfgLink *seat = colleague.Add(site.server);
        QVERIFY(site.server.Tell("--refuse AddUser:1"));
        fill("addUser_pushButton", {{"userName", "cy"},
                                    {"fullName", "Cy"},
                                    {"password", "one"},
                                    {"confirmPassword", "one"},
                                    {"email", "c@y"}});
        QVERIFY(!colleague.LogIn(seat, "cy", "one").HasError());
        colleague.LogOut(seat);
        QVERIFY(site.Select("users_tableWidget", "cy"));
        fill("editUser_pushButton", {{"fullName", "Cyril"}});
        QVERIFY(site.Select("users_tableWidget", "Cyril"));
        fill("changePassword_pushButton",
             {{"password", "one"}, {"newPassword", "two"}, {"confirmPassword", "two"}});
        QVERIFY(colleague.LogIn(seat, "cy", "one").HasError());
        QVERIFY(!colleague.LogIn(seat, "cy", "two").HasError());

        site.link->getCfgVantel()->DeleteUsers(); // as a failed read may leave the record
        QVERIFY(!fill("editUser_pushButton", {}));
        Click(site.panel, "removeUser_pushButton");
        site.Show(Sessions);
        site.Show(Users);
        QVERIFY(!site.Select("users_tableWidget", "cy") && site.Select("users_tableWidget", "bob"));
        for (const char *call : {"AddUser", "GetFolderInfo", "DownloadFile"})
            QVERIFY2(other.Requests(call).isEmpty() && !site.server.Requests(call).isEmpty(), call);
    }

    void ClonesClosesAndRemovesSessions()
    {
        OpenPanel site;
        site.Show(Sessions);
        const QTableWidget &table = site.Table("sessions_tableWidget");
        Click(site.panel, "removeSession_pushButton"); // the only one of its connector
        QCOMPARE(table.rowCount(), 2);

        const auto edit = [&](const char *button, const std::function<void(QDialog &)> &change) {
            std::optional<When> filled;
            const DialogUser<EditSessionDialog> editor([&](QDialog &dialog) {
                filled.emplace([&] { return dialog.findChild<QListWidget *>()->count() > 0; },
                               [&] {
                                   change(dialog);
                                   Click(dialog, "apply_pushButton"); // refused
                                   Click(dialog, "apply_pushButton");
                                   dialog.close();
                               });
            });
            Click(site.panel, button);
        };
        QVERIFY(site.server.Tell("--refuse SessionAdd:1"));
        edit("cloneSession_pushButton", [](QDialog &dialog) {
            Type(*dialog.findChild<QWidget *>("session_groupBox"), "name_lineEdit", "Clone");
        });
        QVERIFY(site.Select("sessions_tableWidget", "Clone"));
        const quint32 uuid = table.item(table.currentRow(), 0)->text().toUInt();
        ClientUser guest;
        VtCfgLink *seat = guest.Add(site.server);
        QVERIFY(!guest.LogIn(seat, "bob", "word").HasError() && !guest.Take(seat, uuid).HasError());
        site.Show(Users);
        site.Show(Sessions);
        QVERIFY(site.Select("sessions_tableWidget", "bob"));
        const QSignalSpy boxes(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
        // It goes by who has the session now.
        QVERIFY(!guest.Leave(seat, uuid).HasError());
        Click(site.panel, "closeGuestConnection_pushButton");
        QVERIFY2(LastText(boxes).contains("is not in use"), qPrintable(LastText(boxes)));
        QVERIFY(!guest.Take(seat, uuid).HasError());
        Click(site.panel, "closeGuestConnection_pushButton");
        EVENTUALLY(guest.log.join('\n').contains("'First' has asked this program to "));
        QVERIFY2(LastText(boxes).startsWith("Closing a session "), qPrintable(LastText(boxes)));
        QVERIFY(!site.Select("sessions_tableWidget", "bob") && site.Select("sessions_tableWidget", "Clone"));

        QVERIFY(site.server.Tell("--refuse SessionUpdate:1"));
        edit("editSession_pushButton", [](QDialog &dialog) {
            dialog.findChild<QCheckBox *>("allowAllUsers_checkBox")->setChecked(false);
            Type(dialog, "allowedUsersFilter_lineEdit", "an");
            auto *users = dialog.findChild<QListWidget *>();
            emit users->itemClicked(users->item(0));
            Click(dialog, "transceiver1_pushButton");
        });
        guest.LogOut(seat);
        QVERIFY(!guest.LogIn(seat, "bob", "word").HasError() && guest.Take(seat, uuid).HasError());
        site.Show(Users);
        site.Show(Sessions);
        const VtCfgSession *stored = site.link->getCfgVantel()->SessionByUuid(uuid);
        QCOMPARE(stored->getAllowedUsers(), QStringList{"ann"});
        QCOMPARE(stored->LogicalUnitByIndex(0)->getUsedLanes(), (QList<quint8>{0, 2, 3}));

        QVERIFY(site.server.Tell("--refuse SessionRemove:1") && site.server.Tell("--refuse SessionCount:1"));
        for (const int rows : {3, 2}) {
            QVERIFY(site.Select("sessions_tableWidget", "Clone"));
            Click(site.panel, "removeSession_pushButton");
            QCOMPARE(table.rowCount(), rows);
        }
    }

    void MovesOnlyWhatWasCopied()
    {
        OpenPanel site;
        const QTemporaryDir local;
        const QByteArray large = Noise(700'000);
        Write(site.Home("bob/done/deep/large"), large);
        Write(site.Home("bob/done/HOME/empty"), {});
        Write(site.Home("bob/done/.hidden/.notes"), "notes");
        QVERIFY(QDir().mkpath(site.Home("bob/done/nothing/in/it")));
        Write(site.Home("bob/growing/old"), "old");
        Write(site.Home("bob/unlisted/unseen"), "unseen");
        Click(site.panel, "refresh_pushButton");
        site.Tick("done");
        site.Tick("growing");
        Write(site.Home("bob/growing/new"), "new");

        QVERIFY(site.server.Tell("--refuse GetFolderInfo:2"));
        QSignalSpy boxes(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
        site.Tick("unlisted");
        EVENTUALLY(LastText(boxes).startsWith("Failed to list the folder 'HOME/bob/unlisted'."));
        site.Transfer("copy_pushButton", local.path());
        EVENTUALLY(boxes.size() == 2);
        Write(local.filePath("bob/growing/old"), "local");
        site.Transfer("copy_pushButton", local.path(), false);
        QVERIFY(site.server.Requests("DownloadFile").isEmpty());

        QVERIFY(site.server.Tell("--refuse DownloadFile:1"));
        site.Transfer("move_pushButton", local.path());
        QVERIFY(site.server.Requests("RemoveFile").isEmpty());
        QVERIFY(LastText(boxes).startsWith("Not all files were copied."));
        site.Transfer("move_pushButton", local.path());
        QVERIFY(LastText(boxes).endsWith(":\n\nHOME/bob/growing"));
        QCOMPARE(Content(local.filePath("bob/done/deep/large")), large);
        QCOMPARE(Content(local.filePath("bob/growing/old")), "old");
        QVERIFY(QFile::exists(local.filePath("bob/done/HOME/empty")));
        QCOMPARE(Content(local.filePath("bob/done/.hidden/.notes")), "notes");
        QVERIFY(QFile::exists(local.filePath("bob/done/nothing/in/it")));
        QVERIFY(!QFile::exists(site.Home("bob/done")) && !QFile::exists(site.Home("bob/growing/old")));
        QCOMPARE(Content(site.Home("bob/growing/new")) + Content(local.filePath("bob/unlisted/unseen")),
                 "newunseen");

        site.Show(DiskUsage);
        QCOMPARE(site.panel.findChildren<QLabel *>("userValue_label").last()->text(), "3 B");
        QCOMPARE(DiskUsageWidget::FormatUsage(1536) + DiskUsageWidget::FormatUsage(1ll << 40),
                 "1.500 KB1.000 TB");
    }

    void DeletesWhatWasConfirmedUntilOneFails()
    {
        OpenPanel site;
        for (const char *file : {"bob/folder/deep/file", "bob/kept", "bob/single"})
            Write(site.Home(file), "x");
        Click(site.panel, "refresh_pushButton");
        site.Tick("folder");
        site.Tick("single");
        const auto leftAfter = [&](QDialog::DialogCode answer) {
            const DialogUser<RemoteFileSelectionDialog> user([=](QDialog &dialog) { dialog.done(answer); });
            Click(site.panel, "delete_pushButton");
            return QDir(site.Home("bob")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot).join(' ');
        };
        QCOMPARE(leftAfter(QDialog::Rejected), "folder kept single");
        QVERIFY(site.server.Tell("--refuse RemoveFile:1"));
        QSignalSpy boxes(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
        QCOMPARE(leftAfter(QDialog::Accepted), "folder kept single");
        QVERIFY(LastText(boxes).startsWith("Not all files were deleted"));
        Write(site.Home("bob/folder/deep/new"), "x");
        QCOMPARE(leftAfter(QDialog::Accepted), "folder kept");
        QVERIFY(QFile::exists(site.Home("bob/folder/deep/new")) &&
                !QFile::exists(site.Home("bob/folder/deep/file")));

        QVERIFY(QDir(site.Home("bob/folder")).removeRecursively());
        Click(site.panel, "refresh_pushButton");
        site.Tick("kept"); // all that the user has: the user's folder must stay
        QCOMPARE(leftAfter(QDialog::Accepted), "");
        QVERIFY(QFile::exists(site.Home("bob")));
    }

    void EndsADownload_data()
    {
        QTest::addColumn<QString>("option");
        QTest::addColumn<std::function<void(OpenPanel &)>>("end");
        QTest::addColumn<QString>("told");
        const std::function<void(OpenPanel &)> cancel = [](OpenPanel &site) {
            site.panel.findChild<RemoteFileDownloadProgressDialog *>()->close();
        };
        const std::function<void(OpenPanel &)> close = [](OpenPanel &site) { site.panel.close(); };
        const std::function<void(OpenPanel &)> abortAnother = [](OpenPanel &site) {
            site.user.client->DownloadFileAbort(site.link);
        };
        QTest::newRow("cancel") << "--delay 100" << cancel << "";
        QTest::newRow("cancel when it hangs") << "--hang DownloadFile" << cancel << "";
        QTest::newRow("close") << "--delay 100" << close << "";
        QTest::newRow("another one's abort") << "--delay 100" << abortAnother << "Not all files were copied.";
    }
    void EndsADownload()
    {
        QFETCH(QString, option);
        QFETCH(std::function<void(OpenPanel &)>, end);
        QFETCH(QString, told);
        OpenPanel site;
        const QSignalSpy boxes(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
        const QTemporaryDir local;
        Write(site.Home("bob/large"), {});
        QVERIFY(QFile::resize(site.Home("bob/large"), 64 << 20));
        Click(site.panel, "refresh_pushButton");
        site.Tick("large");
        QVERIFY(site.server.Tell(option));
        const When running([&] { return !site.server.Requests("DownloadFile").isEmpty(); },
                           [&] { end(site); });
        site.Transfer("move_pushButton", local.path());
        QVERIFY(QDir(local.filePath("bob")).isEmpty() && QFile::exists(site.Home("bob/large")));
        QCOMPARE(LastText(boxes).left(26), told);
        QVERIFY(site.panel.findChild<QWidget *>("copy_pushButton")->isEnabled());
    }

    void TellsWhatAPageCouldNotRead()
    {
        OpenPanel site;
        const std::pair<Page, const char *> cases[] = {{Users, "GetUsersInfo"},
                                                       {LogFiles, "GetFolderInfo"},
                                                       {DiskUsage, "DiskUsage"},
                                                       {LogFiles, "DownloadFile"},
                                                       {RemoteFiles, "GetFolderInfo"}};
        for (const auto &[page, call] : cases) {
            const QSignalSpy boxes(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
            QVERIFY(site.server.Tell(QString("--refuse %1:1").arg(call)));
            site.Show(page);
            EVENTUALLY(boxes.size() == 1);
        }
        site.user.LogOut(site.link); // as after a lost connection
        site.Show(Sessions);
        EVENTUALLY(site.Logged("Failed read the number of sessions from the vantel First."));
    }

    void ClosesWhileACallHangs()
    {
        OpenPanel site;
        site.panel.hide();
        site.panel.setModal(true);
        site.panel.show();
        QCoreApplication::processEvents();
        QVERIFY(site.server.Tell("--hang DiskUsage"));
        const ImpatientUser user;
        const QDeadlineTimer halfTheCallsLimit(30'000);
        site.Show(DiskUsage);
        QVERIFY(!halfTheCallsLimit.hasExpired());
        QVERIFY2(user.ShownAfter() > 900 && user.Text().contains("Vantel 'First'"), qPrintable(user.Text()));
        QVERIFY(user.WindowWasAlive());
        site.panel.close();
        EVENTUALLY(site.Logged("User ann successfully disconnected"));
    }

    void AbortEndsACallThatBlocksTheQueue()
    {
        OpenPanel site;
        QVERIFY(site.server.Tell("--hang GetUsersInfo"));
        auto *blocking = new VtCmdUsersManagement(ZemCmd::QueueThread); // nobody waits for it
        blocking->setCfgVantel(site.link->getCfgVantel());
        blocking->setGetUsersInfo(true);
        site.user.client->VtCmdSlot(blocking);
        const ImpatientUser user;
        const QDeadlineTimer halfTheCallsLimit(30'000);
        site.Show(DiskUsage);
        QVERIFY(user.ShownAfter() > 900 && !halfTheCallsLimit.hasExpired());
    }

    void CopiesWithProgressForTheClient()
    {
        OpenPanel site;
        const QTemporaryDir local;
        Write(site.Home("ann/export.csv"), "1,2");
        QVERIFY(!site.user.client->CopyFileFromVantelWithProgress("HOME/ann/export.csv", local.filePath("x"))
                     .HasError());
        QCOMPARE(Content(local.filePath("x")), "1,2");
    }

    void ShowsAndSavesLogs()
    {
        OpenPanel site;
        auto *pageList = site.panel.findChild<QWidget *>("listWidget");
        pageList->setFocus();
        site.Show(LogFiles);
        auto *view = site.panel.findChild<LogFileView *>();
        EVENTUALLY(view->toPlainText().contains("ann"));
        QCOMPARE(site.panel.focusWidget(), pageList); // it was disabled during the load
        QVERIFY(!view->toPlainText().contains("<br>"));
        const QTemporaryDir local;
        const auto choose = Choose(local.filePath("saved"));
        Click(site.panel, "saveLog_pushButton");
        QVERIFY(Content(local.filePath("saved")).contains("ann"));

        QStringList lines;
        for (int i = 0; i < 5000; ++i)
            lines += QString("line %1").arg(i);
        for (const QString &text : {lines.join('\n'), "<b></b>" + lines.join("<br>\n")}) {
            view->Show(text);
            EVENTUALLY(!view->Filling());
            QCOMPARE(view->toPlainText().replace("\n ", "\n").split('\n'), lines);
        }
        view->Show("<font color=\"blue\">Warning</font><br>");
        QTextCursor letter(view->document());
        letter.movePosition(QTextCursor::NextCharacter);
        QVERIFY(letter.charFormat().foreground().color().lightness() > 150);
    }

    void ChecksNetworkSettings_data()
    {
        QTest::addColumn<QString>("texts");
        QTest::addColumn<bool>("valid");
        for (const char *good : {"255.255.255.252 ", "0.0.0.0 0.0.0.0", "255.255.255.255 127.0.0.9"})
            QTest::newRow(good) << QString("127.0.0.5 ") + good << true;
        for (const char *bad : {"127.0.0.5 255.0.255.0 ", "127.0.0.5 255.255.253.0 ", "127.0.0.5  ",
                                "127.0.0.5 255.0.0.0 127.0.0.256", "127.0.0.5 255.0.0.0 127.1",
                                "0.0.0.0 255.0.0.0 ", "::1 255.0.0.0 "})
            QTest::newRow(bad) << bad << false;
    }
    void ChecksNetworkSettings()
    {
        QFETCH(QString, texts);
        const VtCfgNic nic(nullptr);
        NetworkSettingsDialog dialog(&nic);
        for (int i = 0; i < 3; ++i)
            dialog.findChildren<QLineEdit *>()[i]->setText(texts.split(' ')[i]);
        Click(dialog, "apply_pushButton");
        QTEST(dialog.getApply(), "valid");
    }

    void GoesOnAtTheNewAddress()
    {
        OpenPanel site;
        site.Show(Network);
        QVERIFY(site.Select("network_tableWidget", site.server.getAddress()));
        const QString address = ZpServerProcess::RandomAddress();
        QVERIFY(site.server.Tell("--refuse SetNicAddress:1"));
        const DialogUser<NetworkSettingsDialog> typist(
            [&, typed = false](QDialog &dialog) mutable {
                if (!std::exchange(typed, true))
                    Type(dialog, "ipAddress_lineEdit", address);
                dialog.accept(); // refused: what was typed must do for the second try
            },
            Works::EachTime);
        Click(site.panel, "changeNetworkSettings_pushButton");
        EVENTUALLY(site.Logged("Successfully updated the network settings."));
        QVERIFY(site.Select("network_tableWidget", address));
        site.Show(Users);
        QVERIFY(site.Select("users_tableWidget", "bob"));
    }

    void SendsOnlyAnUpdatePackage()
    {
        OpenPanel site;
        const QTemporaryDir local;
        const QString package = local.filePath("new.vuf");
        const QByteArray index =
            R"(<U Id="4b3bb829-802d-4248-8343-4945deb7faf2" Version="9.1" Info="a\nb"/>)";
        QVERIFY(WriteZipArchive(package, {{"index.xml", index}, {"image", Noise(2 << 20)}}));
        Write(local.filePath("log"), "no package");
        site.Show(SystemUpdate);
        const auto *report = site.panel.findChild<QPlainTextEdit *>("zemLog_plainTextEdit");
        const auto click = [&](const char *button, const QString &file) {
            const auto choose = Choose(file);
            Click(site.panel, button);
        };

        click("selectFile_pushButton", package);
        QCOMPARE(report->toPlainText(), "Version : 9.1\nType : \nInformation :\n   a\n   b\n");
        Type(site.panel, "updateFile_lineEdit", local.filePath("log"));
        Click(site.panel, "update_pushButton");
        QVERIFY(site.server.Requests("SystemUpdate").isEmpty() && site.link->getVantelConnected());

        Type(site.panel, "updateFile_lineEdit", package);
        QTest::keyClick(site.panel.findChild<QWidget *>("updateFile_lineEdit"), Qt::Key_Return);
        Click(site.panel, "update_pushButton");
        const QByteArray digest =
            QCryptographicHash::hash(Content(package), QCryptographicHash::Sha256).toHex();
        QVERIFY(report->toPlainText().contains(digest) && !site.link->getVantelConnected());
        click("downloadLogFile_pushButton", local.filePath("log"));
        QVERIFY(Content(local.filePath("log.html")).contains(digest) && QFile::exists(local.filePath("log")));

        // A director that goes silent holds neither the window nor the end of the program.
        QVERIFY(site.server.Tell("--hang SystemUpdate"));
        const auto updateUntil = [&](const QString &line, const std::function<void()> &work) {
            const When reported([&] { return report->toPlainText().contains(line); }, work);
            Click(site.panel, "update_pushButton");
            return report->toPlainText().contains("System update failed.");
        };
        QString question;
        const auto close = [&] {
            question = QuestionOf([&] { site.panel.close(); });
            QVERIFY(site.panel.isVisible());
            site.panel.close();
        };
        QVERIFY(updateUntil("Sending update file", close));
        QVERIFY2(question.contains("still being sent"), qPrintable(question));
        QVERIFY(site.Logged("before the Vantel had its file"));
        site.panel.show();
        QVERIFY(WriteZipArchive(package, {{"index.xml", index}})); // which is sent before anybody reads it
        QVERIFY(updateUntil("Update file sent.", close));
        QVERIFY2(question.contains("is installing it"), qPrintable(question));
        QVERIFY(site.Logged("was installing a system update"));
        site.panel.show();
        QVERIFY(updateUntil("Sending update file",
                            [&] { site.user.client->BeginShutDown(std::chrono::seconds(1)); }));
    }

    void RecoversForAnAdministratorOnly()
    {
        AdministeredAppliance site;
        QVERIFY(!site.user.LogIn(site.link, "bob", "word").HasError());
        QVERIFY(site.server.Tell("--hang Version") && site.server.Tell("--hang ConnectUser"));
        EmergencyDialog dialog(site.user.client.get());
        site.ReadLog(dialog);
        dialog.show();
        const QWidget *restart = dialog.findChild<QWidget *>("restart_pushButton");
        EVENTUALLY(restart->isEnabled());
        const auto restartAs = [&](const QString &name, const QString &password) {
            const DialogUser<EmergencyLogin> typist([&](QDialog &login) {
                Type(login, "userName_lineEdit", name);
                Type(login, "password_lineEdit", password);
                login.accept();
            });
            Click(dialog, "restart_pushButton");
            return dialog.findChild<QPlainTextEdit *>()->toPlainText();
        };
        QVERIFY(!restartAs("bob", "word").contains("Restarting First"));
        QVERIFY(!restartAs("ann", "wrong").contains("Restarting First"));
        QVERIFY(restartAs("ann", "secret").contains("Restarting First"));

        QVERIFY(site.server.Tell("--hang Restart"));
        bool enabledMeanwhile = true;
        const When waiting([&] { return site.server.Requests("Restart").size() == 4; },
                           [&] {
                               dialog.findChild<QTableWidget *>()->setCurrentCell(0, 1);
                               enabledMeanwhile = restart->isEnabled();
                               dialog.close();
                           });
        restartAs("ann", "secret");
        QVERIFY(!enabledMeanwhile);
    }

    void RebootsAndShutsDown()
    {
        AdministeredAppliance site;
        EmergencyDialog dialog(site.user.client.get());
        site.ReadLog(dialog);
        dialog.show();
        const QWidget *reboot = dialog.findChild<QWidget *>("reboot_pushButton");
        EVENTUALLY(reboot->isEnabled());
        VtCmdVantelAddRemove anotherRemoved(ZemCmd::GuiThread);
        anotherRemoved.setUpdateUi(true);
        dialog.Handle(&anotherRemoved);
        QVERIFY(!reboot->isEnabled()); // nobody has asked its recovery service since
        Click(dialog, "detectVantels_pushButton");
        const auto run = [&](const char *button) {
            const DialogUser<EmergencyLogin> typist([](QDialog &login) {
                Type(login, "userName_lineEdit", "ann");
                Type(login, "password_lineEdit", "secret");
                login.accept();
            });
            Click(dialog, button);
            return dialog.findChild<QPlainTextEdit *>()->toPlainText();
        };
        QVERIFY(run("reboot_pushButton").contains("Rebooting First"));
        QVERIFY(run("shutdown_pushButton").contains("Shutting down First"));
        EVENTUALLY(site.server.getProcess().state() == QProcess::NotRunning);
        Click(dialog, "detectVantels_pushButton");
        QVERIFY(!dialog.findChild<QWidget *>("restart_pushButton")->isEnabled());
    }
};

QTEST_MAIN(AdministrationTest)
#include "administration_test.moc"
