#include "appliance/cmd_handler_ui.h"
#include "appliance/connection/link_commands.h"
#include "appliance/connection/project_file_widget.h"
#include "appliance/connection/session_tables.h"
#include "appliance/connection/vantel_connection.h"
#include "appliance/connection/vantel_connection_dialog.h"
#include "appliance/connection/vantel_connection_ui.h"
#include "appliance/issue_cmd.h"
#include "appliance/probeserver/local_server.h"
#include "appliance/vantel_client_intf.h"
#include "applianceclient/tests/standins/link_with_records.h"
#include "config/main_app_cfg_db.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/widgets/zem_table_widget.h"
#include "foundation/work_for.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QtEndian>
#include <QTest>
#include <unistd.h>

static QString Cell(const QTableWidget *table, int row, int column)
{
    const QTableWidgetItem *const item = table->item(row, column);
    return item ? item->text() : QString();
}

static void ClickCell(QTableWidget *table, int row, int column)
{
    const QPoint place = table->visualRect(table->model()->index(row, column)).center();
    QTest::mouseClick(table->viewport(), Qt::LeftButton, {}, place);
}

/// In the row's menu. False when the entry is disabled.
static bool Choose(QTableWidget *table, int row, const QString &entry)
{
    bool chosen = false;
    const DialogUser<QMenu> user([&](QMenu &menu) {
        menu.close();
        for (QAction *action : menu.actions()) {
            if (action->text() == entry && action->isEnabled()) {
                chosen = true;
                action->trigger();
            }
        }
    });
    ClickCell(table, row, table->columnCount() - 1);
    return chosen;
}

static VtCfgLink *AddLink(VtCfg &cfg, const QString &serialNr)
{
    auto record = std::make_unique<VtCfgVantel>();
    record->setSerialNr(serialNr);
    VtCfgVantel *const vantel = cfg.AddVantel(std::move(record));
    VtCfgNic *const nic = vantel->AddNic(std::make_unique<VtCfgNic>(vantel), true);
    return nic->AddLink(std::make_unique<VtCfgLink>(nic), true);
}

/// Its units are numbered from 1, each on one connector of the slot.
static VtCfgSession *AddSession(VtCfgLink *link, quint32 id, quint16 slot, quint16 units)
{
    VtCfgSession *const session = link->getCfgVantel()->AddSession(std::make_unique<VtCfgSession>());
    session->setUuid(id);
    for (quint16 number = 1; number <= units; ++number) {
        VtCfgLogicalUnit *const unit = session->AddLogicalUnit(std::make_unique<VtCfgLogicalUnit>());
        unit->setUuid(number);
        unit->addConnectorId({slot, number});
    }
    return session;
}

class ConnectionPanelTest : public QObject
{
    Q_OBJECT

    enum { StateColumn = 2, SessionIdColumn = 7, SessionStateColumn = 6 };

    static std::unique_ptr<ZpServerProcess> Appliance()
    {
        return std::make_unique<ZpServerProcess>(
            QList<ZpServerProcess::Account>{{"ann", "secret", true}, {"bob", "hidden"}},
            QStringList{"--appliance", "--trace"});
    }

    void Add(const QString &address, const QString &state)
    {
        const int row = vantels->rowCount();
        const DialogUser<QDialog> user([&](QDialog &dialog) {
            QTest::keyClicks(dialog.findChild<QLineEdit *>(), address);
            Click(dialog, "add_pushButton");
        });
        Click(*panel, "addVantel_pushButton");
        EVENTUALLY(Cell(vantels, row, StateColumn) == state);
    }
    void Add(const ZpServerProcess &appliance) { Add(appliance.getAddress(), "Up and running"); }

    void LogIn(int row, const QString &password)
    {
        const DialogUser<QDialog> user([&](QDialog &dialog) {
            dialog.findChild<QComboBox *>()->setCurrentText("ann");
            dialog.findChild<QLineEdit *>("password_lineEdit")->setText(password);
            Click(dialog, "ok_pushButton");
        });
        QVERIFY(Choose(vantels, row, "Connect to Vantel"));
        EVENTUALLY(user.Came());
    }

