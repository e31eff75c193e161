/*
 * Turns file operations into calls of the remote interface, and their results into what ZemFile
 * promises: false, -1, null or an empty array. open() gets the handle that reading, writing and
 * mapping need until close() gives it back. Size, existence and removal go by the name instead and
 * need no open file.
 */
#include "foundation/files/zem_file_remote.h"

#include "foundation/work_stop.h"

ZemFileRemote::~ZemFileRemote() { ZemFileRemote::close(); }

bool ZemFileRemote::setFileName(const QString &newName)
{
    name = newName;
    return true;
}

bool ZemFileRemote::open(QIODeviceBase::OpenMode mode)
{
    ZemFileRemote::close();
    return HandleErrors(remoteFiles->FileOpen(name, mode, handle));
}

qint64 ZemFileRemote::size() const
{
    quint64 bytes = 0;
    return HandleErrors(remoteFiles->FileSize(name, bytes)) ? qint64(bytes) : -1;
}

// Does nothing when no file is open, so open() and the destructor may call it in any state.
void ZemFileRemote::close()
{
    // The appliance may give the number to another file as soon as this one is closed.
    if (const quint32 open = std::exchange(handle, noHandle); open != noHandle)
        HandleErrors(remoteFiles->FileClose(open));
}

bool ZemFileRemote::exists()
{
    bool found = false;
    return HandleErrors(remoteFiles->FileExists(name, found)) && found;
}

bool ZemFileRemote::remove() { return HandleErrors(remoteFiles->FileRemove(name)); }

// An empty file, an unknown size and a short read all give an empty array.
QByteArray ZemFileRemote::readAll()
{
    const qint64 bytes = size();
    if (bytes <= 0)
        return {};
    QByteArray content(bytes, Qt::Uninitialized);
    return read(content.data(), bytes) == bytes ? content : QByteArray();
}

uchar *ZemFileRemote::map(qint64 offset, qint64 size)
{
    // A region of 0 bytes needs a buffer, too, because null would mean failure.
    if (size > mapCapacity || !mapBuffer) {
        mapBuffer.reset(new uchar[size_t(size)]);
        mapCapacity = size;
    }
    if (!HandleErrors(remoteFiles->FileMap(handle, offset, size, mapBuffer.get()))) {
        mapBuffer.reset();
        mapCapacity = 0;
    }
    return mapBuffer.get();
}

bool ZemFileRemote::mapBurst(const QList<MapBurstItem *> *items)
{
    return HandleErrors(remoteFiles->FileMapBurst(handle, items));
}

qint64 ZemFileRemote::readData(char *data, qint64 maxSize)
{
    // Goes in as the room in the buffer and is returned as the number of bytes read.
    quint64 length = quint64(maxSize);
    const ZemRes result = remoteFiles->FileRead(handle, reinterpret_cast<uchar *>(data), length);
    return result.HasError() ? -1 : qint64(length);
}

qint64 ZemFileRemote::writeData(const char *data, qint64 size)
{
    const ZemRes result =
        remoteFiles->FileWrite(handle, reinterpret_cast<const uchar *>(data), quint64(size));
    return result.HasError() ? -1 : size;
}

bool ZemFileRemote::HandleErrors(ZemRes result) const
{
    ReportErrors(result, [this](const QString &text, ZemLog::MessageType type, bool msgBox) {
        if (!WorkStop().stop_requested()) // or the user has ended the call
            emit Log(text, type, msgBox);
    });
    // A stop silences only the message: the caller still gets false.
    return !result.HasError();
}
