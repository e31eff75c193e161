#pragma once

#include "foundation/commands/script_setters.h"

// What the handlers of the step "Capture Configuration" share.

/// What a form's getter writes into its argument.
template <class Form, class Value>
Value Read(const Form *form, int (Form::*get)(Value &) const)
{
    Value value{};
    (form->*get)(value);
    return value;
}

/// The setter of a check box. The confirmation gets "true" or "false" for %1.
template <class Form>
auto CheckBoxSetter(Form *form, int (Form::*set)(bool), const QString &confirmation)
{
    return [=](const QString &word) {
        const std::optional<bool> on = ScriptFlag(word);
        if (!on)
            return ScriptAnswer::InvalidParameter(word);
        const int status = (form->*set)(*on);
        ScriptAnswer answer = SetAnswer(status == 0, confirmation.arg(ScriptAnswer::Flag(*on).text));
        answer.message = WithReason(answer.message, status);
        return answer;
    };
}

/// Has the tree do something with a name. The two sentences end with that name as it was given.
template <class Tree>
auto NameAction(Tree *tree, int (Tree::*act)(const QString &), const QString &done, const QString &notDone)
{
    return [=](const ScriptCmd &cmd) {
        const int status = (tree->*act)(cmd.Text());
        const QString end = ' ' + cmd.getArguments() + '.';
        return StatusAnswer(status, done + end, WithReason("Failed to " + notDone + end, status));
    };
}

inline ScriptAnswer NoCaptureUnit() { return ScriptAnswer::Refusal("No capture unit selected!"); }
