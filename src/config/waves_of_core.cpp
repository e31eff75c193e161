#include "config/waves_of_core.h"

#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_volatile_settings.h"

#include <cstdio>
#include <optional>
#include <QDir>
#include <QRegularExpression>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace
{
const char coreAttribute[] = "Core";
const char outdatedAttribute[] = "Outdated"; // a later capture has left no waves

QString IdOf(const CoreId &core)
{
    const QString uuid = core.uuid.toString(QUuid::WithoutBraces);
    return core.ecoId == 0 ? uuid : uuid + '_' + QString::number(core.ecoId);
}

/// Where the last capture of a data group may lie, the newer ones first: as a reference to an appliance, in
/// the project's folder for captures, or beside the project when there is no such folder.
QStringList UsualFiles(int captureUnit, int dataGroup)
{
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    const QString folder = status.Value(VolatileKeys::ProjectFolder);
    const QString name = status.Value(VolatileKeys::ProjectName);
    const QString file = '/' + name + '_' + CaptureBaseName(captureUnit, dataGroup);
    return {folder + file + ".rsdf", folder + '/' + name + file + ".sdf", folder + file + ".sdf"};
}

QString WithExtension(const QString &file, const char *extension)
{
    return file.first(file.lastIndexOf('.') + 1) + extension;
}

QString WithCore(const QString &file, const QString &core)
{
    const qsizetype end = file.lastIndexOf('.');
    return file.first(end) + '_' + core + file.sliced(end);
}

QStringList WithOwnNames(QStringList files, const QString &core)
{
    for (const QString &usual : QStringList(files))
        files += WithCore(usual, core);
    return files;
}

QString DescriptionOf(const QString &file)
{
    return file.endsWith(".rsdf") ? file : WithExtension(file, "rawi");
}

/// None without a description.
std::optional<QXmlStreamAttributes> Notes(const QString &file)
{
    QFile description(DescriptionOf(file));
    if (!description.open(QIODevice::ReadOnly))
        return {};
    QXmlStreamReader xml(&description);
    xml.readNextStartElement();
    return xml.attributes();
}

/// Empty when the files don't tell, as those of before.
QString CoreIn(const QString &file)
{
    return Notes(file).value_or(QXmlStreamAttributes()).value(coreAttribute).toString();
}

/// Unless there is such a note: two would make the description unreadable.
void Note(const QString &description, const char *attribute, const QString &value)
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
        const bool isRoot = from.isStartElement() && !std::exchange(isNoted, true);
        if (from.hasError() || (isRoot && from.attributes().hasAttribute(attribute)))
            return;
        to.writeCurrentToken(from);
        if (isRoot)
            to.writeAttribute(attribute, value);
    }
    ReplaceFile(description, text);
}

QString CoreThatNames(const QString &file, const PlanAndCores &states)
{
    for (const ProjectSections *state : AllStates(states)) {
        for (const CfgDBWaveViewer *waves : state->designDebugging.WaveViewers()) {
            if (waves->SdfFile() == file)
                return IdOf(state->coreInsertion.Id());
        }
    }
    return {};
}

bool IsCoreOf(const PlanAndCores &states, const QString &core)
{
    return std::ranges::any_of(AllStates(states), [&](const ProjectSections *state) {
        return IdOf(state->coreInsertion.Id()) == core;
    });
}

/// Where the new name is too long, the file gets ".old" behind its own, or the next capture would replace it.
void Move(const QString &from, const QString &to)
{
    QString kept;
    if (std::rename(QFile::encodeName(from), QFile::encodeName(to)) != 0 && SetFileAside(from, &kept))
        emit UserFeedback::GetInstance()->ShowLogMessage(
            QString("File '%1' belongs to another core, and is kept as '%2'.").arg(from, kept),
            LogMessage::Warning);
}
} // namespace

QList<const ProjectSections *> AllStates(const PlanAndCores &states)
{
    QList<const ProjectSections *> all = {&states.Debugged(), &states.Plan()};
    for (int i = states.Archives().NrOfArchives() - 1; i >= 0; --i)
        all += &states.Archives().Archive(i)->Sections();
    return all;
}

