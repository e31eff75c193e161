#pragma once

#include "insertion/script/ch_ci_capture_cfg.h"
#include "insertion/script/ch_ci_generate_wrapper.h"
#include "insertion/script/ch_ci_link_cfg.h"
#include "insertion/script/ch_ci_run_insertion.h"

/// "core_insertion": the handlers of the page's steps, which are reached only while a project is open.
class chCoreInsertion : public PanelScriptHandler
{
public:
    chCoreInsertion(LinkCfg *linkStep, GenerateWrapper *wrapperStep, CaptureUnits *captureStep,
                    RunInsertion *runStep)
        : PanelScriptHandler("core_insertion"), link(linkStep), wrapper(wrapperStep), capture(captureStep),
          run(runStep)
    {
        AddHandler(&link);
        AddHandler(&wrapper);
        AddHandler(&capture);
        AddHandler(&run);
    }

protected:
    ScriptAnswer Precondition() const override { return RequireProject(); }

private:
    chCiLinkCfg link;
    chCiGenerateWrapper wrapper;
    chCiCaptureCfg capture;
    chCiRunInsertion run;
};
