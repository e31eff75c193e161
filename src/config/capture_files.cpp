#include "config/capture_files.h"

#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_volatile_settings.h"

#include <cstdio>
#include <QDir>
#include <QRegularExpression>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace
{
void VisitNotes(auto &capture, auto note)
{
    note("Core", capture.captor.core);
    note("CaptureUnit", capture.captor.captureUnit);
    note("DataGroup", capture.captor.dataGroup);
    note("Time", capture.time);
    note("Outdated", capture.lastFailure);
}

/// The project, the place, what only a former capture has, and the extension. That is its time, or of before
/// its core. With anything else behind the place it is the user's own copy, such as NAME_cu0_dg0_2.sdf.
const QRegularExpression &NameOfCapture()
{
    static const QRegularExpression pattern(
        R"(^(.*)_(cu\d+_dg\d+)(_\d{17}|_[0-9a-f-]{36}(?:_\d+)?)?\.(rawd|rawi|cfg|sdf|rsdf)$)");
    return pattern;
}

QString WithExtension(const QString &file, const char *extension)
{
    return file.first(file.lastIndexOf('.') + 1) + extension;
}

QString DescriptionOf(const QString &file)
{
    return file.endsWith(".rsdf") ? file : WithExtension(file, "rawi");
}

/// The database first and the description last, see FinishRenames().
QStringList FilesOf(const QString &capture)
{
    if (capture.endsWith(".rsdf"))
        return {capture};
    QStringList files;
    for (const char *extension : {"sdf", "rawd", "cfg", "rawi"})
        files += WithExtension(capture, extension);
    return files;
}

QString WithTime(const StoredCapture &capture)
{
    return capture.UsualName().replace(NameOfCapture(), R"(\1_\2_)" + capture.time + R"(.\4)");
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
    for (const QString &part : QStringList(description.fileName()) + FilesOf(file)) {
        if (time.isEmpty() && QFile::exists(part))
            time = CaptureTime(QFileInfo(part).lastModified());
    }
    if (lastFailure == "1") // of before
        lastFailure = time;
}

QString StoredCapture::Place() const { return NameOfCapture().match(file).captured(2); }

QString StoredCapture::UsualName() const { return QString(file).replace(NameOfCapture(), R"(\1_\2.\4)"); }

QString StoredCapture::Layout() const { return IsReference() ? QString() : WithExtension(file, "cfg"); }

QString TimeAfterCaptures(const QString &project)
{
    quint64 time = CaptureTime(QDateTime::currentDateTime()).toULongLong();
    for (const StoredCapture &capture : CapturesOf(project))
        time = std::max({time, capture.time.toULongLong() + 1, capture.lastFailure.toULongLong() + 1});
    return QString::number(time);
}

QStringList CaptureFiles(const QString &project)
{
    const QFileInfo file(project);
    const QString name = file.completeBaseName();
    QStringList files;
    for (const QString &folder : {file.path(), file.path() + '/' + name}) {
        for (const QString &found : QDir(folder).entryList(QDir::Files)) {
            if (NameOfCapture().match(found).captured(1) == name)
                files += folder + '/' + found;
        }
    }
    return files;
}

QList<StoredCapture> CapturesOf(const QString &project)
{
    QList<StoredCapture> captures;
    for (const QString &file : CaptureFiles(project)) {
        if (file.endsWith("sdf"))
            captures += StoredCapture(file);
    }
    return captures;
}

QString ProjectOfCapture(const QString &file)
{
    const QRegularExpressionMatch name = NameOfCapture().match(file);
    return name.hasMatch() ? name.captured(1) + ".vpf" : QString();
}

bool Note(const StoredCapture &capture)
{
    QFile file(DescriptionOf(capture.file));
    if (!file.open(QIODevice::ReadOnly))
        return false;
    QByteArray text;
    QXmlStreamReader from(&file);
    QXmlStreamWriter to(&text);
    bool isNoted = false;
    while (!from.atEnd()) {
        from.readNext();
        if (from.hasError())
            return false;
        if (!from.isStartElement() || std::exchange(isNoted, true)) {
            to.writeCurrentToken(from);
            continue;
        }
        QXmlStreamAttributes attributes = from.attributes();
        VisitNotes(capture, [&](const QString &name, const QString &value) {
            attributes.removeIf([&](const QXmlStreamAttribute &old) { return old.name() == name; });
            if (!value.isEmpty())
                attributes.append(name, value);
        });
        to.writeStartElement(from.name().toString());
        to.writeAttributes(attributes);
    }
    return ReplaceFile(file.fileName(), text);
}

bool NoteCaptor(const QString &file, const Captor &captor)
{
    StoredCapture capture(file);
    capture.captor = captor;
    capture.time = TimeAfterCaptures(OpenProjectFile());
    return Note(capture);
}

/// Where a new name is too long, a file gets ".old" behind its own, or the next capture would replace it.
void RenameCapture(const QString &file, const QString &newName)
{
    const QStringList files = FilesOf(file), newNames = FilesOf(newName);
    for (int i = 0; i < files.size(); ++i) {
        QString kept;
        if (QFileInfo(files[i]).isFile() &&
            std::rename(QFile::encodeName(files[i]), QFile::encodeName(newNames[i])) != 0 &&
            SetFileAside(files[i], &kept))
            emit UserFeedback::GetInstance()->ShowLogMessage(
                QString("File '%1' gives way to another capture, and is kept as '%2'.").arg(files[i], kept),
                LogMessage::Warning);
    }
}

void FinishRenames(const QString &project)
{
    for (const QString &file : CaptureFiles(project)) {
        const StoredCapture left(WithExtension(file, "sdf"));
        const QString newName = left.HasUsualName() ? WithTime(left) : left.UsualName();
        if (file.endsWith(".rawi") && !QFile::exists(left.file) && QFile::exists(newName) &&
            !QFile::exists(DescriptionOf(newName)))
            RenameCapture(left.file, newName);
    }
}

void RemoveCapture(const QString &file)
{
    for (const QString &part : FilesOf(file))
        QFile::remove(part);
}

void GiveWay(const StoredCapture &capture)
{
    if (StoredCapture(capture.file).captor != capture.captor) // of before: only the former name told it
        Note(capture);
    RenameCapture(capture.file, WithTime(capture));
}
