#pragma once

#include "foundation/commands/script_setters.h"
#include "vendortool/steps/instance_name.h"

// What the handlers of the insertion and of the wrapper share.

inline constexpr const char *instanceNameSet = "Set Zembrel IP instance name to \"%1\".";
inline constexpr const char *outputFolderSet = "Set output folder to \"%1\".";

/// The setter of a field that takes any text: the job checks it when it starts.
template <class Step>
auto TextSetter(Step *step, void (Step::*set)(const QString &), const QString &confirmation)
{
    return [=](const QString &text) {
        (step->*set)(text);
        return confirmation.arg(text);
    };
}

inline ScriptAnswer JobFailure(const QString &sentence, int code, const QString &instanceName)
{
    if (code == MessageCode::NoInstanceName && !instanceName.isEmpty()) // there is one, but it can't be used
        return ScriptAnswer::Refusal(sentence + '\n' + instanceNameRule);
    return ScriptAnswer::Refusal(WithReason(sentence, code));
}
