#pragma once

#include "config/storage/copy_rules.h"

#include <QString>

class XmlElement;
class QXmlStreamWriter;

/// The signal database file that a data group's wave viewer shows.
///
/// A project file stores the path relative to its own folder, so that both can move together.
class CfgDBWaveViewer
{
public:
    void Reset() { *this = {}; }

    /// A local file is also to be opened.
    void SetSdfFile(const QString &path, bool remoteFile);
    const QString &SdfFile() const { return sdfFile; }
    /// Whether it lies on the appliance.
    bool IsRemoteFile() const { return remote; }
    /// Whether the viewer is to open it.
    void SetOpenSdfFile(bool value) { open = value; }
    bool OpenSdfFile() const { return open; }
    /// Whether a later capture of the data group has left none, or not yet. Another file isn't until then.
    void SetOutdated(bool value) { outdated = value; }
    bool IsOutdated() const { return outdated; }

    /// Without a folder a path stays as it is.
    static QString MakeRelative(const QString &path, const QString &projectFolder);
    static QString MakeAbsolute(const QString &path, const QString &projectFolder);

    bool operator==(const CfgDBWaveViewer &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    QString sdfFile;
    NotCompared<bool> remote;
    NotCompared<bool> open;
    NotCompared<bool> outdated;
};
