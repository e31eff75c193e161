#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg.h"
#include "waveviewer/settings/keyboard_actions_sets.h"
#include "waveviewer/settings/reset_settings.h"
#include "waveviewer/settings/settings_archive.h"
#include "waveviewer/tests/small_database.h"

#include <QTemporaryDir>
#include <QTest>

class SettingsArchiveTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void cleanup() { wavesCfg.reset(); }

    void BringsTheSettingsToAnotherMachine();
    void WorksWithoutADatabase();
    void KeepsTheOldArchiveOnAFullDisk();
    void ImportsOnlyWhatFits_data();
    void ImportsOnlyWhatFits();
    void KeepsTheUsersFilesOnAFullDisk();
    void StopsAtTheFirstBrokenSetting_data();
    void StopsAtTheFirstBrokenSetting();
    void ReadsNotes();
    void ResetsTheSettings();

private:
    void WriteArchive(const ZipFiles &files) const;
    QByteArray CfgText() const { return Content(folder->filePath("run.cfg")); }
    KorvanPersistentSettings *settings = nullptr;
    std::unique_ptr<QTemporaryDir> folder;
    QString archiveName;
    SdfIntf sdfIntf;
    std::unique_ptr<WavesCfg> wavesCfg;
    QStringList messages;
};

void SettingsArchiveTest::initTestCase()
{
    settings = KorvanPersistentSettings::GetInstance();
    WorkFor::SetBoxes(false);
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, this,
            [this](const QString &text) { messages.append(text); });
}

void SettingsArchiveTest::init()
{
    settings->clear();
    settings->ApplySettings();
    QFile::remove(KeyboardActionsSets::CfgFile());
    QFile::remove(KeyboardActionsSets::CfgFile() + ".old");
    messages.clear();

    folder = std::make_unique<QTemporaryDir>();
    archiveName = folder->filePath("settings.sef");
    QVERIFY(WriteSmallDatabase(folder->filePath("run.sdf")));
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(folder->filePath("run.sdf"));
    QCOMPARE(sdfIntf.SetSource(std::move(file)), 0);
    wavesCfg = std::make_unique<WavesCfg>(&sdfIntf);
    wavesCfg->UpdateFromSdf();
}

void SettingsArchiveTest::WriteArchive(const ZipFiles &files) const
{
    QVERIFY(WriteZipArchive(archiveName, files));
}

void SettingsArchiveTest::BringsTheSettingsToAnotherMachine()
{
    const QByteArray shortcuts = "[Mine]\n\"SC_ZOOM_IN\",\"Zoom in\",\"Q\"\n";
    QVERIFY(ReplaceFile(KeyboardActionsSets::CfgFile(), shortcuts));
    settings->setSdfFile(folder->filePath("run.sdf"));
    settings->setKeyMap("Mine");
    settings->setWaveSpacing(7);
    settings->setExportImportGlobal(true);
    wavesCfg->Objects().first()->setName("my clock"); // not stored yet
    QCOMPARE(WriteSettingsArchive(archiveName, {true, true, true}, "d\u00e9j\u00e0 \u2713", wavesCfg.get()),
             0);

    QStringList entries;
    for (const ZipArchive::Entry &entry : ZipArchive(archiveName).Entries())
        entries.append(entry.name);
    QCOMPARE(entries, QStringList({"Global.cfg", "WavesConfiguration.cfg", "KeyMap.cfg", "Note.txt"}));

    QVERIFY(ReplaceFile(KeyboardActionsSets::CfgFile(), "[Other]\n"));
    settings->setKeyMap("Other");
    settings->setSdfFile("other.sdf");
    settings->setWaveSpacing(9);
    settings->setExportImportGlobal(false);
    wavesCfg->Objects().first()->setName("other");
    wavesCfg->StoreCfg(false); // must not come after the import

    SettingsArchive archive(archiveName, wavesCfg.get());
    QCOMPARE(archive.Note(), "d\u00e9j\u00e0 ?");
    QCOMPARE(archive.Import({true, true, true}), 0);
    QVERIFY(archive.getWaveConfigurationChanged());
    QCOMPARE(settings->getWaveSpacing(), 7u);
    QCOMPARE(settings->getSdfFile(), "other.sdf");
    QVERIFY(!settings->getExportImportGlobal());
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), shortcuts);
    QCOMPARE(Content(KeyboardActionsSets::CfgFile() + ".old"), "[Other]\n");
    QCOMPARE(settings->getKeyMap(), "Mine");
    QCOMPARE(wavesCfg->ReadCfg(), 0);
    QCOMPARE(wavesCfg->Objects().first()->getName(), "my clock");
    QCOMPARE(messages, QStringList());
}

