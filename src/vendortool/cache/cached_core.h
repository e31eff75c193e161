#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

#include <memory>

/// What a core in the cache was built from, as its file zmi_top.xml tells.
struct CachedCore {
    /// All files of a core in the cache have this name before their extension.
    static constexpr char baseName[] = "zmi_top";

    CfgDBProbesDictionary probes;
    CfgDBCoreInsertion core;
    QByteArray archiveHash;

    static QByteArray ToXml(const CfgDBProbesDictionary &probes, const CfgDBCoreInsertion &core,
                            const QByteArray &archiveHash);
    /// Both are null unless the description is whole.
    static std::unique_ptr<CachedCore> FromXml(const QByteArray &text);
    static std::unique_ptr<CachedCore> InFolder(const QString &folder);

    /// Whether this core will do where the other is wanted.
    bool Serves(const CachedCore &wanted) const;
};
