#include "config/capture_files.h"

#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"

#include <cstdio>
#include <QDir>
#include <QXmlStreamReader>
#include <sys/file.h>

namespace
{
QString WithExtension(const QString &file, const char *extension)
{
    return file.first(file.lastIndexOf('.') + 1) + extension;
}

QString DescriptionOf(const QString &file)
{
    return file.endsWith(".rsdf") ? file : WithExtension(file, "rawi");
}

/// As attributes of the description's root element.
bool Note(const QString &capture, const QList<std::pair<QString, QString>> &notes)
{
    QFile file(DescriptionOf(capture));
    if (!file.open(QIODevice::ReadOnly))
        return false;
    QString text = QString::fromUtf8(file.readAll());
    static const QRegularExpression beginOfRoot(R"(<[A-Za-z][\w.:-]*)");
    const qsizetype place = beginOfRoot.match(text).capturedEnd();
    if (place < 0)
        return false;
    for (const auto &[name, value] : notes) {
        text.remove(QRegularExpression(QString(R"( %1="[\w-]*")").arg(name)));
        text.insert(place, QString(R"( %1="%2")").arg(name, value));
    }
    return ReplaceFile(file.fileName(), text.toUtf8());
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
    static const QRegularExpression timeInName(R"(_(\d{17})\.r?sdf$)");
    time = timeInName.match(file).captured(1);
    if (time.isEmpty()) // of a former version
        time = CaptureTime(QFileInfo(file).lastModified());
    QFile description(DescriptionOf(file));
    QXmlStreamReader xml(&description);
    if (!description.open(QIODevice::ReadOnly) || !xml.readNextStartElement())
        return;
    const auto note = [&](const char *name) { return xml.attributes().value(name).toString(); };
    captor.core = note("Core");
    captor.captureUnit = note("CaptureUnit");
    captor.dataGroup = note("DataGroup");
    lastFailure = note("LastFailure");
}

QString CaptureFolder(const QString &project)
{
    const QFileInfo file(project), folder(file.path() + '/' + file.completeBaseName());
    return folder.exists() && !folder.isDir() ? file.path() : folder.filePath();
}

QList<StoredCapture> CapturesOf(const QString &project)
{
    const QFileInfo file(project);
    QList<StoredCapture> captures;
    const auto add = [&](const QString &folder, const QString &extension) {
        const QRegularExpression name('^' + QRegularExpression::escape(file.completeBaseName()) +
                                      R"(_cu\d+_dg\d+_\d{17}\.)" + extension + '$');
        for (const QString &found : QDir(folder).entryList(QDir::Files)) {
            if (name.match(found).hasMatch())
                captures += StoredCapture(folder + '/' + found);
        }
    };
    add(CaptureFolder(project), "sdf");
    add(file.path(), "rsdf");
    return captures;
}

QStringList FilesOfCapture(const QString &file)
{
    if (file.endsWith(".rsdf"))
        return {file};
    return {WithExtension(file, "rawd"), WithExtension(file, "rawi"), WithExtension(file, "cfg"), file};
}

QString LayoutOf(const QString &capture)
{
    return capture.endsWith(".sdf") ? WithExtension(capture, "cfg") : QString();
}

bool NoteCaptor(const QString &file, const Captor &captor)
{
    return Note(
        file, {{"Core", captor.core}, {"CaptureUnit", captor.captureUnit}, {"DataGroup", captor.dataGroup}});
}

bool NoteFailure(const QString &file, const QString &time) { return Note(file, {{"LastFailure", time}}); }

/// Not to the layout: the viewer would write that of another file through the link.
void LinkUsualNames(const QString &file)
{
    for (const QString &part : FilesOfCapture(file)) {
        const QString usual = UsualName(part), link = TemporaryName(usual);
        if (!QFile::exists(part) || part == LayoutOf(file) ||
            (QFile::exists(usual) && !QFileInfo(usual).isSymLink()))
            continue;
        if (!QFile::link(QFileInfo(part).fileName(), link) ||
            std::rename(QFile::encodeName(link), QFile::encodeName(usual)) != 0) {
            QFile::remove(link);
            emit UserFeedback::GetInstance()->ShowLogMessage(
                QString("The last capture has no usual names, since no link can be made: '%1'.").arg(file),
                LogMessage::Warning);
            return;
        }
    }
}

HeldCapture::HeldCapture(const QString &capture) : file(FilesOfCapture(capture).first())
{
    if (file.open(QIODevice::ReadOnly))
        flock(file.handle(), LOCK_SH | LOCK_NB);
}

bool HeldCapture::Exists(const QString &capture)
{
    QFile file(FilesOfCapture(capture).first());
    return file.open(QIODevice::ReadOnly) && flock(file.handle(), LOCK_EX | LOCK_NB) != 0 &&
           errno == EWOULDBLOCK;
}
