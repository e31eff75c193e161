#pragma once

#include "capturetypes/remote_path.h"
#include "config/capture_files.h"
#include "foundation/logging/log_message_type.h"

#include <functional>
#include <QString>

class CaptureTarget;
class VantelIntf;
class ZemRes;

/// Brings the signal database of a finished capture to the open project. One of the local probe server moves
/// into the project's folder with its raw files; one of an appliance gets a reference file there.
class CaptureResultFiles
{
public:
    using Log = std::function<void(const QString &text, LogMessage::Type type)>;

    /// The output folder is as the target's server names it. Beside the local probe server a script may have
    /// logged in to an appliance: a folder that the local one doesn't have is taken to be there.
    CaptureResultFiles(const CaptureTarget &target, const QString &outputFolder, const Captor &captor,
                       const QString &baseName, const QString &time, VantelIntf *server, bool localServer,
                       Log log);

    /// The database or the reference in the project; empty when there is nothing new. Delivers events while
    /// it waits. That an aborted capture has left no database is no error.
    QString Fetch(bool captureAborted);

private:
    ZemRes FindDatabase(bool &exists) const;
    QString LocalServerPath() const;
    QString LocalFolder() const;
    bool Describe(const QString &file) const;
    /// Another window may want the same name. Who takes it first in one step has it, and the other capture is
    /// the later one.
    QString TakeOwnName(const QString &folder, const char *extension,
                        const std::function<bool(const QString &name)> &take);
    QString BringParts(const QString &source, const QString &destination) const;
    QString MoveToLocalFolder();
    QString MakeReference();

    const Captor captor;
    QString time;
    const QString project;
    const RemotePath database; // on the server
    const QString usualName;   // in the project
    VantelIntf *const server;  // may be null
    const bool isLocal;        // the database lies on this disk
    const Log log;
    std::shared_ptr<QFile> arriving; // until the project refers to it
};
