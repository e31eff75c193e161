#include "applianceclient/director/vt_su.h"

#include "applianceclient/director/director_channel.h"
#include "capturetypes/zem_err_codes.h"

#include <QFile>

ZemRes VtSu::Run(const QHostAddress &address, const QString &fileName, bool dryRun, std::stop_token cancel)
{
    DirectorChannel director(address, cancel);
    ZemRes result = director.Ping();
    if (!result.HasError())
        result += SendUpdate(director, fileName, dryRun);
    if (result.HasError())
        emit Feedback(result.getErrMsgs(false), ZemLog::CriticalError);
    return result;
}

ZemRes VtSu::SendUpdate(DirectorChannel &director, const QString &fileName, bool dryRun)
{
    QFile package(fileName);
    if (!package.exists())
        return ZemErrCodes::PlainFailure(ZemErrCodes::UpdateFileMissing,
                                         tr("System update file \"%1\" not found.").arg(fileName));
    if (!package.open(QIODevice::ReadOnly))
        return ZemErrCodes::PlainFailure(ZemErrCodes::UpdateFileUnreadable,
                                         tr("System update file \"%1\" is not readable.").arg(fileName));
    emit Feedback(tr("Sending update file to Vantel..."), ZemLog::Info);
    return director.SystemUpdate(
        package, dryRun, [this](const QString &line, ZemLog::MessageType type) { emit Feedback(line, type); },
        [this] {
            emit FileSent(); // first, so that whoever reads the line can rely on it
            emit Feedback(tr("Update file sent."), ZemLog::Info);
        });
}
