#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "applianceclient/files/vt_progress.h"
#include "applianceclient/transport/project_file_transfer.h"
#include "capturetypes/vantel_intf.h"

#include <QDeadlineTimer>
#include <stop_token>

class CaptureConfigVantel;
class CaptureInfo;
class EyeScanProxy;
class ManagementChannel;
class QHostAddress;
class QUuid;
class VsCmdConfigIbert;
class VsCmdControlIbert;
class VsCmdEyeScanControl;
class VsCmdIbertState;
class VsIbertState;
class VtCfgNic;
class VtCfgSession;
class VtCfgUser;
class VtCfgVantel;
class VtGrpcMsgHandler;
class VtRfmFileItem;
class ZemDirInfo;
class CaptureRangesReply;
class CaptureRangesRequest;

/// One channel to the management service of an appliance.
///
/// Every operation blocks the caller's thread, and any number of threads may call at a time. A call that
/// doesn't get through is a network error; a refusal brings the appliance's own entries. Before Start every
/// operation fails as not connected. The signals come in the thread of the call or of the message stream.
class VtGrpcClient : public LoggingQObject
{
    Q_OBJECT

public:
    using ChunkReceiver = VantelIntf::ChunkReceiver;
    using Percent = VantelIntf::Percent;

    explicit VtGrpcClient(LoggingQObject *parent = nullptr);
    ~VtGrpcClient() override;

    // The channel. It connects with the first call.
    ZemRes Start(const QHostAddress &address, unsigned port);
    /// Cancels the calls that run and lets all later ones fail.
    void Stop();
    /// Cancels the calls that run, but not the message stream. Later ones end at the deadline at the latest.
    void CancelCalls(QDeadlineTimer deadline = QDeadlineTimer::Forever);

    // Logins and accounts. Passwords are hashed already.
    /// The value is the id of the login.
    ZemResV<unsigned> ConnectUser(const QString &userName, const QByteArray &password,
                                  const QHostAddress &address, unsigned port);
    ZemRes DisconnectUser(unsigned uuid);
    ZemRes GetUserInfo(const QString &userName, VtCfgUser &user);
    /// Replaces the accounts of the record, also when the call fails.
    ZemRes GetUsersInfo(VtCfgVantel *vantel);
    ZemRes AddUser(const VtCfgUser *user);
    ZemRes EditUser(const VtCfgUser *user);
    ZemRes DeleteUser(const VtCfgUser *user);
    /// The account holds the current password.
    ZemRes ChangePassword(const VtCfgUser *user, const QByteArray &password);
    ZemRes SetNicAddress(const VtCfgNic &nic, const QHostAddress &address, const QHostAddress &subnet,
                         const QHostAddress &gateway, int delay);

    // Events. One thread at a time.
    ZemRes EnableIrqChannel(bool enable, unsigned port);
    /// Returns when the stream runs or has ended. An appliance without one leaves implemented false, which is
    /// no error. The port is what names this client's stream when it takes a session.
    ZemRes EnableMsgChannel(bool enable, bool *implemented = nullptr, unsigned *port = nullptr);

    // The USB probe.
    ZemRes GetUsbRuvirState(bool &connected, bool &inUse, QString &name, unsigned &vendorId,
                            unsigned &productId);
    ZemRes GetUsbRuvirInfo(QString &serialNumber, unsigned &fpgaRevision, unsigned &fpgaBuild,
                           bool &isPageFactory, bool &isPageGolden);
    ZemRes UsbRuvirEventAck(bool attached, bool detached);
    ZemRes KeepAlive(KeepAliveKind kind);
    ZemRes ProgramFlash(unsigned target, unsigned address, const QByteArray *image);

    // Sessions.
    ZemResV<unsigned> SessionNewUuid();
    ZemResV<int> SessionCount();
    /// The caller owns the new record; null after a failure.
    ZemResV<VtCfgSession *> GetSessionInfoByIndex(unsigned index);
    ZemResV<VtCfgSession *> GetSessionInfoByUuid(unsigned uuid);
    /// The value is the port of the session's capture channel.
    ZemResV<unsigned> ConnectSession(unsigned sessionUuid, const QString &userName, bool connect,
                                     bool reconnect, const QString &clientName, const QUuid &clientUuid,
                                     unsigned irqPort, QString &targetFolder);
    ZemRes DisconnectSession(unsigned sessionUuid, const QString &userName, unsigned dataPortNr, bool force,
                             bool closeClient);
    ZemRes SessionUpdate(const VtCfgSession *session);
    ZemRes SessionAdd(const VtCfgSession *session);
    ZemRes SessionRemove(const VtCfgSession *session);

    // The project.
    ZemRes SendProjectFile(const ProjectFileTransfer &project);
    /// Sends a content that is too large for SendProjectFile ahead of it.
    ZemRes StreamProjectFile(unsigned sessionUuid, unsigned logicalUnitUuid, const QString &fileName,
                             const QByteArray &content);
    ZemRes CloseProjectFile(unsigned logicalUnitUuid);
    ZemRes LinkMemoryAllocation(unsigned logicalUnitUuid, const CaptureMemoryMap &memoryAllocation);