void SettingsArchiveTest::WorksWithoutADatabase()
{
    sdfIntf.Close();
    QCOMPARE(WriteSettingsArchive(archiveName, {true, true, true}, {}, wavesCfg.get()), 0);
    const ArchivedSettings content = SettingsArchive(archiveName, wavesCfg.get()).Content();
    QVERIFY(content.global && !content.wavesConfiguration && !content.shortcuts);

    WriteArchive({{"WavesConfiguration.cfg", "<SdbCfg/>"}, {"KeyMap.cfg", "[Mine]\n"}});
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Import({false, true, true}), 0);
    QCOMPARE(messages.size(), 1);
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), "[Mine]\n");
}

void SettingsArchiveTest::KeepsTheOldArchiveOnAFullDisk()
{
    WriteArchive({{"Note.txt", "old"}});
    {
        const SmallDisk smallDisk;
        QCOMPARE(WriteSettingsArchive(archiveName, {true, false, false}, "new", wavesCfg.get()), -1);
    }
    QCOMPARE(messages, QStringList("Failed write to file " + archiveName));
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Note(), "old");
}

void SettingsArchiveTest::ImportsOnlyWhatFits_data()
{
    QTest::addColumn<QByteArray>("configuration");
    QTest::addColumn<int>("result");
    QTest::addColumn<int>("messageCount");
    QTest::addColumn<bool>("isImported");

    const QByteArray start = "<!DOCTYPE SdbCfg><Root><Global/>";
    QTest::newRow("of another design")
        << start + "<Wave Name=\"x\" SignalId=\"1\" SdfName=\"x\" Width=\"1\"/></Root>" << -1 << 1 << false;
    QTest::newRow("of a design with another signal")
        << start + "<Wave Name=\"x\" SignalId=\"1\"/><Wave Name=\"top/a\" SignalId=\"3\"/></Root>" << 0 << 0
        << true;
    QTest::newRow("without waves") << start + "</Root>" << 0 << 0 << false;
    QTest::newRow("broken") << start + "<Wave" << -1 << 1 << false;
    QTest::newRow("empty") << QByteArray() << -1 << 1 << false;
}

void SettingsArchiveTest::ImportsOnlyWhatFits()
{
    QFETCH(const QByteArray, configuration);
    QFETCH(bool, isImported);
    wavesCfg->StoreCfg(true);
    const QByteArray before = CfgText();
    WriteArchive({{"WavesConfiguration.cfg", configuration}});
    SettingsArchive archive(archiveName, wavesCfg.get());
    QTEST(archive.Import({false, true, false}), "result");
    QCOMPARE(archive.getWaveConfigurationChanged(), isImported);
    QCOMPARE(CfgText(), isImported ? configuration : before);
    QTEST(int(messages.size()), "messageCount");
}

