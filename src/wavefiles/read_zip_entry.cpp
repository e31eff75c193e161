#include "wavefiles/read_zip_entry.h"

#include <algorithm>
#include <QIODevice>
#include <QtEndian>
#include <zlib.h>

namespace
{

/// The fixed part of a record, whose numbers are little-endian.
struct Record {
    QByteArray bytes;

    quint16 Short(qsizetype at) const { return qFromLittleEndian<quint16>(bytes.constData() + at); }
    quint32 Word(qsizetype at) const { return qFromLittleEndian<quint32>(bytes.constData() + at); }
};

constexpr qsizetype endLength = 22;
constexpr qsizetype entryLength = 46;
constexpr qsizetype localLength = 30;

QByteArray ReadAt(QIODevice &archive, qint64 place, qint64 length)
{
    return archive.seek(place) ? archive.read(length) : QByteArray();
}

/// The archive's directory, which stands before its end.
QByteArray ReadDirectory(QIODevice &archive)
{
    constexpr qint64 longestComment = 0xFFFF;
    const QByteArray tail = ReadAt(archive, std::max(0LL, archive.size() - endLength - longestComment),
                                   endLength + longestComment);
    const Record end{tail.mid(tail.lastIndexOf("PK\5\6", -endLength))};
    return end.bytes.size() < endLength
               ? QByteArray()
               : ReadAt(archive, end.Word(16), std::min(end.Word(12), zipEntryLimit));
}

std::optional<QByteArray> Unpack(QIODevice &archive, const Record &entry)
{
    const Record local{ReadAt(archive, entry.Word(42), localLength)};
    if (local.bytes.size() < localLength)
        return {};
    const qint64 start = qint64(entry.Word(42)) + localLength + local.Short(26) + local.Short(28);
    QByteArray packed = ReadAt(archive, start, entry.Word(20));
    const quint16 method = entry.Short(10);
    if (method == 0)
        return packed;
    if (method != Z_DEFLATED)
        return {};

    QByteArray content(qsizetype(entry.Word(24)), Qt::Uninitialized);
    z_stream stream{};
    stream.next_in = reinterpret_cast<Bytef *>(packed.data());
    stream.avail_in = uInt(packed.size());
    stream.next_out = reinterpret_cast<Bytef *>(content.data());
    stream.avail_out = uInt(content.size());
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK)
        return {};
    const bool isWhole = inflate(&stream, Z_FINISH) == Z_STREAM_END;
    inflateEnd(&stream);
    return isWhole ? std::optional(content) : std::nullopt;
}

} // namespace

std::optional<QByteArray> ReadZipEntry(QIODevice &archive, const QByteArray &name, quint32 limit)
{
    const QByteArray directory = ReadDirectory(archive);
    for (qsizetype at = 0; at + entryLength <= directory.size();) {
        const Record entry{directory.mid(at, entryLength)};
        const quint16 nameLength = entry.Short(28);
        if (directory.mid(at + entryLength, nameLength) != name) {
            at += entryLength + nameLength + entry.Short(30) + entry.Short(32);
            continue;
        }
        const quint32 length = entry.Word(24);
        if (std::max(length, entry.Word(20)) > limit)
            return {};
        std::optional<QByteArray> content = Unpack(archive, entry);
        const bool isGood =
            content && content->size() == length &&
            crc32_z(0, reinterpret_cast<const Bytef *>(content->constData()), length) == entry.Word(16);
        return isGood ? content : std::nullopt;
    }
    return {};
}
