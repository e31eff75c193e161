#pragma once

#include "signaldb/format/file_decoder.h"
#include "signaldb/format/file_index_item.h"

#include <QByteArray>
#include <QSet>
#include <vector>

struct AppendSignalsInfo;
class FileIndex;
class QIODevice;
class SignalDefinitions;
class SignalInfoDb;

/// Collects where the blocks of one writing lie, and writes the record that tells it to the readers together
/// with the definitions of the signals.
class EncoderFileIndex
{
public:
    void setSignalDefinitions(const SignalDefinitions *definitions) { signalDefinitions = definitions; }

    /// Adds a block whose offset is known.
    void AddFileIndexInfo(const AppendSignalsInfo &block);

    /// 0, or -1 when the record is longer than the format allows or not all of it was written.
    int WriteToFile(QIODevice *file) const;

private:
    struct Block {
        quint32 signalId;
        quint32 foldingLevel;
        FileIndexItem item;
    };

    void EncodeSignalDefinitions(QByteArray &body) const;
    void EncodeSignalIndices(QByteArray &body) const;

    const SignalDefinitions *signalDefinitions = nullptr;
    std::vector<Block> blocks;
};

/// Reads the records of a file, one for its first writing and one for each bus edit, the oldest first.
class FileIndexDecoder : public FileDecoder
{
public:
    FileIndexDecoder(FileMapToMemory *fileMap, SignalInfoDb *signalInfoDb, FileIndex *fileIndex)
        : FileDecoder(fileMap), signalInfoDb(signalInfoDb), fileIndex(fileIndex)
    {
    }

    /// Reads the record at this offset; 0 or -1.
    int Decode(quint64 offset);

private:
    int MapBody();
    int DecodeSignalDefinitions();
    int DecodeSignalDefinition();
    int DecodeSignalIndex();
    void EnterBlocks();

    SignalInfoDb *signalInfoDb;
    FileIndex *fileIndex;

    // Of the record being read, whose blocks may come before its definitions and belong to earlier signals.
    struct Blocks {
        quint32 signalId;
        quint8 foldingLevel;
        std::vector<FileIndexItem> items;
    };
    std::vector<Blocks> blocks;
    QSet<quint32> newSignals;
    QSet<quint32> definedAgain; // such a definition is left out together with its blocks
};
