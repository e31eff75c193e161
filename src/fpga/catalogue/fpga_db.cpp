#include "fpga/catalogue/fpga_db.h"

#include "foundation/files/lab_file.h"
#include "fpga/catalogue/xml_reader.h"

#include <algorithm>
#include <QFileInfo>

FpgaDb *FpgaDb::GetInstance()
{
    static FpgaDb instance;
    return &instance;
}

void FpgaDb::ReadFpgaDb(const QString &indexFile)
{
    const auto reader = std::make_shared<const XmlReader>(indexFile);
    ZemRes result = reader->Read(families);
    XmlReader::Log(result);
    std::stable_sort(families.begin(), families.end(),
                     [](const auto &a, const auto &b) { return a->Name() < b->Name(); });
}

const FpgaFamily *FpgaDb::FindFamily(const QString &name) const
{
    const QString shownName = FpgaFamily::NameConvert(name);
    for (const auto &family : families) {
        if (family->Name() == shownName)
            return family.get();
    }
    return nullptr;
}

const FpgaFamily *FpgaDb::FindFamilyByPartName(const QString &partName, bool prefix) const
{
    for (const auto &family : families) {
        if (family->FindFpgaByPartName(partName, prefix))
            return family.get();
    }
    return nullptr;
}

QString FpgaDbIndexFile() { return QFileInfo(FpgaDbCompressed()).path() + "/FpgaDb/FpgaDb.xml"; }

QString FpgaDbCompressed() { return LabFile("../Resources/Fpga.db"); }
