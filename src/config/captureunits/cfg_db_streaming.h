#pragma once

#include <array>
#include <QtGlobal>

/// How fast, and how many probes, a capture unit can stream without a pause.
///
/// Two options of the unit change the limits, which makes four configurations. A limit of 0 says that this
/// configuration can't stream; -1 says that an input was missing.
class CfgDBStreaming
{
public:
    struct Config {
        bool linkBandwidthOptimization = false;
        bool extendedSamplingFrequency = false;

        int Index() const { return 2 * linkBandwidthOptimization + extendedSamplingFrequency; }
    };

    void Zero() { limits = {}; }
    void InvalidateMaxUserClocks();
    void InvalidateMaxProbes();

    /// The highest sampling clock in hertz at which the present probes can stream.
    qint64 getMaxUserClock(Config config) const { return limits[config.Index()].userClock; }
    void setMaxUserClock(Config config, qint64 hertz) { limits[config.Index()].userClock = hertz; }
    /// The most probes that can stream at the present sampling clock.
    qint64 getMaxProbes(Config config) const { return limits[config.Index()].probes; }
    void setMaxProbes(Config config, qint64 probes) { limits[config.Index()].probes = probes; }

    static Config ConfigFromIndex(int index);

    /// Whether this configuration can stream. Proposes it, or the next one that can.
    bool ValidConfig(bool linkBandwidthOptimization, bool extendedSamplingFrequency, Config *proposal) const;

    /// Work out the limits for a link of so many lanes, and for the present probes and sampling frequency.
    /// The standard core has a limit of its own for the probes.
    void CalcDefaultIp(int lanes, quint64 lineRate, int probes, quint32 samplingFrequency, int maxProbes);
    void CalcExtendedWidthIp(int lanes, quint64 lineRate, int laneWidth, int probes,
                             quint32 samplingFrequency);

private:
    struct Limits {
        qint64 userClock = 0;
        qint64 probes = 0;
    };
    std::array<Limits, 4> limits;
};
