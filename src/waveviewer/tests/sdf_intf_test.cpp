#include "waveviewer/model/sdf_intf.h"

#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "foundation/tests/standins/test_files.h"
#include "waveviewer/tests/small_database.h"

#include <QTemporaryDir>
#include <QTest>
#include <thread>

/// An appliance that edits buses as it is told.
class EditingVantel : public VantelStandIn
{
public:
    ZemRes SdfExpandBus(const QString &database, int busId, QList<int> &bitIds, Percent *) override
    {
        calls.append(QStringLiteral("%1 %2").arg(database).arg(busId));
        bitIds = {20, 21, 22, 23};
        return result;
    }

    QStringList calls;
    ZemRes result;
};

class SdfIntfTest : public QObject
{
    Q_OBJECT

private slots:
    void NamesTheConfigurationFile_data();
    void NamesTheConfigurationFile();
    void AnswersNothingWithoutADatabase();
    void FindsTriggers_data();
    void FindsTriggers();
    void ReadsAhead();
    void AnswersWhileItIsLoadedAgain();
    void EditsBusesOnce();
    void LetsTheApplianceEditItsDatabase();

private:
    QString DatabasePath() const { return folder.filePath("small.sdf"); }
    static std::unique_ptr<SdfFile> Local(const QString &path)
    {
        auto file = std::make_unique<SdfFileLocal>();
        file->setFileName(path);
        return file;
    }
    /// The small database, on the appliance now.
    std::unique_ptr<SdfFile> Remote(VantelStandIn &vantel, const QString &path) const
    {
        QFile database(DatabasePath());
        if (database.open(QIODevice::ReadOnly))
            vantel.files[path] = database.readAll();
        auto file = std::make_unique<SdfFileRemote>();
        file->setFileName(path);
        file->setVantelIntf(&vantel);
        return file;
    }

    QTemporaryDir folder;
};

void SdfIntfTest::NamesTheConfigurationFile_data()
{
    QTest::addColumn<QString>("database");
    QTest::addColumn<QString>("configuration");
    QTest::newRow("plain") << "run1.sdf"
                           << "run1.cfg";
    QTest::newRow("twice") << "a.sdf.sdf"
                           << "a.sdf.cfg";
    QTest::newRow("more behind") << "a.sdf.old"
                                 << "a.cfg";
    QTest::newRow("upper case") << "a.SDF"
                                << "a.SDFcfg";
    QTest::newRow("no ending") << "capture"
                               << "capturecfg";
}

void SdfIntfTest::NamesTheConfigurationFile()
{
    QFETCH(QString, database);
    QTEST(CfgFile::NameFor(database), "configuration");
}

void SdfIntfTest::AnswersNothingWithoutADatabase()
{
    SdfIntf sdfIntf;
    QVERIFY(!sdfIntf.IsInitialised());
    QVERIFY(sdfIntf.SetSource(Local(folder.filePath("missing.sdf"))) != 0);
    QVERIFY(!sdfIntf.IsInitialised());
    QVERIFY(!sdfIntf.GetCfgFile());
    QCOMPARE(sdfIntf.GetNrOfSamples(), 0u);
    QCOMPARE(sdfIntf.GetNrOfSamplesPerCaptures(), 0u);
    QVERIFY(!sdfIntf.GetSignalInfo(1));
    QVERIFY(sdfIntf.GetSignalInfoList().isEmpty());
    QCOMPARE(sdfIntf.NextTriggerPosition(0), -1);
    int busId = 0;
    QVERIFY(sdfIntf.CreateBus({2, 3}, busId, "bus", nullptr, nullptr) != 0);

    // The source stays, and opens once the file is there.
    QVERIFY(WriteSmallDatabase(folder.filePath("missing.sdf"), 300, 1, 0, "us"));
    QCOMPARE(sdfIntf.ReloadSource(), 0);
    QCOMPARE(sdfIntf.GetNrOfSamples(), 300u);
    QCOMPARE(sdfIntf.GetSamplingFrequency(), 1'000'000u);
    sdfIntf.Close();
    QVERIFY(!sdfIntf.IsInitialised());
    QVERIFY(!sdfIntf.GetCfgFile());
}

