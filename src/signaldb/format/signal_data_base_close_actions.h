#pragma once

/// Which closing records a writer appends to its file.
class SignalDataBaseCloseActions
{
public:
    /// All that a new file needs.
    void SetDefault()
    {
        writeFileHeader = true;
        appendFileHeader = false;
        writeFileIndex = true;
        writeFileInfo = true;
        writeCaptureInfo = true;
    }

    bool getWriteFileHeader() const { return writeFileHeader; }
    /// Adds the new index to the header that the file already has.
    bool getAppendFileHeader() const { return appendFileHeader; }
    void setAppendFileHeader(bool value) { appendFileHeader = value; }
    /// The length of that header.
    int getFileHeaderOffset() const { return fileHeaderOffset; }
    void setFileHeaderOffset(int value) { fileHeaderOffset = value; }
    bool getWriteFileIndex() const { return writeFileIndex; }
    void setWriteFileIndex(bool value) { writeFileIndex = value; }
    bool getWriteFileInfo() const { return writeFileInfo; }
    bool getWriteCaptureInfo() const { return writeCaptureInfo; }

private:
    bool writeFileHeader = false;
    bool appendFileHeader = false;
    int fileHeaderOffset = 0;
    bool writeFileIndex = false;
    bool writeFileInfo = false;
    bool writeCaptureInfo = false;
};
