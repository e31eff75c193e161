#include "foundation/settings/app_persistent_settings.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/widgets/zem_msg_box.h"
#include "insertion/attributes/attribute_flow_dialog.h"
#include "insertion/tests/standins/example_design.h"
#include "insertion/tests/standins/insertion_pages.h"
#include "insertion/tests/standins/probe_dialog_user.h"

#include <QLabel>
#include <QListWidget>
#include <QSignalSpy>
#include <QTableWidget>
#include <QTest>

namespace
{
using User = ProbeDialogUser;

struct Pages : InsertionPages {
    explicit Pages(ExampleDesign &design) : InsertionPages(MainAppCfgDB::Netlist)
    {
        page.SetVivadoIntf(&design.link);
        capture.SetNetlistExplorer(&design.explorer);
    }
    bool EditProbes(const std::function<void(User &)> &work)
    {
        return User::Open(Find<QPushButton>("EditProbes_pushButton"), work);
    }
};
} // namespace

class ConnectProbesTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        AppPersistentSettings().clear();
        WorkFor::SetBoxes(false);
    }

    void HandsOverNamesOfTheDesign()
    {
        Pages pages(design);
        QVERIFY(pages.EditProbes([](User &user) {
            user.Add("uptime[23..0]", 3);
            user.Add("reset");
            user.Add("reset");
            QVERIFY(!user.Enter("core/u_fifo"));
            QVERIFY(user.Enter("u_core/u_fifo/u_ram"));
            user.Add("dout[31..0]");
            QVERIFY(user.Enter("gen[0].u_lane"));
            user.Add("q[7..0]", 7);
            QVERIFY(user.Enter("a"));
            user.Choose("Search submodules");
            user.Click("hierarchyFilter");
            QCOMPARE(user.Found(), "data/x");
            user.Click("AddAll");
            user.Choose("Search submodules");
            QTest::keyClick(&user.dialog, Qt::Key_Escape);
            QTest::keyClick(&user.filter, Qt::Key_Return);
            user.Click("Done");
        }));
        QCOMPARE(pages.Probes(),
                 "uptime[3] reset u_core/u_fifo/u_ram/dout[31..0] gen[0].u_lane/q[7] a/data/x");

        QVERIFY(pages.EditProbes([](User &user) {
            auto *picked = user.dialog.findChild<QListWidget *>();
            picked->setCurrentRow(2);
            QCOMPARE(user.hierarchy.CurrentCell()->Path(), "u_core/u_fifo/u_ram");
            QCOMPARE(user.foundList.currentIndex().data(), "dout[31..0]");
            picked->item(0)->setSelected(true);
            picked->item(3)->setSelected(true);
            user.Click("RemoveSelection");
            user.Click("Done");
        }));
        QCOMPARE(pages.Probes(), "reset a/data/x");
        QVERIFY(pages.EditProbes([](User &user) { user.Click("RemoveAll"); }));
        QCOMPARE(pages.Probes(), "reset a/data/x");
    }

    void FiltersWithoutAskingAgain_data()
    {
        QTest::addColumn<QStringList>("choices");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("found");
        const QString wildcards = "Plain text with wildcards";
        QTest::newRow("plain") << QStringList() << "VALID"
                               << "tx_valid";
        QTest::newRow("case") << QStringList{"Case sensitive"} << "VALID"
                              << "";
        QTest::newRow("whole name") << QStringList{wildcards} << "tx"
                                    << "";
        QTest::newRow("wildcards") << QStringList{wildcards} << "TX*y"
                                   << "tx_ready";
        QTest::newRow("expression") << QStringList{"Regular expression"} << "las|spa"
                                    << "spare tx_last";
        QTest::newRow("faulty") << QStringList{"Regular expression"} << "["
                                << "";
        QTest::newRow("marked") << QStringList{"MARK_DEBUG signals"} << "t"
                                << "tx_valid";
        QTest::newRow("flip-flops") << QStringList{"Flip-Flops only"} << "re"
                                    << "tx_ready";
    }
    void FiltersWithoutAskingAgain()
    {
        QFETCH(QStringList, choices);
        QFETCH(QString, text);
        QFETCH(QString, found);
        Pages pages(design);
        QVERIFY(pages.EditProbes([&](User &user) {
            user.Enter("empty");
            for (const QString &choice : choices)
                user.Choose(choice);
            user.Enter("u_core");
            const QSignalSpy queries(&design.explorer, &NetlistExplorer::Status);
            QTest::keyClicks(&user.filter, text);
            user.Enter("empty");
            user.Enter("u_core");
            QCOMPARE(user.Found(), found);
            QCOMPARE(user.Button("AddAll")->isEnabled(), !found.isEmpty());
            QCOMPARE(queries.size(), 0);
        }));
    }

    void AFilterThatLeavesNothingSaysSo()
    {
        Pages pages(design);
        QVERIFY(pages.EditProbes([](User &user) {
            user.Choose("MARK_DEBUG signals");
            user.Enter("core");
            QVERIFY2(user.Found().contains("chosen filter"), qPrintable(user.Found()));
            QVERIFY(!user.Button("AddAll")->isEnabled());
            user.Choose("All signals");
            QVERIFY(user.Found().contains("pc[15..0]"));
        }));
    }

    void AnEditDuringAnUpdateFollowsIt()
    {
        Pages pages(design);
        QVERIFY(pages.EditProbes([&](User &user) {
            DuringSearch(user, [&] { user.filter.setText("spare"); });
            user.Enter("u_core");
            QCOMPARE(user.Found(), "spare");
        }));
    }

    void SearchesBelowOnlyWhenTold()
    {
        Pages pages(design);
        QVERIFY(pages.EditProbes([](User &user) { user.Choose("Search submodules"); }));
        const QSignalSpy queries(&design.explorer, &NetlistExplorer::Status);
        QVERIFY(pages.EditProbes([&](User &user) {
            user.Enter("u_core");
            QTest::keyClicks(&user.filter, "flags");
            QVERIFY(user.Found().contains("Press 'Enter' key"));
            QVERIFY(!user.Button("AddAll")->isEnabled());
            QCOMPARE(queries.size(), 0);
            QTest::keyClick(&user.filter, Qt::Key_Return);
            QCOMPARE(user.Found(), "u_ctrl/flags[2..0] u_ctrl/flags[7..4]");
            user.Add("u_ctrl/flags[7..4]", 0);
            user.Click("Done");
        }));
        QCOMPARE(pages.Probes(), "u_core/u_ctrl/flags[4]");
    }

    void TooManyProbesCantBeTaken()
    {
        Pages pages(design);
        pages.groupForm.RuvirAdd("wide[2046..0]");
        QVERIFY(pages.EditProbes([](User &user) {
            user.Add("reset");
            QVERIFY(user.Button("Done")->isEnabled());
            user.Add("led");
            QVERIFY(!user.Button("Done")->isEnabled());
            QVERIFY(user.dialog.findChild<QLabel *>("nrOfProbes_label")
                        ->text()
                        .contains("Number of probes : 2049. Maximum allowed is 2048!"));
        }));
    }

    void AButtonThatGetsDisabledKeepsTheKeysFromTheOthers()
    {
        Pages pages(design);
        QVERIFY(pages.EditProbes([](User &user) {
            const auto pressSpace = [&] {
                QWidget *const focused = user.dialog.focusWidget();
                QTest::keyClick(focused ? focused : &user.dialog, Qt::Key_Space);
            };
            user.Add("reset");
            user.Button("AddSelection")->setFocus();
            user.Enter("core");
            pressSpace();
            QCOMPARE(user.dialog.GetConnections(), QStringList("reset"));
            user.Button("RemoveAll")->setFocus();
            pressSpace();
            pressSpace();
            QCOMPARE(user.dialog.GetConnections(), QStringList());
            QVERIFY(user.dialog.isVisible());
        }));
    }

    void PicksTheSamplingClock()
    {
        Pages pages(design);
        QVERIFY(User::Open(pages.Find<QPushButton>("SamplingClock_pushButton"), [](User &user) {
            QVERIFY(!user.Found().contains("uptime"));
            user.Add("adc_clk");
            user.Add("sys_clk");
            user.Click("Done");
        }));
        QCOMPARE(pages.Unit().SamplingClock(), "sys_clk");
    }

    void AFailingToolLeavesTheGroupAlone_data()
    {
        QTest::addColumn<QString>("fault");
        QTest::addColumn<bool>("opens");
        QTest::addColumn<QString>("message");
        const QString before = "standin::before {%1} {%2}";
        QTest::newRow("no link") << "" << false << "is not connected to Vivado";
        QTest::newRow("no design") << "proc ::current_design args {}" << false << "No synthesis runs found";
        QTest::newRow("no top") << before.arg("get_designs*", "error boom") << true << "boom";
        QTest::newRow("no nets") << before.arg("get_nets *", "error boom") << true << "boom";
        QTest::newRow("dies") << before.arg("select_objects *", "exit 1") << true << "0x80010408";
    }
    void AFailingToolLeavesTheGroupAlone()
    {
        QFETCH(QString, fault);
        QFETCH(bool, opens);
        QFETCH(QString, message);
        ExampleDesign broken(fault);
        if (fault.isEmpty())
            broken.link.Close();
        Pages pages(broken);
        connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, &pages.page,
                [&](const QString &text) { pages.log += text; });
        pages.groupForm.RuvirAdd("reset");
        QCOMPARE(pages.EditProbes([](User &user) { user.Enter("core"); }), opens);
        QVERIFY2(pages.log.join('\n').contains(message), qPrintable(pages.log.join('\n')));
        QCOMPARE(pages.Probes(), "reset");
        QVERIFY(pages.Find<QPushButton>("EditProbes_pushButton")->isEnabled());
    }

    void WithoutALinkNoNetsOfAnotherCellAreOffered()
    {
        ExampleDesign lost;
        Pages pages(lost);
        QVERIFY(pages.EditProbes([&](User &user) {
            QVERIFY(user.Found().contains("reset"));
            lost.link.Close();
            QVERIFY(user.Enter("core"));
            QCOMPARE(user.Found(), "");
            QVERIFY(!user.Button("AddAll")->isEnabled());
        }));
    }

    void TheProjectMayGoWhileItIsOpen_data()
    {
        QTest::addColumn<bool>("searching");
        QTest::newRow("idle") << false;
        QTest::newRow("searching") << true;
    }
    void TheProjectMayGoWhileItIsOpen()
    {
        QFETCH(bool, searching);
        Pages pages(design);
        QVERIFY(pages.EditProbes([&](User &user) {
            user.Click("AddAll");
            DuringSearch(user, [&] { pages.CloseProject(); });
            if (searching)
                user.Enter("core");
            else
                pages.CloseProject();
            QVERIFY(!user.dialog.isVisible());
        }));
        QCOMPARE(pages.Probes(), "");
    }

    void ReviewsTheAttributes()
    {
        Pages pages(design);
        int rows = 0;
        const DialogUser<AttributeFlowDialog> user([&](AttributeFlowDialog &dialog) {
            rows = dialog.findChild<QTableWidget *>()->rowCount();
            dialog.close();
        });
        pages.capture.on_readBdAttributes_pushButton_clicked();
        QCOMPARE(rows, 7);
        QCOMPARE(pages.Probes(), "");
    }

private:
    /// The search stands still until the GUI thread has done the work.
    void DuringSearch(const User &user, const std::function<void()> &work)
    {
        connect(
            &design.explorer, &NetlistExplorer::Status, &user.dialog, [work] { RunInGuiThread(work); },
            Qt::DirectConnection);
    }

    ExampleDesign design{"example::module empty nothing; example::module a odd; "
                         "example::module a/data odder; create_net a/data/x"};
};

QTEST_MAIN(ConnectProbesTest)
#include "connect_probes_test.moc"
