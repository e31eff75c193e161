#pragma once

#include "appliance/script_file_names.h"
#include "applianceclient/vantel_client.h"
#include "capturetypes/capture_target.h"

class VantelServerAdmin;

/// The door to the capture hardware as the program has it. The calls go on to the appliance client, which
/// chooses the link.
class VantelClientIntf : public VantelIntf
{
    Q_OBJECT

public:
    /// With localServer it starts that server and logs in there, once the event loop runs.
    explicit VantelClientIntf(bool localServer, QObject *parent = nullptr);
    ~VantelClientIntf() override;

    VantelClient *getVantelClient() const { return client.get(); }
    bool getLocalServer() const override { return bool(serverAdmin); }
    QString SerialNr() const override;
    bool Connected() const override { return client->Connected(); }
    ZemRes Disconnect() override;
    void ProgramEnds() override;
    void WaitFor(const std::function<void()> &work) override;

    /// Handlers are offered the client's commands and events in the order added.
    void AddHandler(ZemCmdHandler *handler) { client->AddHandler(handler); }

    // The state machine reports its failures itself.
    void ProjectFileLoaded(const QString &path, bool atOnce) override;
    ZemRes CloseProjectFile() override;
    ZemRes ReleaseRuvir() override;
    bool IsRuvirUsed() override;
    ZemRes UsbRuvirEvent(bool attached, bool detached) override;
    ZemRes UsbRuvirStartIbert() override;

    // The GUI thread waits for them as for any job. The project owns a target, and may go meanwhile.
    ZemRes CaptureRanges(const CaptureTarget &target, const CaptureRangesRequest &request,
                         CaptureRangesReply &reply) override
    {
        return Ask([&, target] { return client->CaptureRanges(target, request, reply); });
    }
    ZemRes SetCaptureConfig(const CaptureTarget &target, const QByteArray &document,
                            const CaptureConfigVantel *summary) override
    {
        return Ask([&, target] { return client->SetCaptureConfig(target, document, summary); });
    }
    ZemRes CaptureStart(const CaptureTarget &target, bool forced) override
    {
        return Ask([&, target] { return client->CaptureStart(target, forced); });
    }
    ZemRes CaptureStop(const CaptureTarget &target) override
    {
        return Ask([&, target] { return client->CaptureStop(target); });
    }
    ZemRes CaptureState(const CaptureTarget &target, CaptureInfo &info) override
    {
        return Ask([&, target] { return client->CaptureState(target, info); });
    }
    ZemRes DeleteCapture(const CaptureTarget &target, bool updateSdf) override
    {
        return Ask([&, target] { return client->DeleteCapture(target, updateSdf); });
    }
    ZemRes DownloadStart(const CaptureTarget &target) override
    {
        return Ask([&, target] { return client->DownloadStart(target); });
    }
    ZemRes DownloadStop(const CaptureTarget &target) override
    {
        return Ask([&, target] { return client->DownloadStop(target); });
    }
    ZemRes EncodeStop(const CaptureTarget &target) override
    {
        return Ask([&, target] { return client->EncodeStop(target); });
    }

    ZemRes MmrWrite(quint32 address, quint32 value, quint32 mask) override
    {
        return Ask([&] { return client->MmrWrite(address, value, mask); });
    }
    ZemRes MmrRead(quint32 address, quint32 &value) override
    {
        return Ask([&] { return client->MmrRead(address, value); });
    }
    ZemRes MmrAccessRuvir(quint32 bank, quint32 index, quint32 type, quint32 mode, quint32 address,
                          quint32 &data, quint32 mask) override
    {
        return Ask([&] { return client->MmrAccessRuvir(bank, index, type, mode, address, data, mask); });
    }
    ZemRes MmrAccessIp(quint32 linkIndex, quint32 type, quint32 mode, quint32 address, quint32 &data,
                       quint32 mask) override
    {
        return Ask([&] { return client->MmrAccessIp(linkIndex, type, mode, address, data, mask); });
    }

