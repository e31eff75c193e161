#include "config/capture_files.h"

#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"

#include <fcntl.h>
#include <filesystem>
#include <map>
#include <mutex>
#include <QDir>
#include <QXmlStreamReader>
#include <ranges>
#include <sys/file.h>

namespace
{
/// As attributes of the description's root element.
void VisitNotes(auto &capture, auto note)
{
    note("Core", capture.captor.core);
    note("CaptureUnit", capture.captor.captureUnit);
    note("DataGroup", capture.captor.dataGroup);
    note("Time", capture.time);
    note("Outdated", capture.lastFailure);
    note("Name", capture.name);
}

QString WithExtension(const QString &file, const char *extension)
{
    return file.first(file.lastIndexOf('.') + 1) + extension;
}

QString DescriptionOf(const QString &file)
{
    return file.endsWith(".rsdf") ? file : WithExtension(file, "rawi");
}

std::filesystem::path OnDisk(const QString &file) { return QFile(file).filesystemFileName(); }

bool AreSame(const QString &file, const QString &other)
{
    std::error_code missing;
    return std::filesystem::equivalent(OnDisk(file), OnDisk(other), missing);
}

/// What else has the usual name stays. Gives what went wrong.
QString RemoveLink(const QString &usual)
{
    QFile link(usual);
    return !QFileInfo(usual).isSymLink() || link.remove() ? QString() : link.errorString();
}

/// The usual name leads to the former file until it leads to this one, or nowhere. Gives what went wrong.
std::error_code LinkUsualName(const QString &part)
{
    const QString usual = UsualName(part), link = TemporaryName(usual);
    const QFileInfo former(usual);
    if (former.exists() && !former.isSymLink() && !AreSame(usual, part))
        return std::make_error_code(std::errc::file_exists);
    std::error_code problem;
    std::filesystem::create_symlink(OnDisk(QFileInfo(part).fileName()), OnDisk(link), problem);
    if (!problem)
        std::filesystem::rename(OnDisk(link), OnDisk(usual), problem);
    if (problem)
        RemoveLink(usual);
    return problem;
}

/// Not to the layout: the viewer would write that of another file through the link.
void LinkParts(const QString &capture)
{
    const QStringList parts = FilesOfCapture(capture);
    for (const QString &part : parts | std::views::reverse) {
        if (part == LayoutOf(capture) || part == UsualName(part) || !QFile::exists(part))
            continue;
        const std::error_code problem = LinkUsualName(part);
        if (part == capture && !AreSame(UsualName(part), part))
            emit UserFeedback::GetInstance()->ShowLogMessage(
                QString("'%1' doesn't lead to the last capture, which is '%2': %3.")
                    .arg(UsualName(part), part, QString::fromStdString(problem.message())),
                LogMessage::Warning);
    }
}

void RemoveLinks(const QString &usual)
{
    for (const QString &part : FilesOfCapture(usual)) {
        if (const QString problem = RemoveLink(part); part == usual && !problem.isEmpty())
            emit UserFeedback::GetInstance()->ShowLogMessage(
                QString("'%1' doesn't lead to the last capture, and can't be removed: %2.")
                    .arg(usual, problem),
                LogMessage::Warning);
    }
}

/// The raw file gets its one last: when the program is killed before that, the capture isn't there yet.
bool GiveSecondNames(const QString &capture, const QString &name)
{
    const QStringList parts = FilesOfCapture(capture), names = FilesOfCapture(name);
    for (qsizetype i = parts.size() - 1; i >= 0; --i) {
        if (QFile::exists(parts[i]) && !GiveSecondName(parts[i], names[i]))
            return false;
    }
    return true;
}
} // namespace

Captor::Captor(const CoreId &core, const Identity &captureUnit, const Identity &dataGroup)
    : core(core.uuid.toString(QUuid::WithoutBraces)), captureUnit(captureUnit.Text()),
      dataGroup(dataGroup.Text())
{
    if (core.ecoId != 0)
        this->core += '_' + QString::number(core.ecoId);
}

