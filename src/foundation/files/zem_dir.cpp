/*
 * Makes directories from the top down and searches a tree depth first, both by recursion.
 */
#include "foundation/files/zem_dir.h"

bool ZemDir::mkpath(const QString &path) const
{
    const QString absolute = QDir(path).absolutePath();
    const qsizetype slash = absolute.lastIndexOf('/');
    if (slash < 0)
        return false;
    const QString parent = absolute.first(slash);
    // With only /a there, /a/b/c first has the inner call make /a/b, then makes c. For /a the
    // parent is empty, which stands for the root and ends the recursion.
    return (parent.isEmpty() || QFileInfo(parent).isDir() || mkpath(parent)) && QDir().mkdir(absolute);
}

void ZemDir::FindFiles(const QString &fileName, const QString &dirPath, QFileInfoList &found) const
{
    const QDir dir(dirPath);
    for (const QFileInfo &entry :
         dir.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Unsorted)) {
        if (entry.fileName() == fileName)
            found.append(entry);
        if (entry.isDir() && !entry.isSymLink()) // a link may lead back to where the search came from
            FindFiles(fileName, entry.absoluteFilePath(), found);
    }
}
