#pragma once

#include "foundation/results/message_code.h"

/// What the links to the vendor tool answer besides 0. All but the first three have a text in ReturnMessages.
struct LinkCode {
    static constexpr int errorReply = -1;   // the reply begins with "ERROR:"
    static constexpr int warningReply = -2; // the reply begins with "WARNING:"
    static constexpr int givenUp = -3;      // by the engineer, who has been told

    static constexpr int noExecutable = MessageCode::ShellNotFound;
    static constexpr int notStarted = MessageCode::ShellNotStarted;
    static constexpr int timedOut = MessageCode::ToolTimedOut;
    static constexpr int unexpectedReply = MessageCode::ToolReplyUnexpected;
    static constexpr int noVersion = MessageCode::ToolVersionNotRead;
    static constexpr int disconnected = MessageCode::ToolDisconnected;
    static constexpr int notConnected = MessageCode::ToolNotConnected;
    static constexpr int noServer = MessageCode::TcpServerNotStarted;
    static constexpr int scriptUnreadable = MessageCode::CoreScriptNotRead;
    static constexpr int scriptUnwritable = MessageCode::ScriptNotWritten;
    static constexpr int shellNotConnected = MessageCode::ShellNotConnected;
    static constexpr int noCommandLog = MessageCode::ShellLogNotCreated;
};
