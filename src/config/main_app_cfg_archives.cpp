#include "main_app_cfg_archives.h"

#include "xml_attributes.h"

namespace
{
const char dateFormat[] = "yyyy.MM.dd";
const char timeFormat[] = "hh:mm:ss";
} // namespace

void MainAppCfgArchive::CfgToDoc(QDomElement parent) const
{
    QDomElement element = AddElement(parent, "Archive");
    sections.CfgToDoc(element);
    if (!name.isEmpty())
        element.setAttribute("Name", name);
    element.setAttribute("Date", date.toString(dateFormat));
    element.setAttribute("Time", Time().toString(timeFormat));
    element.setAttribute("Implemented", int(implemented));
}

void MainAppCfgArchive::DocToCfg(const QDomElement &element)
{
    ForEachElement(element, [&](const QDomElement &child) { sections.DocToCfg(child); });
    name = element.attribute("Name");
    if (element.hasAttribute("Date"))
        date = QDate::fromString(element.attribute("Date"), dateFormat);
    if (element.hasAttribute("Time"))
        time = QTime::fromString(element.attribute("Time"), timeFormat);
    implemented = element.attribute("Implemented").toInt() != 0;
}

void MainAppCfgArchives::AddArchive(const ProjectSections &state, bool implemented)
{
    archives.Add(std::make_unique<MainAppCfgArchive>(state))->SetImplemented(implemented);
    RemoveOldest();
}

void MainAppCfgArchives::RemoveArchive(int index)
{
    if (Archive(index))
        archives.TakeAt(index);
}

void MainAppCfgArchives::RemoveOldest()
{
    while (quint32(archives.Count()) > maxArchives)
        archives.TakeAt(0);
}

void MainAppCfgArchives::CfgToDoc(QDomElement parent) const
{
    QDomElement element = AddElement(parent, "Archives");
    element.setAttribute("MaxArchives", maxArchives);
    for (const auto &archive : archives)
        archive->CfgToDoc(element);
}

void MainAppCfgArchives::DocToCfg(const QDomElement &element)
{
    maxArchives = element.attribute("MaxArchives", "1").toInt();
    // An archive without the vendor tool's folder has the account's. That is looked up once for all of them.
    ProjectSections fresh;
    fresh.coreInsertion.Reset();
    for (QDomElement child = element.firstChildElement("Archive"); !child.isNull();
         child = child.nextSiblingElement("Archive"))
        archives.Add(std::make_unique<MainAppCfgArchive>(fresh))->DocToCfg(child);
    RemoveOldest();
}
