#pragma once

#include <QFile>
#include <sys/file.h>

/// Held by whoever appends to a local signal database that was closed before.
///
/// A database that says it is being edited while nobody holds its lock was left behind by a crash: what it
/// held before is whole. The system keeps the lock with the file itself, by whatever path that is reached,
/// and frees it when its process ends.
class SdfEditLock
{
public:
    explicit SdfEditLock(const QString &databaseFile) : file(databaseFile) {}
    ~SdfEditLock() { unlock(); }

    /// For an edit. False while anybody else holds the lock.
    bool tryLock() { return Take(QIODevice::ReadWrite, LOCK_EX); }
    /// Keeps edits away, but not other readers. False during an edit.
    bool tryLockForReading() { return Take(QIODevice::ReadOnly, LOCK_SH); }

    void unlock()
    {
        if (file.isOpen())
            flock(file.handle(), LOCK_UN); // closing isn't enough while a child is being started
        file.close();
    }

private:
    bool Take(QIODevice::OpenMode mode, int kind)
    {
        unlock();
        return file.open(mode | QIODevice::ExistingOnly) && flock(file.handle(), kind | LOCK_NB) == 0;
    }

    QFile file;
};
