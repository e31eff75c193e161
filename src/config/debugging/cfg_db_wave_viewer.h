#pragma once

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
    /// One of the project's captures. The time tells which, wherever its files are.
    void SetCapture(const QString &path, const QString &time, bool isOutdated);
    /// Empty for another file, and before the first capture.
    const QString &Capture() const { return capture; }
    const QString &SdfFile() const { return sdfFile; }
    /// Whether it lies on the appliance.
    bool IsRemoteFile() const { return remote; }
    /// Whether the viewer is to open it.
    void SetOpenSdfFile(bool value) { open = value; }
    bool OpenSdfFile() const { return open; }
    /// Whether a later capture of the data group has left none, or not yet.
    void SetOutdated(bool value) { outdated = value; }
    bool IsOutdated() const { return outdated; }

    /// Without a folder a path stays as it is.
    static QString MakeRelative(const QString &path, const QString &projectFolder);
    static QString MakeAbsolute(const QString &path, const QString &projectFolder);

    /// A capture is no edit, but a file that the user has opened is.
    bool operator==(const CfgDBWaveViewer &other) const
    {
        return !Capture().isEmpty() || !other.Capture().isEmpty() || SdfFile() == other.SdfFile();
    }

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    QString sdfFile;
    QString capture;
    bool remote = false;
    bool open = false;
    bool outdated = false;
};
