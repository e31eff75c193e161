#pragma once

#include "foundation/results/zem_res.h"

#include <QStringList>

class EcoCore;

/// The core's register reg_eco_id. Its inputs are tied to constants, so that the running FPGA tells which
/// engineering change its bitstream has, and with that which nets are on its probes.
class EcoFlowEcoId
{
public:
    explicit EcoFlowEcoId(EcoCore &core) : core(core) {}

    /// Fails for a core without the register, unless the developers' switch IgnoreEcoCompatible is on.
    ZemRes EcoCompatible();
    /// As the last question found it: 0 before any ECO, nothing without the register.
    std::optional<quint16> InDesign() const { return idInDesign; }
    /// Does nothing to a core without the register.
    ZemRes SetEcoId(quint16 id);

private:
    ZemRes GetEcoIdNets(QStringList &nets);

    EcoCore &core;
    std::optional<quint16> idInDesign;
};
