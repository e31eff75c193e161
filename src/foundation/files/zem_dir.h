#pragma once

#include <QDir>
#include <QFileInfoList>

/// A local directory that can also make whole paths and search its tree.
class ZemDir : public QDir
{
public:
    explicit ZemDir(const QString &path) : QDir(path) {}

    /// Creates the directory and its missing ancestors. False when the directory itself is there already.
    bool mkpath(const QString &path) const;

    /// Appends every file and directory of that name below the directory, the upper ones first.
    void FindFiles(const QString &fileName, const QString &dirPath, QFileInfoList &found) const;
};
