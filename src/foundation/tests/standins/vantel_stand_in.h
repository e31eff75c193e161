#pragma once

#include "foundation/vantel_intf.h"

#include <algorithm>
#include <QHash>

/// An appliance for tests: its files are in memory, and every call fails on request. What else an appliance
/// does is left undone; a test that needs it overrides that one operation.
///
/// For the libraries that stand below the appliance client, whose tests have no way to ZpServer.
class VantelStandIn : public VantelIntf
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

    VantelClient *getVantelClient() const override { return nullptr; }
    bool getLocalServer() const override { return false; }
    bool Connected() const override { return !failing; }
    ZemRes Disconnect() override { return Answer(); }
    void AddHandler(ZemCmdHandler *) override {}
    void VtCmdSlot(VtCmd *) override {}
    void ProjectFileLoaded(const QString &, bool) override {}
    ZemRes CloseProjectFile() override { return Answer(); }
    ZemRes ReleaseRuvir() override { return Answer(); }
    bool IsRuvirUsed() override { return false; }
    ZemRes UsbRuvirEvent(bool, bool) override { return Answer(); }
    ZemRes UsbRuvirStartIbert() override { return Answer(); }
    ZemRes CaptureRanges(const CaptureTarget &, const CaptureRangesRequest &, CaptureRangesReply &) override
    {
        return Refusal();
    }
    ZemRes SetCaptureConfig(const CaptureTarget &, const QByteArray &, const CaptureConfigVantel *) override
    {
        return Answer();
    }
    ZemRes CaptureStart(const CaptureTarget &, bool) override { return Answer(); }
    ZemRes CaptureStop(const CaptureTarget &) override { return Answer(); }
    ZemRes CaptureState(const CaptureTarget &, CaptureInfo &) override { return Refusal(); }
    ZemRes DeleteCapture(const CaptureTarget &, bool) override { return Answer(); }
    ZemRes DownloadStart(const CaptureTarget &) override { return Answer(); }
    ZemRes DownloadStop(const CaptureTarget &) override { return Answer(); }
    ZemRes EncodeStop(const CaptureTarget &) override { return Answer(); }
    ZemRes MmrWrite(quint32, quint32, quint32) override { return Answer(); }
    ZemRes MmrRead(quint32, quint32 &) override { return Refusal(); }
    ZemRes MmrAccessRuvir(quint32, quint32, quint32, quint32, quint32, quint32 &, quint32) override
    {
        return Refusal();
    }
    ZemRes MmrAccessIp(quint32, quint32, quint32, quint32, quint32 &, quint32) override { return Refusal(); }
    ZemRes DirInfo(const QString &, ZemDirInfo &) override { return Refusal(); }
    ZemRes StreamFile(const QString &, const ChunkReceiver &) override { return Refusal(); }
    ZemRes StreamFileAbort() override { return Answer(); }
    ZemRes SdfCreateBus(const QString &, const QList<int> &, int &, const QString &, Percent *) override
    {
        return Refusal();
    }
    ZemRes SdfExpandBus(const QString &, int, QList<int> &, Percent *) override { return Refusal(); }
    ZemRes SdfSwapBus(const QString &, int, int &, Percent *) override { return Refusal(); }
    ZemRes SdfExport(const QString &, const QString &, ExportRangeType, const QString &, ExportSignals,
                     const QList<int> &, ExportFileFormat, ExportRadix, bool *) override
    {
        return Refusal();
    }
    ZemRes SdfExportAbort() override { return Answer(); }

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
