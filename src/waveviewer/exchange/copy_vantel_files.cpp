#include "waveviewer/exchange/copy_vantel_files.h"

#include "capturetypes/vantel_intf.h"
#include "foundation/files/replace_file.h"
#include "foundation/widgets/zem_msg_box.h"
#include "wavefiles/inflate_buffer.h"

#include <QFileInfo>
#include <QSaveFile>

static ZemRes Failure(const QString &text)
{
    ZemRes result;
    result.AddErr(-1, text, ZemResErr::Error, false, true);
    return result;
}

static ZemRes NotWritten(QSaveFile &file)
{
    return Failure(
        CopyVantelFiles::tr("Failed to write file %1: %2.").arg(file.fileName(), WriteError(file)));
}

QList<CopyVantelFiles::File> CopyVantelFiles::RawFiles(const QString &database, const QString &folder)
{
    const QFileInfo info(database);
    QList<File> files;
    for (const char *suffix : {".rawd", ".rawi", ".rawt"}) {
        const QString name = info.completeBaseName() + suffix;
        files.append({info.path() + '/' + name, folder + '/' + name});
    }
    return files;
}

int CopyVantelFiles::Exec()
{
    ZemRes result;
    Run([&] { result = CopyAll(); });
    if (!result.HasError())
        return 0;
    problem = result.getErrMsgs(true);
    ZemMsgBox::critical(nullptr, tr("Export Error"), problem);
    return -1;
}

void CopyVantelFiles::Abort()
{
    ExchangeJob::Abort();
    vantelIntf->StreamFileAbort();
}

ZemRes CopyVantelFiles::CopyAll()
{
    std::vector<std::unique_ptr<QSaveFile>> copies;
    for (const File &file : files) {
        const auto filesBefore = int(copies.size());
        copies.push_back(std::make_unique<QSaveFile>(file.destination));
        const ZemRes result = Copy(file, *copies.back(), filesBefore);
        if (result.HasError() || abortRequested)
            return result;
    }
    for (const std::unique_ptr<QSaveFile> &copy : copies)
        if (!copy->commit())
            return NotWritten(*copy);
    return {};
}

ZemRes CopyVantelFiles::Copy(const File &file, QSaveFile &copy, int filesBefore)
{
    if (!copy.open(QIODevice::WriteOnly))
        return Failure(tr("Failed to open destination file '%1'.").arg(file.destination));

    ZemRes result;
    QByteArray content;
    bool stopping = false;
    const ZemRes streamed =
        vantelIntf->StreamFile(file.source, [&](QByteArrayView chunk, int progress, bool) {
            if (stopping)
                return;
            result = InflateBuffer(chunk, content);
            if (!result.HasError() && copy.write(content) != content.size())
                result = NotWritten(copy);
            // An abort before the stream began stopped nothing.
            stopping = result.HasError() || abortRequested;
            if (stopping)
                vantelIntf->StreamFileAbort();
            emit Progress(double(100 * filesBefore + progress) / double(files.size()));
        });
    if (!result.HasError() && !copy.flush())
        result = NotWritten(copy);
    return result.HasError() || abortRequested ? result : database.Told(streamed);
}