    ZemRes FileOpen(const QString &name, const QIODeviceBase::OpenMode &mode, quint32 &handle) override
    {
        return Ask([&] { return client->FileOpen(name, mode, handle); });
    }
    ZemRes FileClose(const quint32 &handle) override { return client->FileClose(handle); }
    ZemRes FileIsOpen(const quint32 &handle, bool &isOpen) override
    {
        return Ask([&] { return client->FileIsOpen(handle, isOpen); });
    }
    ZemRes FileSize(const QString &name, quint64 &size) override
    {
        return Ask([&] { return client->FileSize(name, size); });
    }
    ZemRes FileExists(const QString &name, bool &exists) override
    {
        return Ask([&] { return client->FileExists(name, exists); });
    }
    ZemRes FileRemove(const QString &name) override
    {
        return Ask([&] { return client->FileRemove(name); });
    }
    ZemRes FileRead(const quint32 &handle, uchar *data, quint64 &length) override
    {
        return Ask([&] { return client->FileRead(handle, data, length); });
    }
    ZemRes FileWrite(const quint32 &handle, const uchar *data, const quint64 &length) override
    {
        return Ask([&] { return client->FileWrite(handle, data, length); });
    }
    ZemRes FileMap(const quint32 &handle, const qint64 &offset, const qint64 &size, uchar *data) override
    {
        return Ask([&] { return client->FileMap(handle, offset, size, data); });
    }
    ZemRes FileMapBurst(const quint32 &handle, const QList<MapBurstItem *> *items) override
    {
        return Ask([&] { return client->FileMapBurst(handle, items); });
    }
    ZemRes DirInfo(const QString &path, ZemDirInfo &listing) override
    {
        return Ask([&] { return client->DirInfo(path, listing); });
    }
    QString NameOfCapture(const QString &file) override
    {
        QString name = file;
        Ask([&] {
            name = client->NameOfCapture(file);
            return ZemRes();
        });
        scriptFiles.NoteCapture(name);
        return name;
    }
    QString NameForScripts(const QString &file) override { return scriptFiles.Give(file); }
    ScriptFileNames &getScriptFiles() { return scriptFiles; }
    ZemRes StreamFile(const QString &path, const ChunkReceiver &receive) override
    {
        return client->StreamFile(path, receive);
    }
    ZemRes StreamFileAbort() override
    {
        return Ask([&] { return client->StreamFileAbort(); });
    }

    ZemRes SdfCreateBus(const QString &database, const QList<int> &sourceIds, int &busId,
                        const QString &busName, Percent *progress) override
    {
        return Ask([&] { return client->SdfCreateBus(database, sourceIds, busId, busName, progress); });
    }
    ZemRes SdfExpandBus(const QString &database, int busId, QList<int> &bitIds, Percent *progress) override
    {
        return Ask([&] { return client->SdfExpandBus(database, busId, bitIds, progress); });
    }
    ZemRes SdfSwapBus(const QString &database, int busId, int &swappedId, Percent *progress) override
    {
        return Ask([&] { return client->SdfSwapBus(database, busId, swappedId, progress); });
    }
    ZemRes SdfExport(const QString &database, const QString &destination, ExportRangeType rangeType,
                     const QString &ranges, ExportSignals signalChoice, const QList<int> &signalIds,
                     ExportFileFormat format, ExportRadix radix, bool *aborted) override
    {
        return client->SdfExport(database, destination, rangeType, ranges, signalChoice, signalIds, format,
                                 radix, aborted);
    }
    ZemRes SdfExportAbort() override
    {
        return Ask([&] { return client->SdfExportAbort(); });
    }

private:
    /// In the session that the link holds, if any, which stays.
    ZemRes CloseProjectOn(const VtCfgLink &link);
    QString Peer() const;
    ZemRes Ask(const std::function<ZemRes()> &call);
    void PassOn(const QString &text, ZemLog::MessageType type, bool msgBox);
    void FillInWindows();

    const std::unique_ptr<VantelClient> client;
    std::unique_ptr<VantelServerAdmin> serverAdmin; // null without the local probe server
    ScriptFileNames scriptFiles;
    bool ending = false;
};
