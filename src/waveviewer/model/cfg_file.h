#pragma once

#include "foundation/files/zem_file.h"
#include "foundation/logging/zem_log.h"

#include <functional>
#include <memory>
#include <QString>

class VantelIntf;

/// Names the file in which the waves configuration of a signal database is kept. It lies beside the
/// database, on the local disk or on the appliance.
class CfgFile
{
public:
    /// Receives the lines that an appliance's file logs.
    using Log = std::function<void(const QString &text, ZemLog::MessageType type, bool msgBox)>;

    /// A file of the appliance has its interface, which is borrowed, and the name of its capture.
    explicit CfgFile(const QString &fileName, VantelIntf *vantelIntf = nullptr, const QString &capture = {})
        : fileName(fileName), vantelIntf(vantelIntf), capture(capture)
    {
    }

    /// a.sdf has a.cfg; a name without ".sdf" only gets "cfg" at its end.
    static QString NameFor(const QString &databaseName);

    QString getFileName() const { return fileName; }
    bool IsLocal() const { return !vantelIntf; }
    bool operator==(const CfgFile &) const = default;
    /// Whether the waves beside it are those of a later capture by now.
    bool HasOtherWaves() const;

    /// To read, test or remove the file.
    std::unique_ptr<ZemFile> MakeZemFile(const Log &log) const;
    /// Empty when there is no such file.
    QByteArray Read(const Log &log) const;
    /// Replaces the content, or says false. On the local disk the old content stays until the new one is
    /// whole.
    bool Write(const QByteArray &content, const Log &log, QString *reason = nullptr) const;
    /// Moves the file, if there is one, to the first free of the names with .old, .old2 and so on behind its
    /// own, which is handed back. False when it is still there.
    bool SetAside(const Log &log, QString &newName) const;

private:
    QString fileName;
    VantelIntf *vantelIntf;
    QString capture;
};
