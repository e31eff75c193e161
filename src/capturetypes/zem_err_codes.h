#pragma once

#include "foundation/results/zem_res.h"

/// The error codes of the appliance (0x8...) and of its client (0x9...), with their texts.
///
/// Seven of the numbers mean something else elsewhere: 0x80010001 to 0x80010005 in MessageCode, 0x80000001 in
/// ExImFileIntf::Result, and 0x90090004 in ExportSdf.
class ZemErrCodes
{
public:
    enum Code : qint32 {
        NetworkCfgRead = qint32(0x80000001),
        NicsFileRead = qint32(0x80000005),
        StubExists = qint32(0x8000000a),
        NotConnected = qint32(0x8000000f),
        SeveralConnected = qint32(0x80000010),
        IpChangerConnect = qint32(0x80001001),
        IpChangerTalk = qint32(0x80001002),
        IdentityFileMissing = qint32(0x80010001),
        IdentityFileCorrupted = qint32(0x80010002),
        RemoveWhileConnected = qint32(0x80010003),
        VantelOffline = qint32(0x80010004),
        VantelNotAccessible = qint32(0x80010005),
        AccountsFileInvalid = qint32(0x80020005),
        UnknownUserName = qint32(0x80020007),
        NoSuchAccount = qint32(0x8002000b),
        UserAdd = qint32(0x8002000d),
        UserEdit = qint32(0x8002000e),
        UserDelete = qint32(0x8002000f),
        PasswordChange = qint32(0x80020010),
        AdministratorRequired = qint32(0x80020011),
        SessionInUse = qint32(0x80030019),
        UnitLinkNotFound = qint32(0x8003002c),
        VantelConnect = qint32(0x8003002e),
        VantelDisconnect = qint32(0x8003002f),
        SessionConnect = qint32(0x80030030),
        SessionReconnect = qint32(0x80030031),
        SessionDisconnect = qint32(0x80030032),
        UsersRead = qint32(0x80030033),
        SessionCountRead = qint32(0x80030034),
        SessionsRead = qint32(0x80030035),
        SessionUpdate = qint32(0x80030036),
        MemoryAllocation = qint32(0x80030038),
        SessionNewUuid = qint32(0x80030045),
        SessionNotFunctional = qint32(0x80030048),
        NoLinkToLogicalUnit = qint32(0x80040004),
        RawInfoRead = qint32(0x80040009),
        RawInfoInvalid = qint32(0x8004000a),
        OutputFolderCreate = qint32(0x80050001),
        RawSamplesOpen = qint32(0x80050003),
        RawSamplesSize = qint32(0x80050004),
        RawSamplesRead = qint32(0x80050005),
        RequestRefused = qint32(0x80060001),
        IrqChannelsUsed = qint32(0x90000005),
        VersionRead = qint32(0x90000007),
        VersionNotImplemented = qint32(0x90000008),
        VersionMismatch = qint32(0x90000009),
        Network = qint32(0x90010001),
        TransferSize = qint32(0x90010002),
        ChannelCreate = qint32(0x90010003),
        Ping = qint32(0x90010004),
        ProjectStreaming = qint32(0x90010007),
        CfgOpenForWrite = qint32(0x90020001),
        CfgOpenForRead = qint32(0x90020002),
        MemoryCfgOpenForWrite = qint32(0x90020003),
        MemoryCfgWrite = qint32(0x90020004),
        MemoryCfgOpenForRead = qint32(0x90020005),
        MemoryCfgInvalid = qint32(0x90020006),
        MemoryCfgMismatch = qint32(0x90020007),
        MmrAccess = qint32(0x90040001),
        CaptureConfigWrite = qint32(0x90050009),
        CaptureStart = qint32(0x9005000b),
        CaptureStop = qint32(0x9005000c),
        CaptureDelete = qint32(0x9005000d),
        CaptureStateRead = qint32(0x9005000e),
        CaptureReplaced = qint32(0x9005000f),
        UpdateFileMissing = qint32(0x90070001),
        UpdateFileUnreadable = qint32(0x90070002),
        SystemUpdate = qint32(0x90070005),
        FolderInfo = qint32(0x90090001),
        FileDownload = qint32(0x90090002),
        FileDownloadAbort = qint32(0x90090003),
        FileRemove = qint32(0x90090004),
    };

    /// The text of CaptureReplaced, with the name of the file.
    static constexpr char captureReplaced[] =
        QT_TR_NOOP("The waves of '%1' are gone: a later capture has replaced them.");

    static const ZemErrCodes *GetInstance();
    QString Text(qint32 code, const QString &textWhenUnknown = "Unkown error.") const;

    /// One Error entry with the code's own text, followed by the code.
    static ZemRes Failure(qint32 code);
    /// One Error entry with this text, followed by the code.
    static ZemRes Failure(qint32 code, const QString &text, bool showDialog = false);
    /// One Error entry with this text as it stands.
    static ZemRes PlainFailure(qint32 code, const QString &text, bool showDialog = false);
    /// What stands in place of the errors of calls that the user cut off, and has been told of.
    static ZemRes GivenUp();
    static bool IsGivenUp(const ZemRes &result);

private:
    ZemErrCodes();
};

// In a program that includes this file anywhere, results know the texts before main begins.
inline const ZemErrCodes *const zemErrCodes = ZemErrCodes::GetInstance();
