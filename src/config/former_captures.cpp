#include "config/former_captures.h"

#include "foundation/settings/app_volatile_settings.h"

#include <QDir>
#include <QXmlStreamReader>

namespace
{
/// The project as it was saved, copies, what was kept of unsaved changes, and what another project replaced.
QByteArrayList SavedProjects()
{
    const QDir folder(QFileInfo(OpenProjectFile()).path());
    QByteArrayList texts;
    for (const QString &name : folder.entryList({"*.vpf", "*.vpf.old*"}, QDir::Files)) {
        if (QFile file(folder.filePath(name)); file.open(QIODevice::ReadOnly))
            texts += file.readAll();
    }
    return texts;
}

bool HasArchived(const QByteArray &project, const QString &capture)
{
    if (!project.contains(capture.toLatin1()))
        return false;
    bool isArchive = false;
    for (QXmlStreamReader xml(project); !xml.atEnd(); xml.readNext()) {
        const QXmlStreamAttributes attributes = xml.attributes();
        if (xml.isStartElement() && xml.name() == u"Archive") // a core's record goes on with later captures
            isArchive = attributes.value("Record") != u"1" || attributes.hasAttribute("Name");
        if (isArchive && attributes.value("Capture") == capture)
            return true;
    }
    return false;
}

/// By the open project. The data group has captured again, or another one at its place.
bool IsNeeded(const StoredCapture &former, const Captor &latest, const QList<CapturingGroup> &openProject)
{
    return std::ranges::any_of(openProject, [&](const CapturingGroup &group) {
        const bool isOpened = group.waves->Capture().isEmpty() && group.waves->SdfFile() == former.file;
        return isOpened || group.waves->Capture() == former.time ||
               (former.captor != latest && group.captor == former.captor);
    });
}

/// By a saved one.
bool IsNeeded(const StoredCapture &former, const Captor &latest, const QByteArrayList &savedProjects)
{
    const Captor &captor = former.captor;
    return std::ranges::any_of(savedProjects, [&](const QByteArray &project) {
        return captor == latest ? HasArchived(project, former.time)
                                : project.contains(captor.core.section('_', 0, 0).toLatin1()) &&
                                      project.contains(captor.dataGroup.toLatin1());
    });
}
} // namespace

void RemoveFormerCaptures(PlanAndCores &states, const StoredCapture &latest,
                          const QList<StoredCapture> &earlier)
{
    QList<CapturingGroup> groups;
    for (ProjectSections *const state : AllStates(states))
        groups += GroupsOf(*state);
    QList<StoredCapture> unused = earlier;
    unused.removeIf([&](const StoredCapture &former) {
        // What lies elsewhere may be gone tomorrow.
        const bool isAsSafe = !latest.IsReference() || former.IsReference();
        return !isAsSafe || IsNeeded(former, latest.captor, groups);
    });
    const QByteArrayList saved = unused.isEmpty() ? QByteArrayList() : SavedProjects();
    for (const StoredCapture &former : std::as_const(unused)) {
        if (!IsNeeded(former, latest.captor, saved))
            RemoveCapture(former.file);
    }
}
