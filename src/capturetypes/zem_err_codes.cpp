#include "capturetypes/zem_err_codes.h"

#include "foundation/results/zem_err_codes_base.h"

ZemErrCodes::ZemErrCodes()
{
    const std::pair<Code, const char *> texts[] = {
        {NetworkCfgRead, "Failed to read network configuration file."},
        {NicsFileRead, "File Nics.cfg could not be read."},
        {StubExists, "Stub to gRPC server already exist.."},
        {NotConnected, "Not connected to a Vantel."},
        {SeveralConnected, "Connected to more than one Vantel."},
        {IpChangerConnect, "Failed to connect to the IP management engine."},
        {IpChangerTalk, "Failed to communicate with IP management engine."},
        {IdentityFileMissing, "Server name and serial number file not found."},
        {IdentityFileCorrupted, "Server name and serial number file is corrupted."},
        {RemoveWhileConnected, "Unable to remove a connection while its user is connected."},
        {VantelOffline, "Unable to connect to a Vantel when offline."},
        {VantelNotAccessible, "Unable to connect to a Vantel when not accessible."},
        {AccountsFileInvalid, "The user accounts file is not valid."},
        {UnknownUserName, "Unknown username."},
        {NoSuchAccount, "User account doesn't exists."},
        {UserAdd, "Failed to add the user account."},
        {UserEdit, "Failed to edit the user account."},
        {UserDelete, "Failed to delete the user account."},
        {PasswordChange, "Failed to change the password."},
        {AdministratorRequired, "Administrator credentials are required."},
        {SessionInUse, "Another user is already connected to the session."},
        {UnitLinkNotFound, "Failed to find unit link configuration."},
        {VantelConnect, "Failed to connect to the Vantel."},
        {VantelDisconnect, "Failed to cleanly disconnect from the Vantel."},
        {SessionConnect, "Failed to connect to the session."},
        {SessionReconnect, "Failed to reconnect to the session."},
        {SessionDisconnect, "Failed to cleanly disconnect from the session."},
        {UsersRead, "Failed to read the users information."},
        {SessionCountRead, "Failed to read the sessions count."},
        {SessionsRead, "Failed to read sessions information."},
        {SessionUpdate, "Failed to update session information."},
        {MemoryAllocation, "Failed to change the memory allocation."},
        {SessionNewUuid, "Failed to get a new session UUID."},
        {SessionNotFunctional, "The session does not seem to be functional."},
        {NoLinkToLogicalUnit, "No valid link to the logical unit."},
        {RawInfoRead, "Failed to read raw data info file."},
        {RawInfoInvalid, "Raw data info file is not valid."},
        {OutputFolderCreate, "Failed to create output folder."},
        {RawSamplesOpen, "Failed to open raw sample file."},
        {RawSamplesSize, "Invalid raw sample file size."},
        {RawSamplesRead, "Failed to read from raw sample file."},
        {RequestRefused, "The Vantel refused the request."},
        {IrqChannelsUsed, "All IRQ channels from Vantel to Client are used."},
        {VersionRead, "Failed to read the Vantel version."},
        {VersionNotImplemented, "Vantel version API not implemented on the Vantel."},
        {VersionMismatch, "Vantel version is not mathing the Vantel Client version."},
        {Network, "Network communication error."},
        {TransferSize, "gRPC maximum transfer size exceeded."},
        {ChannelCreate, "Failed to create gRPC channel."},
        {Ping, "Failed to ping the Vantel."},
        {ProjectStreaming, "Project file streaming not supported on Vantel"},
        {CfgOpenForWrite, "Configuration file failed to open for write."},
        {CfgOpenForRead, "Configuration file failed to open for read."},
        {MemoryCfgOpenForWrite, "Failed to open memory configuration file for write."},
        {MemoryCfgWrite, "Failed to write to memory configuration file."},
        {MemoryCfgOpenForRead, "Failed to open memory configuration file for read."},
        {MemoryCfgInvalid, "Memory configuration file is invalid."},
        {MemoryCfgMismatch, "Memory configuration file mismatch."},
        {MmrAccess, "MMR access failed."},
        {CaptureConfigWrite, "Failed to write the capture configuration."},
        {CaptureStart, "Failed to start capture."},
        {CaptureStop, "Failed to stop capture."},
        {CaptureDelete, "Failed to delete capture."},
        {CaptureStateRead, "Failed to read capture state."},
        {UpdateFileMissing, "System update file not found."},
        {UpdateFileUnreadable, "System update file is not readable."},
        {SystemUpdate, "System update failed."},
        {FolderInfo, "Failed to read the folder."},
        {FileDownload, "Failed to download file."},
        {FileDownloadAbort, "Failed to abort the download."},
        {FileRemove, "Failed to remove file."},
    };
    for (const auto &[code, text] : texts)
        ZemErrCodesBase::GetInstance()->AddText(code, text);
}

const ZemErrCodes *ZemErrCodes::GetInstance()
{
    static const ZemErrCodes codes;
    return &codes;
}

QString ZemErrCodes::Text(qint32 code, const QString &textWhenUnknown) const
{
    return ZemErrCodesBase::GetInstance()->Text(code, textWhenUnknown);
}

ZemRes ZemErrCodes::Failure(qint32 code) { return Failure(code, GetInstance()->Text(code)); }

ZemRes ZemErrCodes::Failure(qint32 code, const QString &text, bool showDialog)
{
    const QString digits = QString("%1").arg(quint32(code), 8, 16, QChar('0'));
    return PlainFailure(code, QString("%1 (ERROR : 0x%2)").arg(text, digits), showDialog);
}

ZemRes ZemErrCodes::PlainFailure(qint32 code, const QString &text, bool showDialog)
{
    ZemRes result;
    result.AddErr(code, text, ZemResErr::Error, false, showDialog);
    return result;
}

static const char givenUp[] = "Gave up waiting for the answer.";

ZemRes ZemErrCodes::GivenUp()
{
    ZemRes result;
    result.AddErr(Network, givenUp, ZemResErr::Error, true, true);
    return result;
}

bool ZemErrCodes::IsGivenUp(const ZemRes &result)
{
    return result.ErrCount() == 1 && result.ErrAt(0).getErrMsg() == givenUp;
}
