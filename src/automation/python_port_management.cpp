#include "automation/python_port_management.h"

#include "foundation/files/replace_file.h"
#include "foundation/system/process_lookup.h"

#include <mutex>
#include <QDir>
#include <QSet>

PythonPortManagement::PythonPortManagement(const QString &workingFolder, Pool pool)
    : folder(workingFolder + "/../cfg")
{
    QDir().mkdir(folder);
    // So short that two programs may pick the same port. Only one of them can listen on it.
    lockFile.setStaleLockTime(3);
    for (int port = pool.first; port <= pool.last; ++port)
        candidates += quint16(port);
}

int PythonPortManagement::GetFreePort(quint32 processId)
{
    if (!lockFile.lock())
        return -1;
    const std::lock_guard unlock(lockFile, std::adopt_lock);
    if (!ReadConfigFile())
        return -1;
    int port = -1;
    if (!candidates.isEmpty()) {
        port = candidates.takeFirst();
        table += PortInfo{quint16(port), processId};
    }
    WriteConfigFile();
    return port;
}

void PythonPortManagement::ReleasePort(quint16 port, quint32 processId)
{
    if (!lockFile.lock())
        return;
    const std::lock_guard unlock(lockFile, std::adopt_lock);
    if (!ReadConfigFile() || !table.removeOne(PortInfo{port, processId}))
        return;
    candidates += port;
    WriteConfigFile();
}

bool PythonPortManagement::ReadConfigFile()
{
    table.clear();
    QFile file(ConfigFile());
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return !file.exists();
    for (const QString &line : QString::fromUtf8(file.readAll()).split('\n')) {
        const QStringList parts = line.split(' ', Qt::SkipEmptyParts);
        if (parts.size() == 2)
            table += PortInfo{quint16(parts[0].toUInt()), parts[1].toUInt()};
    }
    FilterObsoletePorts();
    for (const PortInfo &used : table)
        SkipPort(used.port);
    return true;
}

void PythonPortManagement::FilterObsoletePorts()
{
    if (table.isEmpty())
        return;
    QSet<quint32> running;
    for (const QProcessInfo &process : QProcessInfo::enumerate(false))
        running += process.pid();
    table.removeIf([&](const PortInfo &used) { return !running.contains(used.processId); });
}

/// When that fails, the others find out by failing to listen.
void PythonPortManagement::WriteConfigFile()
{
    std::sort(table.begin(), table.end());
    QString text;
    for (const PortInfo &used : table)
        text += QString("%1 %2\n").arg(used.port).arg(used.processId);
    ReplaceFile(ConfigFile(), text.toUtf8());
}
