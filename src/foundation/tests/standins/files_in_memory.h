#pragma once

#include "foundation/files/remote_file_intf.h"

#include <algorithm>
#include <QHash>

/// The files of an appliance, in memory. Every call fails on request.
template <class Interface> class FilesInMemory : public Interface
{
public:
    QHash<QString, QByteArray> files;
    bool failing = false;
    QList<quint32> closed; // the handles, in the order of the calls

    ZemRes FileOpen(const QString &name, const QIODeviceBase::OpenMode &mode, quint32 &handle) override
    {
        if (failing || (!files.contains(name) && !(mode & QIODeviceBase::WriteOnly)))
            return Refusal();
        if (mode & QIODeviceBase::WriteOnly && !(mode & (QIODeviceBase::ReadOnly | QIODeviceBase::Append)))
            files[name].clear();
        handle = nextHandle++;
        openFiles[handle] = {name, mode & QIODeviceBase::Append ? files[name].size() : 0};
        return {};
    }
    ZemRes FileClose(const quint32 &handle) override
    {
        closed.append(handle);
        return !failing && openFiles.remove(handle) ? ZemRes() : Refusal();
    }
    ZemRes FileIsOpen(const quint32 &handle, bool &isOpen) override
    {
        isOpen = openFiles.contains(handle);
        return Answer();
    }
    ZemRes FileSize(const QString &name, quint64 &size) override
    {
        size = quint64(files.value(name).size());
        return files.contains(name) ? Answer() : Refusal();
    }
    ZemRes FileExists(const QString &name, bool &exists) override
    {
        exists = files.contains(name);
        return Answer();
    }
    ZemRes FileRemove(const QString &name) override
    {
        return !failing && files.remove(name) ? ZemRes() : Refusal();
    }
    ZemRes FileRead(const quint32 &handle, uchar *data, quint64 &length) override
    {
        if (failing || !openFiles.contains(handle))
            return Refusal();
        OpenFile &file = openFiles[handle];
        const QByteArray bytes = files[file.name].mid(file.position, qsizetype(length));
        std::ranges::copy(bytes, data);
        file.position += bytes.size();
        length = quint64(bytes.size());
        return {};
    }
    ZemRes FileWrite(const quint32 &handle, const uchar *data, const quint64 &length) override
    {
        if (failing || !openFiles.contains(handle))
            return Refusal();
        OpenFile &file = openFiles[handle];
        files[file.name].replace(file.position, qsizetype(length),
                                 QByteArray(reinterpret_cast<const char *>(data), qsizetype(length)));
        file.position += qsizetype(length);
        return {};
    }
    ZemRes FileMap(const quint32 &handle, const qint64 &offset, const qint64 &size, uchar *data) override
    {
        const QByteArray bytes = files.value(openFiles.value(handle).name).mid(offset, size);
        if (failing || bytes.size() != size)
            return Refusal();
        std::ranges::copy(bytes, data);
        return {};
    }
    ZemRes FileMapBurst(const quint32 &handle, const QList<MapBurstItem *> *items) override
    {
        ZemRes result;
        for (const MapBurstItem *item : *items) {
            qint64 offset = item->offset;
            for (qsizetype i = 0; i < item->pieceSizes.size(); offset += item->pieceSizes[i++])
                result += FileMap(handle, offset, item->pieceSizes[i], item->pieceBuffers[i]);
        }
        return result;
    }

protected:
    static ZemRes Refusal()
    {
        ZemRes result;
        result.AddErr("The appliance refuses.", ZemResErr::Error, false);
        return result;
    }
    ZemRes Answer() const { return failing ? Refusal() : ZemRes(); }

private:
    struct OpenFile {
        QString name;
        qsizetype position = 0;
    };

    QHash<quint32, OpenFile> openFiles;
    quint32 nextHandle = 1;
};