    /// Without the panel.
    static VtCfgLink *LogInAs(VantelClient &client, const ZpServerProcess &appliance, const QString &name,
                              const QString &password)
    {
        const QHostAddress address(appliance.getAddress());
        client.VantelAdd(address);
        client.DiscoverServers(false, false);
        VtCfgLink *const link = client.getVtCfg()->GetVantel(address)->GetLink(address);
        link->setUserName(name);
        link->setPassword(ZpServerProcess::Digest(password));
        client.ConnectUser(link);
        return link;
    }

    /// In session 1 as well.
    static VtCfgLink *TakeAs(VantelClient &client, const ZpServerProcess &appliance, const QString &name,
                             const QString &password)
    {
        VtCfgLink *const link = LogInAs(client, appliance, name, password);
        QString folder;
        return client.ConnectSession(link, 1, false, folder).HasError() ? nullptr : link;
    }

    QString Circumstances() const { return log.join('\n'); }

private slots:
    void init()
    {
        folder = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", folder->path().toLocal8Bit());
        QCOMPARE(project.Read(ExampleProject(), true, false), 0u);
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath, ExampleProject());
        log.clear();
        vantel = std::make_unique<VantelClientIntf>(false);
        connect(vantel.get(), &VantelIntf::Log, this, [this](const QString &text) { log += text; });
        vantel->AddHandler(&handler);
        connection = std::make_unique<VantelConnection>(&project, vantel.get());
        panel = connection->getVantelConnectionUi();
        handler.setVantelConnectionUi(panel);
        vantels = panel->findChild<QTableWidget *>("vantels_tableWidget");
        sessions = panel->findChild<QTableWidget *>("vantelSessions_tableWidget");
        panel->resize(1200, 800);
    }
    void cleanup()
    {
        handler.setVantelConnectionUi(nullptr);
        vantel->ProgramEnds();
        connection.reset();
        vantel.reset();
    }

    void LeadsFromAnAddressToAProjectOnTheAppliance()
    {
        const auto first = Appliance();
        const auto second = Appliance();
        VantelClient colleague;
        QVERIFY(TakeAs(colleague, *second, "bob", "hidden"));

        panel->show();
        Add(*first);
        LogIn(0, "wrong");
        EVENTUALLY(log.join(' ').contains("Failed to connect to the Vantel"));
        QCOMPARE(sessions->rowCount(), 0);
        LogIn(0, "secret");
        EVENTUALLY(Cell(sessions, 0, SessionStateColumn) == "Session ready to be used.");
        QVERIFY(!Choose(vantels, 0, "Remove Vantel connection"));

        // The login on the first stays. The sessions of the second have the same numbers.
        Add(*second);
        LogIn(1, "secret");
        EVENTUALLY(Cell(sessions, 0, SessionStateColumn).startsWith("User bob "));
        QVERIFY(!Choose(sessions, 0, "Connect to Session"));
        QVERIFY(Choose(sessions, 1, "Connect to Session"));
        EVENTUALLY(Cell(vantels, 1, SessionIdColumn) == "2");
        QCOMPARE(Cell(sessions, 1, SessionStateColumn), "User ann is connected from this client.");
        colleague.DisconnectUser(colleague.CurrentLink());
        Click(*panel, "detectVantels_pushButton");
        EVENTUALLY(Cell(sessions, 0, SessionStateColumn) == "Session ready to be used.");
        ClickCell(sessions, 0, 0); // only looked at
        panel->hide();

        QSignalSpy sent(connection.get(), &VantelConnection::ProjectFileSent);
        QCOMPARE(connection->Run(), 0);
        QCOMPARE(sent.count(), 1);
        QVERIFY(first->Requests("SendProjectFile").isEmpty());
        const QString request = second->Requests("SendProjectFile").join('|');
        for (const char *field :
             {"sessionUuid: 2 ", "logicalUnitUuid: 102 ", "first_capture.vpf", "size: 1024", "\"gtx\""})
            QVERIFY2(request.contains(field), qPrintable(request));

        QVERIFY(second->Tell("--refuse SendProjectFile"));
        QCOMPARE(connection->Run(), int(0x80028004));
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                     folder->filePath("gone.vpf"));
        QCOMPARE(connection->Run(), int(MainAppCfgDB::NotOpened));
        QCOMPARE(sent.count(), 1);
    }

    void KeepsTwoLoginsOnAnApplianceApart()
    {
        const auto appliance = Appliance();
        VantelClient &client = *vantel->getVantelClient();
        const QHostAddress address(appliance->getAddress());
        VtCfgLink *const anns = LogInAs(client, *appliance, "ann", "secret");
        client.VantelAdd(address);
        VtCfgLink *const bobs = anns->getCfgVantel()->getLinks().last();
        bobs->setUserName("bob");
        bobs->setPassword(ZpServerProcess::Digest("hidden"));
        QVERIFY(bobs != anns && !client.ConnectUser(bobs).HasError());
        QString folder;
        for (const auto &[link, session] : {std::pair(anns, 1u), std::pair(bobs, 2u), std::pair(anns, 1u)}) {
            QVERIFY(!client.ConnectSession(link, session, false, folder).HasError());
            QCOMPARE(connection->Run(), 0);
            const QString request = appliance->Requests("SendProjectFile").last();
            QVERIFY2(request.contains(QString("sessionUuid: %1 ").arg(session)), qPrintable(request));
            const CaptureTarget &target =
                *project.DesignDebugging()->CaptureUnitSettingsByIndex(0)->getCaptureTarget();
            QCOMPARE(target.getLogicalUnit(), 100 + session);
        }
        connection->UpdateFromSessionInfo(bobs); // a script connects there once more
        QCOMPARE(connection->ProjectLink(), bobs);

        panel->show();
        EVENTUALLY(vantels->rowCount() == 2);
        ClickCell(vantels, 1, 0);
        QVERIFY(Choose(sessions, 0, "Disconnect from Session")); // ann's, in bob's table
        EVENTUALLY(!anns->getSessionConnected());
        QVERIFY(anns->getVantelConnected() && bobs->getSessionConnected());
    }

    void GivesEachUnitItsOwnProject()
    {
        const auto appliance = Appliance();
        VantelClient &client = *vantel->getVantelClient();
        VtCfgLink *const link = LogInAs(client, *appliance, "ann", "secret");
        VtCfgVantel *const record = link->getCfgVantel();
        VtCfgSession both = *record->SessionByUuid(1);
        both.AddLogicalUnit(
            std::make_unique<VtCfgLogicalUnit>(*record->SessionByUuid(2)->LogicalUnitByIndex(0)));
        both.setUuid(3);
        QVERIFY(!client.AddRemoveSession(true, record, &both).HasError());
        QVERIFY(!client.SessionsInfoForVantel(record).HasError());
        QString targetFolder;
        QVERIFY(!client.ConnectSession(link, 3, false, targetFolder).HasError());

        MainAppCfgDB other;
        other.Read(ExampleProject(), true, false);
        other.Debugged().coreInsertion.SetEcoId(7);
        other.Debugged().coreInsertion.LinkSettings()->RefClockSettings()->SetLineRate(10'000'000'000);
        other.Debugged().coreInsertion.LinkSettings()->DownstreamSettings()->SetEqualization(0);
        other.MakeArchive(true);
        QCOMPARE(other.Write(folder->filePath("other.vpf")), 0u);
        VtCfgLogicalUnit *const unit = record->SessionByUuid(3)->LogicalUnitByUuid(102);
        unit->setProjectFileName(folder->filePath("other.vpf"));

        project.Debugged().coreInsertion.LinkSettings()->DownstreamSettings()->SetLinkRateDivision(4);
        QCOMPARE(connection->Run(), 0);
        const QStringList requests = appliance->Requests("SendProjectFile");
        QCOMPARE(requests.size(), 2);
        QVERIFY(requests[0].contains("first_capture.vpf") && !requests[0].contains("ecoId"));
        QVERIFY(requests[0].contains("txLaneRate: 1250000000 rxLaneRate: 5000000000"));
        for (const char *field : {"other.vpf", "ecoId: 7", "rxLaneRate: 10000000000", "DFE"})
            QVERIFY2(requests[1].contains(field), qPrintable(requests[1]));
        QCOMPARE(unit->getProjectFileContent().count("<CoreInsertion"), 1);

        // What a unit got last is no choice of the user's, whether the record or the appliance remembers it.
        for (const QString name : {"next.vpf", "last.vpf"}) {
            QVERIFY(QFile::copy(ExampleProject(), folder->filePath(name)));
            AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                         folder->filePath(name));
            QCOMPARE(connection->Run(), 0);
            const QStringList latest = appliance->Requests("SendProjectFile").last(2);
            QVERIFY(latest[0].contains(name) && latest[1].contains("other.vpf"));
            record->SessionByUuid(3)->LogicalUnitByUuid(101)->setProjectFileName({});
            QVERIFY(!client.SessionsInfoForVantel(record).HasError());
        }
    }

    void TakesUpTheCapturesThatTheApplianceKnows()
    {
        const auto appliance = Appliance();
        VantelClient &client = *vantel->getVantelClient();
        VtCfgLink *const link = LogInAs(client, *appliance, "ann", "secret");
        QString targetFolder;
        QVERIFY(!client.ConnectSession(link, 1, false, targetFolder).HasError());
        QCOMPARE(connection->Run(), 0);
        const QByteArray document = R"(<CaptureCfg id="f569471c-7a85-11eb-9439-0242ac130002">
            <CaptureUnitConfig index="1" fifoDepth="1024" nrOfProbes="16"><DataGroupSettings index="0"/>
            <CaptureControlSettings><Data transferMode="1" nrOfCaptures="1" samplesPerCapture="64"/>
            <TriggerAndQualification triggerPosition="5"/></CaptureControlSettings></CaptureUnitConfig></CaptureCfg>)";
        CaptureConfigVantel summary;
        summary.AddSignal({"count", 16, true});
        summary.setSamplingFrequency(100'000'000);
        summary.setSamplesFile("cu1_dg0.sdf");
        QVERIFY(!client.SetCaptureConfig({link->getCfgVantel()->getSerialNr(), 101, 1, 1}, document, &summary)
                     .HasError());

        QStringList tracked;
        connect(connection.get(), &VantelConnection::StartStateTracking, this,
                [&](const CaptureTarget &target, const CaptureConfigVantel &config) {
                    tracked += QString("unit %1: %2 of %3")
                                   .arg(target.CaptureUnitIndexAt(0))
                                   .arg(config.getTriggerPosition())
                                   .arg(config.getSamplesPerCapture());
                });
        QString folder;
        QVERIFY(!client.ReconnectSession(link, 1, folder).HasError());
        connection->UpdateFromCaptureStates(link);
        QCOMPARE(tracked, QStringList{"unit 1: 5 of 64"});
    }

    void EachAccountHasASimulatedProbe()
    {
        const QTemporaryDir tables;
        const auto forget = qScopeGuard([] { qunsetenv(ProbeServer::addressVariable); });
        const QSignalSpy told(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        const auto chosen = [&](const QString &address, uint account) {
            const quint32 place = qToBigEndian(QHostAddress(address).toIPv4Address()); // as the system has it
            WriteFile(tables.filePath("tcp"), QString("0: %1:1388 0:0 0A 0:0 0:0 0 %2")
                                                  .arg(place, 8, 16, QChar('0'))
                                                  .arg(account)
                                                  .toUtf8());
            qunsetenv(ProbeServer::addressVariable);
            LocalServer::ChooseAddress(tables.path());
            return ProbeServer::Address();
        };
        const QString usual = "127.0.0.1", own = chosen(usual, geteuid() + 1);
        QVERIFY(own != usual && QHostAddress(own).isLoopback());
        QCOMPARE(chosen(own, geteuid()), own); // another program of this account has begun there
        QCOMPARE(chosen(usual, geteuid()), usual);
        QCOMPARE(chosen("0.0.0.0", geteuid() + 1), usual); // there is no other address to be had
        QCOMPARE(told.size(), 2);
    }

    void SendsHeartbeatsWhileTheWindowIsBusy()
    {
        const ZpServerProcess server({}, {"--trace"}, ProbeServer::Folder());
        qputenv(ProbeServer::addressVariable, server.getAddress().toLatin1());
        const auto forget = qScopeGuard([] { qunsetenv(ProbeServer::addressVariable); });
        const VantelClientIntf local(true);
        EVENTUALLY(local.Connected());
        const auto beat = [&] { return !server.Requests("KeepAlive").filter("heartBeat").isEmpty(); };
        for (const QDeadlineTimer limit(patience); !beat() && !limit.hasExpired();)
            QTest::qSleep(100); // delivers no events
        QVERIFY(beat());
    }

    void RemovesAConnectionOnlyWhenTheUserAgrees()
    {
        const auto appliance = Appliance();
        panel->show();
        Add(*appliance);
        for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) {
            QCOMPARE(vantel->getVantelClient()->getVtCfg()->VantelCount(), 1);
            QString question;
            const DialogUser<QMessageBox> user([&](QMessageBox &box) {
                question = box.text();
                box.button(answer)->click();
            });
            QVERIFY(Choose(vantels, 0, "Remove Vantel connection"));
            EVENTUALLY(user.Came());
            QVERIFY2(question.contains("'Simulated Vantel' on IP address " + appliance->getAddress()),
                     qPrintable(question));
            RunCmd(vantel->getVantelClient()->Emitter(),
                   new VtCmd(VtCmd::ClientConfigWrite)); // behind a removal
        }
        EVENTUALLY(vantels->rowCount() == 0);
    }

    void ShowsAnApplianceThatHangsOrVanishes()
    {
        const auto appliance = Appliance();
        panel->show();
        Add(*appliance);
        QVERIFY(appliance->Tell("--hang GetInitState"));
        const qsizetype asked = appliance->Requests("GetInitState").size();
        EVENTUALLY(Cell(vantels, 0, StateColumn) == "?");
        QVERIFY(appliance->Requests("GetInitState").size() <= asked + 2); // one at a time

        appliance->Kill();
        EVENTUALLY(vantels->rowCount() == 0);
        panel->findChild<QCheckBox *>("onlyShowAccessibleVantels_checkBox")->setChecked(false);
        Add(ZpServerProcess::RandomAddress(), "Not accessible."); // mistyped
        QCOMPARE(vantels->rowCount(), 2);
        QCOMPARE(vantels->cellWidget(0, 5)->toolTip(), "Not online, or not detectable.");
        QVERIFY(!Choose(vantels, 0, "Connect to Vantel"));

        panel->hide();
        QSignalSpy found(vantel->getVantelClient(), &VantelClient::DiscoveredServerLink);
        EVENTUALLY(panel->findChild<QWidget *>("detectVantels_pushButton")->isEnabled());
        found.clear();
        QVERIFY(!found.wait(3500));
    }

    void TakesItsSessionUpAfterALoss()
    {
        const auto appliance = Appliance();
        panel->show();
        Add(*appliance);
        LogIn(0, "secret");
        EVENTUALLY(sessions->rowCount() == 2 && Choose(sessions, 0, "Connect to Session"));
        EVENTUALLY(Cell(vantels, 0, SessionIdColumn) == "1");

        for (const char *call : {"SessionUse", "DisconnectUser"})
            QVERIFY(appliance->Tell(QString("--hang %1").arg(call)));
        VantelClient *const client = vantel->getVantelClient();
        RunCmd(client->Emitter(), LinkCommand(client->CurrentLink(), ZemCmd::QueueThread,
                                              &VtCmdVantelConnection::setMsgStreamFailure));
        QVERIFY(appliance->Tell("--heal"));

        LogIn(0, "secret");
        EVENTUALLY(Cell(sessions, 0, SessionStateColumn) == "User ann is connected from this client.");
        QCOMPARE(Cell(vantels, 0, SessionIdColumn), "-");
        QVERIFY(Choose(sessions, 0, "Connect to Session"));
        EVENTUALLY(Cell(vantels, 0, SessionIdColumn) == "1");
    }

    void ShowsAndAsksWhoUsesASession()
    {
        const auto appliance = Appliance();
        panel->show();
        Add(*appliance);
        LogIn(0, "secret");
        EVENTUALLY(sessions->rowCount() == 2);

        auto *const autoDetect = panel->findChild<QCheckBox *>("autoDetectVantels_checkBox");
        autoDetect->setChecked(false);
        LinkWithRecords elsewhere(appliance->getAddress(), "ann", "secret"); // as another program
        QVERIFY(!elsewhere.link.Start().HasError() && !elsewhere.TakeSession(1).HasError());
        const auto told = [&] {
            return Cell(sessions, 0, SessionStateColumn).startsWith("User ann connected from client ");
        };
        QVERIFY(!QTest::qWaitFor(told, 2500));
        autoDetect->setChecked(true);
        EVENTUALLY(told());
        QVERIFY(Choose(sessions, 0, "Connect to Session"));
        EVENTUALLY(log.join(' ').contains("Failed to reconnect user ann")); // that program lives
        for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) {
            QVERIFY(told());
            const BoxAnswer user(answer);
            QVERIFY(Choose(sessions, 0, "Close Session"));
            QVERIFY2(user.text.contains("used by ann on "), qPrintable(user.text));
        }
        EVENTUALLY(Cell(sessions, 0, SessionStateColumn) == "Session ready to be used.");
    }

    void HoldsTwoSessionsOfALogin()
    {
        const auto appliance = Appliance();
        panel->show();
        Add(*appliance);
        LogIn(0, "secret");
        EVENTUALLY(sessions->rowCount() == 2);
        for (const int row : {0, 1, 0}) { // and back to the first
            QVERIFY(Choose(sessions, row, "Connect to Session"));
            EVENTUALLY(Cell(vantels, 0, SessionIdColumn) == QString::number(row + 1));
        }
        QVERIFY(!Choose(sessions, 0, "Connect to Session"));
        QCOMPARE(Cell(sessions, 1, SessionStateColumn), "User ann is connected from this client.");
        QVERIFY(Choose(sessions, 1, "Disconnect from Session"));
        EVENTUALLY(Cell(sessions, 1, SessionStateColumn) == "Session ready to be used.");
        QCOMPARE(Cell(vantels, 0, SessionIdColumn), "1");
    }

    void HoldsSessionsOfSeveralAppliances()
    {
        const auto first = Appliance();
        const auto second = Appliance();
        panel->show();
        Add(*first);
        LogIn(0, "secret");
        EVENTUALLY(sessions->rowCount() == 2 && Choose(sessions, 0, "Connect to Session"));
        Add(*second);
        LogIn(1, "secret");
        const auto held = [&] {
            return Cell(vantels, 0, SessionIdColumn) + Cell(vantels, 1, SessionIdColumn);
        };
        EVENTUALLY(held() == "1-" && Cell(sessions, 0, SessionStateColumn) == "Session ready to be used.");
        QVERIFY(Choose(sessions, 0, "Connect to Session"));
        EVENTUALLY(held() == "11");

        VantelClient &client = *vantel->getVantelClient();
        QList<VtCfgLink *> links;
        client.getVtCfg()->GetLinks(links);
        {
            const WorkFor script(WorkFor::Script);
            QString folder;
            QVERIFY(!client.ConnectSession(links[1], 1, false, folder).HasError());
        }
        QVERIFY(!vantel->Disconnect().HasError());
        QVERIFY(!links[0]->getVantelConnected() && links[1]->getSessionConnected());
        QCOMPARE(second->Requests("CloseProjectFile").size(), 1);
    }

    void OffersEachUsersOwnPassword()
    {
        VtUserAccounts accounts;
        accounts.Add({"ann", "ann's bytes"});
        accounts.Add({"bob", "bob's bytes"});
        QVERIFY(!accounts.Store().HasError());
        VtCfg cfg;
        VtCfgLink *const link = AddLink(cfg, "1");
        struct Case {
            QString typed;
            QString name;
            QByteArray sent;
        };
        for (const Case &login : {Case{"", "ann", "ann's bytes"}, Case{"", "bob", "bob's bytes"},
                                  Case{"", "Bob", ZpServerProcess::Digest("")},
                                  Case{"typed", "bob", ZpServerProcess::Digest("typed")}}) {
            link->setUserName("ann");
            VantelConnectionDialog dialog([](VtCmd *command) { delete command; }, link);
            dialog.show();
            QVERIFY(QTest::qWaitForWindowActive(&dialog));
            QCOMPARE(dialog.findChild<QComboBox *>()->count(), 2);
            auto *password = dialog.findChild<QLineEdit *>("password_lineEdit");
            password->setFocus();
            QTest::keyClicks(password, login.typed);
            dialog.findChild<QComboBox *>()->setCurrentText(login.name);
            QTest::keyClick(password, Qt::Key_Return);
            QCOMPARE(link->getUserName(), login.name);
            QCOMPARE(link->getPassword(), login.sent);
        }
    }

    void KeepsSelectionAndFilesApart()
    {
        VtCfg cfg;
        VtCfgLink *const link = AddLink(cfg, "1");
        VtCfgLink *const elsewhere = AddLink(cfg, "2");
        const VtCfgSession *const pair = AddSession(link, 1, 2, 2);
        AddSession(link, 2, 10, 1)->LogicalUnitByIndex(0)->setProjectFileName("old.vpf");
        VtCfgSessionState &taken = AddSession(link, 3, 0, 0)->getState();
        taken.setInUse(true);
        taken.setUser("bob");
        taken.setClientName("lab");
        const VtCfgSession *const twin = AddSession(elsewhere, 1, 2, 2);
        link->setVantelConnected(true);
        elsewhere->setVantelConnected(true);

        QWidget host;
        auto *tables = new SessionTables({}, &host);
        const QTableWidget *const list = tables->SessionsTable();
        const auto file = [&](int row) {
            return qobject_cast<ProjectFileWidget *>(tables->LogicalUnitsTable()->cellWidget(row, 6));
        };
        tables->setDefaultProjectFile("open.vpf");
        tables->Show(link);
        QCOMPARE(QStringList({Cell(list, 0, 2), Cell(list, 1, 2), Cell(list, 2, 2)}),
                 QStringList({"10", "2", "?"}));
        QCOMPARE(Cell(list, 2, SessionStateColumn), "User bob connected from client lab.");
        QCOMPARE(file(0)->findChild<QWidget *>()->toolTip(), "open.vpf");

        tables->SessionsTable()->selectRow(1);
        AddSession(link, 4, 1, 1);
        tables->Show(link);
        QCOMPARE(Cell(list, list->currentRow(), 0), "1");
        emit file(1)->ProjectFileChanged(2, "chosen.vpf");
        QCOMPARE(pair->LogicalUnitByUuid(2)->getProjectFileName(), "chosen.vpf");
        QCOMPARE(twin->LogicalUnitByUuid(2)->getProjectFileName(), "");
    }

private:
    std::unique_ptr<QTemporaryDir> folder;
    MainAppCfgDB project;
    QStringList log;
    CmdHandlerUi handler;
    std::unique_ptr<VantelClientIntf> vantel;
    std::unique_ptr<VantelConnection> connection;
    VantelConnectionUi *panel = nullptr;
    QTableWidget *vantels = nullptr;
    QTableWidget *sessions = nullptr;
};

QTEST_MAIN(ConnectionPanelTest)
#include "connection_panel_test.moc"
