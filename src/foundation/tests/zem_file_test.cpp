#include "foundation/files/zem_dir.h"
#include "foundation/files/zem_file_local.h"
#include "foundation/files/zem_file_remote.h"
#include "foundation/tests/standins/files_in_memory.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using Vantel = FilesInMemory<RemoteFileIntf>;

class ZemFileTest : public QObject
{
    Q_OBJECT

private slots:
    void WritesAndReads_data();
    void WritesAndReads();
    void ClosesEachRemoteFileOnce();
    void NeverPassesAFailedReadAsContent();
    void ReusesTheMapBuffer();
    void ScattersABurst();
    void MapsALocalFileWithoutEnd();
    void MakesWholePaths();
    void FindsFilesDepthFirst();
};

void ZemFileTest::WritesAndReads_data()
{
    QTest::addColumn<bool>("remote");
    QTest::newRow("local") << false;
    QTest::newRow("on the appliance") << true;
}

void ZemFileTest::WritesAndReads()
{
    QFETCH(bool, remote);
    QTemporaryDir dir;
    Vantel vantel;
    std::unique_ptr<ZemFile> file;
    if (remote)
        file = std::make_unique<ZemFileRemote>(&vantel);
    else
        file = std::make_unique<ZemFileLocal>();

    QVERIFY(file->setFileName(dir.filePath("a.sdf")));
    QCOMPARE(file->fileName(), dir.filePath("a.sdf"));
    QVERIFY(!file->exists());
    QVERIFY(!file->open(QIODeviceBase::ReadOnly));

    QVERIFY(file->open(QIODeviceBase::WriteOnly));
    QCOMPARE(file->write("0123456789", 10), 10);
    file->close();
    QVERIFY(file->exists());
    QCOMPARE(file->size(), 10);

    QVERIFY(file->open(QIODeviceBase::ReadOnly));
    const uchar *region = file->map(3, 4);
    QVERIFY(region);
    QCOMPARE(QByteArray(reinterpret_cast<const char *>(region), 4), "3456");
    QCOMPARE(file->readAll(), "0123456789");
    file->close();
    QVERIFY(file->remove());
    QVERIFY(!file->exists());
}

void ZemFileTest::ClosesEachRemoteFileOnce()
{
    Vantel vantel;
    vantel.files = {{"a", "first"}, {"b", "second"}};
    {
        ZemFileRemote file(&vantel);
        file.setFileName("a");
        QVERIFY(file.open(QIODeviceBase::ReadOnly));
        file.setFileName("b");
        QVERIFY(file.open(QIODeviceBase::ReadOnly));
        QCOMPARE(vantel.closed, QList<quint32>{1});
        file.close();
    }
    {
        ZemFileRemote file(&vantel);
        file.setFileName("b");
        QVERIFY(file.open(QIODeviceBase::ReadOnly));
    }
    QCOMPARE(vantel.closed, (QList<quint32>{1, 2, 3}));
}

void ZemFileTest::NeverPassesAFailedReadAsContent()
{
    // A link that breaks after the size has been told and leaves the wanted length in place.
    struct BreakingVantel : Vantel {
        ZemRes FileRead(const quint32 &, uchar *, quint64 &) override { return Refusal(); }
    } vantel;
    vantel.files["a"] = "content";
    ZemFileRemote file(&vantel);
    file.setFileName("a");
    QVERIFY(file.open(QIODeviceBase::ReadOnly));
    char byte = 0;
    QCOMPARE(file.read(&byte, 1), -1);
    QCOMPARE(file.readAll(), QByteArray());

    vantel.failing = true;
    QSignalSpy log(&file, &ZemFileRemote::Log);
    QCOMPARE(file.size(), -1);
    QCOMPARE(log.size(), 1);
    QCOMPARE(log[0][0].toString(), "The appliance refuses.");
    QCOMPARE(log[0][1].value<LogMessage::Type>(), LogMessage::Error);
    QCOMPARE(file.write(&byte, 1), -1);
    QVERIFY(!file.exists());
    QVERIFY(!file.remove());
}

void ZemFileTest::ReusesTheMapBuffer()
{
    Vantel vantel;
    vantel.files["a"] = "0123456789";
    ZemFileRemote file(&vantel);
    file.setFileName("a");
    QVERIFY(file.open(QIODeviceBase::ReadOnly));
    const uchar *region = file.map(0, 5);
    QCOMPARE(file.map(8, 2), region);
    QCOMPARE(region[0], '8');
    QCOMPARE(file.map(8, 3), nullptr); // past the end
    QVERIFY(file.map(0, 10));
}

void ZemFileTest::ScattersABurst()
{
    Vantel vantel;
    vantel.files["a"] = "0123456789";
    ZemFileRemote file(&vantel);
    file.setFileName("a");
    QVERIFY(file.open(QIODeviceBase::ReadOnly));

    uchar start[2], end[3], middle[1];
    ZemFileRemote::MapBurstItem pieces(1, 2, start);
    pieces.AddPiece(3, end);
    ZemFileRemote::MapBurstItem single(9, 1, middle);
    const QList<MapBurstItem *> items{&pieces, &single};
    QVERIFY(file.mapBurst(&items));
    QCOMPARE(QByteArray(reinterpret_cast<char *>(start), 2), "12");
    QCOMPARE(QByteArray(reinterpret_cast<char *>(end), 3), "345");
    QCOMPARE(middle[0], '9');

    vantel.failing = true;
    QVERIFY(!file.mapBurst(&items));
}

void ZemFileTest::MapsALocalFileWithoutEnd()
{
    QTemporaryDir dir;
    ZemFileLocal file;
    file.setFileName(dir.filePath("a"));
    QVERIFY(file.open(QIODeviceBase::ReadWrite));
    file.write("0123456789", 10);
    file.flush();
    for (int i = 0; i < 70'000; ++i) { // more than the mappings that the system allows a process
        const uchar *region = file.map(i % 10, 1);
        QVERIFY(region);
        QCOMPARE(*region, uchar('0' + i % 10));
    }
}

void ZemFileTest::MakesWholePaths()
{
    QTemporaryDir dir;
    const ZemDir zemDir(dir.path());
    const QString path = dir.filePath("one/two");
    QVERIFY(zemDir.mkpath(path));
    QVERIFY(QFileInfo(path).isDir());
    QVERIFY(!zemDir.mkpath(path));
    QFile(dir.filePath("file")).open(QIODevice::WriteOnly);
    QVERIFY(!zemDir.mkpath(dir.filePath("file/below")));
}

void ZemFileTest::FindsFilesDepthFirst()
{
    QTemporaryDir dir;
    QDir tree(dir.path());
    for (const char *folder : {"a/log/deep", "b"})
        tree.mkpath(folder);
    for (const char *file : {"a/log/log", "a/log/deep/log", "b/log", "b/LOG"})
        QFile(dir.filePath(file)).open(QIODevice::WriteOnly);
    QFile::link(dir.path(), dir.filePath("b/back")); // must not lead the search round in circles

    QFileInfoList found;
    ZemDir(dir.path()).FindFiles("log", dir.path(), found);
    QStringList names;
    for (const QFileInfo &file : found)
        names.append(tree.relativeFilePath(file.filePath()));
    QVERIFY(names.indexOf("a/log") < names.indexOf("a/log/log"));
    names.sort();
    QCOMPARE(names, (QStringList{"a/log", "a/log/deep/log", "a/log/log", "b/log"}));
}

QTEST_GUILESS_MAIN(ZemFileTest)
#include "zem_file_test.moc"
