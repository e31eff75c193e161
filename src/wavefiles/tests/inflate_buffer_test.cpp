#include "wavefiles/inflate_buffer.h"

#include <QTest>
#include <zlib.h>

class InflateBufferTest : public QObject
{
    Q_OBJECT

private slots:
    void InflatesBothWrappers();
    void Refuses_data();
    void Refuses();
};

static QByteArray Compress(const QByteArray &content, int windowBits)
{
    z_stream stream{};
    deflateInit2(&stream, 9, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
    QByteArray compressed(qsizetype(deflateBound(&stream, uLong(content.size()))), '\0');
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(content.data()));
    stream.avail_in = uInt(content.size());
    stream.next_out = reinterpret_cast<Bytef *>(compressed.data());
    stream.avail_out = uInt(compressed.size());
    deflate(&stream, Z_FINISH);
    compressed.resize(qsizetype(stream.total_out));
    deflateEnd(&stream);
    return compressed;
}

static constexpr int zlibWrapper = 15;
static constexpr int gzipWrapper = 16 + 15;

void InflateBufferTest::InflatesBothWrappers()
{
    for (const QByteArray &content : {QByteArray(), QByteArray("short"), QByteArray(1'000'000, 'x')})
        for (const int wrapper : {zlibWrapper, gzipWrapper}) {
            QByteArray output = "left over";
            QVERIFY(!InflateBuffer(Compress(content, wrapper) + "behind the end", output).HasError());
            QCOMPARE(output, content);
        }
    QByteArray output = "left over";
    QVERIFY(!InflateBuffer(QByteArray(), output).HasError());
    QCOMPARE(output, "");
}

void InflateBufferTest::Refuses_data()
{
    QTest::addColumn<QByteArray>("compressed");
    QTest::addColumn<quint64>("limit");
    QTest::addColumn<QString>("text");
    const QByteArray zeros = Compress(QByteArray(100'000, '\0'), zlibWrapper);
    QTest::newRow("no stream") << QByteArray("plain text") << inflateLimit << "incorrect header check";
    QTest::newRow("a dictionary is wanted")
        << QByteArray::fromHex("78bb00000000") << inflateLimit << "the compressed data can't be read";
    QTest::newRow("cut in the middle")
        << zeros.first(zeros.size() / 2) << inflateLimit << "the compressed data lacks its end";
    QTest::newRow("no checksum") << zeros.chopped(4) << inflateLimit << "the compressed data lacks its end";
    QTest::newRow("input above half of the limit")
        << zeros << 2 * quint64(zeros.size()) - 1
        << "size may use more memory than intended when decompressing";
    QTest::newRow("output above the limit")
        << zeros << quint64(99'999)
        << "size of output string will use more memory then intended when decompressing";
}

void InflateBufferTest::Refuses()
{
    QFETCH(QByteArray, compressed);
    QFETCH(quint64, limit);
    QByteArray output;
    ZemRes result = InflateBuffer(compressed, output, limit);
    QVERIFY(result.HasError());
    QTEST(result.getErrMsgs(false), "text");
}

QTEST_APPLESS_MAIN(InflateBufferTest)
#include "inflate_buffer_test.moc"
