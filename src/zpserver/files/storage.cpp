#include "zpserver/files/storage.h"

#include "foundation/system/probe_server.h"
#include "zpserver/refusal.h"

#include <filesystem>
#include <QDir>

namespace
{

bool IsWithin(const QString &path, const QString &folder)
{
    return path == folder || path.startsWith(folder + '/');
}

/// Empty when the place can't be told, as behind a link that leads nowhere.
QString WithoutLinks(const QString &path)
{
    namespace fs = std::filesystem;
    std::error_code failed;
    const fs::path resolved = fs::weakly_canonical(QFile::encodeName(path).toStdString(), failed);
    if (failed)
        return {};
    // What follows a name that doesn't exist has only been tidied up as text.
    for (fs::path part = resolved; part.has_relative_path(); part = part.parent_path())
        if (fs::is_symlink(part, failed))
            return {};
    return QDir::cleanPath(QFile::decodeName(resolved.c_str()));
}

} // namespace

bool Storage::Open(const QString &wanted)
{
    for (const char *part : {"home", "log", "cfg"})
        if (!QDir().mkpath(wanted + '/' + part))
            return false;
    folder = QDir(wanted).canonicalPath();
    return true;
}

bool Storage::IsPlainName(const QString &name)
{
    return !name.isEmpty() && name != "." && name != ".." && !name.contains('/') && !name.contains(QChar(0));
}

ZemRes Storage::Resolve(const QString &path, Use use, QString &real) const
{
    const QString home = ProbeServer::HomeFolder(folder);
    const QString absolute = IsWithin(path, "HOME") ? home + path.sliced(4) : path;
    real = absolute.startsWith('/') && !absolute.contains(QChar(0)) ? WithoutLinks(absolute) : QString();
    if (IsWithin(real, home) || (use == ForReading && IsWithin(real, folder + "/log")))
        return {};
    real.clear();
    return Refusal(QString("Access to '%1' is not allowed.").arg(path));
}

ZemRes Storage::MakeFolder(const QString &path, QString &real) const
{
    if (const ZemRes found = Resolve(path, ForWriting, real); found.HasError())
        return found;
    return QDir().mkpath(real) ? ZemRes() : Refusal(QString("Failed to create folder '%1'.").arg(path));
}

QString Storage::Symbolic(const QString &real) const
{
    return IsHome(real) ? "HOME" : "HOME/" + QDir(ProbeServer::HomeFolder(folder)).relativeFilePath(real);
}

bool Storage::IsHome(const QString &real) const { return real == ProbeServer::HomeFolder(folder); }
