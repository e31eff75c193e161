#pragma once

#include "capturetypes/remote_path.h"

#include <QHostAddress>

/// A small local file that stands for a signal database kept on an appliance: where the database lies there
/// and, if known, how to reach the appliance.
class RsdfFile
{
public:
    QString getFilePath() const { return database.path; }
    void setFilePath(const QString &path) { database.path = path; }
    /// References of before don't name the appliance, or even the capture.
    const RemotePath &getDatabase() const { return database; }
    void setDatabase(const RemotePath &value) { database = value; }
    /// Null when the reference names no appliance.
    QHostAddress getIpAddress() const { return ipAddress; }
    /// Empty when the reference names no user.
    QString getUserName() const { return userName; }

    // Both give 0, or -1 after a message box.
    int WriteFile(const QString &path, QString *reason = nullptr) const;
    int ReadFile(const QString &path);

private:
    QHostAddress ipAddress;
    QString userName;
    RemotePath database;
};
