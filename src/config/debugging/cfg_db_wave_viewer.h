#pragma once

#include <QString>

class XmlElement;
class QXmlStreamWriter;

/// What a data group's wave viewer shows: a capture, or another file that the user has opened.
///
/// A project file stores the path relative to its own folder, so that both can move together.
class CfgDBWaveViewer
{
public:
    void Reset() { *this = {}; }

    /// A local file is also to be opened.
    void SetSdfFile(const QString &path, bool remoteFile);
    const QString &SdfFile() const { return sdfFile; }
    /// It has got another name.
    void RenameSdfFile(const QString &path) { sdfFile = path; }
    /// Whether it lies on the appliance.
    bool IsRemoteFile() const { return remote; }
    /// Whether the viewer is to open it.
    void SetOpenSdfFile(bool value) { open = value; }
    bool OpenSdfFile() const { return open; }

    /// The file is a capture of the data group. Only what the same core has captured after this time takes
    /// its place.
    void SetCapture(const QString &path, const QString &time);
    bool IsCapture() const { return !since.isEmpty() && !sdfFile.isEmpty(); }
    /// Captures of before don't count, though there is none yet.
    void SetSince(const QString &time) { since = time; }
    const QString &Since() const { return since; }
    /// Whether a later capture has left no waves, or not yet.
    void SetOutdated(bool value) { outdated = value; }
    bool IsOutdated() const { return outdated; }

    /// Without a folder a path stays as it is.
    static QString MakeRelative(const QString &path, const QString &projectFolder);
    static QString MakeAbsolute(const QString &path, const QString &projectFolder);

    /// A capture is no edit, but a file that the user has opened is.
    bool operator==(const CfgDBWaveViewer &other) const
    {
        return IsCapture() || other.IsCapture() || SdfFile() == other.SdfFile();
    }

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    QString sdfFile;
    bool remote = false;
    bool open = false;
    QString since;
    bool outdated = false;
};
