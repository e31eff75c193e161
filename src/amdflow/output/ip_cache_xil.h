#pragma once

#include "vendortool/cache/ip_cache.h"

/// An AMD core in the cache is its netlist, its constraints, and the .edn netlists of any IP inside it.
class IPCacheXil : public IPCache
{
public:
    /// What the synthesis names its netlist and constraints after.
    void SetTopName(const QString &name) { topName = name; }

    /// Puts the files of the last hit where the synthesis would have left them; only the netlist is read
    /// where it lies. Returns 0 or a message code, and logs nothing.
    int RestoreZembrelIp() const;

protected:
    int CacheZembrelIp() override;
    QString GetZembrelIpNetlistCore() override { return FindCore({"edf", "xdc"}); }

private:
    QString topName;
};
