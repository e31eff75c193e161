#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/small_disk.h"

#include <QTemporaryDir>
#include <QTest>

class ReplaceFileTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsTheOldContentOnAFullDisk_data();
    void KeepsTheOldContentOnAFullDisk();
};

void ReplaceFileTest::KeepsTheOldContentOnAFullDisk_data()
{
    QTest::addColumn<int>("size");
    QTest::newRow("fails in the last flush") << 100;
    QTest::newRow("fails before") << 1'000'000;
}

void ReplaceFileTest::KeepsTheOldContentOnAFullDisk()
{
    QFETCH(const int, size);
    const QTemporaryDir folder;
    QFile file(folder.filePath("file"));
    QVERIFY(ReplaceFile(file.fileName(), "old"));
    {
        const SmallDisk smallDisk;
        QVERIFY(!ReplaceFile(file.fileName(), QByteArray(size, 'n')));
    }
    QVERIFY(file.open(QIODevice::ReadOnly));
    QCOMPARE(file.readAll(), "old");
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("file"));
}

QTEST_GUILESS_MAIN(ReplaceFileTest)
#include "replace_file_test.moc"
