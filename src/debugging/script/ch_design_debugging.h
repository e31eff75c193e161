#pragma once

#include "debugging/script/ch_dd_multi_capture.h"

class DesignDebugging;

/// "design_debugging": chooses the tab, and passes all else on to the current one, then to "Multi Capture".
class chDesignDebugging : public PanelScriptHandler
{
public:
    explicit chDesignDebugging(DesignDebugging *page);

protected:
    ScriptAnswer Precondition() const override { return RequireProject(); }
    void PassOn(ScriptCmd *cmd, ScriptCmdReply *reply) override;

private:
    ScriptAnswer PrepareEditProbes(const QString &command, const QStringList &words);

    DesignDebugging *page;
    chDdMultiCapture multiCapture;
};
