#pragma once

#include "vendortool/hdl/instantiation_files.h"
#include "vendortool/steps/ip_insert_base.h"

#include <atomic>
#include <memory>
#include <vector>

/// Puts what the engineer needs of a built core into the project's output folder.
class IPExport : public IpInsertBase
{
public:
    void SetCfg(const CoreCopy *core) { cfg = core; }
    void SetTempDir(const QString &path) { folder = path; }

    /// Takes the netlist of a cached core, or nothing for the one that was just built. 0 when cancelled.
    int Start(const QString &netlist);
    /// For any thread.
    void Cancel(bool cancel) { cancelled = cancel; }
    /// Whether the output folder has the core, also when something else couldn't be copied.
    bool HasCore() const { return netlistCopied; }

    /// The words of a netlist behind which the core's name stands.
    static QStringList MakeRenameList() { return {"edif", "cell", "design", "cellref"}; }
    /// The top of the build, after which its netlist and its constraints are named.
    static QString TopName(const CoreCopy &core);

protected:
    virtual int CopyNetlist(const QString &source) = 0;
    /// From the run's folder. The old copy stays until the new one is whole.
    bool CopyToOutputFolder(const QString &fileName);

    const CoreCopy *cfg = nullptr;
    bool netlistCopied = false;
    std::vector<std::unique_ptr<IPMakeFile>> writers; // a vendor's flow adds them

private:
    int CopyScripts();

    QString reason; // what the system says of a file that it didn't write
    std::atomic<bool> cancelled = false;
};
