#pragma once

#include "insertion/wrapper/output_checks.h"
#include "vendortool/steps/ip_insert.h"

/// Whether a wrapper can be made of the project. It needs no sampling clock yet.
class WrapperChecks : public IPInsert
{
public:
    using IPInsert::CheckCfg;

    /// Stops at the first check that fails.
    int CheckCfg(bool checkUserClock)
    {
        const std::function<int()> checks[] = {
            [&] { return CheckInstanceNameFor(Product::Wrapper, *runInsertion); },
            [&] { return CheckOutputFolderFor(Product::Wrapper, *runInsertion); },
            [&] { return CheckUpstreamLinkCfg(); },
            [&] { return CheckDownstreamLinkCfg(); },
            [&] { return CheckRefClockCfg(); },
            [&] { return checkUserClock ? CheckUserClockCfg() : 0; },
            [&] { return CheckCaptureCfg(true); },
        };
        for (const auto &check : checks) {
            if (const int code = check())
                return code;
        }
        return 0;
    }
};