void FindWaves(PlanAndCores &states)
{
    const CfgDBDesignDebugging &debugging = states.Debugged().designDebugging;
    const QString core = IdOf(states.Debugged().coreInsertion.Id());
    const MainAppCfgArchive *const record = states.Archives().Record(states.Debugged().coreInsertion.Id());
    const auto find = [&](CfgDBWaveViewer &waves, const QStringList &usualFiles) {
        const QString known = waves.SdfFile();
        QStringList files = WithOwnNames(usualFiles, core);
        if (!known.isEmpty() &&
            !files.contains(known)) // opened by hand, or this is a copy of the project's file
            files = WithOwnNames({known}, core);
        const auto own = std::ranges::find_if(files, [&](const QString &file) {
            const QString captor = CoreIn(file);
            if (!captor.isEmpty())
                return captor == core;
            // On a full disk the core stands in the name alone.
            return (file == known || file.contains('_' + core + '.')) && QFile::exists(file);
        });
        if (own == files.end()) {
            if (IsCoreOf(states, CoreIn(known)))
                waves.Reset();
            return ReadAge(waves);
        }
        // A core from the cache may have been inserted before, with other nets. Times of files are less
        // exact.
        const bool isOfFormer = known.isEmpty() && record &&
                                QFileInfo(DescriptionOf(*own)).lastModified().addSecs(1) <
                                    QDateTime(record->Date(), record->Time());
        if (*own != known && !isOfFormer)
            waves.SetSdfFile(*own, own->endsWith(".rsdf"));
        ReadAge(waves);
    };
    for (int unit = 0; unit < debugging.NrOfCaptureUnits(); ++unit) {
        CfgDBAllDataGroupsSettings &groups =
            *debugging.CaptureUnitSettingsByIndex(unit)->AllDataGroupsSettings();
        for (int group = 0; group < groups.NrDataGroupsSettings(); ++group)
            find(*groups.DataGroupSettingsByIndex(group)->WaveViewer(), UsualFiles(unit, group));
    }
}

void ReadAge(CfgDBWaveViewer &waves)
{
    if (const std::optional<QXmlStreamAttributes> notes = Notes(waves.SdfFile()))
        waves.SetOutdated(notes->hasAttribute(outdatedAttribute));
}

void NoteAge(const CfgDBWaveViewer &waves, const CoreId &core, int captureUnit, int dataGroup)
{
    const QString &file = waves.SdfFile();
    if (waves.IsOutdated() && WithOwnNames(UsualFiles(captureUnit, dataGroup), IdOf(core)).contains(file))
        Note(DescriptionOf(file), outdatedAttribute, "1");
}

void MakeRoomForWaves(const PlanAndCores &states, const CoreId &core, int captureUnit, int dataGroup)
{
    for (const QString &file : UsualFiles(captureUnit, dataGroup)) {
        if (!QFile::exists(file))
            continue;
        const QString noted = CoreIn(file);
        const QString captor = noted.isEmpty() ? CoreThatNames(file, states) : noted;
        if (captor.isEmpty() || captor == IdOf(core))
            continue;
        if (noted.isEmpty())
            Note(DescriptionOf(file), coreAttribute, captor);
        const QString own = WithCore(file, captor);
        if (file.endsWith(".sdf")) {
            for (const char *extension : {"rawd", "rawi"})
                Move(WithExtension(file, extension), WithExtension(own, extension));
            QFile::remove(WithExtension(own, "cfg"));
            QFile::copy(WithExtension(file, "cfg"),
                        WithExtension(own, "cfg")); // the next core begins with it
        }
        Move(file, own);
    }
}

void NoteCore(const QString &description, const CoreId &core)
{
    Note(description, coreAttribute, IdOf(core));
}

void DropFormerWaves(const QString &file, const CoreId &core, int captureUnit, int dataGroup)
{
    for (const QString &usual : UsualFiles(captureUnit, dataGroup)) {
        const QString former = WithCore(usual, IdOf(core));
        if (usual == file && QFile::exists(WithExtension(former, "cfg")))
            Move(WithExtension(former, "cfg"), WithExtension(usual, "cfg"));
        for (const char *extension : {"rawd", "rawi", "cfg", "sdf", "rsdf"})
            QFile::remove(WithExtension(former, extension));
    }
}

QStringList CaptureFiles(const QString &project)
{
    const QFileInfo file(project);
    const QString name = file.completeBaseName();
    const QRegularExpression pattern('^' + QRegularExpression::escape(name) +
                                     R"(_cu\d+_dg\d+(_[0-9a-f-]{36}(_\d+)?)?\.(rawd|rawi|cfg|sdf|rsdf)$)");
    QStringList files;
    for (const QString &folder : {file.path(), file.path() + '/' + name}) {
        for (const QString &found : QDir(folder).entryList(QDir::Files).filter(pattern))
            files += folder + '/' + found;
    }
    return files;
}
