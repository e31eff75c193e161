/*
 * Reads zip archives from the disk or the program's resources, and packs new ones, through libzip.
 * An archive that can't be opened leaves a null pointer, for which Entries() and Read() give an
 * empty result. A new archive is built completely in memory before ReplaceFile() gets its bytes,
 * so a failure while packing doesn't touch the old file.
 */
#include "foundation/files/zip_archive.h"

#include "foundation/files/replace_file.h"

#include <QFile>
#include <sys/stat.h>
#include <zip.h>

using ZipSource = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;

/// The source stays its owner's: it outlives the archive.
static zip_t *Open(const ZipSource &source, int flags)
{
    zip_t *const archive = source ? zip_open_from_source(source.get(), flags, nullptr) : nullptr;
    // A successful open takes over one reference to the source. This second one is for the
    // ZipSource, which releases its own later.
    if (archive)
        zip_source_keep(source.get());
    return archive;
}

static bool LeadsOutside(QString name)
{
    // Backslashes count as separators, so ..\x is caught like ../x. Only whole components matter:
    // a..b/c passes.
    name.replace('\\', '/');
    return name.startsWith('/') || name.split('/').contains("..");
}

ZipArchive::ZipArchive(const QString &path) : archive(nullptr, &zip_discard)
{
    if (!path.startsWith(':')) {
        archive.reset(zip_open(QFile::encodeName(path).constData(), ZIP_RDONLY, nullptr));
    } else if (QFile file(path); file.open(QIODevice::ReadOnly)) {
        resource = file.readAll();
        // libzip reads straight from these bytes without copying them, and the 0 leaves freeing
        // them to the QByteArray.
        const ZipSource source(zip_source_buffer_create(resource.constData(), resource.size(), 0, nullptr),
                               &zip_source_free);
        archive.reset(Open(source, ZIP_RDONLY));
    }
}

QList<ZipArchive::Entry> ZipArchive::Entries() const
{
    QList<Entry> entries;
    const zip_int64_t count = archive ? zip_get_num_entries(archive.get(), 0) : 0;
    for (zip_int64_t i = 0; i < count; ++i) {
        const QString name = QString::fromUtf8(zip_get_name(archive.get(), i, 0));
        zip_uint8_t system = 0;
        zip_uint32_t attributes = 0;
        zip_file_get_external_attributes(archive.get(), i, 0, &system, &attributes);
        // Unix keeps the file mode in the upper 16 bits: 0xA1FF0000 gives 0xA1FF, a link. Other
        // systems use the attributes differently.
        const bool isLink = system == ZIP_OPSYS_UNIX && S_ISLNK(attributes >> 16);
        entries += {name, isLink || LeadsOutside(name)};
    }
    return entries;
}

std::optional<QByteArray> ZipArchive::Read(const QString &name, quint64 limit) const
{
    const std::lock_guard lock(reading);
    zip_stat_t facts;
    // The stated size is checked before that much memory is reserved.
    if (!archive || zip_stat(archive.get(), name.toUtf8().constData(), 0, &facts) != 0 || facts.size > limit)
        return {};
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(
        zip_fopen_index(archive.get(), facts.index, 0), &zip_fclose);
    QByteArray content(qsizetype(facts.size), Qt::Uninitialized);
    char behind; // only who reads on learns whether length and checksum were right
    // For a stated size of 100, the first read must give 100 and the second 0. A further byte
    // gives 1 and a wrong checksum -1, and both discard the content.
    const bool isWhole = file && zip_fread(file.get(), content.data(), facts.size) == content.size() &&
                         zip_fread(file.get(), &behind, 1) == 0;
    return isWhole ? std::optional(content) : std::nullopt;
}

bool WriteZipArchive(const QString &path, const ZipFiles &files)
{
    const ZipSource memory(zip_source_buffer_create(nullptr, 0, 0, nullptr), &zip_source_free);
    std::unique_ptr<zip_t, decltype(&zip_discard)> archive(Open(memory, ZIP_CREATE | ZIP_TRUNCATE),
                                                           &zip_discard);
    if (!archive)
        return false;
    for (const auto &[name, content] : files) {
        // Only borrows the content, which zip_close() reads later: the list must stay unchanged
        // until then.
        ZipSource source(zip_source_buffer(archive.get(), content.constData(), content.size(), 0),
                         &zip_source_free);
        // A name that is already in the archive fails here, and with it the whole write. The
        // source then still belongs to its ZipSource, which frees it.
        if (zip_file_add(archive.get(), name.toUtf8().constData(), source.get(), ZIP_FL_ENC_UTF_8) < 0)
            return false;
        source.release(); // the archive's own now
    }
    if (zip_close(archive.get()) != 0)
        return false;
    // A successful zip_close() has freed the archive, so zip_discard() mustn't run on it. After a
    // failure it must.
    archive.release();

    zip_stat_t facts;
    if (zip_source_stat(memory.get(), &facts) != 0 || zip_source_open(memory.get()) != 0)
        return false;
    QByteArray bytes(qsizetype(facts.size), Qt::Uninitialized);
    const bool isRead = zip_source_read(memory.get(), bytes.data(), facts.size) == bytes.size();
    zip_source_close(memory.get());
    return isRead && ReplaceFile(path, bytes);
}
