#pragma once

#include "foundation/logging/log_message_type.h"
#include "vendortool/hdl/core_archive.h"

#include <QObject>
#include <QStringList>

class CfgDBCoreInsertion;
class CfgDBProbesDictionary;
struct CoreCopy;

/// The cores that have been built, kept so that the same one needn't be synthesised again.
///
/// Each has a folder <vendor>/<tool version>/<UUID>. Its description is written last: without it the folder
/// holds no core. A vendor's flow adds which files make a core.
class IPCache : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Where the folders of the vendors lie.
    static QString Folder();

    void SetCfg(const CoreCopy *copy);
    /// The run's folder, where the build leaves its files.
    void SetTempDir(const QString &path) { tempFolder = path; }
    /// Comes before storing and looking up. It also notes the templates that cores are built from.
    void SetEdaTool(const QString &vendor, const QString &version,
                    const QString &archive = CoreArchive::builtIn);

    /// Stores the core that was just built. Returns 0 or a message code; a failure leaves no folder.
    int StoreIPs();
    /// The netlist of a core that serves the project, or nothing.
    QString GetZembrelIpNetlist();
    /// Where that core lies. The folder's name is its UUID.
    const QString &LastHitFolder() const { return lastHit; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    /// Puts the files into CoreFolder(), and calls WriteIpCfg() last.
    virtual int CacheZembrelIp() = 0;
    virtual QString GetZembrelIpNetlistCore() = 0;

    /// Looks for a core that serves and has zmi_top.<extension> for each of these. Returns the first's path.
    QString FindCore(const QStringList &extensions);
    QString CoreFolder() const;
    /// Logs its failure.
    int WriteIpCfg(const QString &path);
    /// Logs the code's text as a warning, since a build goes on without the cache. Returns the code.
    int Warn(int code);

    const CfgDBCoreInsertion *core = nullptr;
    QString tempFolder;

private:
    const CfgDBProbesDictionary *probes = nullptr;
    QString root;
    QByteArray archiveHash;
    QString lastHit;
};
