#include "cfg_db_run_insertion.h"

#include "app_persistent_settings.h"
#include "app_volatile_settings.h"
#include "xml_attributes.h"

#include <QDir>

namespace
{
const char toolPathKey[] = "Vivado/Path";
} // namespace

void CfgDBImplementation::CfgToDoc(QDomElement parent) const
{
    QDomElement element = AddElement(parent, "Implementation");
    element.setAttribute("Enable", int(enable));
    element.setAttribute("All", implementations.join(','));
    element.setAttribute("Current", currentImplementation);
    element.setAttribute("RunBitGen", int(RunBitGen()));
}

void CfgDBImplementation::DocToCfg(const QDomElement &element)
{
    enable = element.attribute("Enable").toInt() != 0;
    const QString all = element.attribute("All");
    implementations = all.isEmpty() ? QStringList() : all.split(',');
    currentImplementation = element.attribute("Current");
    runBitGen = element.attribute("RunBitGen").toInt() != 0;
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

QString CfgDBRunInsertion::OutputFolderAbsolute() const
{
    if (outputFolder.isEmpty() || QDir::isAbsolutePath(outputFolder))
        return outputFolder;
    const QString project = AppVolatileSettings::GetInstance()->Value("Project/Path").toString();
    return QDir::cleanPath(QDir(project + '/' + QString(outputFolder).replace('\\', '/')).absolutePath());
}

void CfgDBRunInsertion::CfgToDoc(QDomElement parent) const
{
    QDomElement element = AddElement(parent, "RunInsertion");
    element.setAttribute("EdaToolPath", edaToolPath);
    element.setAttribute("UseCache", int(useCache));
    element.setAttribute("IpInstanceName", ipInstanceName);
    if (!outputFolder.isEmpty())
        element.setAttribute("OutputFolder", outputFolder);
    implementation.CfgToDoc(element);
}

void CfgDBRunInsertion::DocToCfg(const QDomElement &element)
{
    if (const QString path = element.attribute("EdaToolPath"); !path.isEmpty())
        edaToolPath = path;
    useCache = false; // the engineer decides anew in each session
    ipInstanceName = element.attribute("IpInstanceName", ipInstanceName);
    outputFolder = element.attribute("OutputFolder", outputFolder);
    for (QDomElement child = element.firstChildElement("Implementation"); !child.isNull();
         child = child.nextSiblingElement("Implementation"))
        implementation.DocToCfg(child);
}
