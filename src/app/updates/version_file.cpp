#include "app/updates/version_file.h"

#include "foundation/results/return_messages.h"
#include "foundation/system/os_info.h"

#include <chrono>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>
#include <QUrl>
#include <QXmlStreamReader>

using namespace std::chrono_literals;

namespace
{

constexpr std::pair<const char *, QString VersionStructureItem::*> attributes[] = {
    {"Name", &VersionStructureItem::name},       {"Kernel", &VersionStructureItem::kernel},
    {"Version", &VersionStructureItem::version}, {"Release", &VersionStructureItem::release},
    {"Build", &VersionStructureItem::build},
};

// False when the time is over, or when the program doesn't want the file any more.
bool WaitForEnd(QProcess &process, QDeadlineTimer deadline)
{
    while (!process.waitForFinished(50)) {
        if (process.state() == QProcess::NotRunning || deadline.hasExpired() ||
            QThread::currentThread()->isInterruptionRequested())
            return false;
    }
    return true;
}

} // namespace

ZemResV<QByteArray> DownloadVersionFile(const QUrl &address)
{
    ZemResV<QByteArray> result;
    const auto fail = [&result](MessageCode code) {
        result.AddErr(code, ReturnMessages::GetInstance()->LongMsg(code), ZemResErr::Error, false, true);
        return result;
    };

    // A folder of its own: in a shared one a file of that name may stand already, from anybody.
    const QTemporaryDir folder;
    if (!folder.isValid())
        return fail(MessageCode::VersionFileNotStored);

    QProcess wget;
    wget.start(
        QCoreApplication::applicationDirPath() + "/../Resources/wget",
        {address.toString(QUrl::FullyEncoded), "--directory-prefix", folder.path(), "--quiet", "--tries=2"});
    if (!WaitForEnd(wget, 3s)) {
        wget.kill();
        wget.waitForFinished();
        return fail(MessageCode::VersionFileNotLoaded);
    }
    if (wget.exitStatus() != QProcess::NormalExit || wget.exitCode() != 0)
        return fail(MessageCode::VersionFileNotDownloaded);

    QFile file(folder.filePath(QDir(folder.path()).entryList(QDir::Files).value(0)));
    if (!file.open(QIODevice::ReadOnly))
        return fail(MessageCode::VersionFileNotLoaded);
    result.setValue(file.readAll());
    return result;
}

int VersionStructure::Read(const QByteArray &xml)
{
    items.clear();
    QXmlStreamReader reader(xml);
    QList<VersionStructureItem> open = {{}}; // the elements around the current place, the innermost last
    while (!reader.atEnd()) {
        const QXmlStreamReader::TokenType token = reader.readNext();
        if (token == QXmlStreamReader::EndElement)
            open.removeLast();
        if (token != QXmlStreamReader::StartElement)
            continue;

        VersionStructureItem item = open.last();
        item.itemType = reader.qualifiedName().toString();
        item.depth = int(open.size());
        if (item.itemType == "OS")
            item.name.clear();
        for (const auto &[name, member] : attributes) {
            if (reader.attributes().hasAttribute(name))
                item.*member = reader.attributes().value(name).toString();
        }
        items += item;
        open += item;
    }
    return reader.hasError() ? MessageCode::VersionFileNotLoaded : 0;
}

void VersionStructure::FindReleaseAndBuild(const QString &vendor, const OSInfo &host, QString &release,
                                           QString &build) const
{
    const auto fits = [](const QString &wanted, const QString &actual) {
        return wanted.isEmpty() || wanted == actual;
    };

    release.clear();
    build.clear();
    QString foundVendor;
    for (qsizetype i = 0; i < items.size() && (release.isEmpty() || build.isEmpty()); ++i) {
        const VersionStructureItem &item = items[i];
        if (item.itemType == "Vendor")
            foundVendor = item.name;
        if (item.itemType != "OS" || foundVendor != vendor || !fits(item.name, host.getOsName()) ||
            !fits(item.kernel, host.getOsKernel()) || !fits(item.version, host.getOsVersion()))
            continue;
        release = item.release;
        build = item.build;
        // What stands inside a match doesn't count.
        while (i + 1 < items.size() && items[i + 1].depth > item.depth)
            ++i;
    }
}

quint32 VersionStrToUint(const QString &text)
{
    const QStringList parts = text.split('.');
    if (parts.size() != 3)
        return 0;
    return parts[0].toUInt() << 16 | parts[1].toUInt() << 8 | parts[2].toUInt();
}
