#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/small_disk.h"

#include <atomic>
#include <QSet>
#include <QTemporaryDir>
#include <QTest>
#include <thread>

class ReplaceFileTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsTheOldContentOnAFullDisk_data();
    void KeepsTheOldContentOnAFullDisk();
    void WhatManyWriteAtOneMomentIsInAFile();
    void AnExchangedFileKeepsLinksAndPermissions();
    void WhatALinkLeadsToIsKept_data();
    void WhatALinkLeadsToIsKept();
};

static QByteArray Content(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("unreadable");
}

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
    QCOMPARE(Content(file.fileName()), "old");
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("file"));
}

/// As when several windows end, or save the same project.
void ReplaceFileTest::WhatManyWriteAtOneMomentIsInAFile()
{
    constexpr int writers = 8;
    constexpr int rounds = 20;
    const QTemporaryDir folder;
    const QString shared = folder.filePath("shared");
    std::atomic<int> ready = 0;
    std::vector<std::jthread> threads;
    for (int writer = 0; writer < writers; ++writer) {
        threads.emplace_back([&, writer] {
            ++ready;
            while (ready < writers)
                std::this_thread::yield();
            for (int round = 0; round < rounds; ++round) {
                QString former, reason;
                ExchangeFile(shared, QByteArray::number(writer * rounds + round), former, reason);
                GiveFreeName(former, shared + "_kept", ".txt");
            }
        });
    }
    threads.clear();

    QSet<QByteArray> found;
    const QStringList files = QDir(folder.path()).entryList(QDir::Files);
    for (const QString &name : files)
        found += Content(folder.filePath(name));
    QCOMPARE(found.size(), writers * rounds);
    QCOMPARE(files.size(), writers * rounds + 1); // the first one found nothing to replace
    QVERIFY(files.contains(QString("shared_kept%1.txt").arg(writers * rounds)));
}

void ReplaceFileTest::AnExchangedFileKeepsLinksAndPermissions()
{
    const QTemporaryDir folder;
    const QString target = folder.filePath("target"), link = folder.filePath("link");
    const auto permissions = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;
    QVERIFY(QFile::link(target, link)); // which leads nowhere yet
    QString former, reason;
    QVERIFY(ExchangeFile(link, "first", former, reason));
    QVERIFY(QFile::setPermissions(target, permissions));
    QVERIFY(ExchangeFile(link, "second", former, reason));
    QCOMPARE(Content(former), "first");
    QCOMPARE(Content(target), "second");
    QCOMPARE(QFile::permissions(target), permissions);
}

void ReplaceFileTest::WhatALinkLeadsToIsKept_data()
{
    QTest::addColumn<QString>("disk");
    QTest::newRow("same disk") << QDir::tempPath();
    QTest::newRow("another disk") << "/dev/shm";
}

void ReplaceFileTest::WhatALinkLeadsToIsKept()
{
    QFETCH(const QString, disk);
    const QTemporaryDir folder, other(disk + "/XXXXXX");
    const QString link = folder.filePath("link"), target = other.filePath("target");
    QVERIFY(ReplaceFile(target, "first") && QFile::link(target, link));
    QString former, reason;
    QVERIFY(ExchangeFile(link, "second", former, reason));
    GiveFreeName(former, link + ".old");
    QCOMPARE(Content(link + ".old"), "first");
    QCOMPARE(Content(target), "second");
    QCOMPARE(QDir(other.path()).entryList(QDir::Files), QStringList("target"));
}

QTEST_GUILESS_MAIN(ReplaceFileTest)
#include "replace_file_test.moc"
