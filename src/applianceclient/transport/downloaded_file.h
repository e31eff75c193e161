#pragma once

#include "foundation/results/zem_res.h"

#include <QSaveFile>

/// The local file that a download fills. It appears under its name only when it is whole.
class DownloadedFile
{
public:
    /// For a folder without files, of which nothing is downloaded.
    static ZemRes MakeFolder(const QString &remoteName, const QString &targetFolder);
    /// The local file that a download with its path would replace, if there is one.
    static QStringList Present(const QString &remoteName, const QString &targetFolder);

    /// The name is the one that was asked for: an answer with another would choose what it writes here. It
    /// may not lead out of the target folder.
    ZemRes Open(const QString &remoteName, const QString &targetFolder, bool keepPath);
    /// Takes one compressed piece.
    ZemRes Append(QByteArrayView piece);
    ZemRes Commit();

private:
    ZemRes WriteFailure() const;

    std::unique_ptr<QSaveFile> file;
};
