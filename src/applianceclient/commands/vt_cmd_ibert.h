#pragma once

#include "applianceclient/commands/vs_eye_scan.h"
#include "applianceclient/commands/vs_ibert.h"
#include "applianceclient/commands/vt_cmd.h"

// The tests of the transceivers. They go to the first logical unit of the link's session.

class EyeScanProxy;

/// Of several requests, the first one counts.
class VtCmdIbert : public VtCmdVantel
{
public:
    VtCmdIbert() : VtCmdVantel(Ibert) {}

    VsCmdConfigIbert *getConfigIbert() const { return configIbert.get(); }
    void setConfigIbert(std::unique_ptr<VsCmdConfigIbert> value) { configIbert = std::move(value); }
    VsCmdControlIbert *getControlIbert() const { return controlIbert.get(); }
    void setControlIbert(std::unique_ptr<VsCmdControlIbert> value) { controlIbert = std::move(value); }
    VsCmdIbertState *getIbertState() const { return ibertState.get(); }
    void setIbertState(std::unique_ptr<VsCmdIbertState> value) { ibertState = std::move(value); }
    /// Gets the answer to the state request.
    VsIbertState *getVsIbertState() const { return vsIbertState; }
    void setVsIbertState(VsIbertState *value) { vsIbertState = value; }

private:
    std::unique_ptr<VsCmdConfigIbert> configIbert;
    std::unique_ptr<VsCmdControlIbert> controlIbert;
    std::unique_ptr<VsCmdIbertState> ibertState;
    VsIbertState *vsIbertState = nullptr;
};

class VtCmdEyeScan : public VtCmdVantel
{
public:
    VtCmdEyeScan() : VtCmdVantel(EyeScan) {}

    VsCmdEyeScanControl *getEyeScanControl() const { return eyeScanControl.get(); }
    void setEyeScanControl(std::unique_ptr<VsCmdEyeScanControl> value) { eyeScanControl = std::move(value); }

private:
    std::unique_ptr<VsCmdEyeScanControl> eyeScanControl;
};

/// Done when the stream of values has started or failed.
class VtCmdEyeScanValue : public VtCmdVantel
{
public:
    VtCmdEyeScanValue() : VtCmdVantel(EyeScanValue) {}
    /// Ends a proxy that no handler has taken.
    ~VtCmdEyeScanValue() override;

    quint32 getLinkUuid() const { return linkUuid; }
    void setLinkUuid(quint32 value) { linkUuid = value; }
    quint32 getChannelIndex() const { return channelIndex; }
    void setChannelIndex(quint32 value) { channelIndex = value; }
    /// Gets the values. It must live until it has ended.
    EyeScanProxy *getEyeScanProxy() const { return eyeScanProxy; }
    void setEyeScanProxy(EyeScanProxy *value) { eyeScanProxy = value; }

private:
    quint32 linkUuid = 0;
    quint32 channelIndex = 0;
    EyeScanProxy *eyeScanProxy = nullptr;
};
