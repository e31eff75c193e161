#include "app/updates/version_check.h"

#include "app/updates/version_file.h"
#include "app/updates/version_info_dialog.h"
#include "app/updates/version_reminder.h"
#include "app/web_addresses.h"
#include "foundation/results/return_messages.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/system/os_info.h"
#include "foundation/work_for.h"

#include <QThread>

namespace
{

constexpr char announcedKey[] = "Version/Reminder/FromVersion";
constexpr char buildSeparator[] = " Build ";

// Compares as versions do.
using VersionNumber = std::pair<quint32, quint32>;

VersionNumber NumberOf(const QString &release, const QString &build)
{
    return {VersionStrToUint(release), build.toUInt()};
}

bool WasAnnounced(VersionNumber version)
{
    const QStringList parts = AppPersistentSettings().value(announcedKey).toString().split(buildSeparator);
    return parts.size() == 2 && NumberOf(parts[0], parts[1]) == version;
}

} // namespace

VersionCheck::VersionCheck(QObject *parent) : QObject(parent) {}

VersionCheck::~VersionCheck()
{
    if (thread) {
        thread->requestInterruption();
        thread->wait();
    }
}

void VersionCheck::CheckForNewVersion(bool showDialog)
{
    const QUrl address = versionFile.Url();
    if (address.isEmpty()) {
        deleteLater();
        if (showDialog)
            versionFile.TellMissing(tr("Software Updates"));
        return;
    }

    thread.reset(QThread::create([this, address] { published = LookForRelease(address); }));
    thread->setObjectName("VersionCheckThread");
    connect(thread.get(), &QThread::finished, this, [this, showDialog] { WorkerDone(showDialog); });
    thread->start();
}

VersionCheck::Published VersionCheck::LookForRelease(const QUrl &address)
{
    const ZemResV<QByteArray> file = DownloadVersionFile(address);
    Published found{file, {}, {}};
    if (file.HasError())
        return found;
    VersionStructure structure;
    if (const int code = structure.Read(file.getValue()); code != 0) {
        found.res.AddErr(code, ReturnMessages::GetInstance()->LongMsg(code), ZemResErr::Error, false, true);
        return found;
    }
    structure.FindReleaseAndBuild("amd", OSInfo(), found.release, found.build);
    return found;
}

void VersionCheck::WorkerDone(bool showDialog)
{
    deleteLater(); // comes into force after the dialog
    if (published.res.HasError())
        emit Log(published.res.getErrMsgs(true), LogMessage::Warning, false);

    const VersionNumber newest = NumberOf(published.release, published.build);
    const bool newVersion = newest > VersionNumber(appRelease, appBuildNumber);
    const bool due = newVersion && (!WasAnnounced(newest) || VersionReminder::ShowReminder());
    if (showDialog || (due && WorkFor::CanAsk()))
        ShowVersionInfoDialog(newVersion);
    else if (newVersion)
        emit Log(QString("New %1 version %2 (Build %3) available for download.")
                     .arg(appName, published.release, published.build),
                 LogMessage::Warning, false);
}

void VersionCheck::ShowVersionInfoDialog(bool newVersion)
{
    if (newVersion)
        AppPersistentSettings().setValue(announcedKey, published.release + buildSeparator + published.build);

    VersionInfoDialog dialog;
    dialog.setUpToDate(!newVersion);
    dialog.setCurrentRelease(AppVersion());
    dialog.setCurrentBuild(AppBuild());
    dialog.setNewRelease(published.release);
    if (!published.build.isEmpty())
        dialog.setNewBuild("Build " + published.build);
    dialog.exec();
}
