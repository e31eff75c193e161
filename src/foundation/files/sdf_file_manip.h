#pragma once

#include <QString>

/// Scripts name the home folder of the appliance software by the word HOME. Only whole components of a path
/// are replaced.
class SdfFileManip
{
public:
    /// Where appliance software on this machine keeps its folders home and cfg.
    static QString SoftwareFolder();

    static QString MakeAbsolute(const QString &path);
    static QString MakeSymbolic(const QString &path);
};
