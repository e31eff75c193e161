#pragma once

/// How long a command to the vendor tool may take, as the user chooses it.
struct VivadoTimeout {
    const char *name;
    int milliseconds; // 0 is without limit
};

inline constexpr VivadoTimeout vivadoTimeouts[] = {
    {"30 seconds", 30'000},  {"1 minute", 60'000},  {"5 minutes", 300'000},
    {"15 minutes", 900'000}, {"1 hour", 3'600'000}, {"No timeout", 0},
};