void SdfIntfTest::FindsTriggers_data()
{
    QTest::addColumn<quint64>("captures");
    QTest::addColumn<quint64>("sample");
    QTest::addColumn<qint64>("previous");
    QTest::addColumn<qint64>("next");
    QTest::newRow("one capture") << quint64(1) << quint64(50) << qint64(-1) << qint64(-1);
    QTest::newRow("before the first") << quint64(3) << quint64(0) << qint64(-1) << qint64(40);
    QTest::newRow("on the first") << quint64(3) << quint64(40) << qint64(-1) << qint64(140);
    QTest::newRow("between") << quint64(3) << quint64(99) << qint64(40) << qint64(140);
    QTest::newRow("on the second") << quint64(3) << quint64(140) << qint64(40) << qint64(240);
    QTest::newRow("on the last") << quint64(3) << quint64(240) << qint64(140) << qint64(-1);
}

void SdfIntfTest::FindsTriggers()
{
    QFETCH(quint64, captures);
    QFETCH(quint64, sample);
    QVERIFY(WriteSmallDatabase(DatabasePath(), 300, captures, 40));
    SdfIntf sdfIntf;
    QCOMPARE(sdfIntf.SetSource(Local(DatabasePath())), 0);
    QTEST(sdfIntf.PreviousTriggerPosition(sample), "previous");
    QTEST(sdfIntf.NextTriggerPosition(sample), "next");
}

void SdfIntfTest::ReadsAhead()
{
    QVERIFY(WriteSmallDatabase(DatabasePath()));
    VantelStandIn vantel;
    for (const bool local : {true, false}) {
        SdfIntf sdfIntf;
        QCOMPARE(sdfIntf.SetSource(local ? Local(DatabasePath()) : Remote(vantel, "/data/small.sdf")), 0);
        QCOMPARE(sdfIntf.GetCfgFile()->IsLocal(), local);
        const SdfAccess access(&sdfIntf, true);
        QVERIFY(sdfIntf.PreloadData({{6, 0, 0, 299}, {7, 0, 100, 200}}));
        vantel.failing = true; // all that follows is loaded
        QVERIFY(sdfIntf.PreloadData({{6, 0, 10, 20}}));
        QCOMPARE(sdfIntf.GetSignalInfo(6)->getName(), "top/data");
        const QList<ValueRun> runs = sdfIntf.GetValueRuns(6, 0, 100, 130);
        QCOMPARE(runs.size(), 1);
        const ValueRun &run = runs.first();
        QCOMPARE(QList(run.Times(), run.Times() + run.Count()), QList<quint64>({96, 128}));
        QCOMPARE(run.Values()[0], 3); // bits 5 to 8 of the counter
        vantel.failing = false;
    }
}

/// The window stores what it shows at any moment, also while a bus edit has the database loaded again.
void SdfIntfTest::AnswersWhileItIsLoadedAgain()
{
    QVERIFY(WriteSmallDatabase(DatabasePath()));
    SdfIntf sdfIntf;
    QCOMPARE(sdfIntf.SetSource(Local(DatabasePath())), 0);
    std::atomic<bool> loading = true;
    std::thread loader([&] {
        for (int i = 0; i < 200; ++i)
            sdfIntf.ReloadSource();
        loading = false;
    });
    int wrong = 0;
    while (loading) {
        const std::optional<CfgFile> file = sdfIntf.GetCfgFile();
        wrong += file && file->getFileName() != folder.filePath("small.cfg");
    }
    loader.join();
    QCOMPARE(wrong, 0);
    QVERIFY(sdfIntf.GetCfgFile());
}