void SettingsArchiveTest::KeepsTheUsersFilesOnAFullDisk()
{
    QVERIFY(ReplaceFile(KeyboardActionsSets::CfgFile(), "[Mine]\n"));
    QCOMPARE(WriteSettingsArchive(archiveName, {false, true, false}, {}, wavesCfg.get()), 0);
    const QByteArray configuration = CfgText();
    {
        const SmallDisk smallDisk;
        QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Import({false, true, false}), -1);
    }
    QCOMPARE(CfgText(), configuration);

    WriteArchive({{"KeyMap.cfg", "[A name longer than the disk]\n"}});
    {
        const SmallDisk smallDisk;
        QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Import({false, false, true}), -1);
    }
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), "[Mine]\n");
    QCOMPARE(messages.size(), 2);

    // An entry that can't be unpacked isn't an empty one.
    WriteArchive({{"KeyMap.cfg", QByteArray(5000, 'x')}});
    QByteArray bytes = Content(archiveName);
    bytes.replace(44, 10, QByteArray(10, '\xff'));
    QVERIFY(ReplaceFile(archiveName, bytes));
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Import({false, false, true}), -1);
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), "[Mine]\n");

    WriteArchive({{"KeyMap.cfg", ""}}); // the other user had no sets
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Import({false, false, true}), 0);
    QVERIFY(!QFile::exists(KeyboardActionsSets::CfgFile()));
}

void SettingsArchiveTest::StopsAtTheFirstBrokenSetting_data()
{
    QTest::addColumn<QByteArray>("rest");
    QTest::newRow("rubbish") << QByteArray("hello, this is something else");

    const auto setting = [](quint32 type, quint32 length) {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream << QString("Custom/List") << type << qint8(0) << length;
        return bytes;
    };
    const QByteArray listInAList = setting(QMetaType::QVariantList, 1).last(9);
    QTest::newRow("a list in a list in a list")
        << setting(QMetaType::QVariantList, 1) + listInAList.repeated(200'000);
    QTest::newRow("more texts than bytes") << setting(QMetaType::QStringList, 0xFFFFFFF0);
}

void SettingsArchiveTest::StopsAtTheFirstBrokenSetting()
{
    QFETCH(const QByteArray, rest);
    QByteArray global;
    QDataStream stream(&global, QIODevice::WriteOnly);
    stream << QString("Custom/Wave Spacing") << QVariant(9u);
    WriteArchive({{"Global.cfg", global + rest}});
    const QStringList before = settings->allKeys();
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Import({true, false, false}), 0);
    QCOMPARE(settings->getWaveSpacing(), 9u);
    QCOMPARE(settings->allKeys(), before + QStringList("Custom/Wave Spacing"));
}

void SettingsArchiveTest::ReadsNotes()
{
    WriteArchive({{"Note.txt", "\u00e9\u2713"}}); // UTF-8
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Note(), "\u00e9\u2713");
    WriteArchive({{"Note.txt", "\xe9"}}); // Latin-1
    QCOMPARE(SettingsArchive(archiveName, wavesCfg.get()).Note(), "\u00e9");

    QVERIFY(ReplaceFile(archiveName, "no archive at all"));
    QVERIFY(!SettingsArchive(archiveName, wavesCfg.get()).IsReadable());
    QCOMPARE(messages, QStringList("Failed read from file " + archiveName));
}

void SettingsArchiveTest::ResetsTheSettings()
{
    QVERIFY(ReplaceFile(KeyboardActionsSets::CfgFile(), "[Mine]\n"));
    settings->setSdfFile("run.sdf");
    settings->setKeyMap("Mine");
    settings->setWaveSpacing(9);
    wavesCfg->StoreCfg(true);
    wavesCfg->StoreCfg(false); // pending

    ResetSettings(wavesCfg.get());
    QCOMPARE(settings->allKeys(), QStringList("Files/Sdf file"));
    QCOMPARE(settings->getSdfFile(), "run.sdf");
    QCOMPARE(settings->getKeyMap(), "");
    QCOMPARE(settings->getWaveSpacing(), 4u);
    QVERIFY(!wavesCfg->HasCfgFile()); // writes what is pending first
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), "[Mine]\n");
}

QTEST_MAIN(SettingsArchiveTest)
#include "settings_archive_test.moc"
