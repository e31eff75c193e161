/*
 * Builds the header of a signal database and reads it back. It is a chain of entries, each a tag
 * byte and its value, up to an end tag. Decode maps the header area and lets DecodeEntries walk
 * the chain, which collects the UUID and the offsets; it then turns the outcome into the result
 * for the caller.
 */
#include "signaldb/format/file_header.h"

#include "signaldb/format/dyn_int.h"
#include "signaldb/format/file_map_to_memory.h"

namespace
{
enum Tag : quint8 {
    EndOfHeader = 0x00,
    Uuid = 0x01, // of a closed file; also the first byte of it
    Version = 0x02,
    SignalIndicesOffset = 0x03,
    FileInfoOffset = 0x04,
    CaptureInfoOffset = 0x05,
};

constexpr quint32 version = 0x01010001;
// Anything below this is accepted, so a change in the lower 16 bits of the version keeps a file
// readable.
constexpr quint32 firstUnknownVersion = 0x01020000;

template <typename T>
void AppendLittleEndian(QByteArray &bytes, T value)
{
    // Fixes the byte order on every machine: 0xd468 becomes 68 d4.
    value = qToLittleEndian(value);
    bytes.append(reinterpret_cast<const char *>(&value), sizeof value);
}

void AppendOffset(QByteArray &bytes, Tag tag, quint64 offset)
{
    bytes.append(char(tag));
    // The offset 1024 gives the bytes 34 00 after the tag: one value byte, and the nibble 4 in the
    // head.
    DynInt::Append(bytes, offset);
}
} // namespace

QByteArray SdfHeader::NewHeader(quint64 indexOffset, quint64 fileInfoOffset)
{
    QByteArray bytes(1, char(Uuid));
    AppendLittleEndian(bytes, formatUuid.data1);
    AppendLittleEndian(bytes, formatUuid.data2);
    AppendLittleEndian(bytes, formatUuid.data3);
    bytes.append(reinterpret_cast<const char *>(formatUuid.data4), 8);
    bytes.append(char(Version));
    AppendLittleEndian(bytes, version);
    AppendOffset(bytes, SignalIndicesOffset, indexOffset);
    AppendOffset(bytes, FileInfoOffset, fileInfoOffset);
    bytes.append(char(EndOfHeader));
    return bytes;
}

QByteArray SdfHeader::NewIndexEntry(quint64 indexOffset)
{
    QByteArray bytes;
    AppendOffset(bytes, SignalIndicesOffset, indexOffset);
    bytes.append(char(EndOfHeader));
    return bytes;
}

int FileHeaderDecoder::Decode(bool editIsAbandoned)
{
    // Without this a second Decode would add to the offsets of the first.
    indexOffsets.clear();
    int result = getFileMap()->Map(0, SdfHeader::areaSize);
    if (result == 0)
        result = DecodeEntries(editIsAbandoned);
    // Comes before the check for offsets, because the version stands ahead of them in the header
    // and the list is still empty when decoding ends there.
    if (result == newerVersion)
        return result;
    // This also catches a file still being written: its first byte 0x00 reads as the end tag, so
    // the entries end without an error but also without an index.
    if (indexOffsets.isEmpty())
        return incomplete;
    // The read position is just behind the end tag, which therefore counts as part of the length.
    if (result == 0)
        headerLength = quint32(getFileMap()->getOffset());
    return result;
}

int FileHeaderDecoder::DecodeEntries(bool editIsAbandoned)
{
    for (;;) {
        quint8 tag = EndOfHeader;
        if (DecodeCommand(tag) != 0)
            return incomplete;

        int result = 0;
        switch (tag) {
        case EndOfHeader:
            return 0;
        case Uuid:
            result = DecodeUuid();
            break;
        case Version:
            result = DecodeVersion();
            break;
        case SignalIndicesOffset: {
            quint64 offset = 0;
            result = DecodeDynInt(offset);
            // The entry may occur several times, and all offsets are kept in the order of the
            // file.
            if (result == 0)
                indexOffsets.append(offset);
            break;
        }
        case FileInfoOffset:
            result = DecodeDynInt(fileInfoOffset) == 0 ? 0 : -5;
            break;
        case CaptureInfoOffset: { // of a record that no reader needs
            quint64 offset = 0;
            result = DecodeDynInt(offset) == 0 ? 0 : -6;
            break;
        }
        // This state byte stands in the place of the Uuid tag with the same 16 bytes behind it, so
        // an abandoned edit is read like a closed file.
        case SdfHeader::BeingEdited:
            result = editIsAbandoned ? DecodeUuid() : incomplete;
            break;
        default:
            return -6;
        }
        if (result != 0)
            return result;
    }
}

int FileHeaderDecoder::DecodeUuid()
{
    // Taken before ReadBytes, which moves the read position past these bytes.
    const uchar *bytes = getFileMap()->getMap();
    if (getFileMap()->ReadBytes(16) != 0)
        return -2;
    uuid.data1 = qFromLittleEndian<quint32>(bytes);
    uuid.data2 = qFromLittleEndian<quint16>(bytes + 4);
    uuid.data3 = qFromLittleEndian<quint16>(bytes + 6);
    std::memcpy(uuid.data4, bytes + 8, 8);
    return 0;
}

int FileHeaderDecoder::DecodeVersion()
{
    const uchar *bytes = getFileMap()->getMap();
    if (getFileMap()->ReadBytes(4) != 0)
        return -3;
    return qFromLittleEndian<quint32>(bytes) >= firstUnknownVersion ? newerVersion : 0;
}