void SdfIntfTest::EditsBusesOnce()
{
    QVERIFY(WriteSmallDatabase(DatabasePath()));
    SdfIntf sdfIntf;
    QCOMPARE(sdfIntf.SetSource(Local(DatabasePath())), 0);

    // Each edit twice: the second finds the result of the first.
    QList<int> busIds, swappedIds;
    QList<QList<int>> bitIds;
    for (const bool first : {true, false}) {
        bool written = false;
        int busId = 0, swappedId = 0;
        QList<int> bits;
        QCOMPARE(sdfIntf.CreateBus({3, 2}, busId, "ab", nullptr, &written), 0);
        QCOMPARE(written, first);
        QCOMPARE(sdfIntf.ReloadSource(), 0);
        QCOMPARE(sdfIntf.ExpandBus(6, bits, nullptr, &written), 0);
        QCOMPARE(written, first);
        QCOMPARE(sdfIntf.ReloadSource(), 0);
        QCOMPARE(sdfIntf.SwapBus(6, swappedId, nullptr, &written), 0);
        QCOMPARE(written, first);
        QCOMPARE(sdfIntf.ReloadSource(), 0);
        busIds.append(busId);
        bitIds.append(bits);
        swappedIds.append(swappedId);
    }
    QCOMPARE(busIds, QList({8, 8}));
    QCOMPARE(bitIds, QList({QList({9, 10, 11, 12}), QList({9, 10, 11, 12})}));
    QCOMPARE(swappedIds, QList({13, 13}));
    QCOMPARE(sdfIntf.GetSignalInfo(8)->getName(), "ab");
    QCOMPARE(sdfIntf.GetSignalInfo(12)->getName(), "top/data[3]");

    // Its copy has the same name, and the bits of that one are those of the bus.
    QList<int> swappedBits;
    QCOMPARE(sdfIntf.ExpandBus(13, swappedBits, nullptr, nullptr), 0);
    QCOMPARE(sdfIntf.ReloadSource(), 0);
    QCOMPARE(sdfIntf.GetSignalInfo(13)->getName(), "top/data");
    QCOMPARE(sdfIntf.GetSignalInfo(quint32(swappedBits.first()))->getName(), "top/data[3]");

    // A swapped copy goes back to its bus.
    int original = 0;
    bool written = true;
    QCOMPARE(sdfIntf.SwapBus(13, original, nullptr, &written), 0);
    QVERIFY(!written);
    QCOMPARE(original, 6);

    // Former versions have numbered bits out of order, and made some twice.
    QList<int> bits = {45, 46, 47, 48, 40, 41, 42, 43}, again = {50, 51, 52, 53, 54, 55, 56, 57};
    for (QList<int> *const ids : {&bits, &again}) {
        QCOMPARE(sdfIntf.ExpandBus(7, *ids, nullptr, nullptr), 0);
        QCOMPARE(sdfIntf.ReloadSource(), 0);
        QCOMPARE(sdfIntf.GetSignalInfo(7)->getChildIds(), bits);
    }

    int none = 0;
    QVERIFY(sdfIntf.CreateBus({}, none, "none", nullptr, &written) != 0);
    QVERIFY(sdfIntf.SwapBus(99, none, nullptr, &written) != 0);
}

void SdfIntfTest::LetsTheApplianceEditItsDatabase()
{
    QVERIFY(WriteSmallDatabase(DatabasePath()));
    EditingVantel vantel;
    SdfIntf sdfIntf;
    QCOMPARE(sdfIntf.SetSource(Remote(vantel, "/data/small.sdf")), 0);

    QList<int> bitIds;
    QCOMPARE(sdfIntf.ExpandBus(6, bitIds, nullptr, nullptr), 0);
    QCOMPARE(vantel.calls, QStringList("/data/small.sdf 6"));
    QCOMPARE(bitIds, QList({20, 21, 22, 23}));

    vantel.result.AddErr(77, "Disk full.", ZemResErr::Error, false, false);
    vantel.result.AddErr("Aborted.", ZemResErr::Error, false);
    QCOMPARE(sdfIntf.ExpandBus(6, bitIds, nullptr, nullptr), 77);
    vantel.result.Clear();
    vantel.result.AddErr("No code.", ZemResErr::Error, false);
    QVERIFY(sdfIntf.ExpandBus(6, bitIds, nullptr, nullptr) != 0);
}

QTEST_GUILESS_MAIN(SdfIntfTest)
#include "sdf_intf_test.moc"
