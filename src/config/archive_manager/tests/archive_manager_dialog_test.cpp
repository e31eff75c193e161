#include "config/archive_manager/archive_manager_dialog.h"
#include "config/current_project.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/waiting.h"

#include <QAction>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTreeWidget>
#include <QWheelEvent>

class ArchiveManagerDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        dialog.reset();
        current = std::make_unique<CurrentProject>();
        project = current->Cfg();
        project->Archives()->SetMaxArchives(5);
        for (const char *name : {"first", "second", ""}) {
            project->Debugged().coreInsertion.SetEcoId(project->Debugged().coreInsertion.EcoId() + 1);
            project->MakeArchive(false);
            project->Archives()->Rename(*Last(), name);
        }
        dialog = std::make_unique<ArchiveManagerDialog>(*current, nullptr);
        tree = dialog->findChild<QTreeWidget *>();
        dialog->show();
        QVERIFY(QTest::qWaitForWindowActive(dialog.get()));
    }

    void NamesTheNewArchive()
    {
        project->Archives()->Archive(2)->SetKind(
            MainAppCfgArchive::Kind::Snapshot); // the same debug core as the current one
        Click("archiveCurrent_pushButton");
        QCOMPARE(tree->topLevelItemCount(), 4);
        QVERIFY(Last()->Implemented());
        QTest::keyClicks(Editor(), "fourth");
        QTest::keyClick(Editor(), Qt::Key_Return);
        EVENTUALLY_EQUAL(Last()->Name(), QString("fourth"));
        QVERIFY(dialog->isVisible());
    }

    void TheMaximumCostsNothingMadeByHand()
    {
        auto *maximum = dialog->findChild<QComboBox *>("maxArchives_comboBox");
        QWheelEvent turn({}, {}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(maximum, &turn);
        QCOMPARE(project->Archives()->MaxArchives(), 5u);
        maximum->setCurrentText("1");
        QCOMPARE(project->Archives()->MaxArchives(), 1u);
        Click("archiveCurrent_pushButton");
        QCOMPARE(tree->topLevelItemCount(), 4);
        QVERIFY(Editor());
    }

    void LeavesTheNameOnEscape()
    {
        tree->topLevelItem(1)->setSelected(true);
        tree->actions().constFirst()->trigger();
        QTest::keyClicks(Editor(), "another");
        QTest::keyClick(Editor(), Qt::Key_Escape);
        EVENTUALLY(!Editor());
        QCOMPARE(project->Archives()->Archive(1)->Name(), QString("second"));
        QVERIFY(dialog->isVisible());
        QTest::keyClick(tree, Qt::Key_Escape);
        QVERIFY(!dialog->isVisible());
    }

    void FollowsTheList()
    {
        const auto changeList = [this] {
            project->Archives()->RemoveArchive(0);
            project->MakeArchive(true);
            project->Archives()->SetMaxArchives(10);
        };
        tree->topLevelItem(1)->setSelected(true);
        tree->actions().constFirst()->trigger();
        QTest::keyClicks(Editor(), "typed");
        changeList();
        QCOMPARE(dialog->findChild<QComboBox *>("maxArchives_comboBox")->currentText(), QString("10"));
        QCOMPARE(tree->topLevelItemCount(), 3);
        QCOMPARE(tree->topLevelItem(0)->text(0), QString("1"));
        QTest::keyClick(Editor(), Qt::Key_Return);
        EVENTUALLY_EQUAL(project->Archives()->Archive(0)->Name(), QString("typed"));

        tree->clearSelection();
        tree->topLevelItem(1)->setSelected(true);
        project->Archives()->Rename(*Last(), "last");
        const DialogUser<QMessageBox> user([&](QMessageBox &question) {
            changeList();
            question.button(QMessageBox::Yes)->click();
        });
        Click("deleteArchive_ushButton");
        QCOMPARE(project->Archives()->NrOfArchives(), 2);
        QCOMPARE(project->Archives()->Archive(0)->Name(), QString("last"));
    }

    void ClosesWithItsProject()
    {
        tree->topLevelItem(0)->setSelected(true);
        const DialogUser<QMessageBox> user([this](QMessageBox &) { current->Close(); });
        Click("deleteArchive_ushButton");
        QVERIFY(user.Came() && !QApplication::activeModalWidget());
        QVERIFY(!dialog->isVisible());
    }

    void DeletesTheSelectedArchives()
    {
        tree->topLevelItem(2)->setSelected(true);
        tree->topLevelItem(0)->setSelected(true);
        for (const auto &[answer, left] : {std::pair{QMessageBox::No, 3}, {QMessageBox::Yes, 1}}) {
            const BoxAnswer user(answer);
            Click("deleteArchive_ushButton");
            QCOMPARE(user.count, 1);
            QCOMPARE(project->Archives()->NrOfArchives(), left);
        }
        QCOMPARE(Last()->Name(), QString("second"));
        QCOMPARE(tree->topLevelItem(0)->text(0), QString("1"));
    }

    void RestoresOneArchive()
    {
        QSignalSpy logs(dialog.get(), &ArchiveManagerDialog::Log);
        QSignalSpy updates(current.get(), &CurrentProject::Replaced);
        {
            const BoxAnswer user(QMessageBox::Ok);
            Click("restoreArchive_pushButton");
            QCOMPARE(user.count, 1);
        }
        QVERIFY(dialog->isVisible());
        QCOMPARE(project->Debugged().coreInsertion.EcoId(), 3);

        tree->topLevelItem(0)->setSelected(true);
        Click("restoreArchive_pushButton");
        QVERIFY(!dialog->isVisible());
        QCOMPARE(project->Debugged().coreInsertion.EcoId(), 1);
        QCOMPARE(updates.size(), 1);
        QCOMPARE(logs.size(), 1);
        QCOMPARE(logs[0][0].toString(),
                 QString("Successfully restored archive \"first\", dated %1 with IP uuid "
                         "00000000-0000-0000-0000-000000000000 and ECO ID 1.")
                     .arg(tree->topLevelItem(0)->text(1)));
    }

    void OffersMatchingArchives()
    {
        dialog->SetMode(ArchiveManagerDialog::ChooseMatchingArchive, {project->Archives()->Archive(1)});
        QCOMPARE(tree->topLevelItemCount(), 1);
        QVERIFY(!dialog->findChild<QPushButton *>("archiveCurrent_pushButton")->isEnabled());
        QTest::keyClick(tree, Qt::Key_Escape);
        QVERIFY(dialog->isVisible());
        tree->topLevelItem(0)->setSelected(true);
        Click("restoreArchive_pushButton");
        QCOMPARE(project->Debugged().coreInsertion.EcoId(), 2);
    }

private:
    MainAppCfgArchive *Last()
    {
        return project->Archives()->Archive(project->Archives()->NrOfArchives() - 1);
    }
    QLineEdit *Editor() { return tree->viewport()->findChild<QLineEdit *>(); }
    void Click(const char *button)
    {
        QTest::mouseClick(dialog->findChild<QPushButton *>(button), Qt::LeftButton);
    }

    std::unique_ptr<CurrentProject> current;
    MainAppCfgDB *project = nullptr;
    std::unique_ptr<ArchiveManagerDialog> dialog;
    QTreeWidget *tree = nullptr;
};

QTEST_MAIN(ArchiveManagerDialogTest)
#include "archive_manager_dialog_test.moc"