StoredCapture::StoredCapture(const QString &file) : file(file)
{
    QFile description(DescriptionOf(file));
    QXmlStreamReader xml(&description);
    if (description.open(QIODevice::ReadOnly))
        xml.readNextStartElement();
    VisitNotes(*this,
               [&](const char *name, QString &value) { value = xml.attributes().value(name).toString(); });
    if (time.isEmpty()) // of a former version
        time = CaptureTime(QFileInfo(file).lastModified());
}

bool StoredCapture::HasNotedName() const { return name == QFileInfo(file).completeBaseName(); }

QString CaptureFolder(const QString &project)
{
    const QFileInfo file(project), folder(file.path() + '/' + file.completeBaseName());
    return folder.exists() && !folder.isDir() ? file.path() : folder.filePath();
}

QString NameInProject(const QString &capture, const QString &project)
{
    const QFileInfo file(project);
    const QString folder = capture.endsWith(".rsdf") ? file.path() : CaptureFolder(project);
    return folder + '/' + file.completeBaseName() + capture.sliced(capture.lastIndexOf("_cu"));
}

/// By what comes first of a capture. The folder of one project may be the capture folder of another.
QList<StoredCapture> CapturesOf(const QString &project)
{
    QList<StoredCapture> captures;
    for (const auto &[folder, pattern] :
         {std::pair(CaptureFolder(project), "*.rawd"), std::pair(QFileInfo(project).path(), "*.rsdf")}) {
        for (const QString &found : QDir(folder).entryList({pattern}, QDir::Files | QDir::NoSymLinks)) {
            const QString file = folder + '/' + QString(found).replace(".rawd", ".sdf");
            if (!PlaceOf(file).isEmpty() && NameInProject(file, project) == file)
                captures += StoredCapture(file);
        }
    }
    return captures;
}

QList<StoredCapture> CapturesOfFormerName(const QString &project)
{
    const QString folder = CaptureFolder(project);
    if (folder == QFileInfo(project).path()) // where other projects may have theirs
        return {};
    QList<StoredCapture> captures;
    for (const QString &raw : QDir(folder).entryList({"*.rawd"}, QDir::Files | QDir::NoSymLinks)) {
        const StoredCapture capture(folder + '/' + WithExtension(raw, "sdf"));
        if (capture.HasNotedName())
            captures += capture;
    }
    return captures;
}

QStringList FilesOfCapture(const QString &file)
{
    if (file.endsWith(".rsdf"))
        return {file};
    return {WithExtension(file, "rawd"), WithExtension(file, "cfg"), file, WithExtension(file, "rawi")};
}

void RemoveCapture(const QString &file)
{
    const QStringList parts = FilesOfCapture(file);
    for (const QString &part : parts | std::views::reverse)
        QFile::remove(part);
}

bool GiveSecondName(const QString &file, const QString &name)
{
    std::error_code problem;
    std::filesystem::create_hard_link(OnDisk(file), OnDisk(name), problem);
    return !problem || AreSame(file, name);
}

QString LayoutOf(const QString &capture)
{
    return capture.endsWith(".sdf") ? WithExtension(capture, "cfg") : QString();
}

