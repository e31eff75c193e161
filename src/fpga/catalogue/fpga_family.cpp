#include "fpga/catalogue/fpga_family.h"

#include <algorithm>

namespace
{

struct FamilyName {
    const char *code;
    const char *name;
};

constexpr FamilyName familyNames[] = {
    {"artix7", "Artix-7"},
    {"artix7l", "Artix-7 - Low Voltage"},
    {"aartix7", "Artix-7 - Automotive"},
    {"qartix7", "Artix-7 - Defense-grade"},
    {"artixuplus", "Artix UltraScale+"},
    {"aartixuplus", "Artix UltraScale+ - Automotive"},
    {"kintex7", "Kintex-7"},
    {"kintex7l", "Kintex-7 - Low Voltage"},
    {"qkintex7", "Kintex-7 - Defense-grade"},
    {"qkintex7l", "Kintex-7 - Defense-grade Low Voltage"},
    {"akintex7", "Kintex-7 - Automotive"},
    {"kintexu", "Kintex UltraScale"},
    {"kintexues2", "Kintex UltraScale ES2"},
    {"qkintexu", "Kintex UltraScale - Defense-grade"},
    {"qrkintexu", "Kintex UltraScale - Space-grade"},
    {"kintexuplus", "Kintex UltraScale+"},
    {"qkintexuplus", "Kintex UltraScale+ - Defense-grade"},
    {"spartan7", "Spartan-7"},
    {"aspartan7", "Spartan-7 - Automotive"},
    {"virtex7", "Virtex-7"},
    {"qvirtex7", "Virtex-7 - Defense-grade"},
    {"virtexu", "Virtex UltraScale"},
    {"virtexues1", "Virtex UltraScale ES1"},
    {"virtexues2", "Virtex UltraScale ES2"},
    {"virtexuplus", "Virtex UltraScale+"},
    {"virtexupluses1", "Virtex UltraScale+ ES1"},
    {"virtexupluses2", "Virtex UltraScale+ ES2"},
    {"virtexuplusHBMes1", "Virtex UltraScale+ HBM ES1"},
    {"virtexuplusHBM", "Virtex UltraScale+ HBM"},
    {"virtexuplus58g", "Virtex UltraScale+ 58G"},
    {"virtexuplus58ges1", "Virtex UltraScale+ 58G ES1"},
    {"qvirtexuplus", "Virtex UltraScale+ - Defense-grade"},
    {"qvirtexuplusHBM", "Virtex UltraScale+ HBM - Defense-grade"},
    {"zynq", "Zynq-7000"},
    {"azynq", "Zynq-7000 - Automotive"},
    {"qzynq", "Zynq-7000 - Defense-grade"},
    {"zynquplus", "Zynq UltraScale+"},
    {"azynquplus", "Zynq UltraScale+ - Automotive"},
    {"zynqupluses2", "Zynq UltraScale+ ES2"},
    {"zynquplusRFSOC", "Zynq UltraScale+ RFSoC"},
    {"zynquplusRFSOCes1", "Zynq UltraScale+ RFSoC ES1"},
    {"qzynquplus", "Zynq UltraScale+ - Defense-grade"},
    {"qzynquplusRFSOC", "Zynq UltraScale+ RFSoC - Defense-grade"},
    {"versalaicore", "Versal AI Core"},
    {"versalaiedge", "Versal AI Edge"},
    {"versalhbm", "Versal HBM"},
    {"versalpremium", "Versal Premium"},
    {"versalprime", "Versal Prime"},
    {"aversalaiedge", "Versal AI Edge - Automotive"},
    {"qrversalaicore", "Versal AI Core - Space-grade"},
    {"qversalaicore", "Versal AI Core - Defense-grade"},
    {"qversalprime", "Versal Prime - Defense-grade"},
    {"qversalpremium", "Versal Premium - Defense-grade"},
};

} // namespace

QList<const Fpga *> FpgaFamily::Fpgas(const QString &package, const QString &speedGrade) const
{
    QList<const Fpga *> found;
    for (const auto &part : parts) {
        if ((package.isEmpty() || part->Package() == package) &&
            (speedGrade.isEmpty() || part->SpeedGrade() == speedGrade)) {
            found.append(part.get());
        }
    }
    return found;
}

QStringList FpgaFamily::Parts(const QString &package, const QString &speedGrade) const
{
    QStringList names;
    for (const Fpga *part : Fpgas(package, speedGrade))
        names.append(part->Part());
    names.sort();
    return names;
}

QStringList FpgaFamily::Packages() const
{
    QStringList packages;
    for (const auto &part : parts)
        packages.append(part->Package());
    packages.sort();
    packages.removeDuplicates();
    return packages;
}

QStringList FpgaFamily::SpeedGrades(const QString &package) const
{
    QStringList grades;
    for (const auto &part : parts) {
        if (part->Package() == package)
            grades.append(part->SpeedGrade());
    }
    grades.sort();
    grades.removeDuplicates();
    return grades;
}

QString FpgaFamily::Part(const QString &device, const QString &package, const QString &speedGrade) const
{
    for (const auto &part : parts) {
        if (part->Device() == device && part->Package() == package && part->SpeedGrade() == speedGrade)
            return part->Part();
    }
    return {};
}

const Fpga *FpgaFamily::FindFpgaByPartName(const QString &partName, bool prefix) const
{
    for (const auto &part : parts) {
        const QString &name = part->Part();
        if (prefix ? name.startsWith(partName, Qt::CaseInsensitive)
                   : name.compare(partName, Qt::CaseInsensitive) == 0) {
            return part.get();
        }
    }
    return nullptr;
}

QString FpgaFamily::NameConvert(const QString &name)
{
    for (const FamilyName &family : familyNames) {
        if (name == QLatin1String(family.code))
            return QString::fromLatin1(family.name);
    }
    return name;
}
