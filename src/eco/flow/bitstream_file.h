#pragma once

#include "foundation/results/zem_res.h"

/// The file that an ECO writes. The bitstream before it lives on with ".old" behind its name.
class BitstreamFile
{
public:
    /// A relative name lies in the project's folder.
    explicit BitstreamFile(const QString &name);

    const QString &Path() const { return path; }
    /// Whether there is a name. Makes the folder, and touches no file.
    ZemRes Check() const;
    /// Frees the name, right before the new bitstream is written.
    ZemRes SetAside();
    /// Undoes that, and drops what has been written since.
    ZemRes PutBack();

private:
    QString path;
    QString old;
    bool freed = false;
    bool renamed = false;
};
