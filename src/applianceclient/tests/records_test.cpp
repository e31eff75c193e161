// What the client knows of appliances, the files that keep it, and how discovery changes it.

#include "applianceclient/discovery/socket_exchange.h"
#include "applianceclient/discovery/vs_cfg_vantel.h"
#include "applianceclient/discovery/vt_discovery.h"
#include "applianceclient/files/vt_rfm_file_item_model.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/records/vt_user_accounts.h"
#include "applianceclient/tests/standins/result_codes.h"
#include "foundation/files/replace_file.h"
#include "foundation/files/sdf_file_manip.h"
#include "foundation/hand_over.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"

#include <QAbstractItemModelTester>
#include <QRandomGenerator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

namespace
{

/// Answers each request, in two pieces; not at all when the answer is empty. ZpServer neither splits nor
/// spoils an answer.
struct Service : QTcpServer {
    Service(quint16 port, const std::function<QByteArray(const QByteArray &request)> &answer)
    {
        listen(QHostAddress(0x7f020002u + (QRandomGenerator::system()->bounded(0xf000u) << 8)), port);
        connect(this, &QTcpServer::newConnection, [this, answer] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [socket, answer] {
                const QByteArray reply = answer(socket->readAll());
                socket->write(reply.left(reply.size() - 5));
                QTimer::singleShot(20, socket, [socket, reply] { socket->write(reply.right(5)); });
            });
        });
    }
};

void Load(VtCfg &cfg, const QString &vantels)
{
    ReplaceFile(VtCfg::CfgFile(), QString("<Any><Vantels>%1</Vantels></Any>").arg(vantels).toUtf8());
    cfg.ReadCfg();
}

/// As in "Lab/7: eth0@1(ann) eth1@2()", with the last number of each address and the users of the links.
QString Summary(const VtCfg &cfg)
{
    QStringList vantels;
    for (const VtCfgVantel *vantel : cfg.getVantels()) {
        QString text = vantel->getName() + '/' + vantel->getSerialNr() + ':';
        for (const VtCfgNic *nic : vantel->getNics()) {
            QList<VtCfgLink *> links;
            nic->GetLinks(links);
            text += QString(" %1@%2").arg(nic->getName()).arg(nic->getAddress().toIPv4Address() & 0xff);
            for (const VtCfgLink *link : links)
                text += '(' + (link->getCfgVantel() == vantel ? link->getUserName() : "astray") + ')';
        }
        vantels.append(text);
    }
    return vantels.join("; ");
}

QString Nic(const QString &name, int address, const QString &user)
{
    return QString(R"(<Nic name="%1" address="127.0.0.%2"><Link userName="%3"/></Nic>)")
        .arg(name)
        .arg(address)
        .arg(user);
}

QString Vantel(const QString &name, const QString &serialNr, const QString &nics)
{
    return QString(R"(<Vantel name="%1" serialNr="%2">%3</Vantel>)").arg(name, serialNr, nics);
}

} // namespace

class RecordsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> dataFolder;

