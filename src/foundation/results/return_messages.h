#pragma once

#include "foundation/results/message_code.h"

#include <QString>

/// The texts of the application's message codes (0x800SGGNN). May be asked from any thread.
///
/// A code that has no text gives "Unexpected message." with the line that names the code.
class ReturnMessages
{
public:
    static const ReturnMessages *GetInstance();

    /// The text alone.
    QString ShortMsg(int code) const;
    /// The text and a line that names the code, so that a message a user reports carries it.
    QString LongMsg(int code) const;
    /// That line alone, starting with a line feed, to end a text of the caller's own.
    QString MsgId(int code) const;
    QString InvalidMessageText(int code) const;
};
