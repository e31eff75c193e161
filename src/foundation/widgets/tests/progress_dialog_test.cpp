#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_progress_dialog.h"

#include <QApplication>
#include <QProgressBar>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>

class ProgressDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void AppearsAfterTheDelay();
    void StaysAwayFromShortOperations();
    void NeverCoversAMessage();
    void CancelOnlyAsks();
    void ShowsActivityWithoutAValue();
};

void ProgressDialogTest::AppearsAfterTheDelay()
{
    ZemProgressDialog dialog;
    dialog.setMinimumDuration(20);
    dialog.setValue(1);
    QVERIFY(!dialog.isVisible());
    EVENTUALLY(dialog.isVisible());

    dialog.hide();
    dialog.setValue(2); // the next operation waits anew
    QVERIFY(!dialog.isVisible());
    EVENTUALLY(dialog.isVisible());
}

void ProgressDialogTest::StaysAwayFromShortOperations()
{
    ZemProgressDialog dialog;
    dialog.setMinimumDuration(20);
    dialog.setValue(1);
    dialog.hide();
    QTest::qWait(60);
    QVERIFY(!dialog.isVisible());
}

void ProgressDialogTest::NeverCoversAMessage()
{
    ZemProgressDialog dialog;
    dialog.setMinimumDuration(20);
    dialog.setValue(1);
    bool covered = true;
    QTimer::singleShot(100, [&] {
        covered = dialog.isVisible();
        QApplication::activeModalWidget()->close();
    });
    ZemMsgBox::warning(nullptr, "Read me");
    QVERIFY(!covered);
    EVENTUALLY(dialog.isVisible());
}

void ProgressDialogTest::CancelOnlyAsks()
{
    ZemProgressDialog dialog("Importing file...", "Stop it", 0, 10);
    dialog.show();
    QSignalSpy canceled(&dialog, &ZemProgressDialog::canceled);
    auto *button = dialog.findChild<QPushButton *>("cancel_pushButton");
    QCOMPARE(button->text(), "Stop it");
    QTest::keyClick(&dialog, Qt::Key_Escape);
    QCOMPARE(canceled.count(), 1);
    QTest::mouseClick(button, Qt::LeftButton);
    QCOMPARE(canceled.count(), 1); // once is enough
    QVERIFY(dialog.isVisible());
    dialog.setCancelVisible(false);
    QVERIFY(!button->isVisible());
    dialog.close();
    QVERIFY(dialog.isVisible());
}

void ProgressDialogTest::ShowsActivityWithoutAValue()
{
    ZemProgressDialog dialog("", "", 5, 10);
    auto *bar = dialog.findChild<QProgressBar *>("progressBar");
    QCOMPARE(bar->minimum(), 5);
    dialog.setBusy(true);
    QCOMPARE(bar->maximum(), 0);
    dialog.setBusy(false);
    QCOMPARE(bar->minimum(), 0);
    QCOMPARE(bar->maximum(), 100);
}

QTEST_MAIN(ProgressDialogTest)
#include "progress_dialog_test.moc"
