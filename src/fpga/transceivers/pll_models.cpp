#include "fpga/transceivers/channel_plls.h"
#include "fpga/transceivers/quad_plls.h"
#include "fpga/transceivers/versal_plls.h"

namespace
{

using Families = std::span<const char *const>;

constexpr const char *artix7[] = {"Artix-7", "Artix-7 - Low Voltage", "Artix-7 - Automotive",
                                  "Artix-7 - Defense-grade"};
constexpr const char *kintex7[] = {"Kintex-7", "Kintex-7 - Low Voltage", "Kintex-7 - Defense-grade",
                                   "Kintex-7 - Defense-grade Low Voltage", "Kintex-7 - Automotive"};
constexpr const char *virtex7[] = {"Virtex-7", "Virtex-7 - Defense-grade"};
constexpr const char *zynq7000[] = {"Zynq-7000", "Zynq-7000 - Automotive", "Zynq-7000 - Defense-grade"};
constexpr const char *kintexUltraScale[] = {"Kintex UltraScale", "Kintex UltraScale ES2",
                                            "Kintex UltraScale - Defense-grade",
                                            "Kintex UltraScale - Space-grade"};
constexpr const char *virtexUltraScale[] = {"Virtex UltraScale", "Virtex UltraScale ES1",
                                            "Virtex UltraScale ES2"};
constexpr const char *artixUltraScalePlus[] = {"Artix UltraScale+", "Artix UltraScale+ - Automotive"};
constexpr const char *kintexUltraScalePlus[] = {"Kintex UltraScale+", "Kintex UltraScale+ - Defense-grade"};
constexpr const char *virtexUltraScalePlus[] = {
    "Virtex UltraScale+",         "Virtex UltraScale+ ES1",
    "Virtex UltraScale+ ES2",     "Virtex UltraScale+ HBM ES1",
    "Virtex UltraScale+ HBM",     "Virtex UltraScale+ - Defense-grade",
    "Virtex UltraScale+ 58G",     "Virtex UltraScale+ HBM - Defense-grade",
    "Virtex UltraScale+ 58G ES1",
};
constexpr const char *zynqUltraScalePlus[] = {
    "Zynq UltraScale+",
    "Zynq UltraScale+ - Automotive",
    "Zynq UltraScale+ ES2",
    "Zynq UltraScale+ RFSoC",
    "Zynq UltraScale+ RFSoC ES1",
    "Zynq UltraScale+ - Defense-grade",
    "Zynq UltraScale+ RFSoC - Defense-grade",
};
constexpr const char *versal[] = {
    "Versal AI Core",
    "Versal AI Edge",
    "Versal AI Edge - Automotive",
    "Versal HBM",
    "Versal Premium",
    "Versal Prime",
    "Versal AI Core - Space-grade",
    "Versal AI Core - Defense-grade",
    "Versal Prime - Defense-grade",
    "Versal Premium - Defense-grade",
};

/// The PLLs of a transceiver type in some families. The first row that fits counts.
struct FamilyRow {
    Families families;
    const char *mgtTypes; // between blanks
    PllChoice plls;
};

// One row a line.
// clang-format off
constexpr FamilyRow familyRows[] = {
    {artix7,               " GTP ",               {&QPll_Artix7, &QPll_Artix7}},
    {zynq7000,             " GTP ",               {&QPll_Zynq7000_Artix7, &QPll_Zynq7000_Artix7}},
    {kintex7,              " GTX GTH ",           {&CPll_Kintex7, &QPll_Kintex7}},
    {virtex7,              " GTH ",               {&CPll_Virtex7_Gth, &QPll_Virtex7_Gth}},
    {virtex7,              " GTX ",               {&CPll_Virtex7_Gtx, &QPll_Virtex7_Gtx}},
    {zynq7000,             " GTX GTH ",           {&CPll_Zynq7000_Kintex7, &QPll_Zynq7000_Kintex7}},
    {kintexUltraScale,     " GTH ",               {&CPll_Kintex_UltraScale_Gth, &QPll_Kintex_UltraScale_Gth}},
    {kintexUltraScale,     " GTY GTYP GTM ",      {&CPll_Kintex_UltraScale_Gty, &QPll_Kintex_UltraScale_Gty}},
    {virtexUltraScale,     " GTH ",               {&CPll_Virtex_UltraScale_Gth, &QPll_Virtex_UltraScale_Gth}},
    {virtexUltraScale,     " GTY GTYP GTM ",      {&CPll_Virtex_UltraScale_Gty, &QPll_Virtex_UltraScale_Gty}},
    {artixUltraScalePlus,  " GTH ",               {&CPll_Artix_UltraScalePlus_Gth, &QPll_Artix_UltraScalePlus_Gth}},
    {artixUltraScalePlus,  " GTY GTYP GTM ",      {&CPll_Artix_UltraScalePlus_Gty, &QPll_Artix_UltraScalePlus_Gty}},
    {kintexUltraScalePlus, " GTH ",               {&CPll_Kintex_UltraScalePlus_Gth, &QPll_Kintex_UltraScalePlus_Gth}},
    {kintexUltraScalePlus, " GTY GTYP GTM ",      {&CPll_Kintex_UltraScalePlus_Gty, &QPll_Kintex_UltraScalePlus_Gty}},
    {virtexUltraScalePlus, " GTH GTY GTYP GTM ",  {&CPll_Virtex_UltraScalePlus_Gty, &QPll_Virtex_UltraScalePlus_Gty}},
    {zynqUltraScalePlus,   " GTH ",               {&CPll_Zynq_UltraScalePlus_Gth, &QPll_Zynq_UltraScalePlus_Gth}},
    {zynqUltraScalePlus,   " GTY GTYP GTM ",      {&CPll_Zynq_UltraScalePlus_Gty, &QPll_Zynq_UltraScalePlus_Gty}},
    {versal,               " GTY ",               {&RPLL_Versal_Gty, &LCPLL_Versal_Gty}},
    {versal,               " GTYP ",              {&RPLL_Versal_Gtyp, &LCPLL_Versal_Gtyp}},
    {versal,               " GTH GTM ",           {&RPLL_Versal_Gtm, &LCPLL_Versal_Gtm}},
};
// clang-format on

} // namespace

PllChoice FindPllModels(const QString &family, const QString &mgtType)
{
    const QString type = ' ' + mgtType + ' ';
    for (const FamilyRow &row : familyRows) {
        const bool isOfFamily = std::any_of(row.families.begin(), row.families.end(),
                                            [&](const char *name) { return family == QLatin1String(name); });
        if (isOfFamily && QLatin1String(row.mgtTypes).contains(type))
            return row.plls;
    }
    return {};
}

bool Condition::Holds(const TransceiverDevice &device) const
{
    const std::string_view digits = grades;
    const bool rightGrade = digits.empty() || std::any_of(digits.begin(), digits.end(), [&](char digit) {
                                return device.speedGrade.contains(QLatin1Char(digit));
                            });
    return rightGrade && minVoltage <= device.voltage && device.voltage <= maxVoltage &&
           (!ffPackage || device.package.contains(QLatin1String("ff")));
}
