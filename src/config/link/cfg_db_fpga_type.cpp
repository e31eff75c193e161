#include "config/link/cfg_db_fpga_type.h"

#include "foundation/results/message_code.h"
#include "fpga/catalogue/fpga_db.h"

int CfgDBFpgaType::SetPart(const QString &name)
{
    part = name;
    const FpgaFamily *const owner = FpgaDb::GetInstance()->FindFamilyByPartName(part);
    const Fpga *const fpga = owner ? owner->FindFpgaByPartName(part) : nullptr;
    partKnown = fpga;
    if (!fpga)
        return MessageCode::FpgaNotFound;
    package = fpga->Package();
    speedGrade = fpga->SpeedGrade();
    tileType = fpga->TileType();
    return 0;
}

bool CfgDBFpgaType::LowVoltage(quint32 *voltage) const
{
    static const QStringList families = {"Artix-7 - Low Voltage", "Kintex-7 - Low Voltage",
                                         "Kintex-7 - Defense-grade Low Voltage"};
    const bool low = families.contains(family);
    if (low && voltage)
        *voltage = 900;
    return low;
}

QString CfgDBFpgaType::DeviceFolder() const
{
    return IsSeriesSeven() ? "7serie" : IsVersal() ? "versal" : "ultrascale";
}

QString CfgDBFpgaType::WrapperDeviceFamily() const
{
    static constexpr std::pair<const char *, const char *> wrapperNames[] = {
        {"Versal AI Core", "VERSAL_AI_CORE"}, {"Versal AI Edge", "VERSAL_AI_EDGE"},
        {"Versal HBM", "VERSAL_HBM"},         {"Versal Premium", "VERSAL_PREMIUM"},
        {"Versal Prime", "VERSAL_PRIME"},
    };
    for (const auto &[text, wrapperName] : wrapperNames) {
        if (family.contains(text)) {
            const char *const sample = family.contains("ES1") ? "_ES1" : family.contains("ES2") ? "_ES2" : "";
            return QString("\"%1%2\"").arg(wrapperName, sample);
        }
    }
    return "\"\"";
}
