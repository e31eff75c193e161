#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "applianceclient/files/capture_seconds.h"
#include "applianceclient/files/vt_progress.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/vt_client_windows.h"
#include "capturetypes/remote_path.h"
#include "capturetypes/vantel_intf.h"

#include <QMap>
#include <QThreadPool>
#include <stop_token>

class EyeScanProxy;
class VsCmdConfigIbert;
class VsCmdControlIbert;
class VsCmdEyeScanControl;
class VsCmdIbertState;
class VsIbertState;
class VtEngineMain;
class VtLinkChoice;
class VtRfmFileItem;
class VtVantelLink;
class VtVantelLinkPool;
class ZemCmdHandler;

/// The program's connections to capture appliances. It belongs to the GUI
/// thread.
///
/// Logins, accounts and sessions change by commands, which the engine runs one
/// at a time. Everything else may also be called directly, from any thread; a
/// call blocks until the answer is in, and must be over before the client is
/// destroyed. Signals come in the thread of their cause.
///
/// A call goes to the link that it names: by its record, its session, its
/// capture target or the RemotePath of a file. It fails when that is gone. Only
/// a path alone goes to the CurrentLink.
class VantelClient : public LoggingQObject, public RemoteFileIntf
{
    Q_OBJECT

public:
    using MemoryMap = QMap<unsigned, unsigned>; // the MiB of each capture unit, by its index
    using Percent = VantelIntf::Percent;

    explicit VantelClient(LoggingQObject *parent = nullptr);
    /// Leaves the sessions and logs out, for five seconds at most.
    ~VantelClient() override;

    /// For the end of the program: running calls and discoveries give up, later
    /// calls end within this time, no window opens any more and nobody waits for
    /// PreCloseConnection.
    void BeginShutDown(std::chrono::milliseconds time);
    /// For work that reaches an appliance past the client.
    std::stop_token getShutDownToken() const { return ending.get_token(); }

    VtCfg *getVtCfg() { return &cfg; }
    /// 0 or an error code.
    int WriteClientCfg() const { return cfg.WriteCfg(); }
    /// To be filled in before the first command.
    VtClientWindows &getWindows() { return windows; }

    // Commands. Handlers are offered what the client leaves unhandled, in the
    // order added.
    void AddHandler(ZemCmdHandler *handler);
    /// Takes the command over, in any thread.
    void VtCmdSlot(VtCmd *cmd);
    /// The same for whoever needn't know the client.
    VtCmdEmit Emitter() { return std::bind_front(&VantelClient::VtCmdSlot, this); }

    // Appliances: vantel_client_appliances.cpp.
    /// Asks every known address. A recovery scan asks the director service, and
    /// changes no record.
    void DiscoverServers(bool recovery, bool forwardLog);
    /// What the appliance says about its start. The flag tells whether it knows
    /// the question.
    QString GetInitState(const VtCfgNic &nic, bool &implemented);
    ZemRes VantelAdd(const QHostAddress &address);
    ZemRes VantelRemoveConnection(VtCfgLink *link);
    void ShowVantelAddDialog();
    ZemRes ShowVantelRemoveConnectionDialog(VtCfgLink *link);
    ZemRes ShowVantelConnectionDialog(VtCfgLink *link);
    void ShowAdminPanel(VtCfgLink *link);
    ZemRes HandleVantelIrq(const QHostAddress &address, quint32 port, quint32 source);
    // Through the director service. The password is hashed already. A waiting GUI thread takes user input.
    ZemRes Restart(const QHostAddress &address, int delay, const QString &userName,
                   const QByteArray &password, std::stop_token cancel = {});
    ZemRes Reboot(const QHostAddress &address, int delay, const QString &userName, const QByteArray &password,
                  std::stop_token cancel = {});
    ZemRes Shutdown(const QHostAddress &address, int delay, const QString &userName,
                    const QByteArray &password, std::stop_token cancel = {});

