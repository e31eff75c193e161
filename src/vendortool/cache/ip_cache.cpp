#include "vendortool/cache/ip_cache.h"

#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/results/return_messages.h"
#include "vendortool/cache/cached_core.h"

#include <QDir>
#include <QStandardPaths>

QString IPCache::Folder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/ipcache";
}

void IPCache::SetCfg(const CoreCopy *copy)
{
    probes = &copy->probes;
    core = &copy->coreInsertion;
}

void IPCache::SetEdaTool(const QString &vendor, const QString &version, const QString &archive)
{
    root = Folder() + '/' + vendor + '/' + version;
    QDir().mkpath(root);
    archiveHash = CoreArchive(archive).Hash();
}

QString IPCache::CoreFolder() const { return root + '/' + core->Uuid().toString(QUuid::WithoutBraces); }

int IPCache::Warn(int code)
{
    emit Log(ReturnMessages::GetInstance()->LongMsg(code), LogMessage::Warning, false);
    return code;
}

int IPCache::StoreIPs()
{
    QDir folder(CoreFolder());
    // An old description mustn't vouch for new files.
    if (root.isEmpty() || !folder.removeRecursively() || !folder.mkpath("."))
        return Warn(MessageCode::CacheAccessFailed);
    const int code = CacheZembrelIp();
    if (code != 0)
        folder.removeRecursively();
    return code;
}

int IPCache::WriteIpCfg(const QString &path)
{
    return ReplaceFile(path, CachedCore::ToXml(*probes, *core, archiveHash))
               ? 0
               : Warn(MessageCode::CachedCoreNotDescribed);
}

QString IPCache::GetZembrelIpNetlist()
{
    lastHit.clear();
    return root.isEmpty() ? QString() : GetZembrelIpNetlistCore();
}

QString IPCache::FindCore(const QStringList &extensions)
{
    // Through the file's form, as the stored ones: what a file doesn't keep mustn't tell them apart.
    const std::unique_ptr<CachedCore> wanted =
        CachedCore::FromXml(CachedCore::ToXml(*probes, *core, archiveHash));
    if (!wanted)
        return {};
    // The project's own core first, which leaves the project as it is; then the newest.
    QFileInfoList folders = QDir(root).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Time);
    folders.prepend(QFileInfo(CoreFolder()));
    for (const QFileInfo &folder : folders) {
        const QString base = folder.filePath() + '/' + CachedCore::baseName + '.';
        if (!std::ranges::all_of(extensions,
                                 [&](const QString &ending) { return QFile::exists(base + ending); }))
            continue;
        const std::unique_ptr<CachedCore> stored = CachedCore::InFolder(folder.filePath());
        if (stored && stored->core.Uuid() == QUuid(folder.fileName()) && stored->Serves(*wanted)) {
            lastHit = folder.filePath();
            return base + extensions.first();
        }
    }
    return {};
}
