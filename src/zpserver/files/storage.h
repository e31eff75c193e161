#pragma once

#include "foundation/results/zem_res.h"

/// The server's folder, and the one way from a client's path to a file in it.
class Storage
{
public:
    enum Use { ForReading, ForWriting };

    /// Makes the folder with home, log and cfg. False when that fails.
    bool Open(const QString &folder);
    QString getFolder() const { return folder; }

    /// A name without a folder, which can't lead out of one.
    static bool IsPlainName(const QString &name);

    /// The real path for one that is absolute or begins with "HOME". Refused unless it lies in home, or for
    /// reading in log. It need not exist.
    ZemRes Resolve(const QString &path, Use use, QString &real) const;
    /// The same for a folder in home, which is made if need be.
    ZemRes MakeFolder(const QString &path, QString &real) const;
    /// A real path in the form that begins with "HOME".
    QString Symbolic(const QString &real) const;
    bool IsHome(const QString &real) const;

private:
    QString folder; // without links
};
