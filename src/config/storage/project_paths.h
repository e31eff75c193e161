#pragma once

#include <QDir>

// The paths in a project's file. What lies in the project's folder is named from there, so that both can move
// together. Others stay as they are, and so do all without a folder.

inline QString MakeRelative(const QString &path, const QString &projectFolder)
{
    if (projectFolder.isEmpty() || QDir::isRelativePath(path))
        return path;
    const QString relative = QDir(projectFolder).relativeFilePath(path);
    return relative == ".." || relative.startsWith("../") ? path : relative;
}

inline QString MakeAbsolute(const QString &path, const QString &projectFolder)
{
    if (path.isEmpty() || projectFolder.isEmpty() || !QDir::isRelativePath(path))
        return path;
    return projectFolder + '/' + path;
}
