#pragma once

#include <QtGlobal>

class FileMapToMemory;

/// What the readers of all records share. Each step gives 0, or -1 when the window ends before it.
class FileDecoder
{
public:
    explicit FileDecoder(FileMapToMemory *fileMap) : fileMap(fileMap) {}

protected:
    /// The tag byte in front of an entry.
    int DecodeCommand(quint8 &command);

    /// A DynInt that fits into the given type.
    template <typename T>
    int DecodeDynInt(T &value)
    {
        quint64 decoded = 0;
        const int result = DecodeDynInt(decoded, sizeof(T));
        value = T(decoded);
        return result;
    }

    FileMapToMemory *getFileMap() const { return fileMap; }

private:
    int DecodeDynInt(quint64 &value, int widthInBytes);

    FileMapToMemory *fileMap;
};
