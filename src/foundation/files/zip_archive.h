#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <QByteArray>
#include <QList>
#include <QString>

struct zip;

/// What a file may take that was packed into an archive: enough for the layout of half a million waves.
constexpr quint64 zipEntryLimit = 256 << 20;

/// Reads a zip archive. Whoever made it may be mistaken, or mean harm.
class ZipArchive
{
public:
    /// A local file, or a resource of the program.
    explicit ZipArchive(const QString &path);

    struct Entry {
        QString name;      // that of a folder ends in "/"
        bool leadsOutside; // of the folder that the archive is unpacked to, by its name or as a link
    };
    /// Empty when the file is no archive.
    QList<Entry> Entries() const;

    /// The content of a file, however the archive lies about its length. Nothing when there is no such file,
    /// when it is damaged, or when it would take more than the limit. Several threads may read at once.
    std::optional<QByteArray> Read(const QString &name, quint64 limit = zipEntryLimit) const;

private:
    QByteArray resource; // lives as long as the archive that is read from it
    std::unique_ptr<zip, void (*)(zip *)> archive;
    mutable std::mutex reading;
};

using ZipFiles = QList<std::pair<QString, QByteArray>>; // names and contents

/// Packs the files into an archive, which takes the place of one that was there before. When that fails, the
/// old one stays whole, and the result is false.
bool WriteZipArchive(const QString &path, const ZipFiles &files);
