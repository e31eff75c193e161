#pragma once

#include "capturetypes/remote_path.h"

#include <optional>
#include <QHostAddress>

class VantelIntf;

/// What tells a capture that is kept on an appliance from the next one, which takes its place there.
struct RemoteCapture {
    QString appliance; // its serial number
    QString time;      // as the appliance writes it
    qint64 size = 0;

    bool operator==(const RemoteCapture &other) const = default;

    /// That of this signal database; none when the appliance doesn't tell.
    static std::optional<RemoteCapture> Find(const RemotePath &database, VantelIntf &vantelIntf);
};

/// A small local file that stands for a signal database kept on an appliance: where the database lies there
/// and, if known, how to reach the appliance.
class RsdfFile
{
public:
    QString getFilePath() const { return filePath; }
    void setFilePath(const QString &path) { filePath = path; }
    /// Null when the reference names no appliance.
    QHostAddress getIpAddress() const { return ipAddress; }
    /// Empty when the reference names no user.
    QString getUserName() const { return userName; }

    /// None in the references of before.
    const std::optional<RemoteCapture> &getCapture() const { return capture; }
    void setCapture(const std::optional<RemoteCapture> &value) { capture = value; }

    // Both give 0, or -1 after a message box.
    int WriteFile(const QString &path, QString *reason = nullptr) const;
    int ReadFile(const QString &path);

private:
    QHostAddress ipAddress;
    QString userName;
    QString filePath;
    std::optional<RemoteCapture> capture;
};
