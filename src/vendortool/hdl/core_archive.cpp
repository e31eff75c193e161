#include "vendortool/hdl/core_archive.h"

#include "config/dbg_cfg_ini.h"

#include <private/qzipreader_p.h>
#include <QBuffer>
#include <QCryptographicHash>
#include <QDir>
#include <QtEndian>
#include <zlib.h>

/// QZipReader cuts "/" and "../" off the front of a name in silence, so the names are read as they stand in
/// the archive's directory. Empty when there is none.
static QStringList NamesAsStored(const QByteArray &zip)
{
    constexpr int endSize = 22;
    constexpr int entrySize = 46;
    const qsizetype end = zip.lastIndexOf("PK\5\6");
    if (end < 0 || end + endSize > zip.size())
        return {};
    const auto length = [&](qsizetype at) { return qFromLittleEndian<quint16>(zip.constData() + at); };
    QStringList names;
    for (qsizetype at = qFromLittleEndian<quint32>(zip.constData() + end + 16); at + entrySize <= end;
         at += entrySize + length(at + 28) + length(at + 30) + length(at + 32))
        names += QString::fromUtf8(zip.mid(at + entrySize, length(at + 28)));
    return names;
}

static bool LeadsOutside(QString name)
{
    name.replace('\\', '/');
    return name.startsWith('/') || name.split('/').contains("..");
}

QString CoreArchive::LocalArchive() { return DbgCfgIni().Text(DbgCfgIni::ZipFileName); }

CoreArchive::CoreArchive(const QString &path)
{
    const QString local = LocalArchive();
    QFile file(local.isEmpty() ? path : local);
    QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    QBuffer buffer(&bytes);
    const QZipReader zip(&buffer);
    const QList<QZipReader::FileInfo> entries = zip.fileInfoList();
    const QStringList names = NamesAsStored(bytes);
    if (entries.isEmpty() || entries.size() != names.size())
        problem = QObject::tr("%1 can't be read as a zip archive.").arg(file.fileName());

    for (qsizetype i = 0; i < entries.size() && problem.isEmpty(); ++i) {
        const QZipReader::FileInfo &entry = entries[i];
        if (entry.isSymLink || LeadsOutside(names[i]) || LeadsOutside(entry.filePath)) {
            problem = QObject::tr("%1 in %2 leads outside the archive.").arg(names[i], file.fileName());
        } else if (!entry.isDir && !names[i].endsWith('/')) {
            const QByteArray &content = files[entry.filePath] = zip.fileData(names[i]);
            if (crc32_z(0, reinterpret_cast<const Bytef *>(content.constData()), content.size()) != entry.crc)
                problem = QObject::tr("%1 in %2 is damaged.").arg(names[i], file.fileName());
        }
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
