#pragma once

#include <QString>

/// The operating system as the list of releases names it.
class OSInfo
{
public:
    /// The one that the program runs on.
    OSInfo();
    OSInfo(const QString &kernel, const QString &name, const QString &version);

    QString getOsKernel() const { return kernel; }
    QString getOsName() const { return name; }
    QString getOsVersion() const { return version; }

private:
    QString kernel;
    QString name;
    QString version;
};

/// Whether the program runs on the appliance itself, where captures are shown by other means.
class RunningOnVantel
{
public:
    static bool OnVantel() { return false; }
};
