#pragma once

#include "foundation/hand_over.h"
#include "vendortool/steps/ip_insert_base.h"

class CfgDBImplementation;
class VivadoIntf;
struct CoreCopy;

/// Has the engineer's tool implement the design, and follows that run to its end.
class RunImplementation : public IpInsertBase
{
public:
    void SetCfg(const CoreCopy *core);
    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }

    /// Returns 0, also when cancelled or switched off, or a code of the link or of ReturnMessages.
    int Run();
    /// The tool's words for a run that has ended short of its goal, as with failed timing.
    const QString &Shortfall() const { return shortfall; }
    /// For any thread. Run() then resets the tool's run.
    void Cancel() { cancelled.MarkDone(); }

private:
    int Launch();
    int WaitImplDone();
    bool IsLastStatus(const QString &status) const;
    int Send(const QString &command, QString &reply);

    const CfgDBImplementation *cfg = nullptr;
    VivadoIntf *vivadoIntf = nullptr;
    HandOver cancelled;
    QString shortfall;
};
