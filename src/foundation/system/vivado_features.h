#pragma once

/// How many threads the vendor tool may use for synthesis and implementation.
class VivadoFeatures
{
public:
    /// What this machine offers, at most the user's limit.
    int IdealThreadCount() const;

    /// The user's limit, "Vivado/MaxThreadCount" of the persistent settings.
    unsigned int MaxThreadCount() const;
};
