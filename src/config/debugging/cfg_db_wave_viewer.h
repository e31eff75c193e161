#pragma once

#include <memory>
#include <QString>

class QFile;
class XmlElement;
class QXmlStreamWriter;

/// What a data group's wave viewer shows: a capture, or another file that the user has opened.
class CfgDBWaveViewer
{
public:
    void Reset() { *this = {}; }

    /// A local file is also to be opened. No window removes a capture as long as this refers to it.
    void SetSdfFile(const QString &path, bool remoteFile);
    const QString &SdfFile() const { return sdfFile; }
    /// Whether it lies on the appliance.
    bool IsRemoteFile() const { return remote; }
    /// Whether the viewer is to open it.
    void SetOpenSdfFile(bool value) { open = value; }
    bool OpenSdfFile() const { return open; }

    /// The file is a capture of the data group, of this time.
    void SetCapture(const QString &path, const QString &time);
    /// Empty for another file, and before the first capture.
    const QString &CaptureTime() const { return captureTime; }
    bool IsCapture() const { return !captureTime.isEmpty(); }
    /// The reference counts from the last capture on, though it may be to an earlier one, or to none.
    void SetSince(const QString &last) { since = last; }
    /// Only what the same core has captured after this takes its place.
    const QString &Since() const { return since.isEmpty() ? captureTime : since; }
    /// Whether a later capture has left no waves, or not yet.
    void SetOutdated(bool value) { outdated = value; }
    bool IsOutdated() const { return outdated; }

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
    QString captureTime;
    QString since;
    bool outdated = false;
    std::shared_ptr<QFile> held;
};
