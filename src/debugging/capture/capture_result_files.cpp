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

namespace
{

QString ProjectStatus(VolatileKey<QString> key) { return AppVolatileSettings::GetInstance()->Value(key); }

/// One file on its way from the server into the project.
struct Move {
    QString source;
    QString destination;
    bool placed = false;
    QString reason = {}; // the system's, for the step that failed

    QString Staged() const { return destination + ".new"; }

    /// On the same disk no byte is copied. The source stays, so there is nothing to move back.
    bool Stage()
    {
        QFile::remove(Staged());
        std::error_code otherDisk;
        std::filesystem::create_hard_link(QFile(source).filesystemFileName(),
                                          QFile(Staged()).filesystemFileName(), otherDisk);
        return !otherDisk || CopyFile(source, Staged(), reason);
    }
    bool Place()
    {
        QFile file(Staged());
        placed = file.rename(destination);
        reason = file.errorString();
        return placed;
    }

    void Finish() const { QFile::remove(source); }
    void TakeBack() const { QFile::remove(placed ? destination : Staged()); }
};

/// Moves all of them or none, the database last. Gives what went wrong, or an empty text.
QString MoveAll(QList<Move> moves)
{
    QString problem;
    const auto forAll = [&](auto step, const char *failure) {
        for (Move &move : moves) {
            if (problem.isEmpty() && !std::invoke(step, move))
                problem = QString(failure).arg(move.destination) + '\n' + move.reason;
        }
    };
    RunBesideGuiThread([&] { forAll(&Move::Stage, "Failed to write file '%1'."); });
    GiveWay(StoredCapture(moves.last().destination)); // an earlier one may have come back meanwhile
    forAll(&Move::Place, "Failed to write file '%1'.");
    std::ranges::for_each(moves, problem.isEmpty() ? &Move::Finish : &Move::TakeBack);
    return problem;
}

} // namespace

CaptureResultFiles::CaptureResultFiles(const CaptureTarget &target, const QString &outputFolder,
                                       const Captor &captor, int captureUnitIndex, int dataGroupIndex,
                                       VantelIntf *server, bool localServer, Log log)
    : captor(captor), projectFolder(ProjectStatus(VolatileKeys::ProjectFolder)),
      projectName(ProjectStatus(VolatileKeys::ProjectName)),
      database{target.getDeviceSerialNr(),
               outputFolder + '/' + CaptureBaseName(captureUnitIndex, dataGroupIndex) + ".sdf"},
      nameInProject(projectName + '_' + CaptureBaseName(captureUnitIndex, dataGroupIndex)), server(server),
      isLocal(!server || (localServer && QFileInfo(LocalServerPath()).dir().exists())), log(std::move(log))
{
}

std::optional<CaptureResultFiles::Database> CaptureResultFiles::Fetch(bool captureAborted) const
{
    bool exists = false;
    const ZemRes looked = FindDatabase(exists);
    if (!exists) {
        if (!captureAborted && !ZemErrCodes::IsGivenUp(looked))
            log(QString("Failed to read file '%1'.").arg(isLocal ? LocalServerPath() : database.path),
                LogMessage::Error);
        return {};
    }
    const QString referencePath = projectFolder + '/' + nameInProject + ".rsdf";
    RsdfFile reference;
    reference.setFilePath(database.path);
    if (server)
        reference.setCapture(RemoteCapture::Find(database, *server));
    GiveWay(StoredCapture(referencePath)); // an earlier one may have come back meanwhile
    if (QString reason;
        reference.WriteFile(referencePath, &reason) != 0 || !NoteCaptor(referencePath, captor)) {
        log(QString("Failed to write file '%1'.\n").arg(referencePath) + reason, LogMessage::Error);
        return {};
    }

    const std::optional<QString> moved = isLocal ? MoveSdfFileToLocalFolder() : std::nullopt;
    if (!moved)
        return Database{referencePath, true};
    if (!QFile::remove(referencePath))
        log(QString("Failed to delete file '%1'.").arg(referencePath), LogMessage::Warning);
    return Database{*moved, false};
}

ZemRes CaptureResultFiles::FindDatabase(bool &exists) const
{
    if (!isLocal)
        return server->FileExists(database.Name(), exists);
    exists = QFileInfo::exists(LocalServerPath());
    return {};
}

QString CaptureResultFiles::LocalServerPath() const
{
    const QString home = "HOME";
    const QString &path = database.path;
    return path.startsWith(home + '/') ? ProbeServer::HomeFolder() + path.sliced(home.size()) : path;
}

QString CaptureResultFiles::LocalFolder() const
{
    const QString folder = projectFolder + '/' + projectName;
    if (QDir().mkpath(folder))
        return folder;
    log(QString("Failed to create output folder %1.\nFiles will be stored in the project folder %2.")
            .arg(folder, projectFolder),
        LogMessage::Warning);
    return projectFolder;
}

std::optional<QString> CaptureResultFiles::MoveSdfFileToLocalFolder() const
{
    const QString source = LocalServerPath().chopped(qsizetype(strlen(".sdf")));
    const QString destination = LocalFolder() + '/' + nameInProject;
    QList<Move> moves;
    for (const char *extension : {".rawd", ".rawi", ".sdf"})
        moves.append({source + extension, destination + extension});

    QString problem;
    if (NoteCaptor(source + ".sdf", captor))
        problem = MoveAll(moves);
    else
        problem = QString("Failed to write file '%1'.").arg(source + ".rawi");
    if (problem.isEmpty())
        return destination + ".sdf";
    log(problem, LogMessage::Error);
    log(QString("Using file '%1'.").arg(LocalServerPath()), LogMessage::Warning);
    return {};
}
