#pragma once

#include "vendortool/steps/ip_insert_base.h"

#include <atomic>

class CfgDBCaptureUnits;
class CfgDBLinkSettings;
class CfgDBRunInsertion;
struct CoreCopy;

/// Checks that a project describes a core that can be built, and tells where its probes go.
class IPInsert : public IpInsertBase
{
public:
    /// One bit of a probe. One of the pins is set, such as "u0_zmi_top/cu0_dg1_Trig[3]".
    struct RuvirConnection {
        QString net;
        QString dataPin;
        QString triggerPin;
    };

    void SetCfg(CoreCopy *core);
    void SetTempDir(const QString &path) { folder = path; }

    /// Stops at the first check that fails. Each logs what is wrong, for a message box.
    virtual int CheckCfg();
    /// For any thread.
    virtual void Cancel(bool cancel) { cancelled = cancel; }

    /// By capture unit, data group and pin. Without the bits that an ECO has tied to 0: like all other open
    /// pins, the insertion ties them off.
    QList<RuvirConnection> SelectedProbes() const;
    static QString MakeErrorMessage(int code, const QString &toolText);

protected:
    int CheckInstanceName();
    int CheckOutputFolder();
    int CheckUpstreamLinkCfg();
    int CheckDownstreamLinkCfg();
    int CheckRefClockCfg();
    int CheckUserClockCfg();
    int CheckCaptureCfg(bool onlyProbes);
    int CheckCrossTriggerCfg();

    const CoreCopy *cfg = nullptr;
    const CfgDBLinkSettings *linkSettings = nullptr;
    CfgDBCaptureUnits *captureUnits = nullptr;
    CfgDBRunInsertion *runInsertion = nullptr;
    std::atomic<bool> cancelled = false;

private:
    int Refuse(int code, const QString &what) { return Fail(code, true, what); }
};
