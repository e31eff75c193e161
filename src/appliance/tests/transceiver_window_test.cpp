#include "appliance/linktest/eye_scan_eye.h"
#include "appliance/linktest/eye_scan_scale.h"
#include "appliance/linktest/ibert_widget.h"
#include "appliance/linktest/link_diagnostics_dialog.h"
#include "appliance/tests/standins/administered_appliance.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QComboBox>
#include <QPushButton>
#include <QSignalSpy>
#include <QTableWidget>

namespace
{

/// With the lanes 1 and 3, so that the place of a channel isn't the number of its lane.
struct OpenTestWindow : AdministeredAppliance {
    explicit OpenTestWindow(const QString &option = "--heal")
    {
        user.LogIn(link, "ann", "secret");
        VtCfgSession *session = link->getCfgVantel()->SessionByIndex(0);
        session->LogicalUnitByIndex(0)->setUsedLanes({1, 3});
        user.Run<VtCmdSessionUpdate>(link, [&](auto &cmd) { cmd.setSession(session); });
        user.Take(link, session->getUuid());
        server.Tell(option);
        window.emplace(user.client->Emitter(), link, session, QList<quint8>{1, 3}, QList<quint32>{400, 800},
                       800);
        ReadLog(*window);
        window->show();
        table = window->findChild<QTableWidget *>();
    }
    QPushButton &Button(int row, int column)
    {
        return *qobject_cast<QPushButton *>(table->cellWidget(row, column));
    }
    QString Text(int row, int column) const { return table->item(row, column)->text(); }
    QString Scans()
    {
        return Button(1, IbertWidget::EyeScan).text() + Button(2, IbertWidget::EyeScan).text();
    }
    /// Of the tabs and the overview together.
    int SmoothEyes() const
    {
        return int(std::ranges::count_if(window->findChildren<EyeScanEye *>(), [](EyeScanEye *eye) {
            eye->resize(200, 200); // one on a hidden tab has no size yet
            return eye->ShowsInterpolation();
        }));
    }

    std::optional<LinkDiagnosticsDialog> window;
    QTableWidget *table;
};

} // namespace

class TransceiverWindowTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { WorkFor::SetBoxes(false); }

    void DrawsCellsAndThenTheSmoothEye()
    {
        const QRgb red = qRgb(214, 57, 6), blue = qRgb(80, 129, 255), black = qRgb(0, 0, 0);
        QCOMPARE(EyeScanScale::ColorForValue(0.1), red); // below its threshold, in single precision
        QCOMPARE(EyeScanScale::ColorForValue(1e-5), qRgb(153, 248, 72));
        EyeScanEye eye;
        eye.resize(200, 100);
        eye.setBicubicInterpolation(true);
        const auto at = [&](int x, int y) { return eye.grab().toImage().pixel(x, y); };
        eye.SetValue({0, 0}, 1);
        QCOMPARE(at(0, 0), black);
        eye.setRunning(true);
        eye.SetSize(3, 2);
        for (const QPoint point : {QPoint(0, 0), QPoint(0, 1), QPoint(1, 0), QPoint(3, 0), QPoint(0, -1)})
            eye.SetValue(point, point.x() == 0 ? 0.1 : 0);
        QCOMPARE(at(10, 10), black);
        eye.SetValue({1, 1}, 0);
        QCOMPARE((QList{at(49, 99), at(50, 0), at(100, 0)}), (QList{red, blue, black}));
        eye.SetValue({2, 0}, 0);
        eye.SetValue({2, 1}, 0);
        QCOMPARE(at(75, 50), blue);
        eye.setRunning(false);
        QCOMPARE(at(75, 50), qRgb(214, 69, 6)); // 0.1 * s(0.25) is 0.016
        eye.SetSize(1 << 30, 1 << 30);
        QCOMPARE(at(75, 50), black);
    }

    void CountsBitsAndErrors()
    {
        OpenTestWindow site;
        EVENTUALLY(site.Text(2, IbertWidget::Bits).toDouble() > 0);
        QVERIFY(site.server.Requests("IbertConfig").first().contains("txDiffCtrl: 800"));
        site.Button(2, IbertWidget::InjectError).click();
        EVENTUALLY(site.Text(1, IbertWidget::Errors) + site.Text(2, IbertWidget::Errors) == "01");
        qobject_cast<QComboBox *>(site.table->cellWidget(1, IbertWidget::SwapPolarity))
            ->setCurrentText("Swap Rx");
        site.Button(0, IbertWidget::BerReset).click();
        EVENTUALLY(site.Text(2, IbertWidget::Errors) == "0");
        EVENTUALLY(site.Text(1, IbertWidget::Bits) == "0" && site.Text(2, IbertWidget::Bits).toDouble() > 0);
    }

    void ScansToSmoothEyes()
    {
        OpenTestWindow site;
        site.Button(0, IbertWidget::EyeScan).setFocus();
        site.Button(2, IbertWidget::EyeScan).click();
        QCOMPARE(site.Scans(), "StartStop");
        QVERIFY(!site.Button(0, IbertWidget::EyeScan).isEnabled());
        QVERIFY(!qobject_cast<QPushButton *>(site.window->focusWidget())); // a key would press it
        EVENTUALLY(site.Scans() == "StartStart");
        QCOMPARE(site.SmoothEyes(), 2);

        for (int click = 0; click < 3; ++click) // what the stopped scans still send mustn't reach the last
            site.Button(0, IbertWidget::EyeScan).click();
        QCOMPARE(site.SmoothEyes(), 0);
        EVENTUALLY(site.Scans() == "StartStart");
        QCOMPARE(site.SmoothEyes(), 4);
    }

    void ComesBackAfterAFailedScan_data()
    {
        QTest::addColumn<QString>("option");
        QTest::addColumn<QString>("message");
        QTest::addColumn<QString>("reason"); // in the box
        QTest::newRow("stream") << "--refuse EyeScanValue"
                                << "Failed to start the eye scan."
                                << "Network communication error.";
        QTest::newRow("start") << "--refuse EyeScanControl"
                               << "Failed to start the eye scan."
                               << "EyeScanControl is refused";
        QTest::newRow("broken") << "--break EyeScanValue"
                                << "broke off"
                                << "";
    }
    void ComesBackAfterAFailedScan()
    {
        QFETCH(QString, option);
        QFETCH(QString, message);
        QFETCH(QString, reason);
        OpenTestWindow site(option);
        const QSignalSpy boxes(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
        site.Button(0, IbertWidget::EyeScan).click();
        EVENTUALLY(site.Scans() == "StartStart" && site.Logged(message));
        QVERIFY(boxes.value(0).value(0).toString().contains(reason));
        QVERIFY(site.window->findChild<QWidget *>("close_pushButton")->isEnabled());
        QVERIFY(site.server.Tell("--heal"));
        site.Button(0, IbertWidget::EyeScan).click();
        EVENTUALLY(site.SmoothEyes() == 4);

        if (reason.isEmpty())
            return; // that scan has begun
        QVERIFY(site.server.Tell(option));
        site.Button(0, IbertWidget::EyeScan).click();
        EVENTUALLY(site.Scans() == "StartStart");
        QCOMPARE(site.SmoothEyes(), 4);
    }

    void ClosesAtAnyMoment_data()
    {
        QTest::addColumn<QString>("option");
        QTest::addColumn<QString>("call");
        QTest::newRow("start") << "--delay 50"
                               << "IbertConfig";
        QTest::newRow("opening streams") << "--delay 50"
                                         << "EyeScanValue";
        QTest::newRow("scan") << "--delay 50"
                              << "EyeScanControl";
        QTest::newRow("hanging poll") << "--hang IbertState"
                                      << "IbertState";
    }
    void ClosesAtAnyMoment()
    {
        QFETCH(QString, option);
        QFETCH(QString, call);
        OpenTestWindow site(option);
        site.Button(0, IbertWidget::EyeScan).click();
        EVENTUALLY(!site.server.Requests(call).isEmpty());
        site.window.reset();
        QVERIFY(!site.link->getSessionConnected());
        QVERIFY(site.server.Requests("IbertControl").last().contains("stop: true"));
    }

    void TellsWhenThePollsFail()
    {
        QStringList boxes;
        OpenTestWindow site("--refuse IbertState");
        connect(&*site.window, &LinkDiagnosticsDialog::Log, this,
                [&](const QString &text, ZemLog::MessageType, bool msgBox) {
                    if (msgBox)
                        boxes += text;
                });
        EVENTUALLY(site.Logged("doesn't tell the state of IBERT"));
        site.user.LogOut(site.link); // as when the appliance then turns out to be lost
        EVENTUALLY(site.Logged("IBERT has stopped"));
        QVERIFY2(boxes.size() == 1, qPrintable(boxes.join('\n')));
    }

    void TellsWhenTheApplianceVanishes()
    {
        OpenTestWindow site;
        EVENTUALLY(site.Text(1, IbertWidget::Bits) != "-");
        site.Button(0, IbertWidget::EyeScan).click();
        site.server.Kill();
        EVENTUALLY(site.Scans() == "StartStart" && site.Logged("IBERT has stopped"));
        EVENTUALLY(site.Logged("Lost the connection") && !site.link->getVantelConnected());
    }
};

QTEST_MAIN(TransceiverWindowTest)
#include "transceiver_window_test.moc"
