#pragma once

#include <QString>

/// Above this line rate, in bits per second, a transceiver needs its wide data path.
inline constexpr quint64 narrowPathLimit = 6'600'000'000;

/// What a kind of transceiver means for the link and for the debug core.
struct MgtKind {
    const char *name;
    int internalDataWidth = 0; // in bits; 0 when the line rate decides
    bool choiceOfPll = true;
    // The Versal wrapper:
    bool swingPorts = true; // whether the design can set the swings
    int interfaceBits = 0;
    const char *clockBuffer = "";
};

/// A name that isn't in the table gets what stands above.
const MgtKind &FindMgtKind(const QString &name);
