#include "config/dbg_cfg_ini.h"
#include "foundation/tests/standins/test_files.h"

#include <QTemporaryDir>
#include <QTest>

class DbgCfgIniTest : public QObject
{
    Q_OBJECT

private slots:
    void Switches_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<DbgCfgIni::Key>("key");
        QTest::addColumn<bool>("on");
        const auto row = [](const char *content, DbgCfgIni::Key key, bool on) {
            QTest::newRow(content) << QByteArray(content) << key << on;
        };
        row("", DbgCfgIni::IgnorePlatformLimits, false);
        row("IgnorePlatformLimits = true", DbgCfgIni::IgnorePlatformLimits, true);
        row("IgnorePlatformLimits = True", DbgCfgIni::IgnorePlatformLimits, false);
        row("IgnorePlatformLimits =  true", DbgCfgIni::IgnorePlatformLimits, false);
        row("IgnorePlatformLimits = true\r\nIgnorePlatformLimits = false\r\n",
            DbgCfgIni::IgnorePlatformLimits, true);
        row("KeepTempDir = True\n", DbgCfgIni::KeepTempDir, true);
        row("MyKeepTempDir = true\n", DbgCfgIni::KeepTempDir, false);
        row("KeepTempDir = true 5\n", DbgCfgIni::KeepTempDir, false);
        row("DisableKeepAlive = true\nDisableKeepAlive = false\n", DbgCfgIni::DisableKeepAlive, false);
        row("NoDisableKeepAlive: yes true or not\n", DbgCfgIni::DisableKeepAlive, true);
        row("KeepMarkDebug = true\n", DbgCfgIni::KeepMarkDebug, true);
        row("KeepMarkDebugDiagnosticMode = true\n", DbgCfgIni::KeepMarkDebug, false);
        row("KeepMarkDebugDiagnosticMode = true \n", DbgCfgIni::DiagnosticMode, true);
    }

    void Switches()
    {
        QFETCH(QByteArray, content);
        QFETCH(DbgCfgIni::Key, key);
        QTEST(File(content).IsOn(key), "on");
    }

    void Values()
    {
        QCOMPARE(File("").Text(DbgCfgIni::ZipFileName), QString());
        QCOMPARE(File("").Text(DbgCfgIni::VivadoLogPath), QString("."));
        QCOMPARE(File("VivadoLogPath = \n").Text(DbgCfgIni::VivadoLogPath), QString("."));
        QCOMPARE(File("VivadoLogPath = /a\nVivadoLogPath = /b\n").Text(DbgCfgIni::VivadoLogPath),
                 QString("/b"));
        QCOMPARE(File("LinkWidth = 64\nLinkWidth = 32\n").Number(DbgCfgIni::LinkWidth), 64);
        QCOMPARE(File("LinkWidth =\n").Number(DbgCfgIni::LinkWidth), 0);
        QCOMPARE(File("StartGui = true\nStartGui = TRUE 5\nStartGui = true soon\nStartGui = no 7\n")
                     .StartGuiWaits(),
                 QList<int>({30, 5, 0}));
    }

private:
    DbgCfgIni File(const QByteArray &content)
    {
        const QString path = folder.filePath("DbgCfg.ini");
        WriteFile(path, content);
        return DbgCfgIni(path);
    }

    QTemporaryDir folder;
};

QTEST_GUILESS_MAIN(DbgCfgIniTest)
#include "dbg_cfg_ini_test.moc"