    // Logins and accounts: vantel_client_users.cpp.
    /// Whether any link is logged in.
    bool Connected() const;
    /// The link that has taken a session or a project last. Those that still hold
    /// a session come first. Without any it is the latest login, and the local
    /// probe server's only when there is no other. May be null.
    VtCfgLink *CurrentLink() const;
    /// The project goes on in the session that this link holds.
    void NoteUsed(const VtCfgLink *link);
    ZemRes ConnectUser(VtCfgLink *link);
    /// Leaves the link's sessions first. The link is logged out afterwards,
    /// whatever the appliance says.
    ZemRes DisconnectUser(VtCfgLink *link);
    /// The same for an appliance that is gone or silent: its calls are cancelled, and the farewell is short.
    ZemRes DisconnectLostUser(VtCfgLink *link);
    ZemRes SetNicAddress(VtCfgLink *link, VtCfgNic *nic, const QHostAddress &address,
                         const QHostAddress &subnet, const QHostAddress &gateway);
    ZemRes GetUsersInfo(VtCfgVantel *vantel);
    ZemRes AddUser(VtCfgVantel *vantel, const VtCfgUser *user);
    ZemRes EditUser(VtCfgVantel *vantel, const VtCfgUser *user);
    ZemRes DeleteUser(VtCfgVantel *vantel, const VtCfgUser *user);
    ZemRes ChangePassword(VtCfgVantel *vantel, const VtCfgUser *user, const QByteArray &password);

    // Sessions and their projects: vantel_client_sessions.cpp.
    ZemResV<int> SessionCount(VtCfgVantel *vantel);
    ZemRes GetSessionInfoByIndex(VtCfgVantel *vantel, quint32 index, VtCfgSession &session);
    ZemRes GetSessionInfoByUuid(VtCfgVantel *vantel, quint32 uuid, VtCfgSession &session);
    ZemResV<unsigned> SessionNewUuid(VtCfgVantel *vantel);
    /// Reads all sessions into the record.
    ZemRes SessionsInfoForVantel(VtCfgVantel *vantel);
    ZemRes SessionUpdate(VtCfgVantel *vantel, const VtCfgSession *session);
    ZemRes AddRemoveSession(bool add, VtCfgVantel *vantel, const VtCfgSession *session);
    ZemRes ConnectSession(VtCfgLink *link, quint32 uuid, bool forIbert, QString &targetFolder);
    ZemRes ReconnectSession(VtCfgLink *link, quint32 uuid, QString &targetFolder);
    /// The link's own session, or another client's.
    ZemRes DisconnectSession(VtCfgLink *link, quint32 uuid, bool force, bool closeClient);
    /// Sends the project that the unit's record holds. Reports a failure.
    ZemRes SendProjectFile(VtCfgVantel *vantel, const VtCfgSession *session, const VtCfgLogicalUnit *unit,
                           const MemoryMap &memory, const QString &ipUuid, quint16 ecoId, quint32 ipType);
    ZemRes CloseProjectFile(VtCfgVantel *vantel, const VtCfgSession *session, quint32 logicalUnitUuid);
    /// Reports a failure.
    ZemRes LinkMemoryAllocation(VtCfgVantel *vantel, const VtCfgSession *session, quint32 logicalUnitUuid,
                                const MemoryMap &memory);

    // Captures, as in VantelIntf: vantel_client_captures.cpp.
    ZemRes CaptureRanges(const CaptureTarget &target, const CaptureRangesRequest &request,
                         CaptureRangesReply &reply);
    ZemRes SetCaptureConfig(const CaptureTarget &target, const QByteArray &document,
                            const CaptureConfigVantel *summary);
    ZemRes GetCaptureConfig(const CaptureTarget &target, CaptureConfigVantel &summary, bool &found);
    ZemRes CaptureStart(const CaptureTarget &target, bool forced);
    ZemRes CaptureStop(const CaptureTarget &target);
    ZemRes CaptureState(const CaptureTarget &target, CaptureInfo &info);
    ZemRes DeleteCapture(const CaptureTarget &target, bool updateSdf);
    ZemRes DownloadStart(const CaptureTarget &target);
    ZemRes DownloadStop(const CaptureTarget &target);
    ZemRes EncodeStop(const CaptureTarget &target);

