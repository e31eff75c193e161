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
    /// Whether it lies on the appliance.
    bool IsRemoteFile() const { return remote; }
    /// Whether the viewer is to open it.
    void SetOpenSdfFile(bool value) { open = value; }
    bool OpenSdfFile() const { return open; }

    // A capture of the data group. Its time tells which, whatever became of its files. Without a path they
    // aren't there.
    void SetCapture(const QString &path, const QString &time);
    /// Empty for another file, and before the first capture.
    const QString &Capture() const { return capture; }
    /// From now on this is the last capture, or none is, though there may be later ones.
    void StayWithCapture(const QString &now) { since = now; }
    /// Only what was captured afterwards takes its place.
    const QString &Since() const { return since.isEmpty() ? capture : since; }
    /// Whether a later capture has left no waves, or not yet.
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
    bool remote = false;
    bool open = false;
    QString capture;
    QString since;
    bool outdated = false;
};
