#include "app/tests/standins/whole_program.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/probes/data_group.h"
#include "insertion/probes/dg_signal_list.h"
#include "insertion/tests/standins/probe_dialog_user.h"
#include "vendortool/tests/standins/part_catalogues.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QMenu>
#include <QRegularExpression>
#include <QTest>
#include <QXmlStreamWriter>

/// The capture pages inside the main window, when the project is taken from under the user's hands.
class InsertionWindowTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        ReadCatalogues();
        program = std::make_unique<WholeProgram>(false);
        QVERIFY(tool.Link(*program->vivado));
        const QByteArray example = Content(VivadoStandIn::Example("example.vpf"));
        WriteFile(folder.filePath("example.vpf"), example);
        WriteFile(folder.filePath("damaged.vpf"), example.first(example.indexOf("</CaptureUnits>")));
        program->window->CloseProject(false);
        withoutProject = Units();
    }
    void cleanupTestCase() { program.reset(); }

    void TheProjectMayGoAtAnyMoment_data()
    {
        QTest::addColumn<QString>("moment");
        QTest::addColumn<QString>("way");
        for (const char *way : {"closed", "damaged", "restored"}) {
            for (const char *moment :
                 {"name", "frequency", "cut", "menu", "question", "dialog", "search", "clock dialog"})
                QTest::addRow("%s: %s", way, moment) << moment << way;
        }
        // The other moments end before a dialog can be opened.
        for (const char *way :
             {"archive manager", "closed behind the manager", "restored behind the manager"}) {
            for (const char *moment : {"name", "cut"})
                QTest::addRow("%s: %s", way, moment) << moment << way;
        }
    }
    void TheProjectMayGoAtAnyMoment()
    {
        QFETCH(QString, moment);
        QFETCH(QString, way);
        const BoxAnswer boxes(QMessageBox::Ok);
        QString expected = withoutProject;
        staysOpen = way == "damaged";
        if (staysOpen) {
            BeginProject();
            During(moment, [] {});
            expected = GoOn();
        }
        BeginProject();
        if (way.startsWith("restored") || way == "archive manager")
            expected = archived;
        QVERIFY(staysOpen || Units() != expected);

        int taken = 0;
        During(moment, [&] {
            if (taken++ == 0)
                TakeProject(way);
        });
        QVERIFY(taken > 0);
        if (staysOpen)
            EVENTUALLY(boxes.text.contains("damaged.vpf"));
        QVERIFY(!QApplication::activeModalWidget());

        QCOMPARE(GoOn(), expected);
        QVERIFY(Find<QPushButton>("EditProbes_pushButton").isEnabled());
    }

