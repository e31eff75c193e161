#pragma once

#include "foundation/logging/log_message_type.h"
#include "signaldb/format/file_header.h"

#include <memory>
#include <QObject>

class FileIndex;
class FileInfo;
class FileMapToMemory;
class SdfFile;
class SignalInfoDb;
class ZemFile;

/// Opens a signal database, checks it and reads all of its tables.
class FileReader : public QObject
{
    Q_OBJECT

public:
    /// What Open() gives beside 0 and the codes of damaged records.
    enum Result {
        CannotOpen = -1,
        OtherFormat = -10,
        Incomplete = -20,
        NewerVersion = -30,
        Replaced = -50,
    };

    /// The tables stay with the caller and are filled by Open().
    FileReader(SignalInfoDb *signalInfoDb, FileIndex *fileIndex, FileInfo *fileInfo);
    ~FileReader() override;

    /// A failure leaves the reader closed. See FileHeaderDecoder for abandoned edits.
    int Open(const SdfFile *sdfFile, bool editIsAbandoned = false);
    /// Empties the tables too.
    void Close();

    QString FileName() const;
    /// Up to and including the end tag.
    quint32 FileHeaderLength() const { return headerLength; }
    /// Null while closed.
    FileMapToMemory *getFileMapToMemory() const { return mapToMemory.get(); }

signals:
    void Log(const QString &text, LogMessage::Type type = LogMessage::Info, bool msgBox = false);

private:
    int ReadRecords(bool editIsAbandoned);
    int ReadIndex(const FileHeaderDecoder &header);
    int ReadFileInfo(const FileHeaderDecoder &header);
    bool ValidIndices() const;

    std::unique_ptr<ZemFile> file;
    std::unique_ptr<FileMapToMemory> mapToMemory;
    quint32 headerLength = 0;
    SignalInfoDb *signalInfoDb;
    FileIndex *fileIndex;
    FileInfo *fileInfo;
};
