#pragma once

#include "foundation/results/return_messages.h"
#include "foundation/results/zem_res.h"

#include <QStringList>

enum class Shown { InLog, InBox };

/// A failed result. The reason, such as the tool's reply, follows the text on a line of its own.
inline ZemRes EcoError(int code, Shown shown, const QString &text, const QString &reason = {})
{
    ZemRes result;
    result.AddErr(code, reason.isEmpty() ? text : text + '\n' + reason, ZemResErr::Error, false,
                  shown == Shown::InBox);
    return result;
}

/// One with the catalogue's text behind the reason.
inline ZemRes CatalogueError(int code, const QString &reason = {})
{
    const QString text = ReturnMessages::GetInstance()->LongMsg(code);
    return EcoError(code, Shown::InLog, reason.isEmpty() ? text : reason + '\n' + text);
}

/// Names for a message. A box with thousands of them would be higher than the screen.
inline QString SomeOf(const QStringList &names)
{
    constexpr int most = 32;
    return names.mid(0, most).join(' ') + (names.size() > most ? " ..." : "");
}
