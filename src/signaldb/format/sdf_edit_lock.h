#pragma once

#include <QLockFile>

/// Held by whoever appends to a local signal database that was closed before.
///
/// A database that says it is being edited while nobody holds its lock was left behind by a crash: what it
/// held before is whole.
class SdfEditLock : public QLockFile
{
public:
    explicit SdfEditLock(const QString &databaseFile) : QLockFile(databaseFile + QStringLiteral(".lock"))
    {
        setStaleLockTime(0); // however long an edit takes, only the end of its process frees the lock
    }
};