private:
    /// An archive that is in the design, and edits since.
    void BeginProject()
    {
        QCOMPARE(program->window->LoadProjectFile(folder.filePath("example.vpf"), {}), 0);
        program->project.Plan().coreInsertion.SetUuid(core);
        program->project.MakeArchive(true);
        archived = Units();
        ShowPages();
        Tree().AddCaptureUnit("doomed");
        Tree().SelectDataGroup("Data Group 1");
        Capture().GetDataGroup()->UpdateSignals({"reset", "led"});
    }

    /// Whatever was left half done is finished now, or in the wrong project.
    QString GoOn()
    {
        ShowPages();
        Tree().setFocus();
        program->window->grab();
        InSignalMenu({}, [](QMenu &menu) { Choose(menu, "Paste"); });
        return Units();
    }

    template <class Widget>
    Widget &Find(const char *name = nullptr) const
    {
        return *program->neighbours.coreInsertion.findChild<Widget *>(name);
    }
    CaptureUnits &Capture() const { return *program->neighbours.coreInsertion.GetCaptureUnits(); }
    IPTree &Tree() const { return *Capture().GetTree(); }

    QString Units() const
    {
        QString text;
        QXmlStreamWriter xml(&text);
        program->project.Plan().coreInsertion.CaptureUnits()->CfgToDoc(xml);
        return text.remove(QRegularExpression(" Id=\"[0-9a-f]{9,}\"")); // each new unit has another one
    }

    void ShowPages() const
    {
        program->neighbours.coreInsertion.on_captureUnits_pushButton_clicked();
        QVERIFY(WaitUntil([this] { // a box that is still to come takes the focus away again
            program->window->activateWindow();
            QCoreApplication::processEvents();
            return QApplication::activeWindow() == program->window.get();
        }));
    }

    static void Choose(QMenu &menu, const QString &entry)
    {
        for (QAction *action : menu.actions()) {
            if (action->text() == entry)
                QTest::mouseClick(&menu, Qt::LeftButton, {}, menu.actionGeometry(action).center());
        }
    }

    void InSignalMenu(const QString &signal, const std::function<void(QMenu &)> &work) const
    {
        DgSignalList &list = Find<DgSignalList>();
        list.SelectSignal(signal);
        QTimer::singleShot(0, &list, [&] {
            QMenu &menu = *list.findChild<QMenu *>();
            work(menu);
            menu.close();
        });
        QContextMenuEvent click(QContextMenuEvent::Mouse, {5, 5}, {10, 10});
        QCoreApplication::sendEvent(list.viewport(), &click);
    }

    /// Begins something in the last unit, lets the event happen, and then goes on as the user would.
    void During(const QString &moment, const std::function<void()> &event) const
    {
        const bool inUnitForm = moment == "frequency" || moment == "clock dialog";
        if (inUnitForm)
            Tree().SelectCaptureUnit("doomed");

        if (moment == "name" || moment == "frequency") {
            if (inUnitForm)
                Find<QLineEdit>("SamplingClockFrequency_lineEdit").setFocus();
            else
                QTest::keyClick(&Tree(), Qt::Key_F2);
            auto *field = qobject_cast<QLineEdit *>(QApplication::focusWidget());
            QVERIFY(field);
            QTest::keyClicks(field, "77");
            event();
        } else if (moment == "cut") {
            InSignalMenu("led", [](QMenu &menu) { Choose(menu, "Cut"); });
            event();
        } else if (moment == "menu") {
            InSignalMenu("reset", [&](QMenu &menu) {
                event();
                Choose(menu, "Delete");
            });
        } else if (moment == "question") {
            Tree().SelectCaptureUnit("doomed");
            QTimer::singleShot(0, &Tree(), [&] {
                const QPointer<QWidget> question = QApplication::activeModalWidget();
                event();
                QCOMPARE(question && question->isVisible(), staysOpen);
                if (question)
                    question->close();
            });
            QTest::keyClick(&Tree(), Qt::Key_Delete);
        } else {
            InDialog(inUnitForm ? "SamplingClock_pushButton" : "EditProbes_pushButton", moment == "search",
                     event);
        }
    }

    void InDialog(const char *button, bool searching, const std::function<void()> &event) const
    {
        QVERIFY(ProbeDialogUser::Open(&Find<QPushButton>(button), [&](ProbeDialogUser &user) {
            user.Add("sys_clk");
            user.Add("uptime[23..0]");
            if (searching) {
                connect(
                    &program->neighbours.netlistExplorer, &NetlistExplorer::Status, &user.dialog,
                    [&] { RunInGuiThread(event); }, Qt::DirectConnection);
                user.Enter("core");
            } else {
                event();
            }
            QCOMPARE(user.dialog.isVisible(), staysOpen);
        }));
    }

    void Restore() const
    {
        QVERIFY(program->current.RestoreArchive(program->project.Archives()->Archive(0)));
    }

    void TakeProject(const QString &way) const
    {
        MainWindow &window = *program->window;
        if (way == "closed") {
            window.CloseProject(false);
        } else if (way == "damaged") {
            QVERIFY(window.LoadProjectFile(folder.filePath("damaged.vpf"), {}) != 0);
        } else if (way == "restored") {
            Restore();
        } else {
            QTimer::singleShot(0, &window, [&] {
                QWidget &manager = *QApplication::activeModalWidget();
                if (way == "closed behind the manager")
                    return window.CloseProject(false); // and the manager with it
                if (way == "restored behind the manager") {
                    Restore();
                    manager.close();
                    return;
                }
                manager.findChild<QTreeWidget *>()->topLevelItem(0)->setSelected(true);
                manager.findChild<QPushButton *>("restoreArchive_pushButton")->click();
            });
            program->Action("action_Project_Archive_Manager")->trigger();
        }
    }

    const QUuid core = QUuid::createUuid();
    const QTemporaryDir folder;
    const VivadoStandIn tool;
    std::unique_ptr<WholeProgram> program;
    QString withoutProject;
    QString archived;
    bool staysOpen = false;
};

QTEST_MAIN(InsertionWindowTest)
#include "insertion_window_test.moc"
