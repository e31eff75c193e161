#pragma once

#include "foundation/results/zem_res.h"

#include <QByteArray>
#include <QList>
#include <QString>

class OSInfo;
class QUrl;

/// Fetches the maker's list of releases. Takes 3 s at most, and less when its thread is asked to end.
ZemResV<QByteArray> DownloadVersionFile(const QUrl &address);

/// One element of the version file, with what it inherits from those around it.
struct VersionStructureItem {
    QString itemType;
    QString name;
    QString kernel;
    QString version;
    QString release;
    QString build;
    int depth = 0;
};

/// The releases that the version file lists, by FPGA vendor and operating system.
class VersionStructure
{
public:
    /// 0 or a message code.
    int Read(const QByteArray &xml);

    /// Leaves both texts empty when the file has nothing for this host.
    void FindReleaseAndBuild(const QString &vendor, const OSInfo &host, QString &release,
                             QString &build) const;

private:
    QList<VersionStructureItem> items; // in the order of the file
};

/// "2.4.3" as 0x020403, and 0 for anything but three numbers. Numbers above 255 run over into the next.
quint32 VersionStrToUint(const QString &text);
