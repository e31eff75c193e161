#include "app/main_app_arg_parser.h"
#include "foundation/app_version.h"

#include <QTest>

class MainAppArgParserTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsTheCommandLine_data()
    {
        QTest::addColumn<QStringList>("arguments");
        QTest::addColumn<QString>("expected"); // mode|project|address|port|automation port|quit
        QTest::newRow("nothing") << QStringList{} << "|||-1|0|0";
        QTest::newRow("link") << QStringList{"-ip_addr", " FE80::1 ", "-port_nr", "4711"}
                              << "||fe80::1|4711|0|0";
        QTest::newRow("bad port") << QStringList{"-port_nr", "x"} << "|||0|0|0";
        QTest::newRow("port is missing") << QStringList{"-port_nr"} << "|||-1|0|0";
        QTest::newRow("project with spaces")
            << QStringList{"-project", "/a b/c d.vpf", "-version"} << "|/a b/c d.vpf||-1|0|1";
        QTest::newRow("value in the same argument")
            << QStringList{"-project x.vpf", "-ui_mode headless"} << "headless|x.vpf||-1|0|0";
        QTest::newRow("wrong mode ends the reading")
            << QStringList{"-ui_mode", "tty", "-project", "x.vpf"} << "|||-1|0|0";
        QTest::newRow("unknown words") << QStringList{"-mode", "gui", "-python"} << "|||-1|0|0";
        QTest::newRow("automation") << QStringList{"-python_api"} << "|||-1|7002|0";
        QTest::newRow("automation port") << QStringList{"-python_api:7010"} << "|||-1|7010|0";
        QTest::newRow("no automation") << QStringList{"-python_api:0"} << "|||-1|0|0";
        QTest::newRow("bad automation port") << QStringList{"-python_api:x"} << "|||-1|7002|0";
    }
    void ReadsTheCommandLine()
    {
        QFETCH(QStringList, arguments);
        const MainAppArgParser parser(QStringList{"/opt/my tools/ZembrelDashboard"} + arguments);
        QTEST(QString("%1|%2|%3|%4|%5|%6")
                  .arg(parser.Mode(), parser.Project(), parser.IpAddr())
                  .arg(parser.PortNr())
                  .arg(parser.PythonApiPort())
                  .arg(parser.Quit()),
              "expected");
    }

    void TakesABadUuidOnlyWithAWindow()
    {
        const QStringList badUuid = {"ZembrelDashboard", "-console_uuid", "foo"};
        QVERIFY(!MainAppArgParser(badUuid).Refused());
        QVERIFY(MainAppArgParser(badUuid + QStringList{"-ui_mode", "headless"}).Refused());
        QVERIFY(MainAppArgParser({"ZembrelDashboard", "-ui_mode", "headless", "-console_uuid", ""}).Refused());
        QVERIFY(!MainAppArgParser({"ZembrelDashboard", "-ui_mode", "headless"}).Refused());
    }

    void AnswersVersionAndHelpInOrder()
    {
        const MainAppArgParser parser({"ZembrelDashboard", "-h", "-version"});
        const QString version = "Zembrel Ruvir Client for AMD v" + AppVersion() + '\n';
        QVERIFY(parser.Output().startsWith("\nVersion:\n  " + version + "\nUsage:\n"));
        QVERIFY(parser.Output().endsWith("\n\n" + version));
    }
};

QTEST_GUILESS_MAIN(MainAppArgParserTest)
#include "main_app_arg_parser_test.moc"
