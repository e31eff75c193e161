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
    note("Project", capture.project);
    note("Archived", capture.archived);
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

/// Has the usual name lead to this file, or nowhere. What else has the name stays.
void LeadTo(const QString &usual, const QString &file = {})
{
    std::error_code problem;
    if (QFileInfo(usual).isSymLink())
        std::filesystem::remove(OnDisk(usual), problem);
    if (!problem && !file.isEmpty())
        std::filesystem::create_symlink(OnDisk(QFileInfo(file).fileName()), OnDisk(usual), problem);
    if (problem && usual.endsWith("sdf"))
        emit UserFeedback::GetInstance()->ShowLogMessage(
            QString("'%1' doesn't lead to the last capture: %2.")
                .arg(usual, QString::fromStdString(problem.message())),
            LogMessage::Warning);
}

/// Where the project has such files.
QString PlaceIn(const QString &project, const QString &capture)
{
    return capture.endsWith(".rsdf") ? QFileInfo(project).path() : CaptureFolder(project);
}

/// The project that has made it. When that has gone from there, the one whose folder has it now, but for one
/// that is a link.
QString OwnerOf(const StoredCapture &capture)
{
    const QFileInfo folder(QFileInfo(capture.file).path());
    for (const QString &owner : {capture.project, folder.canonicalFilePath() + ".vpf"}) {
        if (QFile::exists(owner) && AreSame(PlaceIn(owner, capture.file), folder.filePath()))
            return owner;
    }
    return {};
}

bool IsCopyByHand(const StoredCapture &capture)
{
    const QString given = QFileInfo(capture.project).completeBaseName() + "_cu";
    return !capture.project.isEmpty() && !QFileInfo(capture.file).fileName().startsWith(given);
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

QString CaptureFolder(const QString &project)
{
    const QFileInfo file(project), folder(file.path() + '/' + file.completeBaseName());
    return folder.exists() && !folder.isDir() ? file.path() : folder.filePath();
}

QString NameInProject(const QString &capture, const QString &project)
{
    return PlaceIn(project, capture) + '/' + QFileInfo(project).completeBaseName() +
           capture.sliced(capture.lastIndexOf("_cu"));
}

QList<StoredCapture> CapturesIn(const QSet<QString> &folders, const QString &project)
{
    QList<StoredCapture> captures;
    for (const QString &folder : folders) {
        for (const QString &found : QDir(folder).entryList({"*.rawd", "*.rsdf"}, // what comes first of each
                                                           QDir::Files | QDir::Hidden | QDir::NoSymLinks)) {
            const StoredCapture capture(folder + '/' + QString(found).replace(".rawd", ".sdf"));
            const QString owner = OwnerOf(capture);
            if (!PlaceOf(capture.file).isEmpty() && !IsCopyByHand(capture) &&
                (owner.isEmpty() || AreSame(owner, project)))
                captures += capture;
        }
    }
    std::ranges::sort(captures, {}, &StoredCapture::time);
    return captures;
}

bool IsOwn(const StoredCapture &capture, const QString &project)
{
    const bool isOfOther = QFile::exists(capture.project) && !AreSame(capture.project, project);
    return !isOfOther && AreSame(OwnerOf(capture), project);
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
    for (const QString &part : parts | std::views::reverse) {
        QFile::remove(part);
        if (!QFile::exists(UsualName(part)))
            LeadTo(UsualName(part));
    }
    QString setAside = WithExtension(file, "cfg.old");
    for (int i = 2; QFile::remove(setAside); ++i)
        setAside = WithExtension(file, "cfg.old") + QString::number(i);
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

bool Note(const StoredCapture &capture)
{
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

/// Not to the layout: the viewer would write that of another file through the link.
void LinkUsualNames(const QString &project, const QString &capture)
{
    // The one before it may lie on an appliance, and this one here, or the other way round.
    UnlinkUsualNames(project, PlaceOf(capture));
    const QStringList parts = FilesOfCapture(capture);
    for (const QString &part : parts | std::views::reverse) {
        if (part != LayoutOf(capture) && part != UsualName(part) && QFile::exists(part))
            LeadTo(UsualName(part), part);
    }
}

void UnlinkUsualNames(const QString &project, const QString &place)
{
    for (const char *extension : {".sdf", ".rsdf"}) {
        for (const QString &part : FilesOfCapture(NameInProject('_' + place + extension, project)))
            LeadTo(part);
    }
}

QString BehindLink(const QString &path)
{
    const QFileInfo target(QFileInfo(path).symLinkTarget());
    const bool isUsualName = target.exists() && UsualName(target.fileName()) == QFileInfo(path).fileName();
    return isUsualName ? target.filePath() : path;
}

QString FreeName(const QString &usual, const QString &time)
{
    quint64 free = time.toULongLong();
    while (QFile::exists(OwnName(usual, QString::number(free))))
        ++free;
    return OwnName(usual, QString::number(free));
}

QString GiveOwnName(const StoredCapture &capture, const QString &project)
{
    const QString own = FreeName(capture.file, capture.time);
    const QStringList parts = FilesOfCapture(capture.file), names = FilesOfCapture(own);
    for (qsizetype i = parts.size() - 1; i >= 0; --i) { // whole under one name whenever the program is killed
        if (QFile::exists(parts[i]) && !GiveSecondName(parts[i], names[i]) &&
            !QFile::rename(parts[i], names[i]))
            return capture.file;
    }
    for (const QString &part : parts | std::views::reverse)
        QFile::remove(part);
    LinkUsualNames(project, own);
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
