/*
 * Translates paths in both directions between the word HOME and the real home folder, with one
 * replacement loop for both.
 */
#include "foundation/files/sdf_file_manip.h"

#include "foundation/app_version.h"

#include <QStandardPaths>

static QString HomeFolder() { return SdfFileManip::SoftwareFolder() + "/home"; }

static QString ReplaceComponents(QString path, const QString &before, const QString &after)
{
    for (qsizetype at = path.indexOf(before); at >= 0;) {
        const qsizetype end = at + before.size();
        // In a/HOME/b the match at 2 ends before a slash and counts; in a/HOMEPAGE a P follows, so
        // it doesn't.
        const bool whole = (at == 0 || path[at - 1] == '/') && (end == path.size() || path[end] == '/');
        if (whole)
            path.replace(at, before.size(), after);
        // Goes on behind the inserted text: a home folder with a component HOME of its own would
        // otherwise be replaced forever.
        at = path.indexOf(before, at + (whole ? after.size() : 1));
    }
    return path;
}

QString SdfFileManip::SoftwareFolder()
{
    return QString("%1/quendar2/%2")
        .arg(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation), AppVersion());
}

QString SdfFileManip::MakeAbsolute(const QString &path)
{
    return ReplaceComponents(path, "HOME", HomeFolder());
}

QString SdfFileManip::MakeSymbolic(const QString &path)
{
    return ReplaceComponents(path, HomeFolder(), "HOME");
}