private slots:
    void init()
    {
        dataFolder = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", dataFolder->path().toUtf8());
    }

    void KeepsItsFile()
    {
        VtCfg cfg;
        QCOMPARE(quint32(cfg.ReadCfg()), 0x90020002);
        Load(cfg,
             Vantel("A&amp;B", "7", R"(<Session uuid="4"/><Link/><Nic/><Nic address="" fixedAddress="true">
            <Link sessionId="4294967296" autoConnect="true"/><Link sessionId="4" userName="ann" autoConnect="-1"/></Nic>)"));
        QCOMPARE(cfg.WriteCfg(), 0);
        {
            const SmallDisk full(10);
            QCOMPARE(quint32(cfg.WriteCfg()), 0x90020001);
        }

        VtCfg again;
        QCOMPARE(again.ReadCfg(), 0);
        QCOMPARE(Summary(again), "A&B/7: @0 @0()(ann)");
        const VtCfgVantel *vantel = again.GetVantel(0);
        QVERIFY(vantel->SessionByUuid(4));
        QCOMPARE(vantel->getNics()[0]->getSubnet().toString(), "255.255.255.0");
        QVERIFY(vantel->getNics()[1]->getAddress().isNull() && vantel->getNics()[1]->getFixedAddress());
        const QList<VtCfgLink *> links = vantel->getLinks();
        QVERIFY(links[0]->getSessionId() == 0 && !links[0]->getAutoConnect());
        QVERIFY(links[1]->getSessionId() == 4 && links[1]->getAutoConnect());

        ReplaceFile(VtCfg::CfgFile(), "<Root>");
        QCOMPARE(quint32(again.ReadCfg()), 0x80000001);
        QCOMPARE(again.VantelCount(), 1);
        QCOMPARE(Content(VtCfg::CfgFile() + ".old"), "<Root>");
    }

    void SharesItsFileWithOtherPrograms()
    {
        VtCfg mine, other, later;
        Load(mine, Vantel("Lab", "7", Nic("eth0", 1, "ann")) + Vantel("Old", "8", Nic("eth0", 2, "ann")));
        other.ReadCfg();
        const auto add = [](VtCfg &cfg, const QString &address) {
            VtCfgVantel *vantel = cfg.AddVantel(std::make_unique<VtCfgVantel>());
            vantel->AddNic(std::make_unique<VtCfgNic>(vantel), false)->setAddress(QHostAddress(address));
            QCOMPARE(cfg.WriteCfg(), 0);
        };
        add(other, "10.0.0.3");
        mine.DeleteVantel(mine.GetVantel("8"));
        add(mine, "10.0.0.4");
        mine.GetVantel("7")->getNics()[0]->setAddress(QHostAddress("10.0.0.5"));
        QCOMPARE(mine.WriteCfg(), 0);
        QCOMPARE(later.ReadCfg(), 0);
        QCOMPARE(Summary(later), "Lab/7: eth0@5(ann); /: @4; /: @3");
    }

    void DropsWhatLosesItsLastLink()
    {
        VtCfg cfg;
        Load(cfg, Vantel("Lab", "7", Nic("eth0", 1, "ann") + Nic("eth1", 2, "bob")));
        const QList<VtCfgLink *> links = cfg.GetVantel(0)->getLinks();
        QVERIFY(cfg.DeleteLink(links[0]) && !cfg.DeleteLink(links[0]));
        QCOMPARE(Summary(cfg), "Lab/7: eth1@2(bob)");
        QVERIFY(cfg.DeleteLink(links[1]));
        QCOMPARE(cfg.VantelCount(), 0);
        QCOMPARE(links[0]->getCfgVantel()->getName(), "Lab"); // a window may still point there
    }

    void CarriesEveryProjectOverARefresh()
    {
        const auto session = [](const QList<std::tuple<int, QString, QString>> &units) {
            auto made = std::make_unique<VtCfgSession>();
            for (const auto &[uuid, name, project] : units) {
                VtCfgLogicalUnit *unit = made->AddLogicalUnit(std::make_unique<VtCfgLogicalUnit>());
                unit->setUuid(uuid);
                unit->setName(name);
                unit->setProjectFileName(project);
            }
            return made;
        };
        VtCfgVantel vantel;
        vantel.AddSession(session({{1, "a", "one"}, {2, "b", "two"}, {3, "c", "three"}}));
        vantel.UpdateSessionInfo(session({{2, "a", ""}, {1, "x", ""}, {9, "c", ""}, {8, "d", ""}}));
        const VtCfgSession copy = *vantel.SessionByIndex(0);
        vantel.SessionByIndex(0)->LogicalUnitByIndex(0)->setProjectFileName("changed");
        QStringList projects;
        for (const VtCfgLogicalUnit *unit : copy.getLogicalUnits())
            projects.append(unit->getProjectFileName());
        QCOMPARE(projects.join(','), "two,one,three,");
        QCOMPARE(vantel.SessionCount(), 1);
    }

    void GuardsTheLoginStore()
    {
        VtUserAccounts store;
        bool opened = true;
        QCOMPARE(CodesOf(store.Read(&opened)), "");
        QVERIFY(!opened);
        const QString file = VtUserAccounts::StoreFile();
        ReplaceFile(file, R"(<UserAccounts><UserAccount userName="ann" password="1"/></UserAccounts>)");
        store.Read();
        QVERIFY(!store.Add({"ann", "1"}) && store.Add({"bob", "2"}));
        QCOMPARE(CodesOf(store.Store()), "");
        for (const QString &path : {file, file + ".bak"})
            QCOMPARE(QFileInfo(path).permissions() & 0x77, 0);

        ReplaceFile(file, "damaged");
        QCOMPARE(CodesOf(store.Read()), "");
        QCOMPARE(store.GetAccount("ann").getValue()->getPassword(), "1");
        QCOMPARE(CodesOf(store.GetAccount("bob")), "80020007");
        ReplaceFile(file + ".bak", "too");
        QCOMPARE(CodesOf(store.Read()), "80020005");
    }

    void KeepsALoginForEachAppliance()
    {
        const QString file = VtUserAccounts::StoreFile();
        ReplaceFile(file, R"(<UserAccounts><UserAccount userName="ann" password="old"/></UserAccounts>)");
        const auto change = [](const char *appliance, auto &&edit) {
            VtUserAccounts store(appliance);
            store.Read();
            edit(store);
            store.Store();
        };
        const auto stored = [](const char *appliance) {
            VtUserAccounts store(appliance);
            store.Read();
            QStringList logins;
            for (const QString &name : store.UserNames()) {
                const VtCfgUser *const account = store.GetAccount(name).getValue();
                logins += name + ' ' + (account ? account->getPassword() : "-");
            }
            logins.removeDuplicates();
            return logins.join(", ");
        };
        QCOMPARE(stored("A"), "ann old");
        change("A", [](auto &store) { store.Add({"ann", "1"}); });
        change("B", [](auto &store) { store.UpdatePassword({"ann", {}}, "2"); });
        change("B", [](auto &store) { store.Add({"bob", "3"}); });
        QCOMPARE(stored("A"), "ann 1, bob -");
        QCOMPARE(stored("B"), "ann 2, bob 3");
        QCOMPARE(stored("C"), "ann old, bob -");
        change("B", [](auto &store) { store.Delete({"ann", {}}); });
        QCOMPARE(stored("A"), "ann 1, bob -");
    }

    void EntersAnAnswer_data()
    {
        QTest::addColumn<QString>("known");
        QTest::addColumn<QString>("after"); // Lab/7 has answered, with eth0 at 1 and eth1 at 2
        QTest::newRow("added by address")
            << Vantel("", "", Nic("", 2, "ann")) << "Lab/7: eth0@1() eth1@2(ann)";
        QTest::newRow("renamed") << Vantel("Old", "7", Nic("eth0", 1, "ann") + Nic("eth1", 2, "bob"))
                                 << "Lab/7: eth0@1(ann) eth1@2(bob)";
        QTest::newRow("an interface has moved")
            << Vantel("Lab", "7", Nic("eth0", 1, "ann") + Nic("eth1", 9, "bob"))
            << "Lab/7: eth0@1(ann) eth1@2(bob)";
        QTest::newRow("replaced by another")
            << Vantel("Old", "8", Nic("eth0", 1, "ann")) << "Lab/7: eth0@1() eth1@2()";
        QTest::newRow("took another's address")
            << Vantel("Old", "8", Nic("eth0", 1, "ann") + Nic("eth1", 9, "bob")) +
                   Vantel("Lab", "7", Nic("eth1", 2, "eve"))
            << "Old/8: eth1@9(bob); Lab/7: eth1@2(eve) eth0@1()";
        QTest::newRow("listed three times")
            << Vantel("Lab", "7", Nic("eth1", 2, "ann")) + Vantel("Lab", "7", Nic("eth0", 1, "bob")) +
                   Vantel("Lab", "7", Nic("Eth", 3, "eve"))
            << "Lab/7: Eth@3(eve) eth0@1(bob) eth1@2(ann)";
    }
    void EntersAnAnswer()
    {
        QFETCH(QString, known);
        VtCfg cfg;
        Load(cfg, known);
        const QHostAddress one("127.0.0.1"), two("127.0.0.2");
        VtDiscovery(&cfg, nullptr)
            .AddServer({"Lab", "7", {{"eth0", one, {}, {}, true}, {"eth1", two, {}, {}, true}}, {two}});
        QTEST(Summary(cfg), "after");
    }

    void Discovers_data()
    {
        QTest::addColumn<QString>("tag");
        QTest::addColumn<QString>("version");
        QTest::addColumn<QString>("count");
        QTest::addColumn<bool>("found");
        const QString replyTag = "6eee098a-2660-11eb-adc1-0242ac120002";
        QTest::newRow("split reply") << replyTag << "1.0"
                                     << "2" << true;
        QTest::newRow("another tag") << "5426409a-2660-11eb-adc1-0242ac120002"
                                     << "1.0"
                                     << "2" << false;
        QTest::newRow("another version") << replyTag << "2.0"
                                         << "2" << false;
        QTest::newRow("no count") << replyTag << "1.0"
                                  << "many" << false;
        QTest::newRow("huge count") << replyTag << "1.0"
                                    << "2000000000" << false;
    }
    void Discovers()
    {
        QFETCH(QString, tag);
        QFETCH(QString, version);
        QFETCH(QString, count);
        QFETCH(bool, found);
        QByteArray asked;
        const QHostAddress spare("127.0.0.2"), mask("255.0.0.0");
        const Service service(VtTcpDiscovery::port, [&](const QByteArray &request) {
            asked = request;
            return MakeMessage(QUuid(tag), version, qint32(2), QString("Lab"), QString("7"), count,
                               QString("eth0"), service.serverAddress(), mask, mask, QString("changeable"),
                               QString("eth1"), spare, mask, mask, QString("Changeable"));
        });
        VtCfg cfg;
        Load(cfg,
             Vantel("", "",
                    QString(R"(<Nic address="%1"><Link/></Nic>)").arg(service.serverAddress().toString())));
        VtCfgNic *nic = cfg.GetVantel(0)->getNics().first();
        nic->setOnline(!found);
        nic->setAccessible(!found);
        VtDiscovery discovery(&cfg, nullptr);
        int announced = 0;
        connect(&discovery, &VtDiscovery::DiscoveredServer, [&] { ++announced; });
        discovery.Run();

        QCOMPARE(asked.toHex(), "5426409a266011ebadc10242ac120002000000060031002e00300000000200" +
                                    QByteArray::number(service.serverAddress().toIPv4Address(), 16));
        QCOMPARE(nic->getOnline(), found);
        QCOMPARE(nic->getAccessible(), found);
        QCOMPARE(announced, found ? 3 : 1);
        if (found) {
            const VtCfgNic *other = cfg.GetVantel(0)->GetNic(spare);
            QVERIFY(other->getOnline() && !other->getAccessible() && other->getFixedAddress() &&
                    !nic->getFixedAddress());
        }
    }

    void ReadsTheLocalIdentity()
    {
        QStringList late{"0.0.0.0", "nonsense", "127.0.0.3"};
        const Service service(0, [&](const QByteArray &request) {
            QString kind, name;
            QDataStream stream(request);
            stream >> kind >> name;
            if (name == "mute")
                return QByteArray();
            if (kind == "SetIp")
                return MakeMessage(QString("SetIpReply"), name == "en0");
            const QString address = name == "en1" && !late.isEmpty() ? late.takeFirst() : "127.0.0.2";
            return MakeMessage(QString("GetIpReply"), address, QString("255.0.0.0"), QString("0.0.0.0"));
        });
        const VsIpChangerIntf changer(service.serverAddress(), service.serverPort());
        const QString folder = SdfFileManip::SoftwareFolder() + "/cfg/";
        QDir().mkpath(folder);
        VsCfgVantel identity;
        QCOMPARE(CodesOf(identity.InitForVantel(changer)), "80010001");
        ReplaceFile(folder + "NameAndSerial.cfg", "Lab\n");
        QCOMPARE(CodesOf(identity.InitForVantel(changer)), "80010002");
        ReplaceFile(folder + "NameAndSerial.cfg", "\r\nLab\r\n7\r\n");
        QCOMPARE(CodesOf(identity.InitForVantel(changer)), "80000005");
        ReplaceFile(folder + "Nics.cfg", "en0, fixed\n,,\nen1\nen2, fixed, x\n");

        QStringList notes;
        RunBesideGuiThread([&] {
            identity.InitForVantel(changer);
            QHostAddress ignored;
            notes += CodesOf(changer.GetIpSettings("mute", ignored, ignored, ignored));
            for (VsCfgNic nic : identity.getNics()) {
                changer.SetIpAddressThread(&nic, QHostAddress("127.0.0.9"), {}, {});
                notes += nic.getName() + (nic.getFixedAddress() ? "!" : "@") + nic.getAddress().toString();
            }
        });
        QCOMPARE(identity.getSerialNr(), "7");
        QCOMPARE(notes.join(' '), "80001002 en0!127.0.0.9 en2@127.0.0.2 en1@127.0.0.3");
    }

    void ReplacesOnlyWholeHomes()
    {
        const QString home = SdfFileManip::SoftwareFolder() + "/home";
        QCOMPARE(SdfFileManip::MakeAbsolute("HOME/HOMEWORK/myHOME/home"), home + "/HOMEWORK/myHOME/home");
        QCOMPARE(SdfFileManip::MakeSymbolic(home + "/x.sdf"), "HOME/x.sdf");
        QCOMPARE(SdfFileManip::MakeSymbolic(home + "work/x.sdf"), home + "work/x.sdf");
    }

    void ChoosesRemoteFiles()
    {
        const auto add = [](VtRfmFileItem *parent, const QString &name) {
            auto *item =
                new VtRfmFileItem(name.contains('.') ? VtRfmFileItem::File : VtRfmFileItem::Folder, name);
            parent->addChild(item);
            return item;
        };
        VtRfmFileItem root(VtRfmFileItem::Folder, "ROOT");
        VtRfmFileItem *ann = add(add(&root, "HOME"), "ann");
        VtRfmFileItem *session = add(ann, "1");
        VtRfmFileItemModel model(&root, [&](VtRfmFileItem *folder) {
            model.beginInsertRows(model.IndexOf(folder), 0, 1);
            add(folder, "a.sdf");
            add(folder, "b.sdf");
            model.endInsertRows();
        });
        const QAbstractItemModelTester tester(&model);
        const auto toggle = [&](const VtRfmFileItem *item) {
            return model.setData(model.IndexOf(item), {}, Qt::CheckStateRole);
        };
        const auto chosen = [&](bool filesOnly) {
            QStringList paths;
            root.getSelectedFilePaths(paths, filesOnly);
            return paths.join(' ');
        };
        QVERIFY(!toggle(ann) && toggle(session));
        QCOMPARE(chosen(true), "HOME/ann/1/a.sdf HOME/ann/1/b.sdf");
        QCOMPARE(chosen(false), "HOME/ann/1"); // not HOME, although all in it is checked
        toggle(session->child(0));
        QCOMPARE(session->getCheckState(), Qt::PartiallyChecked);
        QCOMPARE(chosen(false), "HOME/ann/1/b.sdf");
        toggle(session->child(1));
        QCOMPARE(ann->getCheckState(), Qt::Unchecked);
    }
};

QTEST_GUILESS_MAIN(RecordsTest)
#include "records_test.moc"
