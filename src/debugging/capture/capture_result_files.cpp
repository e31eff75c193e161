#include "debugging/capture/capture_result_files.h"

#include "capturetypes/capture_target.h"
#include "capturetypes/vantel_intf.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/system/probe_server.h"
#include "waveviewer/exchange/rsdf_file.h"

#include <filesystem>
#include <QDir>

/// Takes the name in one step, and only when no file has it: another window may want it, too. On the same
/// disk no byte is copied. The source stays.
static bool BringFile(const QString &source, const QString &destination, QString &reason,
                      const std::function<void()> &hold)
{
    std::error_code problem;
    std::filesystem::create_hard_link(QFile(source).filesystemFileName(),
                                      QFile(destination).filesystemFileName(), problem);
    if (QFile copy(destination); problem && !copy.open(QIODevice::NewOnly)) {
        reason = copy.errorString();
        return false;
    }
    hold();
    if (!problem || CopyFile(source, destination, reason))
        return true;
    QFile::remove(destination); // a part of it
    return false;
}

CaptureResultFiles::CaptureResultFiles(const CaptureTarget &target, const QString &outputFolder,
                                       const Captor &captor, const QString &baseName, const QString &time,
                                       VantelIntf *server, bool localServer, Log log)
    : captor(captor), time(time),
      project(OpenProjectFile()), database{target.getDeviceSerialNr(),
                                           outputFolder + '/' + baseName + ".sdf"},
      usualName(QFileInfo(project).completeBaseName() + '_' + baseName), server(server),
      isLocal(!server || (localServer && QFileInfo(LocalServerPath()).dir().exists())), log(std::move(log))
{
}

QString CaptureResultFiles::Fetch(bool captureAborted)
{
    bool exists = false;
    const ZemRes looked = FindDatabase(exists);
    if (!exists) {
        if (!captureAborted && !ZemErrCodes::IsGivenUp(looked))
            log(QString("Failed to read file '%1'.").arg(isLocal ? LocalServerPath() : database.path),
                LogMessage::Error);
        return {};
    }
    const QString moved = isLocal ? MoveToLocalFolder() : QString();
    return moved.isEmpty() ? MakeReference() : moved;
}

ZemRes CaptureResultFiles::FindDatabase(bool &exists) const
{
    if (!isLocal)
        return server->FileExists(database.Name(), exists);
    exists = QFileInfo::exists(LocalServerPath());
    return {};
}

QString CaptureResultFiles::LocalServerPath() const { return ProbeServer::FileOnDisk(database.path); }

QString CaptureResultFiles::LocalFolder() const
{
    const QString folder = CaptureFolder(project), projectFolder = QFileInfo(project).path();
    if (folder == projectFolder || !QDir().mkpath(folder))
        log(QString("Failed to create output folder %1.\nFiles will be stored in the project folder %2.")
                .arg(projectFolder + '/' + QFileInfo(project).completeBaseName(), projectFolder),
            LogMessage::Warning);
    return folder;
}

/// Has the capture tell whose it is.
bool CaptureResultFiles::Describe(const QString &file) const
{
    StoredCapture capture(file);
    capture.captor = captor;
    capture.time = time;
    return Note(capture);
}

/// Whether another window has taken the name meanwhile. Then this capture is the later one.
bool CaptureResultFiles::ComesLater(const QString &name)
{
    const bool isTaken = QFileInfo(name).isFile();
    if (isTaken)
        time = QString::number(time.toULongLong() + 1);
    return isTaken;
}

/// All files or none. The description comes last: what lacks it, since the program was killed, is no capture.
QString CaptureResultFiles::MoveToLocalFolder()
{
    const QString source = LocalServerPath().chopped(qsizetype(strlen(".sdf")));
    const QString destination = LocalFolder() + '/' + usualName + '_' + time;
    QString problem;
    if (!Describe(source + ".sdf"))
        problem = QString("Failed to write file '%1'.").arg(source + ".rawi");
    QStringList sources, brought;
    arriving = HoldCapture(source + ".sdf"); // on the same disk it is held under its new name from the start
    const auto hold = [&] { arriving = HoldCapture(destination + ".sdf"); };
    RunBesideGuiThread([&] {
        for (const char *extension : {".rawd", ".sdf", ".rawi"}) {
            if (QString reason;
                problem.isEmpty() && !BringFile(source + extension, destination + extension, reason, hold))
                problem = QString("Failed to write file '%1'.\n").arg(destination + extension) + reason;
            if (!problem.isEmpty())
                return;
            sources += source + extension;
            brought += destination + extension;
        }
    });
    const QStringList &needless = problem.isEmpty() ? sources : brought;
    std::ranges::for_each(needless, [](const QString &file) { QFile::remove(file); });
    if (problem.isEmpty())
        return destination + ".sdf";
    if (brought.isEmpty() && ComesLater(destination + ".rawd"))
        return MoveToLocalFolder();
    log(problem, LogMessage::Error);
    log(QString("Using file '%1'.").arg(LocalServerPath()), LogMessage::Warning);
    return {};
}

QString CaptureResultFiles::MakeReference()
{
    const QString path = QFileInfo(project).path() + '/' + usualName + '_' + time + ".rsdf";
    if (!QFile(path).open(QIODevice::NewOnly) && ComesLater(path))
        return MakeReference();
    RsdfFile reference;
    reference.setDatabase(server ? RemotePath::FromName(server->NameOfCapture(database.Name())) : database);
    QString reason;
    const bool isWritten = reference.WriteFile(path, &reason) == 0;
    arriving = HoldCapture(path);
    if (!isWritten || !Describe(path)) {
        log(QString("Failed to write file '%1'.\n").arg(path) + reason, LogMessage::Error);
        QFile::remove(path);
        return {};
    }
    return path;
}
