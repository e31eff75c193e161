#pragma once

#include <QList>
#include <QLockFile>

/// The pool of ports that the running programs share, through a file that lists each port in use with the
/// process that holds it. The port of a process that has ended is free again.
class PythonPortManagement
{
public:
    struct Pool {
        quint16 first = 7002;
        quint16 last = 7129;
    };

    /// Makes the folder of the file, cfg beside the given one.
    PythonPortManagement(const QString &workingFolder, Pool pool);

    /// The lowest free port, now listed under this process; -1 when there is none, or no list to be had.
    int GetFreePort(quint32 processId);
    /// Takes back what GetFreePort has listed.
    void ReleasePort(quint16 port, quint32 processId);
    /// This object no longer hands it out.
    void SkipPort(quint16 port) { candidates.removeOne(port); }

    QString ConfigFile() const { return folder + "/TcpPorts.cfg"; }
    QString LockFile() const { return ConfigFile() + ".lock"; }

private:
    struct PortInfo {
        quint16 port;
        quint32 processId;
        auto operator<=>(const PortInfo &) const = default;
    };

    bool ReadConfigFile();
    void FilterObsoletePorts();
    void WriteConfigFile();

    const QString folder;
    QLockFile lockFile{LockFile()};
    QList<PortInfo> table;
    QList<quint16> candidates;
};
