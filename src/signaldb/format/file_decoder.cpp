/*
 * Reads a tag byte or a DynInt at the read position and steps past it; a failed read leaves the
 * position where it was.
 */
#include "signaldb/format/file_decoder.h"

#include "signaldb/format/dyn_int.h"
#include "signaldb/format/file_map_to_memory.h"

int FileDecoder::DecodeCommand(quint8 &command)
{
    if (fileMap->getRemaining() < 1)
        return -1;
    command = *fileMap->getMap();
    return fileMap->ReadBytes(1);
}

int FileDecoder::DecodeDynInt(quint64 &value, int widthInBytes)
{
    const int length = DynInt::Decode(fileMap->getMap(), fileMap->getRemaining(), widthInBytes, value);
    // Length 0 means that the value is cut off by the window or too large for its type.
    return length == 0 ? -1 : fileMap->ReadBytes(length);
}
