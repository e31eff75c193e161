#include "amdflow/output/ip_cache_xil.h"

#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "vendortool/cache/cached_core.h"
#include "vendortool/cache/ip_cache_file_info.h"

#include <QDir>

static bool Copy(const QString &from, const QString &to)
{
    QFile source(from);
    if (!source.open(QIODevice::ReadOnly))
        return false;
    const QByteArray content = source.readAll();
    return content.size() == source.size() && ReplaceFile(to, content);
}

static bool CopyEdnFiles(const QDir &from, const QDir &to)
{
    return std::ranges::all_of(from.entryList({"*.edn"}, QDir::Files), [&](const QString &name) {
        return Copy(from.filePath(name), to.filePath(name));
    });
}

int IPCacheXil::CacheZembrelIp()
{
    const QString built = tempFolder + '/' + topName;
    const QString kept = CoreFolder() + '/' + CachedCore::baseName;
    if (!Copy(built + ".edf", kept + ".edf") || !Copy(built + ".xdc", kept + ".xdc") ||
        !CopyEdnFiles(tempFolder, CoreFolder()))
        return Warn(MessageCode::CoreNotCached);
    if (const int code = WriteIpCfg(kept + ".xml"))
        return code;
    IPCacheFileInfo::AddFile(kept);
    return 0;
}

int IPCacheXil::RestoreZembrelIp() const
{
    const QString &hit = LastHitFolder();
    const bool restored =
        !hit.isEmpty() &&
        Copy(hit + '/' + CachedCore::baseName + ".xdc", tempFolder + '/' + topName + ".xdc") &&
        CopyEdnFiles(hit, tempFolder);
    return restored ? 0 : MessageCode::CacheAccessFailed;
}
