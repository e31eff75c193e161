#pragma once

#include "foundation/logging/log_message_type.h"
#include "foundation/results/zem_res.h"

#include <memory>
#include <QObject>

class QThread;

/// Looks once whether the maker has published a newer release and tells the user. Deletes itself at the end.
///
/// Deleted before, it gives up within a moment and shows nothing.
class VersionCheck : public QObject
{
    Q_OBJECT

public:
    explicit VersionCheck(QObject *parent = nullptr);
    ~VersionCheck() override;

    /// Returns at once. With showDialog the user asked and gets an answer in any case; else only news that is
    /// due is shown.
    void CheckForNewVersion(bool showDialog);

signals:
    void Log(QString text, LogMessage::Type type, bool msgBox);

private:
    /// The newest release for this host, as the version file has it.
    struct Published {
        ZemRes res;
        QString release;
        QString build;
    };
    static Published LookForRelease(const QUrl &address);
    void WorkerDone(bool showDialog);
    void ShowVersionInfoDialog(bool newVersion);

    Published published; // belongs to the thread while that runs
    std::unique_ptr<QThread> thread;
};
