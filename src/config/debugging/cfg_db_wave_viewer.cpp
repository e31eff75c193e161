#include "config/debugging/cfg_db_wave_viewer.h"

#include "config/storage/xml_attributes.h"

#include <QDir>

void CfgDBWaveViewer::SetSdfFile(const QString &path, bool remoteFile)
{
    sdfFile = path;
    since.clear();
    remote = remoteFile;
    if (!remoteFile)
        open = true;
}

void CfgDBWaveViewer::SetCapture(const QString &path, const QString &time)
{
    if (path != sdfFile) {
        SetSdfFile(path, path.endsWith(".rsdf"));
        outdated = false;
    }
    since = time;
}

QString CfgDBWaveViewer::MakeRelative(const QString &path, const QString &projectFolder)
{
    if (QDir::isRelativePath(path) || projectFolder.isEmpty() || !path.contains(projectFolder))
        return path;
    return QDir(projectFolder).relativeFilePath(path);
}

QString CfgDBWaveViewer::MakeAbsolute(const QString &path, const QString &projectFolder)
{
    if (path.isEmpty() || projectFolder.isEmpty() || !QDir::isRelativePath(path))
        return path;
    return projectFolder + '/' + path;
}

void CfgDBWaveViewer::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "WaveViewer", [&](auto attribute) {
        attribute("SdfFile", MakeRelative(sdfFile, projectFolder));
        attribute("Remote", bool(remote));
        attribute("Since", since, LeaveOutWhenZero);
        attribute("Outdated", outdated, LeaveOutWhenZero);
    });
}

void CfgDBWaveViewer::DocToCfg(const XmlElement &element, const QString &projectFolder)
{
    if (element.HasAttribute("SdfFile"))
        SetSdfFile(MakeAbsolute(element.Attribute("SdfFile"), projectFolder),
                   element.Attribute("Remote", "1").toInt() != 0);
    since = element.Attribute("Since");
    outdated = element.Attribute("Outdated").toInt() != 0;
}
