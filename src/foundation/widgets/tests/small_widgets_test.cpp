#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/q_progress_bar64.h"
#include "foundation/widgets/zem_ipv4_line_edit.h"
#include "foundation/widgets/zem_password_line_edit.h"
#include "foundation/widgets/zem_toggle_switch.h"

#include <QDragEnterEvent>
#include <QMimeData>
#include <QSignalSpy>
#include <QTest>
#include <QToolButton>

class SmallWidgetsTest : public QObject
{
    Q_OBJECT

private slots:
    void SpinnerTurnsAndFades();
    void LabelActsAsButton();
    void LabelActsAsSwitch();
    void LabelMayBeDeletedByItsClick();
    void ProgressBarTakesLargeValues_data();
    void ProgressBarTakesLargeValues();
    void SwitchFollowsMouseAndKeyboard();
    void SwitchShowsItsStateAfterLayout();
    void Ipv4Addresses_data();
    void Ipv4Addresses();
    void Ipv4FieldNeverStaysEmpty();
    void PasswordShowsWhileEyeIsPressed();
    void SavedPasswordStaysHidden();
    void SavedPasswordGivesWayToATypedOne();
};

void SmallWidgetsTest::SpinnerTurnsAndFades()
{
    CircularProgressIndicator spinner;
    spinner.resize(41, 41);
    spinner.setColor(Qt::red);
    const auto picture = [&spinner] {
        QImage image(spinner.size(), QImage::Format_ARGB32);
        image.fill(Qt::transparent);
        spinner.render(&image, {}, {}, QWidget::RenderFlags());
        return image;
    };
    const QImage empty = picture();
    QCOMPARE(empty.pixelColor(20, 5).alpha(), 0);

    spinner.setDisplayedWhenStopped(true);
    const QImage stopped = picture();
    QVERIFY(stopped.pixelColor(20, 5).alpha() > 200);  // the first spoke points up
    QVERIFY(stopped.pixelColor(35, 20).alpha() < 100); // three places on, the tail of the fading
    QCOMPARE(stopped.pixelColor(20, 20).alpha(), 0);

    spinner.setAnimationDelay(1);
    spinner.startAnimation();
    QVERIFY(spinner.isAnimated());
    EVENTUALLY(picture() != stopped);
    spinner.stopAnimation();
    QVERIFY(!spinner.isAnimated());
}

void SmallWidgetsTest::LabelActsAsButton()
{
    ClickableLabel label;
    QCOMPARE(label.styleSheet(), "QLabel { } ");
    QSignalSpy clicked(&label, &ClickableLabel::Clicked);
    QSignalSpy toggled(&label, &ClickableLabel::Toggled);
    QTest::mousePress(&label, Qt::LeftButton);
    QVERIFY(label.styleSheet().contains("border-style: sunken"));
    QCOMPARE(clicked.count(), 0);
    QTest::mouseRelease(&label, Qt::LeftButton, {}, {-5, 5}); // the user thought better of it
    QCOMPARE(label.styleSheet(), "QLabel { } ");
    QCOMPARE(clicked.count(), 0);
    QTest::mouseClick(&label, Qt::LeftButton);
    QCOMPARE(clicked.count(), 1);
    QCOMPARE(toggled.count(), 0);
}

void SmallWidgetsTest::LabelActsAsSwitch()
{
    ClickableLabel label;
    label.SetToggleMode(true);
    QSignalSpy clicked(&label, &ClickableLabel::Clicked);
    QSignalSpy toggled(&label, &ClickableLabel::Toggled);
    QTest::mouseClick(&label, Qt::LeftButton);
    QVERIFY(label.Enabled());
    QVERIFY(label.styleSheet().contains("lightgray"));
    QTest::mouseClick(&label, Qt::LeftButton);
    QCOMPARE(toggled.count(), 2);
    QCOMPARE(toggled.at(0).at(0).toBool(), true);
    QCOMPARE(toggled.at(1).at(0).toBool(), false);
    QCOMPARE(clicked.count(), 0);
}

