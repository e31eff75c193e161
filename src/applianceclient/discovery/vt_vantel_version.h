#pragma once

#include "foundation/logging/zem_log.h"

#include <QHostAddress>
#include <stop_token>

class VtCfgLink;

/// Checks that an appliance's software fits this program, on a connection of its own. A call takes five
/// seconds at most, in which the GUI thread delivers events.
class VtVantelVersion : public LoggingQObject
{
public:
    explicit VtVantelVersion(std::stop_token cancel = {}) : LoggingQObject(nullptr), cancel(cancel) {}

    /// Logs a failure, with a box.
    ZemRes GetVantelVersion(const QHostAddress &address, QString &version, QString &build);
    /// The value says whether the version fits. Why not is logged, with a box.
    ZemResV<bool> ValidVantel(const VtCfgLink *link);

    static QString MajorMinor(const QString &version) { return version.left(version.lastIndexOf('.')); }
    bool MatchingVersion(const QString &version, const QString &build);
    /// Which side to update, after a version that didn't match.
    QString getNotMatchingMsg() const { return notMatchingMsg; }

protected:
    const std::stop_token cancel;

private:
    ZemRes ReadVersion(const QHostAddress &address, QString &version, QString &build);

    QString notMatchingMsg;
};

/// Asks whether an appliance has finished starting.
class VtVantelInitState : public VtVantelVersion
{
public:
    using VtVantelVersion::VtVantelVersion;

    /// The message is "?" when the appliance gives none.
    ZemRes GetInitState(const QHostAddress &address, bool &implemented, bool &timedOut, QString &message,
                        bool &upAndRunning);
};
