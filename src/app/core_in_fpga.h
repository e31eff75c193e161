#pragma once

#include "config/main_app_cfg_db.h"

#include <QCoreApplication>

/// Judges how the debug core in the FPGA and the open project go together.
///
/// It is told what has happened, and changes nothing itself. The FPGA keeps its core until the next bitstream
/// is loaded, which takes the link down, whatever becomes of the project meanwhile.
class CoreInFpga
{
    Q_DECLARE_TR_FUNCTIONS(CoreInFpga)

public:
    /// What the probe says.
    struct Report {
        QString uuid;
        quint16 ecoId = 0;
        bool ecoCompatible = false;
        QUuid comparedWith; // the core of the project that the probe had
        bool matching = false;
    };

    /// The project outlives it.
    explicit CoreInFpga(const MainAppCfgDB &project) : project(project) {}

    // What has happened.
    void LinkIsDown() { report.reset(); }
    void IsReported(const Report &core);
    /// The probe is given the project as it is now, and will report.
    void ProjectIsSent() { sent = CoreOfProject(); }
    /// The user has opened it, or has restored an archive. The probe isn't asked about that until the next
    /// report.
    void ProjectIsChosen();

    // What follows.
    /// Whether the project describes the core.
    bool IsValid() const { return report && Mismatch().isEmpty(); }
    /// What to complain of, unless debugging is about to get another core.
    QString Mismatch() const;
    /// What to warn of: a project from before an ECO fits the core all the same, but not all names do.
    QString UnknownEco() const;
    /// Whether to send the project, so that the probe holds it against the core.
    bool WantsProject() const;
    /// Whether the user doesn't know yet that the FPGA has this core.
    bool IsNews(const CoreId &core) { return std::exchange(told, core) != core; }

private:
    static CoreId IdOf(const Report &core) { return {QUuid::fromString(core.uuid), core.ecoId}; }
    CoreId CoreOfProject() const;
    bool OtherCoreIsShown() const;

    const MainAppCfgDB &project;
    std::optional<Report> report; // none while the link is down
    // Cores of the project:
    CoreId sent;
    std::optional<CoreId> chosen;
    CoreId told;
};
