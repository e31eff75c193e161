#pragma once

#include <QString>

/// The FPGA that the debug core is built for, and what its family means for the build.
class CfgDBFpgaType
{
public:
    void Reset() { *this = {}; }
    bool operator==(const CfgDBFpgaType &other) const = default;

    /// The name that the device catalogue shows, such as "Artix-7 - Low Voltage". No part changes it.
    void SetFamily(const QString &name) { family = name; }
    const QString &Family() const { return family; }

    /// Also takes the package, speed grade and tile type from the device catalogue. Returns 0, or
    /// MessageCode::FpgaNotFound when the catalogue doesn't have the part.
    int SetPart(const QString &name);
    /// Empty for a part that the catalogue doesn't know.
    QString Part() const { return partKnown ? part : QString(); }
    /// The part as it was given, known or not: what a project file keeps.
    const QString &GivenPart() const { return part; }

    const QString &Package() const { return package; }
    const QString &SpeedGrade() const { return speedGrade; }
    const QString &TileType() const { return tileType; }

    bool IsUltraScalePlus() const { return family.contains("UltraScale+"); }
    bool IsUltraScale() const { return family.contains("UltraScale") && !IsUltraScalePlus(); }
    bool IsVersal() const { return family.contains("Versal"); }
    bool IsSeriesSeven() const { return !IsUltraScale() && !IsUltraScalePlus() && !IsVersal(); }
    bool IsArtix7() const { return family.contains("Artix-7"); }
    bool IsKintex7() const { return family.contains("Kintex-7"); }
    bool IsVirtex7() const { return family.contains("Virtex-7"); }
    bool IsZynq7000() const { return family == "Zynq-7000"; }

    /// For a low-voltage family also gives its operating voltage in millivolts.
    bool LowVoltage(quint32 *voltage) const;
    /// The folder of the resources for the family's series.
    QString DeviceFolder() const;
    /// The family as the generated wrapper names it, in double quotes.
    QString WrapperDeviceFamily() const;

private:
    QString family;
    QString part;
    bool partKnown = false;
    QString package;
    QString speedGrade;
    QString tileType;
};
