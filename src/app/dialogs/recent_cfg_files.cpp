#include "app/dialogs/recent_cfg_files.h"

#include <QFileInfo>

static constexpr char group[] = "RecentCfgFiles";
static constexpr int maxFiles = 16;

// A letter keeps the entries in their order, since settings are read in that of their names.
static QString Key(int index) { return QString("File_%1").arg(QChar('a' + index)); }

QStringList RecentCfgFiles::GetFiles()
{
    QStringList paths;
    settings.beginGroup(group);
    for (const QString &key : settings.childKeys()) {
        const QString path = settings.value(key).toString();
        if (QFileInfo::exists(path))
            paths += path;
    }
    settings.endGroup();
    return paths;
}

void RecentCfgFiles::AppendFile(const QString &path)
{
    QStringList paths = GetFiles();
    paths.removeAll(path);
    paths.prepend(path);
    SetFiles(paths.mid(0, maxFiles));
}

void RecentCfgFiles::SetFiles(const QStringList &paths)
{
    settings.remove(group);
    settings.beginGroup(group);
    for (int i = 0; i < paths.size(); ++i)
        settings.setValue(Key(i), paths[i]);
    settings.endGroup();
}
