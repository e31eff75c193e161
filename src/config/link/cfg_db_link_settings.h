#pragma once

#include "config/link/cfg_db_fpga_type.h"
#include "config/link/link_directions.h"

/// The reference clock and the line rate of the transceivers.
class CfgDBLinkSettingsRefClock
{
public:
    enum XilPllTypes : qint32 { Automatic = 0, ChannelPll = 1, QuadPll = 2 };

    /// The quad whose reference clock feeds the link, and which of its two inputs.
    void SetTransceiverBank(const QString &name) { bank = name; }
    const QString &TransceiverBank() const { return bank; }
    void SetRefClock(quint32 input) { refClock = input; }
    quint32 RefClock() const { return refClock; }
    /// In hertz.
    void SetFrequency(double hertz) { frequency = hertz; }
    double Frequency() const { return frequency; }
    void SetVccGxb(qint32 value) { vccGxb = value; }
    void SetAltPllType(qint32 type) { altPllType = type; }
    /// Which PLL the transceivers may use.
    void SetXilPllType(qint32 type) { xilPllType = type; }
    qint32 XilPllType() const { return xilPllType; }
    /// In bits per second.
    void SetLineRate(quint64 rate) { lineRate = rate; }
    quint64 LineRate() const { return lineRate; }
    /// Whether the engineer's design uses the reference clock too.
    void SetRefClockShared(bool value) { shared = value; }
    bool RefClockShared() const { return shared; }

    bool operator==(const CfgDBLinkSettingsRefClock &other) const = default;

    static void VisitAttributes(auto attribute, auto &clock);

private:
    QString bank;
    quint32 refClock = 0;
    double frequency = 125e6;
    qint32 vccGxb = 950;
    qint32 altPllType = 0;
    qint32 xilPllType = 0;
    quint64 lineRate = 0;
    bool shared = false;
};

/// The probe's side of the cable.
class CfgDBConnector
{
public:
    enum Types : quint32 { Hdmi = 0, Sfp = 1 };

    void SetType(quint32 value) { type = value; }
    quint32 Type() const { return type; }

    bool operator==(const CfgDBConnector &other) const = default;

    static void VisitAttributes(auto attribute, auto &connector);

private:
    quint32 type = Sfp;
    bool outputPower = false;
};

/// How the debug core in the engineer's FPGA talks to the probe.
class CfgDBLinkSettings
{
public:
    void Reset();

    CfgDBFpgaType *FpgaType() { return &fpgaType; }
    const CfgDBFpgaType *FpgaType() const { return &fpgaType; }
    CfgDBLinkSettingsUpstream *UpstreamSettings() { return &upstream; }
    const CfgDBLinkSettingsUpstream *UpstreamSettings() const { return &upstream; }
    CfgDBLinkSettingsDownstream *DownstreamSettings() { return &downstream; }
    const CfgDBLinkSettingsDownstream *DownstreamSettings() const { return &downstream; }
    CfgDBLinkSettingsRefClock *RefClockSettings() { return &refClock; }
    const CfgDBLinkSettingsRefClock *RefClockSettings() const { return &refClock; }
    CfgDBConnector *Connector() { return &connector; }
    const CfgDBConnector *Connector() const { return &connector; }

    /// Whether the receivers equalise with DFE, else with LPM. Debug core and probe must agree.
    bool UsesDfe() const;

    bool operator==(const CfgDBLinkSettings &other) const = default;
    /// Whether a debug core built for the other settings also serves these.
    bool InsertionCompatible(const CfgDBLinkSettings &other) const;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    /// Takes the "LinkSettings" element itself. Reads all of it; returns -1 when it names no part, else 0.
    int DocToCfg(const XmlElement &element);

private:
    int ReadFpga(const XmlElement &element);

    CfgDBFpgaType fpgaType;
    CfgDBLinkSettingsUpstream upstream;
    CfgDBLinkSettingsDownstream downstream;
    CfgDBLinkSettingsRefClock refClock;
    CfgDBConnector connector;
};
