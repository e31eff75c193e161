#include "vendortool/cache/ip_cache_file_info.h"

#include "foundation/settings/app_volatile_settings.h"

#include <QFileInfo>
#include <QSettings>

static QString InfoFile(const QString &path)
{
    const QFileInfo file(path);
    return file.path() + "/." + file.baseName() + ".info";
}

static void Note(const QString &path, const QStringList &timeKeys)
{
    QSettings info(InfoFile(path), QSettings::IniFormat);
    for (const QString &key : timeKeys)
        info.setValue(key, QDateTime::currentDateTime().toString(Qt::ISODate));
    info.setValue("Project", OpenProjectFile());
}

IPCacheFileInfo IPCacheFileInfo::Of(const QString &path)
{
    const QSettings info(InfoFile(path), QSettings::IniFormat);
    const auto time = [&](const char *key) {
        return QDateTime::fromString(info.value(key).toString(), Qt::ISODate);
    };
    return {time("Created"), time("LastUsed"), info.value("Project").toString()};
}

void IPCacheFileInfo::AddFile(const QString &path) { Note(path, {"Created", "LastUsed"}); }
void IPCacheFileInfo::UseFile(const QString &path) { Note(path, {"LastUsed"}); }
