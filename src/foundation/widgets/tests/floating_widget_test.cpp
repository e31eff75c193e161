#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/draggable_label.h"
#include "foundation/widgets/floating_widget.h"
#include "foundation/widgets/floating_widget_host.h"

#include <QBoxLayout>
#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QWindow>

namespace
{

class Panel : public FloatingWidget
{
public:
    Panel() : handle(new DraggableLabel(this))
    {
        (new QVBoxLayout(this))->addWidget(handle);
        SetDraggableWidget(handle);
    }
    QString Title() override { return "Capture Control"; }

    DraggableLabel *handle;
};

QDialog *FloatingWindowOf(const QWidget *panel) { return qobject_cast<QDialog *>(panel->window()); }

} // namespace

class FloatingWidgetTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void DoubleClickUndocksAndDocks();
    void DockButton_data();
    void DockButton();
    void ClosingTheWindowDocks();
    void KeysBelongToThePanel();
    void DragUndocksAfterTenPixels();
    void GoesWithItsHost();
    void AnotherGuestTakesThePlace();

private:
    std::unique_ptr<QWidget> page;
    FloatingWidgetHost *host = nullptr;
    QPointer<Panel> panel;
};

void FloatingWidgetTest::init()
{
    page = std::make_unique<QWidget>();
    page->resize(400, 300);
    host = new FloatingWidgetHost(page.get());
    panel = new Panel;
    host->SetGuest(panel);
    host->resize(300, 200);
    page->show();
}

void FloatingWidgetTest::cleanup() { page.reset(); }

void FloatingWidgetTest::DoubleClickUndocksAndDocks()
{
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    const QPointer<QDialog> window = FloatingWindowOf(panel);
    QVERIFY(window && window->isVisible());
    QVERIFY(window->isMaximized());
    QCOMPARE(window->windowTitle(), "Capture Control");
    QCOMPARE(host->Guest(), panel);

    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    QCOMPARE(panel->parentWidget(), host);
    EVENTUALLY(panel->isVisible());
    QVERIFY(!host->findChild<QPushButton *>());
    EVENTUALLY(!window);
}

void FloatingWidgetTest::DockButton_data()
{
    QTest::addColumn<QString>("title");
    QTest::addColumn<QString>("text");
    QTest::newRow("with title") << "Waves"
                                << "Dock \"Waves\" ";
    QTest::newRow("without title") << ""
                                   << "Dock window.";
}

void FloatingWidgetTest::DockButton()
{
    QFETCH(QString, title);
    host->SetTitle(title);
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    auto *button = host->findChild<QPushButton *>();
    QTEST(button->text(), "text");
    QTest::mouseClick(button, Qt::LeftButton);
    QCOMPARE(panel->parentWidget(), host);
}

void FloatingWidgetTest::ClosingTheWindowDocks()
{
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    QVERIFY(!FloatingWindowOf(panel)->testAttribute(Qt::WA_QuitOnClose));
    FloatingWindowOf(panel)->close();
    QCOMPARE(panel->parentWidget(), host);
    EVENTUALLY(panel->isVisible());
}

void FloatingWidgetTest::KeysBelongToThePanel()
{
    QPushButton button(panel);
    QLineEdit field(panel);
    button.show();
    QSignalSpy clicked(&button, &QPushButton::clicked);
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    QTest::keyClick(&field, Qt::Key_Return);
    QCOMPARE(clicked.count(), 0);
    QTest::keyClick(&field, Qt::Key_Escape);
    QVERIFY(FloatingWindowOf(panel));
}

void FloatingWidgetTest::DragUndocksAfterTenPixels()
{
    const QPoint start(20, 10);
    const auto moveBy = [this, start](QPoint way) {
        QMouseEvent move(QEvent::MouseMove, start + way, panel->handle->mapToGlobal(start + way),
                         Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(panel->handle, &move);
    };
    moveBy({50, 0}); // nothing is pressed
    QVERIFY(!FloatingWindowOf(panel));
    QTest::mousePress(panel->handle, Qt::LeftButton, {}, start);
    moveBy({6, 4});
    QVERIFY(!FloatingWindowOf(panel));
    QTest::mouseRelease(panel->handle, Qt::LeftButton);
    moveBy({50, 0});
    QVERIFY(!FloatingWindowOf(panel));

    QTest::mousePress(panel->handle, Qt::LeftButton, {}, start);
    QTimer letGo; // the drag runs until then
    connect(&letGo, &QTimer::timeout, this, [this] {
        QTest::mouseRelease(page->windowHandle(), Qt::LeftButton, {}, {30, 30});
    });
    letGo.start(10);
    moveBy({7, 4});
    letGo.stop();
    const QDialog *window = FloatingWindowOf(panel);
    QVERIFY(window);
    QVERIFY(!window->isMaximized());
}

void FloatingWidgetTest::GoesWithItsHost()
{
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    const QPointer<QDialog> window = FloatingWindowOf(panel);
    page.reset();
    QVERIFY(!window);
    QVERIFY(!panel);
}

void FloatingWidgetTest::AnotherGuestTakesThePlace()
{
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    auto *other = new Panel;
    host->SetGuest(other);
    QCOMPARE(host->Guest(), other);
    QCOMPARE(panel->parentWidget(), host);
    QTest::mouseDClick(panel->handle, Qt::LeftButton);
    QVERIFY(!FloatingWindowOf(other));
}

QTEST_MAIN(FloatingWidgetTest)
#include "floating_widget_test.moc"
