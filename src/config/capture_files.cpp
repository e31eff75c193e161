#include "config/capture_files.h"

#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"

#include <cstdio>
#include <QDir>
#include <QRegularExpression>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace
{
const char coreAttribute[] = "Core";
const char dataGroupAttribute[] = "DataGroup";
const char timeAttribute[] = "Time";
const char outdatedAttribute[] = "Outdated";

/// The project, the place, what only a former capture has, and the extension.
const QRegularExpression &NameOfCapture()
{
    static const QRegularExpression pattern(
        R"(^(.*)_(cu\d+_dg\d+)(_[0-9a-f_-]+)?\.(rawd|rawi|cfg|sdf|rsdf)$)");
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

QStringList FilesOf(const QString &capture)
{
    if (capture.endsWith(".rsdf"))
        return {capture};
    QStringList files;
    for (const char *extension : {"rawd", "rawi", "cfg", "sdf"})
        files += WithExtension(capture, extension);
    return files;
}

/// Leaves out those that are there: two would make the description unreadable.
void Note(const QString &description, const QList<std::pair<const char *, QString>> &notes)
{
    QFile file(description);
    if (!file.open(QIODevice::ReadOnly))
        return;
    QByteArray text;
    QXmlStreamReader from(&file);
    QXmlStreamWriter to(&text);
    bool isNoted = false;
    while (!from.atEnd()) {
        from.readNext();
        if (from.hasError())
            return;
        to.writeCurrentToken(from);
        if (!from.isStartElement() || std::exchange(isNoted, true))
            continue;
        for (const auto &[attribute, value] : notes) {
            if (!from.attributes().hasAttribute(attribute))
                to.writeAttribute(attribute, value);
        }
    }
    ReplaceFile(description, text);
}
} // namespace

CaptureNotes CaptureNotes::Of(const CoreId &core, const Identity &dataGroup)
{
    return {TextOf(core), dataGroup.Text(), TextOf(QDateTime::currentDateTime())};
}

QString CaptureNotes::TextOf(const CoreId &core)
{
    const QString uuid = core.uuid.toString(QUuid::WithoutBraces);
    return core.ecoId == 0 ? uuid : uuid + '_' + QString::number(core.ecoId);
}

StoredCapture::StoredCapture(const QString &file) : file(file)
{
    QFile description(DescriptionOf(file));
    QXmlStreamReader xml(&description);
    if (description.open(QIODevice::ReadOnly))
        xml.readNextStartElement();
    const QXmlStreamAttributes found = xml.attributes();
    const auto note = [&](const char *attribute, const QString &before) {
        return found.hasAttribute(attribute) ? found.value(attribute).toString() : before;
    };
    notes.core = note(coreAttribute, {});
    notes.dataGroup = note(dataGroupAttribute, NameOfCapture().match(file).captured(2));
    notes.time = note(timeAttribute, CaptureNotes::TextOf(QFileInfo(description).lastModified()));
    isOutdated = found.hasAttribute(outdatedAttribute);
}

QString StoredCapture::UsualName() const { return QString(file).replace(NameOfCapture(), R"(\1_\2.\4)"); }

QString StoredCapture::Layout() const { return WithExtension(file, "cfg"); }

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

void NoteCapture(const QString &description, const CaptureNotes &notes)
{
    Note(description,
         {{coreAttribute, notes.core}, {dataGroupAttribute, notes.dataGroup}, {timeAttribute, notes.time}});
}

void NoteOutdated(const StoredCapture &capture)
{
    Note(DescriptionOf(capture.file), {{timeAttribute, capture.notes.time}, {outdatedAttribute, "1"}});
}

/// Where a new name is too long, a file gets ".old" behind its own, or the next capture would replace it.
void RenameCapture(const QString &file, const QString &newName)
{
    const QStringList files = FilesOf(file), newNames = FilesOf(newName);
    for (int i = 0; i < files.size(); ++i) {
        QString kept;
        if (std::rename(QFile::encodeName(files[i]), QFile::encodeName(newNames[i])) != 0 &&
            SetFileAside(files[i], &kept))
            emit UserFeedback::GetInstance()->ShowLogMessage(
                QString("File '%1' gives way to another capture, and is kept as '%2'.").arg(files[i], kept),
                LogMessage::Warning);
    }
}

void RemoveCapture(const QString &file)
{
    for (const QString &part : FilesOf(file))
        QFile::remove(part);
}

void GiveWay(const QString &file)
{
    const QString time = '_' + StoredCapture(file).notes.time;
    if (QFileInfo(file).isFile())
        RenameCapture(file, QString(file).replace(NameOfCapture(), R"(\1_\2)" + time + R"(.\4)"));
}
