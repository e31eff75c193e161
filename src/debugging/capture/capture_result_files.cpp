#include "debugging/capture/capture_result_files.h"

#include "capturetypes/capture_target.h"
#include "capturetypes/vantel_intf.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/system/probe_server.h"
#include "waveviewer/exchange/rsdf_file.h"

#include <QDir>

static constexpr const char *partsOnServer[] = {".rawd", ".sdf", ".rawi"};

/// On the same disk no byte is copied. Gives what went wrong.
static QString BringFile(const QString &source, const QString &destination)
{
    QString reason;
    const bool isBrought = GiveSecondName(source, destination) || CopyFile(source, destination, reason);
    return isBrought ? QString() : QString("Failed to write file '%1'.\n").arg(destination) + reason;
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
    capture.project = project;
    return Note(capture);
}

QString CaptureResultFiles::TakeOwnName(const QString &folder, const char *extension,
                                        const std::function<bool(const QString &)> &take)
{
    for (;; time = QString::number(time.toULongLong() + 1)) {
        const QString name = OwnName(folder + '/' + usualName + extension, time);
        if (take(name) || !QFileInfo(name).isFile()) // who writes there next tells what is wrong with it
            return name;
    }
}

/// Gives what went wrong. The description comes last, and then tells whose the capture is: what lacks that,
/// since the program was killed, is no capture.
QString CaptureResultFiles::BringParts(const QString &source, const QString &destination) const
{
    for (const char *extension : partsOnServer) {
        if (const QString problem = BringFile(source + extension, destination + extension);
            !problem.isEmpty())
            return problem;
    }
    return Describe(destination + ".sdf") ? QString()
                                          : QString("Failed to write file '%1'.").arg(destination + ".rawi");
}

/// All files or none.
QString CaptureResultFiles::MoveToLocalFolder()
{
    const QString source = LocalServerPath().chopped(qsizetype(strlen(".sdf"))), folder = LocalFolder();
    const auto takeForRawFile = [&](const QString &name) {
        return GiveSecondName(source + ".rawd", name) || QFile(name).open(QIODevice::NewOnly);
    };
    arriving = HoldCapture(source + ".sdf"); // on the same disk it is held under its new name from the start
    QString destination, problem;
    RunBesideGuiThread([&] {
        destination = TakeOwnName(folder, ".rawd", takeForRawFile).chopped(qsizetype(strlen(".rawd")));
        arriving = HoldCapture(destination + ".sdf");
        problem = BringParts(source, destination);
        for (const char *extension : partsOnServer)
            QFile::remove((problem.isEmpty() ? source : destination) + extension);
    });
    if (problem.isEmpty())
        return destination + ".sdf";
    log(problem, LogMessage::Error);
    log(QString("Using file '%1'.").arg(LocalServerPath()), LogMessage::Warning);
    return {};
}

QString CaptureResultFiles::MakeReference()
{
    const QString path = TakeOwnName(QFileInfo(project).path(), ".rsdf", [](const QString &name) {
        return QFile(name).open(QIODevice::NewOnly);
    });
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
