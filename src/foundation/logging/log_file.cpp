#include "foundation/logging/log_file.h"

#include <cerrno>
#include <QFileInfo>
#include <sys/file.h>

constexpr qint64 sizeLimit = 10 * 1024 * 1024;
constexpr int oldCopies = 5;

void LogFile::Append(const QString &line)
{
    const std::lock_guard lock(mutex);
    pending.append(line);
    if (pending.size() == 1)
        writer.start([this] { WritePending(); });
}

void LogFile::WritePending()
{
    QStringList lines;
    {
        const std::lock_guard lock(mutex);
        lines.swap(pending);
    }
    auto file = std::make_unique<QFile>(name);
    qint64 size = 0;
    for (const QString &line : lines) {
        if (!file->isOpen()) {
            if (!file->open(QIODevice::ReadWrite | QIODevice::Append | QIODevice::Text))
                return;
            flock(file->handle(), LOCK_SH);
            size = file->size();
        }
        size += file->write(line.toUtf8());
        if (size > sizeLimit) {
            file->close();
            KeepAsOldCopy();
        }
    }
    file->flush();
    locked = std::move(file);
}

bool LogFile::IsInUse(const QString &name)
{
    QFile file(name);
    return file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly) &&
           flock(file.handle(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

void LogFile::KeepAsOldCopy() const
{
    const QFileInfo file(name);
    const auto copy = [&file](int number) {
        return QString("%1/%2_%3.%4")
            .arg(file.path(), file.baseName(), QString::number(number), file.completeSuffix());
    };
    QFile::remove(copy(oldCopies));
    for (int number = oldCopies - 1; number > 0; --number)
        QFile::rename(copy(number), copy(number + 1));
    QFile::rename(name, copy(1));
}
