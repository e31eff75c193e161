#pragma once

#include "foundation/logging/zem_log.h"

#include <stop_token>

class DirectorChannel;
class QHostAddress;

/// The system update of an appliance: sends an update package to its director service.
class VtSu : public LoggingQObject
{
    Q_OBJECT

public:
    explicit VtSu(LoggingQObject *parent = nullptr) : LoggingQObject(parent) {}

    /// Blocks until the appliance has ended its report. The errors also go out as Feedback.
    ZemRes Run(const QHostAddress &address, const QString &fileName, bool dryRun,
               std::stop_token cancel = {});

signals:
    /// One line on how far the update has come.
    void Feedback(const QString &text, ZemLog::MessageType type);
    /// From now on the appliance installs it.
    void FileSent();

private:
    ZemRes SendUpdate(DirectorChannel &director, const QString &fileName, bool dryRun);
};