bool Note(StoredCapture capture)
{
    capture.name = QFileInfo(capture.file).completeBaseName();
    // Who refers to a reference holds the file itself, so that one mustn't be replaced.
    const bool isHeld = capture.file.endsWith(".rsdf");
    QFile file(DescriptionOf(capture.file));
    if (!file.open(isHeld ? QIODevice::ReadWrite | QIODevice::Unbuffered : QIODevice::ReadOnly))
        return false;
    QString text = QString::fromUtf8(file.readAll());
    static const QRegularExpression root(R"(<[A-Za-z][\w.:-]*([^>]*))");
    const QRegularExpressionMatch match = root.match(text);
    if (!match.hasMatch())
        return false;
    QString attributes = match.captured(1);
    VisitNotes(capture, [&](const QString &name, const QString &value) {
        attributes.remove(QRegularExpression(' ' + name + R"(="[^"]*")"));
        if (!value.isEmpty())
            attributes.prepend(QString(R"( %1="%2")").arg(name, value.toHtmlEscaped()));
    });
    text.replace(match.capturedStart(1), match.capturedLength(1), attributes);
    const QByteArray noted = text.toUtf8();
    if (!isHeld)
        return ReplaceFile(file.fileName(), noted);
    return file.seek(0) && file.write(noted) == noted.size() && file.resize(noted.size());
}

void LinkUsualNames(const QString &project, const QString &capture)
{
    LinkParts(capture);
    // The one before it may lie on an appliance, and this one here, or the other way round.
    const char *const other = capture.endsWith(".rsdf") ? "sdf" : "rsdf";
    RemoveLinks(NameInProject(WithExtension(UsualName(capture), other), project));
}

void UnlinkUsualNames(const QString &project, const QString &place)
{
    for (const char *extension : {".sdf", ".rsdf"})
        RemoveLinks(NameInProject('_' + place + extension, project));
}

QString BehindLink(const QString &path)
{
    const QFileInfo target(QFileInfo(path).symLinkTarget());
    const bool isUsualName = target.exists() && UsualName(target.fileName()) == QFileInfo(path).fileName();
    return isUsualName ? target.filePath() : path;
}

QString GiveOwnName(const QString &capture, const QString &project)
{
    const StoredCapture stored(capture);
    QString own = NameInProject(capture, project);
    const QString usual = UsualName(own);
    if (own == usual)
        own = OwnName(usual, stored.time);
    if (own == capture || UsualName(own) != usual) // what was left of one has no time
        return capture;
    const QString raw = FilesOfCapture(capture).first();
    const auto isTaken = [&] { // somebody may have copied the folder, and got files for links
        const QString other = FilesOfCapture(own).first();
        return QFile::exists(other) && !AreSame(raw, other);
    };
    for (quint64 time = stored.time.toULongLong() + 1; isTaken(); ++time)
        own = OwnName(usual, QString::number(time));

    const bool isLast = AreSame(UsualName(capture), capture);
    if (!GiveSecondNames(capture, own))
        return capture;
    if (isLast)
        LinkParts(own);
    if (capture != usual) {
        if (isLast)
            RemoveLinks(UsualName(capture));
        RemoveCapture(capture);
    } else if (const QString layout = LayoutOf(capture); !layout.isEmpty()) {
        QFile::remove(layout); // the other parts are links now
    }
    return own;
}

/// The file stays the same as long as the capture is there. All who refer to it share one handle, which has a
/// high number: however many there are, the program can open other files.
std::shared_ptr<QFile> HoldCapture(const QString &capture)
{
    constexpr int leftToOthers = 512; // of the 1024 that a program may usually have open
    static std::mutex mutex;
    static std::map<QString, std::weak_ptr<QFile>> all;
    const std::lock_guard lock(mutex);
    std::erase_if(all, [](const auto &held) { return held.second.expired(); });
    const QString path = QFileInfo(FilesOfCapture(capture).first()).canonicalFilePath(); // links may turn
    if (path.isEmpty())
        return {};
    std::shared_ptr<QFile> file = all[path].lock();
    if (!file) {
        all[path] = file = std::make_shared<QFile>();
        QFile opened(path);
        const int handle =
            opened.open(QIODevice::ReadOnly) ? fcntl(opened.handle(), F_DUPFD_CLOEXEC, leftToOthers) : -1;
        if (handle >= 0 && file->open(handle, QIODevice::ReadOnly, QFile::AutoCloseHandle))
            flock(handle, LOCK_SH); // another window may just ask whether it is held
    }
    return file;
}

bool IsHeld(const QString &capture)
{
    QFile file(FilesOfCapture(capture).first()); // on a network drive only who may write can ask
    return file.exists() &&
           !(file.open(QIODevice::ReadWrite) && flock(file.handle(), LOCK_EX | LOCK_NB) == 0);
}
