#pragma once

#include "capturetypes/remote_capture.h"

#include <QHostAddress>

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
