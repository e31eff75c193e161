#include "foundation/system/os_info.h"

#include <QSysInfo>

OSInfo::OSInfo()
    : OSInfo(QSysInfo::kernelType().toLower(), QSysInfo::productType(), QSysInfo::productVersion())
{
}

OSInfo::OSInfo(const QString &kernel, const QString &name, const QString &version)
    : kernel(kernel), name(name), version(version)
{
    // One release serves all minor versions of these.
    if (name == "centos" || name == "macos")
        this->version = version.section('.', 0, 0);
}
