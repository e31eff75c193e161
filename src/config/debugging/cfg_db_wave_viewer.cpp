#include "config/debugging/cfg_db_wave_viewer.h"

#include "config/capture_files.h"
#include "config/storage/project_paths.h"
#include "config/storage/xml_attributes.h"

void CfgDBWaveViewer::SetSdfFile(const QString &path, bool remoteFile)
{
    sdfFile = path;
    captureTime.clear();
    held = HoldCapture(path);
    remote = remoteFile;
    if (!remoteFile)
        open = true;
}

void CfgDBWaveViewer::SetCapture(const QString &path, const QString &time)
{
    const QString its = time; // perhaps the present one, which another file clears
    if (its != captureTime) {
        since.clear();
        outdated = false;
    }
    if (path != sdfFile)
        SetSdfFile(path, path.endsWith(".rsdf"));
    captureTime = its;
}

void CfgDBWaveViewer::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "WaveViewer", [&](auto attribute) {
        attribute("SdfFile", MakeRelative(sdfFile, projectFolder));
        attribute("Remote", bool(remote));
        attribute("Capture", captureTime, LeaveOutWhenZero);
        attribute("Since", since, LeaveOutWhenZero);
        attribute("Outdated", outdated, LeaveOutWhenZero);
    });
}

void CfgDBWaveViewer::DocToCfg(const XmlElement &element, const QString &projectFolder)
{
    if (element.HasAttribute("SdfFile"))
        SetSdfFile(MakeAbsolute(element.Attribute("SdfFile"), projectFolder),
                   element.Attribute("Remote", "1").toInt() != 0);
    if (const QString time = element.Attribute("Capture"); !time.isEmpty())
        SetCapture(sdfFile, time);
    since = element.Attribute("Since");
    outdated = element.Attribute("Outdated").toInt() != 0;
}
