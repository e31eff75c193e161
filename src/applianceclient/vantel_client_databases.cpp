// Bus edits and exports that the appliance makes in its signal databases.

#include "applianceclient/explained.h"
#include "applianceclient/links/vt_link_choice.h"
#include "applianceclient/vantel_client.h"
#include "foundation/export_choices.h"

#include <cstdio>
#include <DovGrpc.pb.h>
#include <QFileInfo>
#include <QTemporaryDir>

using Transfer = VtLinkChoice::Transfer;
using ExportRequest = dovGrpc::SdfExportRequest;

ZemRes VantelClient::SdfCreateBus(const QString &database, const QList<int> &sourceIds, int &busId,
                                  const QString &busName, Percent *progress)
{
    return OnFile(database, [&](const Link &link, const QString &path) {
        return link->SdfCreateBus(path, sourceIds, busId, busName, progress);
    });
}

ZemRes VantelClient::SdfExpandBus(const QString &database, int busId, QList<int> &bitIds, Percent *progress)
{
    return OnFile(database, [&](const Link &link, const QString &path) {
        return link->SdfExpandBus(path, busId, bitIds, progress);
    });
}

ZemRes VantelClient::SdfSwapBus(const QString &database, int busId, int &swappedId, Percent *progress)
{
    return OnFile(database, [&](const Link &link, const QString &path) {
        return link->SdfSwapBus(path, busId, swappedId, progress);
    });
}

// The appliance has lists of its own.

static int ToWire(ExportFileFormat format)
{
    switch (format) {
    case ExportFileFormat::Csv:
        return ExportRequest::Csv;
    case ExportFileFormat::CsvTransitions:
        return ExportRequest::CsvDiff;
    case ExportFileFormat::Vcd:
        return ExportRequest::Vcd;
    case ExportFileFormat::RawFiles: // these two are downloaded as they are
    case ExportFileFormat::SdfCopy:
    case ExportFileFormat::FormatCount:
        break;
    }
    return ExportRequest::Bin; // which it refuses
}

static int ToWire(ExportRadix radix)
{
    switch (radix) {
    case ExportRadix::Binary:
        return ExportRequest::Binary;
    case ExportRadix::Hexadecimal:
        return ExportRequest::Hexadecimal;
    case ExportRadix::Unsigned:
        return ExportRequest::UnsignedInteger;
    case ExportRadix::TwosComplement:
        return ExportRequest::TwosComplement;
    case ExportRadix::SignBit:
        return ExportRequest::SignBit;
    case ExportRadix::RadixCount:
        break;
    }
    return ExportRequest::Binary;
}

ZemRes VantelClient::SdfExport(const QString &database, const QString &destination, ExportRangeType rangeType,
                               const QString &ranges, ExportSignals signalChoice, const QList<int> &signalIds,
                               ExportFileFormat format, ExportRadix radix, bool *aborted)
{
    return OnFile(database, [&](const Link &link, const QString &path) {
        QString output;
        bool cancelled = false;
        ZemRes result = links->During(Transfer::Export, link, [&] {
            return link->SdfExport(path, int(rangeType), ranges, int(signalChoice), signalIds, ToWire(format),
                                   ToWire(radix), output, &cancelled);
        });
        if (!result.HasError() && !cancelled) {
            const QString suffix = QFileInfo(output).suffix();
            const bool fits = suffix.isEmpty() || QFileInfo(destination).suffix() == suffix;
            result += CopyFile(link, output, fits ? destination : destination + '.' + suffix, cancelled);
        }
        if (!output.isEmpty())
            link->RemoveFile(output); // a file that stays behind there doesn't spoil the export
        if (aborted)
            *aborted = cancelled;
        return result;
    });
}

ZemRes VantelClient::SdfExportAbort()
{
    if (const Link copying = links->Running(Transfer::ExportCopy))
        return copying->DownloadFileAbort();
    const Link exporting = links->Running(Transfer::Export);
    return exporting ? exporting->SdfExportAbort() : ZemRes();
}

ZemRes VantelClient::CopyFileFromVantelWithProgress(const QString &remotePath, const QString &localPath,
                                                    bool *aborted)
{
    bool cancelled = false;
    const ZemRes result = OnFile(remotePath, [&](const Link &link, const QString &path) {
        return CopyFile(link, path, localPath, cancelled);
    });
    if (aborted)
        *aborted = cancelled;
    return result;
}

static ZemRes WriteFailure(const QString &path)
{
    return ZemErrCodes::Failure(ZemErrCodes::FileDownload,
                                VantelClient::tr("Failed to write file %1.").arg(path));
}

/// In one step. Where the destination won't go, the file gets a free name beside it.
static ZemRes MoveOver(const QString &file, const QString &destination)
{
    if (std::rename(QFile::encodeName(file), QFile::encodeName(destination)) == 0)
        return {};
    const QFileInfo taken(destination);
    QString free;
    for (int i = 1; free.isEmpty() || QFileInfo::exists(free); ++i)
        free = taken.dir().filePath(
            QString("%1_%2.%3").arg(taken.completeBaseName(), QString::number(i), taken.suffix()));
    if (!QFile::rename(file, free))
        return WriteFailure(destination);
    ZemRes result;
    result.AddErr(
        ZemErrCodes::FileRemove,
        VantelClient::tr("Failed to delete target file %1.\nThe new file is %2.").arg(destination, free),
        ZemResErr::Warning, false, true);
    return result;
}

ZemRes VantelClient::CopyFile(const Link &link, const QString &remotePath, const QString &localPath,
                              bool &cancelled)
{
    if (!link->getCfg())
        return ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    // The download has the remote name, which may be that of a file of the user's.
    const QTemporaryDir folder(QFileInfo(localPath).dir().filePath(".download-XXXXXX"));
    if (!folder.isValid())
        return WriteFailure(localPath);

    ZemRes result = links->During(Transfer::ExportCopy, link, [&] {
        if (!windows.copyWithProgress)
            return Explained(link->DownloadFile(remotePath, folder.path(), false, &cancelled),
                             ZemErrCodes::FileDownload);
        ZemRes shown;
        cancelled = true; // unless the window opens
        ShowWindow([&] {
            cancelled = false;
            shown = windows.copyWithProgress(link->getCfg(), remotePath, folder.path(), cancelled);
        });
        return shown;
    });
    if (result.HasError() || cancelled)
        return result;

    const QFileInfoList files = QDir(folder.path()).entryInfoList(QDir::Files | QDir::Hidden);
    cancelled = files.isEmpty(); // a download ends well without a file only when it was aborted
    return cancelled ? result : result += MoveOver(files.first().filePath(), localPath);
}
