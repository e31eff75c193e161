/*
 * Builds the bytes of a signal database in memory for tests. Signals and their blocks collect in
 * definitions, index and content; EndRecord writes them out as one index record and starts afresh,
 * and File puts the header area in front. Offsets count from the start of the file, so they are
 * the size of content plus that area. A signal must be added before its blocks, in the same
 * record.
 */
#pragma once

#include "foundation/tests/standins/test_files.h"
#include "signaldb/format/append_signals_info.h"
#include "signaldb/format/dyn_int.h"
#include "signaldb/format/file_header.h"
#include "signaldb/format/file_index_record.h"
#include "signaldb/format/file_info.h"
#include "signaldb/format/signal_definition.h"
#include "signaldb/sdf_file.h"

#include <QBuffer>
#include <QFile>

/// Puts a signal database together block by block, so that a test decides what each one holds.
class SdfBuilder
{
public:
    struct Entry {
        quint64 time;
        QByteArray value;
    };

    SdfBuilder()
    {
        info.setNrOfSamples(1000);
        info.setNrOfCaptures(1);
        index.setSignalDefinitions(&definitions);
    }

    void AddSignal(int id, const QString &name, int width,
                   SignalDefinition::SignalType type = SignalDefinition::Bit, int parentId = 0,
                   const QList<int> &childIds = {})
    {
        SignalDefinition definition;
        definition.setId(id);
        definition.setName(name);
        definition.setWidthInBits(width);
        definition.setType(type);
        definition.setParentId(parentId);
        for (const int childId : childIds)
            definition.addChildId(childId);
        definitions.AddSignal(definition);
    }

    void AddBlock(int signalId, quint32 foldingLevel, const QList<Entry> &entries)
    {
        QByteArray bytes;
        for (const Entry &entry : entries) {
            // Times are stored as distances from the first entry, so 100 and 110 become 0 and 10.
            // entries must not be empty, and no time may lie before the first, or the unsigned
            // difference wraps.
            DynInt::Append(bytes, entry.time - entries.first().time);
            bytes.append(entry.value);
        }
        AppendSignalsInfo block;
        block.length = qint32(bytes.size());
        block.signal = definitions.SignalFromId(signalId);
        block.timestamp = entries.first().time;
        block.nrOfSamples = quint32(entries.size());
        block.foldingLevel = foldingLevel;
        // Taken before the bytes are appended, so that it points to their start.
        block.offset = quint64(SdfHeader::areaSize + content.size());
        index.AddFileIndexInfo(block);
        content.append(bytes);
    }

    /// Ends a writing; what is added from now on belongs to a bus edit.
    void EndRecord()
    {
        indexOffsets.append(quint64(SdfHeader::areaSize + content.size()));
        QBuffer buffer(&content);
        buffer.open(QIODevice::Append);
        index.WriteToFile(&buffer);
        // The file information follows the first record and isn't written again, so later changes
        // to info have no effect.
        if (indexOffsets.size() == 1) {
            infoOffset = quint64(SdfHeader::areaSize + content.size());
            FileInfoEncoder(&info).WriteToFile(&buffer);
        }
        // index points to the definitions, so they can be cleared only after it is written.
        definitions.Clear();
        index = EncoderFileIndex();
        index.setSignalDefinitions(&definitions);
    }

    QByteArray File()
    {
        // The first index offset is needed below, so a builder without signals gets an empty
        // record.
        if (definitions.getSignalCount() > 0 || indexOffsets.isEmpty())
            EndRecord();
        QByteArray file = SdfHeader::NewHeader(indexOffsets.first(), infoOffset);
        // Each further entry takes the place of the last byte of the header so far.
        for (const quint64 offset : indexOffsets.sliced(1))
            file = file.chopped(1) + SdfHeader::NewIndexEntry(offset);
        file.append(QByteArray(SdfHeader::areaSize - file.size(), '\0'));
        return file + content;
    }

    FileInfo info;
    SignalDefinitions definitions;

private:
    EncoderFileIndex index;
    QByteArray content; // all that follows the header area
    QList<quint64> indexOffsets;
    quint64 infoOffset = 0;
};

/// Writes the bytes and names them as a local database.
inline SdfFileLocal StoreFile(const QString &path, const QByteArray &bytes)
{
    WriteFile(path, bytes);
    SdfFileLocal sdfFile;
    sdfFile.setFileName(path);
    return sdfFile;
}
