#include "config/insertion/cfg_db_run_insertion.h"

#include "config/insertion/core_cell_name.h"
#include "config/storage/project_paths.h"
#include "config/storage/xml_attributes.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

namespace
{
const char toolPathKey[] = "Vivado/Path";
} // namespace

void CfgDBImplementation::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "Implementation", [&](auto attribute) {
        attribute("Enable", enable);
        attribute("All", implementations.join(','));
        attribute("Current", currentImplementation);
        attribute("RunBitGen", RunBitGen());
    });
}

void CfgDBImplementation::DocToCfg(const XmlElement &element)
{
    enable = element.Attribute("Enable").toInt() != 0;
    const QString all = element.Attribute("All");
    implementations = all.isEmpty() ? QStringList() : all.split(',');
    currentImplementation = element.Attribute("Current");
    runBitGen = element.Attribute("RunBitGen").toInt() != 0;
}

void CfgDBRunInsertion::Reset()
{
    const QString currentImplementation = implementation.CurrentImplementation();
    *this = {};
    *ipInstanceIndex = 0;
    implementation.SetCurrentImplementation(currentImplementation);
    edaToolPath = AppPersistentSettings().value(toolPathKey).toString();
}

void CfgDBRunInsertion::SetEdaToolPath(const QString &path)
{
    edaToolPath = path;
    AppPersistentSettings settings;
    if (settings.value(toolPathKey) != path) // writing goes to the disk
        settings.setValue(toolPathKey, path);
}

QString CfgDBRunInsertion::IndexedIpInstanceName() const
{
    return CoreCellName(*ipInstanceIndex, ipInstanceName);
}

QString CfgDBRunInsertion::OutputFolderAbsolute() const
{
    if (outputFolder.isEmpty() || QDir::isAbsolutePath(outputFolder))
        return outputFolder;
    const QString project = AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFolder);
    return QDir::cleanPath(QDir(project + '/' + QString(outputFolder).replace('\\', '/')).absolutePath());
}

void CfgDBRunInsertion::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "RunInsertion", [&](auto attribute) {
        attribute("EdaToolPath", edaToolPath);
        attribute("UseCache", useCache);
        attribute("IpInstanceName", ipInstanceName);
        attribute("OutputFolder", MakeRelative(outputFolder, projectFolder), LeaveOutWhenZero);
        implementation.CfgToDoc(xml);
    });
}

void CfgDBRunInsertion::DocToCfg(const XmlElement &element)
{
    if (const QString path = element.Attribute("EdaToolPath"); !path.isEmpty()) {
        if (AppPersistentSettings().value(toolPathKey).toString().isEmpty())
            SetEdaToolPath(path);
        edaToolPath = path;
    }
    useCache = false; // the engineer decides anew in each session
    ipInstanceName = element.Attribute("IpInstanceName", ipInstanceName);
    outputFolder = element.Attribute("OutputFolder", outputFolder);
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Implementation")
            implementation.DocToCfg(child);
    }
}
