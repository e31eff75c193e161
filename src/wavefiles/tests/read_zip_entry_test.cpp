#include "wavefiles/read_zip_entry.h"

#include <private/qzipwriter_p.h>
#include <QBuffer>
#include <QTest>

class ReadZipEntryTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsWhatFits_data()
    {
        QTest::addColumn<bool>("compressed");
        QTest::addColumn<int>("place"); // of a byte that is changed, from the entry in the directory on
        QTest::addColumn<char>("byte");
        QTest::addColumn<quint32>("limit");
        QTest::addColumn<bool>("isRead");
        QTest::newRow("compressed") << true << 0 << 'P' << 5000U << true;
        QTest::newRow("stored") << false << 0 << 'P' << 5000U << true;
        QTest::newRow("above the limit") << true << 0 << 'P' << 4999U << false;
        QTest::newRow("longer than it says") << true << 25 << '\0' << 4999U << false;
        QTest::newRow("another checksum") << true << 16 << '\0' << 5000U << false;
        QTest::newRow("an unknown method") << true << 10 << '\1' << 5000U << false;
        QTest::newRow("beyond the end") << true << 44 << '\1' << 5000U << false;
    }
    void ReadsWhatFits()
    {
        QFETCH(bool, compressed);
        QFETCH(int, place);
        QFETCH(char, byte);
        QFETCH(quint32, limit);
        QFETCH(bool, isRead);
        const QByteArray content(5000, 'x');
        QBuffer archive;
        QZipWriter writer(&archive);
        writer.setCompressionPolicy(compressed ? QZipWriter::AlwaysCompress : QZipWriter::NeverCompress);
        writer.addFile("other", "something else");
        writer.addFile("wanted", content);
        writer.close();
        archive.close();
        archive.buffer()[archive.buffer().lastIndexOf("PK\1\2") + place] = byte;

        QVERIFY(archive.open(QIODevice::ReadOnly));
        QCOMPARE(ReadZipEntry(archive, "wanted", limit), isRead ? std::optional(content) : std::nullopt);
        QCOMPARE(ReadZipEntry(archive, "other"), QByteArray("something else"));
        QVERIFY(!ReadZipEntry(archive, "missing"));
    }

    void RefusesWhatIsNoArchive()
    {
        for (const QByteArray &bytes : {QByteArray(), QByteArray("PK\5\6"), QByteArray(100, 'P')}) {
            QBuffer file;
            file.setData(bytes);
            QVERIFY(file.open(QIODevice::ReadOnly) && !ReadZipEntry(file, "wanted"));
        }
    }
};

QTEST_GUILESS_MAIN(ReadZipEntryTest)
#include "read_zip_entry_test.moc"
