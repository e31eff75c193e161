#include "vendortool/hdl/core_archive.h"

#include "config/dbg_cfg_ini.h"
#include "foundation/files/zip_archive.h"

#include <QCryptographicHash>
#include <QDir>

QString CoreArchive::LocalArchive() { return DbgCfgIni().Text(DbgCfgIni::ZipFileName); }

CoreArchive::CoreArchive(const QString &path)
{
    const QString local = LocalArchive();
    const QString &name = local.isEmpty() ? path : local;
    const ZipArchive archive(name);
    const QList<ZipArchive::Entry> entries = archive.Entries();
    if (entries.isEmpty())
        problem = QObject::tr("%1 can't be read as a zip archive.").arg(name);

    for (const ZipArchive::Entry &entry : entries) {
        if (entry.leadsOutside) {
            problem = QObject::tr("%1 in %2 leads outside the archive.").arg(entry.name, name);
        } else if (!entry.name.endsWith('/')) {
            const std::optional<QByteArray> content = archive.Read(entry.name);
            if (!content)
                problem = QObject::tr("%1 in %2 is damaged.").arg(entry.name, name);
            files[entry.name] = content.value_or(QByteArray());
        }
        if (!problem.isEmpty())
            return;
    }
}

QByteArray CoreArchive::Hash() const
{
    QCryptographicHash hash(QCryptographicHash::Sha256);
    for (const auto &[name, content] : files) {
        hash.addData(name.toUtf8() + '\0' + QByteArray::number(content.size()) + '\0');
        hash.addData(content);
    }
    return problem.isEmpty() ? hash.result().toHex() : QByteArray();
}

bool CoreArchive::ExtractTo(const QString &folder) const
{
    return problem.isEmpty() && std::ranges::all_of(files, [&](const auto &entry) {
               const auto &[name, content] = entry;
               QFile file(folder + '/' + name);
               return QDir().mkpath(QFileInfo(file).path()) && file.open(QIODevice::WriteOnly) &&
                      file.write(content) == content.size() && file.flush();
           });
}
