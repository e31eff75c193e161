/*
 * Looks a transceiver kind up by its exact, case-sensitive name and returns a constant that lives
 * as long as the program, so callers may keep the reference.
 */
#include "fpga/catalogue/mgt_kinds.h"

#include <algorithm>

static constexpr MgtKind kinds[] = {
    {"GTP", 16, false},
    {"GTX", 32},
    {"GTH", 32},
    {"GTY", 0, true, true, 128, "IBUFDS_GTE5"},
    {"GTYP", 0, true, true, 128, "IBUFDS_GTE5"},
    {"GTM", 0, true, false, 256, "IBUFDS_GTME5"},
};

const MgtKind &FindMgtKind(const QString &name)
{
    static constexpr MgtKind unknown = {""};
    const auto *kind = std::ranges::find(kinds, name, &MgtKind::name);
    return kind == std::end(kinds) ? unknown : *kind;
}
