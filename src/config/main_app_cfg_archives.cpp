#include "config/main_app_cfg_archives.h"

#include "config/storage/xml_attributes.h"

namespace
{
const char dateFormat[] = "yyyy.MM.dd";
const char timeFormat[] = "hh:mm:ss";
} // namespace

void MainAppCfgArchive::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "Archive", [&](auto attribute) {
        attribute("Name", name, LeaveOutWhenZero);
        attribute("Date", date.toString(dateFormat));
        attribute("Time", Time().toString(timeFormat));
        attribute("Implemented", implemented);
        sections.CfgToDoc(xml);
    });
}

void MainAppCfgArchive::DocToCfg(const XmlElement &element)
{
    for (const XmlElement &child : element.Children())
        sections.DocToCfg(child);
    name = element.Attribute("Name");
    if (element.HasAttribute("Date"))
        date = QDate::fromString(element.Attribute("Date"), dateFormat);
    if (element.HasAttribute("Time"))
        time = QTime::fromString(element.Attribute("Time"), timeFormat);
    implemented = element.Attribute("Implemented").toInt() != 0;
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

void MainAppCfgArchives::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "Archives", [&](auto attribute) {
        attribute("MaxArchives", maxArchives);
        for (const auto &archive : archives)
            archive->CfgToDoc(xml);
    });
}

void MainAppCfgArchives::DocToCfg(const XmlElement &element)
{
    maxArchives = quint32(element.Attribute("MaxArchives", "1").toLongLong()); // a negative one is no limit
    // An archive without the vendor tool's folder has the account's. That is looked up once for all of them.
    ProjectSections fresh;
    fresh.coreInsertion.Reset();
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Archive")
            archives.Add(std::make_unique<MainAppCfgArchive>(fresh))->DocToCfg(child);
    }
    RemoveOldest();
}
