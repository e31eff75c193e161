#pragma once

#include "capturetypes/zem_err_codes.h"
#include "foundation/files/remote_file_intf.h"
#include "foundation/hand_over.h"
#include "foundation/logging/zem_log.h"

#include <atomic>
#include <functional>
#include <QObject>

class CaptureConfigVantel;
class CaptureInfo;
class CaptureRangesReply;
class CaptureRangesRequest;
class CaptureTarget;
class ZemDirInfo;
enum class ExportFileFormat;
enum class ExportRadix;
enum class ExportRangeType;
enum class ExportSignals;

/// The application's one door to the capture appliance, or to the local probe server that stands in for it.
/// Calls block until the answer is in. A file has the name of its RemotePath.
class VantelIntf : public QObject, public RemoteFileIntf
{
    Q_OBJECT

public:
    using QObject::QObject;

    // The connection.
    /// True for a probe behind the local probe server, false for an appliance in the network.
    virtual bool getLocalServer() const = 0;
    /// Of the appliance used last, which a path alone means; empty when it isn't known.
    virtual QString SerialNr() const { return {}; }
    /// Whether any link to the appliance is open.
    virtual bool Connected() const = 0;
    /// At the end of a project: leaves its session and all others, but for those that a script has taken.
    virtual ZemRes Disconnect() = 0;
    /// Leaves two seconds for taking leave. What still waits for an answer then fails, and all later calls.
    virtual void ProgramEnds() {}
    /// Does work that needs the appliance in several calls. A waiting GUI thread lets the user give it up.
    virtual void WaitFor(const std::function<void()> &work) { RunBesideGuiThread(work); }

    // The local probe server. Without one these do nothing, and no probe is in use.
    /// With atOnce the server has got the project when the call returns.
    virtual void ProjectFileLoaded(const QString &path, bool atOnce) = 0;
    virtual ZemRes CloseProjectFile() = 0;
    virtual ZemRes ReleaseRuvir() = 0;
    virtual bool IsRuvirUsed() = 0;
    virtual ZemRes UsbRuvirEvent(bool attached, bool detached) = 0;
    virtual ZemRes UsbRuvirStartIbert() = 0;

    // Captures. Configuration, start and stop mean all capture units of the target, the others its first.
    virtual ZemRes CaptureRanges(const CaptureTarget &target, const CaptureRangesRequest &request,
                                 CaptureRangesReply &reply) = 0;
    virtual ZemRes SetCaptureConfig(const CaptureTarget &target, const QByteArray &document,
                                    const CaptureConfigVantel *summary) = 0;
    /// Forced: at once, whatever the trigger says.
    virtual ZemRes CaptureStart(const CaptureTarget &target, bool forced) = 0;
    virtual ZemRes CaptureStop(const CaptureTarget &target) = 0;
    /// Several threads may ask at once. A failure is left to the caller to report.
    virtual ZemRes CaptureState(const CaptureTarget &target, CaptureInfo &info) = 0;
    virtual ZemRes DeleteCapture(const CaptureTarget &target, bool updateSdf) = 0;
    virtual ZemRes DownloadStart(const CaptureTarget &target) = 0;
    virtual ZemRes DownloadStop(const CaptureTarget &target) = 0;
    virtual ZemRes EncodeStop(const CaptureTarget &target) = 0;

    // Registers of the capture hardware, of the probe, and of the debug core behind a link. An access of type
    // 0 reads into the data.
    virtual ZemRes MmrWrite(quint32 address, quint32 value, quint32 mask) = 0;
    virtual ZemRes MmrRead(quint32 address, quint32 &value) = 0;
    virtual ZemRes MmrAccessRuvir(quint32 bank, quint32 index, quint32 type, quint32 mode, quint32 address,
                                  quint32 &data, quint32 mask) = 0;
    virtual ZemRes MmrAccessIp(quint32 linkIndex, quint32 type, quint32 mode, quint32 address, quint32 &data,
                               quint32 mask) = 0;

    /// What a folder holds, with all that lies below it.
    virtual ZemRes DirInfo(const QString &path, ZemDirInfo &listing) = 0;

    // The files of a capture, whose place the next one takes.
    /// The file's name as one of the capture that is there now. Every call with it makes sure that this is
    /// still so, and else fails with CaptureReplaced.
    virtual QString NameOfCapture(const QString &file) { return file; }
    /// Whether another one is there.
    bool IsReplaced(const QString &nameOfCapture)
    {
        bool exists = false;
        const ZemRes asked = FileExists(nameOfCapture, exists);
        return asked.HasError() && asked.ErrAt(0).getErr() == ZemErrCodes::CaptureReplaced;
    }
    /// What a script is to call the file.
    virtual QString NameForScripts(const QString &file) { return file; }

    // Downloads. The chunks arrive in order in the calling thread, each a complete zlib or gzip stream, with
    // the progress in percent; the last one is marked.
    using ChunkReceiver = std::function<void(QByteArrayView chunk, int progress, bool last)>;
    virtual ZemRes StreamFile(const QString &path, const ChunkReceiver &receive) = 0;
    virtual ZemRes StreamFileAbort() = 0;

    // Bus editing in a signal database of the appliance. New ids come back in the arguments. The progress in
    // percent is kept up to date while the edit runs; it may be null.
    using Percent = std::atomic<qint8>;
    virtual ZemRes SdfCreateBus(const QString &database, const QList<int> &sourceIds, int &busId,
                                const QString &busName, Percent *progress) = 0;
    virtual ZemRes SdfExpandBus(const QString &database, int busId, QList<int> &bitIds,
                                Percent *progress) = 0;
    virtual ZemRes SdfSwapBus(const QString &database, int busId, int &swappedId, Percent *progress) = 0;

    // Export of a signal database of the appliance to a local file. The GUI thread must deliver events while
    // it runs. An extension that doesn't fit the format is completed.
    virtual ZemRes SdfExport(const QString &database, const QString &destination, ExportRangeType rangeType,
                             const QString &ranges, ExportSignals signalChoice, const QList<int> &signalIds,
                             ExportFileFormat format, ExportRadix radix, bool *aborted) = 0;
    virtual ZemRes SdfExportAbort() = 0;

signals:
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);
    void VantelConnected(bool connected);
    void SessionConnected(bool connected);
    void SdfExportProgress(short percent);

    void UsbRuvirState(bool connected, bool inUse, const QString &name, unsigned vendorId,
                       unsigned productId);
    /// closeProject: the probe was given up because the project was closed.
    void UsbRuvirUsed(bool used, bool closeProject);

    // These come in the GUI thread. The sender goes on when the receivers have returned.
    void SendProjectFile(const QString &path);
    void PreCloseConnection(const QString &serialNr, quint32 logicalUnit);

    /// The appliance asks the program to close.
    void ReqAppClose();
};
