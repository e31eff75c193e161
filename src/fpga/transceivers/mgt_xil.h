#pragma once

#include "fpga/transceivers/pll.h"
#include "fpga/transceivers/pll_attributes.h"

#include <mutex>

class CfgDBLinkSettings;

/// Why the debug core's transceivers can't take the link's reference clock, whatever PLL they use. Empty when
/// they can, and for a device that has no model.
QString RefClockProblem(const CfgDBLinkSettings &link);

/// The transceivers at one end of the link, as the project's link settings describe them.
///
/// Every answer starts from the settings of that moment and is a value of its own. Nothing is kept in
/// between, so that the windows and a running build can ask at the same time.
class MgtXil
{
public:
    /// The probe, whose transceivers are always the same, or the debug core in the engineer's FPGA.
    enum Targets { Ruvir = 0, IP = 1 };

    explicit MgtXil(Targets target) : target(target) {}

    /// The settings stay with the project and must outlive their use here.
    void SetCfg(CfgDBLinkSettings *linkSettings);

    /// 0, or MessageCode::DeviceWithoutModel for a device that has no model. Then the other answers are
    /// empty, -1 or 0.
    int Init() const;

    // These consider the PLLs that the user's choice allows.
    /// The line rates that the reference clock of the settings leads to, from the highest down.
    QList<quint64> LineRatesForRefClock() const;
    bool IsValidLineRate(quint64 lineRate) const;
    /// The reference clocks that lead to the line rate, from the lowest up.
    QList<quint64> ValidFrequencies(quint64 lineRate) const;
    /// Also notes in the settings which PLL the link uses from now on: the channel's own where it can, else
    /// the quad's.
    std::optional<PllAttributes> GetPllAttributes(quint64 refClock, quint64 lineRate) const;

    // These are about the PLL that the settings note. Without a model the name is empty.
    QString GetPllName() const;
    /// 0, or -1 when the PLL can't make the line rate.
    int GetPllParams(quint64 refClock, quint64 lineRate, PllParameters &parameters) const;
    /// Which of a quad's two PLLs, or which band of its only one, serves the link; 0 for a channel's own PLL.
    quint32 QPllIndex() const;
    /// The same for the clock outputs of the quad, where a 7-series GTX or GTH has one PLL.
    quint32 QPllOutputIndex() const;

    void RefClockFrequencyRange(quint64 &min, quint64 &max) const;
    /// The register writes for the enabled lanes, see drp_packet.h.
    QList<quint64> GetDrpPacket(const PllAttributes &attributes) const;

private:
    struct Link;
    std::optional<Link> ReadLink() const;
    bool UseQPll() const;
    void SetUseQPll(bool use) const;

    Targets target;
    CfgDBLinkSettings *settings = nullptr;
    mutable std::mutex usingSettings;
};