    // Probe, registers and transceivers: vantel_client_hardware.cpp.
    ZemRes KeepAlive(VtCfgLink *link, KeepAliveKind kind);
    ZemRes GetUsbRuvirState(VtCfgLink *link, bool &connected, bool &inUse, QString &name, quint32 &vendorId,
                            quint32 &productId);
    ZemRes GetUsbRuvirInfo(VtCfgLink *link, QString &serialNumber, quint32 &fpgaRevision, quint32 &fpgaBuild,
                           bool &isPageFactory, bool &isPageGolden);
    ZemRes UsbRuvirEventAck(VtCfgLink *link, bool attached, bool detached);
    ZemRes ProgramFlash(VtCfgLink *link, quint32 target, quint32 offset, const QByteArray *data);
    // Registers need exactly one link that is logged in.
    ZemRes MmrWrite(quint32 address, quint32 value, quint32 mask);
    ZemRes MmrRead(quint32 address, quint32 &value);
    ZemRes MmrAccessRuvir(quint32 bank, quint32 index, quint32 type, quint32 mode, quint32 address,
                          quint32 &data, quint32 mask);
    ZemRes MmrAccessIp(quint32 linkIndex, quint32 type, quint32 mode, quint32 address, quint32 &data,
                       quint32 mask);
    // The tests go to the first logical unit of the link's session.
    ZemRes ConfigIbert(VtCfgLink *link, VsCmdConfigIbert &request);
    ZemRes ControlIbert(VtCfgLink *link, VsCmdControlIbert &request);
    ZemRes ReqIbertState(VtCfgLink *link, VsCmdIbertState &request, VsIbertState &state);
    ZemRes EyeScanControl(VtCfgLink *link, VsCmdEyeScanControl &request);
    /// Returns when the scan of the channel is over.
    ZemRes EyeScanValue(VtCfgLink *link, quint32 channelIndex, EyeScanProxy *proxy, std::stop_token cancel);

    // Files, as in VantelIntf: vantel_client_files.cpp. An open file and a
    // running transfer keep their link.
    QString NameOfCapture(const QString &name);
    ZemRes FileOpen(const QString &name, const QIODeviceBase::OpenMode &mode, quint32 &handle) override;
    /// Waits for no answer.
    ZemRes FileClose(const quint32 &handle) override;
    ZemRes FileIsOpen(const quint32 &handle, bool &isOpen) override;
    ZemRes FileSize(const QString &name, quint64 &size) override;
    ZemRes FileExists(const QString &name, bool &exists) override;
    ZemRes FileRemove(const QString &name) override;
    ZemRes FileRead(const quint32 &handle, uchar *data, quint64 &length) override;
    ZemRes FileWrite(const quint32 &handle, const uchar *data, const quint64 &length) override;
    ZemRes FileMap(const quint32 &handle, const qint64 &offset, const qint64 &size, uchar *data) override;
    ZemRes FileMapBurst(const quint32 &handle, const QList<MapBurstItem *> *items) override;
    ZemRes DirInfo(const QString &name, ZemDirInfo &listing);
    ZemRes StreamFile(const QString &name, const VantelIntf::ChunkReceiver &receive);
    ZemRes StreamFileAbort();
    // What the file commands ask for.
    ZemRes DiskUsage(VtCfgLink *link, qint64 &size, qint64 &used, qint64 &free, qint8 &usage);
    ZemRes GetFolderInfo(VtCfgLink *link, const QString &folder, QList<VtRfmFileItem *> &items);
    ZemRes DownloadFile(VtCfgLink *link, const QString &file, const QString &folder, bool keepHierarchy,
                        bool *aborted = nullptr);
    ZemRes DownloadFileAbort(VtCfgLink *link);
    ZemRes RemoveFile(VtCfgLink *link, const QString &file);

