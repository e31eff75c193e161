#pragma once

#include "foundation/commands/panel_script_handler.h"
#include "foundation/results/return_messages.h"

// The wording that the setters of several panels share.

/// The confirmation, such as "Set trigger to true.", or its denial when the panel hasn't taken the value.
inline ScriptAnswer SetAnswer(bool taken, const QString &confirmation)
{
    if (taken)
        return confirmation;
    const QString what = confirmation.startsWith("Set ") ? confirmation.sliced(4) : confirmation;
    return ScriptAnswer::Refusal("Failed to set " + what.first(1).toLower() + what.sliced(1));
}

/// Both sentences get the value for %1: what is stored now, or what was refused.
inline ScriptAnswer ValueAnswer(bool taken, const QString &value, const QString &confirmation,
                                const QString &refusal)
{
    return taken ? ScriptAnswer(confirmation.arg(value)) : ScriptAnswer::Refusal(refusal.arg(value));
}

/// For a word that is neither of the two. The name of the property may have levels before it.
inline ScriptAnswer NotTrueOrFalse(const QString &property)
{
    return ScriptAnswer::Refusal(
        QString("Command %1 accepts two paramaters: true or false.").arg(property.section('.', -1)));
}

/// The setter of a property that is on or off. The confirmation gets "true" or "false" for %1, and the
/// function says whether the panel has taken the value.
inline auto FlagSetter(const QString &property, const QString &confirmation, std::function<bool(bool)> set)
{
    return [=](const QString &word) {
        const std::optional<bool> on = ScriptFlag(word);
        return on ? SetAnswer(set(*on), confirmation.arg(ScriptAnswer::Flag(*on).text))
                  : NotTrueOrFalse(property);
    };
}

/// The confirmation for status 0. Any other status becomes the code of the failure.
inline ScriptAnswer StatusAnswer(int status, const QString &confirmation, const QString &failure)
{
    return status == 0 ? ScriptAnswer(confirmation) : ScriptAnswer::Refusal(failure, status);
}

/// The reason, if there is one, on the next line.
inline QString WithReason(const QString &failure, const QString &reason)
{
    return reason.isEmpty() ? failure : failure + '\n' + reason;
}

/// The same for a code of ReturnMessages. Any other, such as -1, gives no reason.
inline QString WithReason(const QString &failure, int code)
{
    const ReturnMessages &catalogue = *ReturnMessages::GetInstance();
    const QString reason = catalogue.LongMsg(code);
    return reason == catalogue.InvalidMessageText(code) ? failure : WithReason(failure, reason);
}