    // Registers. Type 0 reads into data; the other types write it.
    ZemRes MmrWrite(unsigned address, unsigned data, unsigned mask);
    ZemRes MmrRead(unsigned address, unsigned &data);
    ZemRes MmrAccessRuvir(unsigned bank, unsigned index, unsigned type, unsigned mode, unsigned address,
                          unsigned &data, unsigned mask);
    ZemRes MmrAccessIp(unsigned linkIndex, unsigned type, unsigned mode, unsigned address, unsigned &data,
                       unsigned mask);

    // Captures.
    ZemRes CaptureRanges(unsigned logicalUnitUuid, unsigned captureUnitIndex,
                         const CaptureRangesRequest &query, CaptureRangesReply &ranges);
    ZemRes SetCaptureConfig(unsigned logicalUnitUuid, unsigned captureUnitIndex, const QByteArray &data,
                            const CaptureConfigVantel *config);
    ZemRes GetCaptureConfig(unsigned logicalUnitUuid, unsigned captureUnitIndex, bool &found,
                            CaptureConfigVantel &config);
    /// Entry i of both lists names one capture unit.
    ZemRes CaptureStart(const QList<unsigned> &logicalUnitUuids, const QList<unsigned> &captureUnitIndexes,
                        bool forced);
    ZemRes CaptureStop(const QList<unsigned> &logicalUnitUuids, const QList<unsigned> &captureUnitIndexes);
    ZemRes DownloadStart(unsigned logicalUnitUuid, unsigned captureUnitIndex);
    ZemRes DownloadStop(unsigned logicalUnitUuid, unsigned captureUnitIndex);
    ZemRes EncodeStop(unsigned logicalUnitUuid, unsigned captureUnitIndex);
    ZemRes CaptureState(unsigned logicalUnitUuid, unsigned captureUnitIndex, CaptureInfo &info);
    ZemRes DeleteCapture(unsigned logicalUnitUuid, unsigned captureUnitIndex, bool updateSdf);

    // Transceiver tests. The link uuid of a command is sent as the logical unit's id.
    ZemRes ConfigIbert(const VsCmdConfigIbert &command);
    ZemRes ControlIbert(const VsCmdControlIbert &command);
    ZemRes ReqIbertState(const VsCmdIbertState &command, VsIbertState &state);
    ZemRes EyeScanControl(unsigned logicalUnitUuid, VsCmdEyeScanControl &command);
    /// Returns when the scan is done, has failed or was cancelled. Ending the proxy is left to the caller.
    ZemRes EyeScanValue(unsigned logicalUnitUuid, unsigned channelIndex, EyeScanProxy *proxy,
                        std::stop_token cancel = {});

    // Files, read in place.
    ZemRes FileOpen(const QString &name, QIODeviceBase::OpenMode mode, unsigned &handle);
    ZemRes FileClose(unsigned handle);
    ZemRes FileIsOpen(unsigned handle, bool &isOpen);
    ZemRes FileSize(const QString &name, quint64 &size);
    ZemRes FileExists(const QString &name, bool &exists);
    ZemRes FileRemove(const QString &name);
    /// The length goes in as the size of the buffer and comes back as the bytes read.
    ZemRes FileRead(unsigned handle, uchar *data, quint64 &length);
    ZemRes FileWrite(unsigned handle, const uchar *data, quint64 length);
    ZemRes FileMap(unsigned handle, qint64 offset, qint64 size, uchar *data);
    ZemRes FileMapBurst(unsigned handle, const QList<MapBurstItem *> *items);

    // Folders.
    ZemRes DirInfo(const QString &path, ZemDirInfo &listing);
    ZemRes DiskUsage(qint64 &size, qint64 &used, qint64 &free, qint8 &usage);
    /// Appends new items, which the caller owns: the folders, then the files.
    ZemRes GetFolderInfo(const QString &folder, QList<VtRfmFileItem *> &items);
    ZemRes RemoveFile(const QString &name);

    // Downloads. One that was aborted leaves no file: no failure of DownloadFile, but one of StreamFile.
    ZemRes DownloadFile(const QString &name, const QString &targetFolder, bool keepPath,
                        bool *aborted = nullptr);
    ZemRes DownloadFileAbort();
    ZemRes StreamFile(const QString &name, const ChunkReceiver &receive);
    ZemRes StreamFileAbort() { return DownloadFileAbort(); }

    // Signal databases. The ids go in as those wished for and come back as those given.
    ZemRes SdfExpandBus(const QString &database, int busId, QList<int> &bitIds, Percent *progress);
    ZemRes SdfCreateBus(const QString &database, const QList<int> &signalIds, int &newBusId,
                        const QString &newBusName, Percent *progress);
    ZemRes SdfSwapBus(const QString &database, int busId, int &newBusId, Percent *progress);
    /// The choices are numbered as on the wire: the formats are binary 0, CSV 1, CSV of changes 2 and VCD 3.
    ZemRes SdfExport(const QString &database, int rangeType, const QString &ranges, int selectedSignals,
                     const QList<int> &signalIds, int fileFormat, int radix, QString &outputFile,
                     bool *aborted);
    ZemRes SdfExportAbort();

signals:
    /// An event of the message stream. The receiver owns the command.
    void VtCmdSignal(VtCmd *command);
    void SdfExportProgress(short percent);
    void Progress(VtProgress progress);

private:
    const std::unique_ptr<ManagementChannel> channel;
    std::unique_ptr<VtGrpcMsgHandler> msgHandler; // while the message stream is in use
};