    // Signal databases, as in VantelIntf: vantel_client_databases.cpp.
    ZemRes SdfCreateBus(const QString &database, const QList<int> &sourceIds, int &busId,
                        const QString &busName, Percent *progress);
    ZemRes SdfExpandBus(const QString &database, int busId, QList<int> &bitIds, Percent *progress);
    ZemRes SdfSwapBus(const QString &database, int busId, int &swappedId, Percent *progress);
    ZemRes SdfExport(const QString &database, const QString &destination, ExportRangeType rangeType,
                     const QString &ranges, ExportSignals signalChoice, const QList<int> &signalIds,
                     ExportFileFormat format, ExportRadix radix, bool *aborted);
    ZemRes SdfExportAbort();
    /// An existing local file is replaced only by a whole copy.
    ZemRes CopyFileFromVantelWithProgress(const QString &remotePath, const QString &localPath,
                                          bool *aborted = nullptr);

signals:
    /// After each login and logout: whether any link is logged in.
    void VantelConnected(bool connected);
    /// This link was logged out because its server has gone or is silent.
    void VantelLost(VtCfgLink *link);
    /// This program took or left a session.
    void SessionConnected(bool connected);
    /// A project is about to be closed or a session left, whose first logical unit
    /// this is. Comes in the GUI thread. The client goes on when the receivers have
    /// returned.
    void PreCloseConnection(const QString &serialNr, quint32 logicalUnit);
    /// The appliance asks the program to close.
    void ReqAppClose();

    void Progress(VtProgress progress);
    void SdfExportProgress(short percent);

    /// A discovery has set the state of this link's interface.
    void DiscoveredServerLink(VtCfgLink *link);
    /// A recovery scan got an answer.
    void DiscoveredServer(const QString &address, const QString &vantelName, const QString &serialNumber);

private:
    using Link = std::shared_ptr<VtVantelLink>;

    /// Logs the errors of the result, which then counts them as handled.
    ZemRes Reported(ZemRes result);
    ZemRes SaveCfg();
    /// In the GUI thread, unless the program ends.
    void ShowWindow(const std::function<void()> &show);

    /// The one way of calls that name a file.
    ZemRes OnFile(const QString &name,
                  const std::function<ZemRes(const Link &link, const QString &path)> &call);
    /// Fails when the capture that the name tells isn't there any more, or nobody can say.
    ZemRes CheckCapture(const RemotePath &file);
    /// The CaptureMark of the capture that is there now, and which of its raw files still are.
    ZemRes FindCapture(const QString &name, QString &mark, QStringList &rawFiles);
    /// For captures of one second, which have the same mark.
    ZemRes DigestBeginnings(const QStringList &rawFiles, QString &digest);

    static ZemRes CheckReachable(const VtCfgLink *link);
    ZemRes CheckIdentity(const VtCfgLink *record);
    ZemRes CheckVersion(const VtCfgLink *link);
    ZemRes LogIn(VtCfgLink *link);
    static ZemRes LoginFailure(const VtCfgLink *link, const ZemRes &why);
    void Forget(const Link &link);
    ZemRes MayLoseAdministrator(VtCfgVantel *vantel, const VtCfgUser &lost);
    ZemRes AccountChanged(const ZemRes &result, const VtCfgVantel *vantel, const VtCfgUser *user,
                          const QString &success, qint32 code, const QString &failure);

    ZemRes TakeSession(VtCfgLink *link, quint32 uuid, bool again, bool forIbert, QString &targetFolder);
    ZemRes GiveUpSessions(const Link &link);
    static void RemoveProjectFiles(const Link &link, const VtCfgSession &session);
    void NoteSessionLeft(VtCfgLink *record, quint32 uuid);
    void AnnounceClosing(const VtCfgVantel *vantel, quint32 sessionUuid);

    ZemRes CheckDiskLevel(VtVantelLink &link);
    ZemRes CopyFile(const Link &link, const QString &remotePath, const QString &localPath, bool &cancelled);

    VtCfg cfg;
    VtClientWindows windows;
    std::stop_source ending;
    const std::unique_ptr<VtVantelLinkPool> pool;
    const std::unique_ptr<VtLinkChoice> links;
    CaptureSeconds captureSeconds;
    const std::unique_ptr<VtEngineMain> engine;
    QThreadPool closings; // of files
};
