/*
 * Packs small archives with WriteZipArchive, changes single bytes in them and checks what
 * ZipArchive then lists, reads or refuses. The changes go into the packed directory, whose entries
 * begin with PK\1\2; a search for the last of these finds the file packed last. The tests share
 * one path, and each writes its own archive there first, so none depends on another.
 */
#include "foundation/files/zip_archive.h"
#include "foundation/tests/standins/test_files.h"

#include <QTemporaryDir>
#include <QTest>

class ZipArchiveTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsOnlyWhatIsWhole_data()
    {
        QTest::addColumn<int>("place"); // of a byte that is changed, from the entry in the directory on
        QTest::addColumn<char>("byte");
        QTest::addColumn<quint64>("limit");
        QTest::addColumn<bool>("isRead");
        // The content is 5000 bytes, so a limit of 5000 just lets it through. A P at place 0
        // changes nothing, as the signature begins with it.
        QTest::newRow("as it was packed") << 0 << 'P' << quint64(5000) << true;
        QTest::newRow("above the limit") << 0 << 'P' << quint64(4999) << false;
        // Places 24 to 27 hold the unpacked size, lowest byte first. 5000 is 0x1388: a 0 at place
        // 25 leaves 0x88, or 136, and 0x20 makes it 0x2088, or 8328.
        QTest::newRow("longer than it says") << 25 << '\0' << quint64(4999) << false;
        QTest::newRow("shorter than it says") << 25 << '\x20' << quint64(10'000) << false;
        QTest::newRow("says that it has 4 GB") << 27 << '\xff' << zipEntryLimit << false;
        QTest::newRow("another checksum") << 16 << '\0' << quint64(5000) << false;
        QTest::newRow("an unknown method") << 10 << '\1' << quint64(5000) << false;
        QTest::newRow("locked by a password") << 8 << '\1' << quint64(5000) << false;
        // Place 44 is the third byte of the local header's offset, so a 1 there adds 65536, far
        // past an archive of under 1000 bytes.
        QTest::newRow("beyond the end") << 44 << '\1' << quint64(5000) << false;
    }
    void ReadsOnlyWhatIsWhole()
    {
        QFETCH(int, place);
        QFETCH(char, byte);
        QFETCH(quint64, limit);
        QFETCH(bool, isRead);
        const QByteArray content = QByteArray("content ").repeated(625);
        QVERIFY(WriteZipArchive(path, {{"other", "something else"}, {"empty", ""}, {"wanted", content}}));
        QByteArray bytes = Content(path);
        QVERIFY(bytes.size() < 1000);
        bytes[bytes.lastIndexOf("PK\1\2") + place] = byte;
        WriteFile(path, bytes);

        const ZipArchive archive(path);
        QCOMPARE(archive.Read("wanted", limit), isRead ? std::optional(content) : std::nullopt);
        // Damage to one entry must not cost the others, and an empty file reads as empty, not as
        // absent.
        QCOMPARE(archive.Read("other"), QByteArray("something else"));
        QCOMPARE(archive.Read("empty"), QByteArray(""));
        QVERIFY(!archive.Read("missing"));
    }

    void KnowsWhatLeadsOutside()
    {
        const std::pair<QString, bool> names[] = {
            {"a/..b/c", false},  {"d\u00e9j\u00e0", false}, {"folder/", false},
            {"/etc/evil", true}, {"../evil", true},         {"a/../../evil", true},
            {"a/..", true},      {"a\\..\\..\\evil", true}, {"link", true},
        };
        ZipFiles files;
        // The content becomes the link's target once the last entry is marked as a link.
        for (const auto &[name, leadsOutside] : names)
            files.emplaceBack(name, "/etc");
        QVERIFY(WriteZipArchive(path, files));
        QByteArray bytes = Content(path);
        // This is the top byte of the Unix mode, where a high half of 0xA means a symbolic link.
        bytes[bytes.lastIndexOf("PK\1\2") + 41] = '\xa1'; // the kind of file
        WriteFile(path, bytes);

        const QList<ZipArchive::Entry> entries = ZipArchive(path).Entries();
        QCOMPARE(entries.size(), qsizetype(std::size(names)));
        for (qsizetype i = 0; i < entries.size(); ++i) {
            QCOMPARE(entries[i].name, names[i].first);
            QVERIFY2(entries[i].leadsOutside == names[i].second, qPrintable(entries[i].name));
        }
    }

    void HoldsMoreFilesThanOldArchivesCount()
    {
        ZipFiles files;
        // More than 65535, the highest number that the 16-bit count in the end record can hold.
        for (int i = 0; i < 70'000; ++i)
            files.emplaceBack(QString::number(i), QByteArray::number(i));
        QVERIFY(WriteZipArchive(path, files));
        const ZipArchive archive(path);
        QCOMPARE(archive.Entries().size(), files.size());
        QCOMPARE(archive.Read("69999"), QByteArray("69999"));
    }

    void FindsNothingInOtherFiles()
    {
        QVERIFY(WriteZipArchive(path, {{"wanted", "content"}}));
        const QByteArray archive = Content(path);
        // In turn: no bytes, a bare end signature, no signature, a cut end record, and offsets
        // that are 20 too high.
        for (const QByteArray &bytes : {QByteArray(), QByteArray("PK\5\6"), QByteArray(100, 'P'),
                                        archive.chopped(10), archive.mid(20)}) {
            WriteFile(path, bytes);
            QVERIFY(ZipArchive(path).Entries().isEmpty() && !ZipArchive(path).Read("wanted"));
        }
        QVERIFY(ZipArchive(folder.path()).Entries().isEmpty());
        QVERIFY(ZipArchive(folder.filePath("missing")).Entries().isEmpty());
    }

private:
    const QTemporaryDir folder;
    // Must stay below folder, since members are initialised in the order of their declaration.
    const QString path = folder.filePath("a.zip");
};

QTEST_GUILESS_MAIN(ZipArchiveTest)
#include "zip_archive_test.moc"
