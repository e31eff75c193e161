#include "config/debugging/cfg_db_wave_viewer.h"

#include "config/storage/xml_attributes.h"
#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

void CfgDBWaveViewer::Reset()
{
    *this = {};
    *open = false;
}

void CfgDBWaveViewer::SetSdfFile(const QString &path, bool remoteFile)
{
    sdfFile = path;
    remote = remoteFile;
    if (!remoteFile)
        *open = true;
}

QString CfgDBWaveViewer::ProjectPath() const
{
    return AppVolatileSettings::GetInstance()->Value("Project/Path").toString();
}

QString CfgDBWaveViewer::MakeRelative(const QString &path) const
{
    const QString project = ProjectPath();
    if (QDir::isRelativePath(path) || project.isEmpty() || !path.contains(project))
        return path;
    return QDir(project).relativeFilePath(path);
}

QString CfgDBWaveViewer::MakeAbsolute(const QString &path) const
{
    const QString project = ProjectPath();
    if (path.isEmpty() || project.isEmpty() || !QDir::isRelativePath(path))
        return path;
    return project + '/' + path;
}

void CfgDBWaveViewer::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "WaveViewer", [&](auto attribute) {
        attribute("SdfFile", MakeRelative(sdfFile));
        attribute("Remote", bool(remote));
    });
}

void CfgDBWaveViewer::DocToCfg(const XmlElement &element)
{
    if (element.HasAttribute("SdfFile"))
        SetSdfFile(MakeAbsolute(element.Attribute("SdfFile")), element.Attribute("Remote", "1").toInt() != 0);
}
