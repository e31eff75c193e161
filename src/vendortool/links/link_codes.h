#pragma once

/// What the links to the vendor tool answer besides 0. All but the first three have a text in ReturnMessages.
struct LinkCode {
    static constexpr int errorReply = -1;   // the reply begins with "ERROR:"
    static constexpr int warningReply = -2; // the reply begins with "WARNING:"
    static constexpr int givenUp = -3;      // by the engineer, who has been told

    static constexpr int noExecutable = int(0x80010401);
    static constexpr int notStarted = int(0x80010402);
    static constexpr int timedOut = int(0x80010403);
    static constexpr int unexpectedReply = int(0x80010405);
    static constexpr int noVersion = int(0x80010406);
    static constexpr int disconnected = int(0x80010408);
    static constexpr int notConnected = int(0x8001040c);
    static constexpr int noServer = int(0x80030401);
    static constexpr int scriptUnreadable = int(0x80030402);
    static constexpr int scriptUnwritable = int(0x80030403);
    static constexpr int shellNotConnected = int(0x80030405);
    static constexpr int noCommandLog = int(0x80030406);
};
