#pragma once

#include "capturetypes/vantel_intf.h"
#include "foundation/tests/standins/files_in_memory.h"

/// An appliance for tests: its files are in memory, and every call fails on request. What else an appliance
/// does is left undone; a test that needs it overrides that one operation.
///
/// For the libraries that stand below the appliance client, whose tests have no way to ZpServer.
class VantelStandIn : public FilesInMemory<VantelIntf>
{
public:
    bool getLocalServer() const override { return false; }
    bool Connected() const override { return !failing; }
    ZemRes Disconnect() override { return Answer(); }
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
};