void SmallWidgetsTest::LabelMayBeDeletedByItsClick()
{
    auto *label = new ClickableLabel;
    connect(label, &ClickableLabel::Clicked, this, [label] { delete label; });
    QMouseEvent release(QEvent::MouseButtonRelease, {}, {}, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
    QPointer<ClickableLabel> watched = label;
    QCoreApplication::sendEvent(label, &release);
    QVERIFY(!watched);
}

void SmallWidgetsTest::ProgressBarTakesLargeValues_data()
{
    QTest::addColumn<qint64>("maximum");
    QTest::addColumn<qint64>("value");
    QTest::addColumn<int>("barMaximum");
    QTest::addColumn<int>("barValue");
    QTest::newRow("small") << 1000000000ll << 7ll << 1000000000 << 7;
    QTest::newRow("one more") << 1000000001ll << 77ll << 100000000 << 7;
    QTest::newRow("large") << 5000000000ll << 2500000000ll << 500000000 << 250000000;
    QTest::newRow("largest") << std::numeric_limits<qint64>::max() << std::numeric_limits<qint64>::max()
                             << 922337203 << 922337203;
}

void SmallWidgetsTest::ProgressBarTakesLargeValues()
{
    QFETCH(qint64, maximum);
    QFETCH(qint64, value);
    QProgressBar64 bar;
    bar.setMaximum(maximum);
    bar.setValue(value);
    QCOMPARE(bar.maximum(), maximum);
    QTEST(bar.QProgressBar::maximum(), "barMaximum");
    QTEST(bar.QProgressBar::value(), "barValue");
}

void SmallWidgetsTest::SwitchFollowsMouseAndKeyboard()
{
    ZemToggleSwitch onOff;
    QCOMPARE(onOff.sizeHint(), QSize(38, 22));
    onOff.resize(onOff.sizeHint());
    QSignalSpy changed(&onOff, &ZemToggleSwitch::stateChanged);
    QTest::mouseClick(&onOff, Qt::LeftButton);
    QVERIFY(onOff.isChecked());
    QTest::mouseClick(&onOff, Qt::RightButton);
    QVERIFY(onOff.isChecked());
    QTest::keyClick(&onOff, Qt::Key_Space);
    QVERIFY(!onOff.isChecked());
    onOff.setChecked(false);
    QCOMPARE(changed.count(), 3);
}

void SmallWidgetsTest::SwitchShowsItsStateAfterLayout()
{
    ZemToggleSwitch onOff;
    onOff.setBrush(QColor(Qt::green));
    onOff.setChecked(true);
    onOff.resize(38, 22);
    const QImage picture = onOff.grab().toImage();
    QCOMPARE(picture.pixelColor(26, 11), QColor(Qt::green)); // the knob stands on the right
    QVERIFY(picture.pixelColor(8, 11) != QColor(Qt::green));
}

void SmallWidgetsTest::Ipv4Addresses_data()
{
    QTest::addColumn<bool>("valid");
    QTest::newRow("192.168.1.1") << true;
    QTest::newRow("0.0.0.0") << false;
    QTest::newRow("") << false;
    QTest::newRow("10.1.2") << false;
    QTest::newRow("10..1.2") << false;
    QTest::newRow(".10.1.2") << false;
    QTest::newRow("10.1.2.") << false;
    QTest::newRow("10.1.2.256") << false;
    QTest::newRow("10.1.2.3.4") << false;
    QTest::newRow("a.b.c.d") << false;
}

void SmallWidgetsTest::Ipv4Addresses()
{
    QFETCH(bool, valid);
    const QString address = QTest::currentDataTag();
    QCOMPARE(ZemIpv4LineEdit::ValidAddress(address), valid);

    ZemIpv4LineEdit field;
    QCOMPARE(field.setAddress(address), valid || address.isEmpty());
    QCOMPARE(field.text(), valid || address.isEmpty() ? address : "0.0.0.0");
}

void SmallWidgetsTest::Ipv4FieldNeverStaysEmpty()
{
    ZemIpv4LineEdit field;
    QSignalSpy changed(&field, &ZemIpv4LineEdit::AddressChanged);
    QTest::keyClick(&field, Qt::Key_1);
    QCOMPARE(field.text(), "1");
    QTest::keyClick(&field, Qt::Key_Backspace);
    QCOMPARE(field.text(), "0.0.0.0");
    QCOMPARE(changed.last().at(0).toString(), "0.0.0.0");
    QTest::keyClick(&field, Qt::Key_9);
    QCOMPARE(field.text(), "9");
}

void SmallWidgetsTest::PasswordShowsWhileEyeIsPressed()
{
    ZemPasswordLineEdit field;
    field.setText("secret");
    auto *eye = field.findChild<QToolButton *>();
    QTest::mousePress(eye, Qt::LeftButton);
    QCOMPARE(field.displayText(), "secret");
    QTest::mouseRelease(eye, Qt::LeftButton);
    QVERIFY(!field.displayText().contains("secret"));
}

void SmallWidgetsTest::SavedPasswordStaysHidden()
{
    ZemPasswordLineEdit field;
    field.setText("secret");
    field.setSavedPassword(true);
    BoxAnswer user(QMessageBox::Ok);
    auto *eye = field.findChild<QToolButton *>();
    QTest::mousePress(eye, Qt::LeftButton);
    QCOMPARE(user.text, "Saved passwords are not displayed.");
    QVERIFY(!field.displayText().contains("secret"));
    QVERIFY(field.getSavedPassword());
    QVERIFY(!eye->isDown());

    QMimeData text;
    text.setText("x");
    QDragEnterEvent drag({5, 5}, Qt::CopyAction, &text, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&field, &drag);
    QVERIFY(!drag.isAccepted());
}

void SmallWidgetsTest::SavedPasswordGivesWayToATypedOne()
{
    QWidget form;
    ZemPasswordLineEdit field(&form);
    QLineEdit next(&form);
    next.move(0, 40);
    field.setText("secret");
    field.setSavedPassword(true);
    form.show();
    form.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&form));

    next.setFocus();
    field.setFocus();
    QVERIFY(field.text().isEmpty());
    next.setFocus();
    QCOMPARE(field.text(), "secret");
    QVERIFY(field.getSavedPassword());

    // The owner may put in another one while the field has the focus.
    field.setFocus();
    field.blockSignals(true);
    field.setText("another");
    field.setSavedPassword(true);
    field.blockSignals(false);
    QVERIFY(field.text().isEmpty()); // else typing would append to it, and the eye would show both
    next.setFocus();
    QCOMPARE(field.text(), "another");

    field.setFocus();
    QTest::keyClick(&field, Qt::Key_N);
    QVERIFY(!field.getSavedPassword());
    next.setFocus();
    QCOMPARE(field.text(), "n");
    QTest::mousePress(field.findChild<QToolButton *>(), Qt::LeftButton);
    QCOMPARE(field.displayText(), "n");
    for (int i = 0; i < 3; ++i)
        QTest::keyClick(&field, Qt::Key_Z, Qt::ControlModifier);
    QCOMPARE(field.displayText(), ""); // the stored one doesn't come back
}

QTEST_MAIN(SmallWidgetsTest)
#include "small_widgets_test.moc"
