#pragma once

#include "config/link/advanced_transceiver_settings.h"
#include "config/storage/copy_rules.h"

#include <algorithm>
#include <array>
#include <QStringList>

class CfgDBFpgaType;
class AttributeWriter;
class XmlElement;
class QXmlStreamWriter;

/// What both directions of the link between the debug core and the probe have: up to four transceiver lanes
/// in one bank.
class CfgDBTransceiverLink
{
public:
    static constexpr int laneCount = 4;

    /// "GTX", "GTH", "GTY", ...
    void SetMgtType(const QString &type) { mgtType = type; }
    const QString &MgtType() const { return mgtType; }
    void SetTransceiverBank(const QString &name) { bank = name; }
    const QString &TransceiverBank() const { return bank; }
    void SetTransceiverEnable(uint lane, bool enable) { lanes.at(lane) = enable; }
    bool TransceiverEnable(uint lane) const { return lanes.at(lane); }
    QList<bool> TransceiverEnable() const { return QList<bool>(lanes.begin(), lanes.end()); }

    /// The width in bits of a transceiver's data path, inside it and towards the FPGA's logic.
    int MgtInternalDataWidth(quint64 lineRate) const;
    int MgtUserDataWidth(quint64 lineRate) const;

    bool operator==(const CfgDBTransceiverLink &other) const = default;

protected:
    explicit CfgDBTransceiverLink(std::array<bool, laneCount> lanes) : lanes(lanes) {}

    void WriteLanes(AttributeWriter attribute, const AdvancedTransceiverSettings &swings) const;
    void ReadLanes(const XmlElement &element, AdvancedTransceiverSettings &swings);

    QString mgtType = "GTX";
    QString bank;
    std::array<bool, laneCount> lanes;
};

/// The direction that carries captured data from the debug core to the probe.
class CfgDBLinkSettingsUpstream : public CfgDBTransceiverLink
{
public:
    CfgDBLinkSettingsUpstream() : CfgDBTransceiverLink({true, true, true, true}) {}

    void Reset();

    void SetScrambleSync(bool scramble) { scrambleSync = scramble; }
    int NrTransceiverLinks() const { return std::ranges::count(lanes, true); }
    /// 16 bits for each lane.
    int MemoryUnitWidth() const { return 16 * std::max(1, NrTransceiverLinks()); }
    AdvancedTransceiverSettingsUpstream *AdvancedSettings() { return &advanced; }
    const AdvancedTransceiverSettingsUpstream *AdvancedSettings() const { return &advanced; }

    // Filled in by the transceiver models: whether each side uses its quad's PLL.
    void SetUseQPllIP(bool use) { derived->useQPllIP = use; }
    bool UseQPllIP() const { return derived->useQPllIP; }
    void SetUseQPllRuvir(bool use) { derived->useQPllRuvir = use; }
    bool UseQPllRuvir() const { return derived->useQPllRuvir; }

    // Filled in by the build of the debug core.
    void SetGeneratedPllName(const QString &name) { derived->generatedPllName = name; }
    const QString &GeneratedPllName() const { return derived->generatedPllName; }
    void SetTransceiverSites(const QStringList &sites) { derived->transceiverSites = sites; }
    const QStringList &TransceiverSites() const { return derived->transceiverSites; }

    bool operator==(const CfgDBLinkSettingsUpstream &other) const = default;
    /// Whether a debug core built for the other settings also serves these.
    bool InsertionCompatible(const CfgDBLinkSettingsUpstream &other) const;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element, const CfgDBFpgaType &fpga);
    static void VisitAttributes(auto attribute, auto &link);

private:
    struct Derived {
        bool useQPllIP = false;
        bool useQPllRuvir = false;
        QString generatedPllName;
        QStringList transceiverSites;
    };

    bool scrambleSync = false;
    AdvancedTransceiverSettingsUpstream advanced;
    NotCopied<Derived> derived;
};

/// The direction that carries settings from the probe to the debug core: two I2C pins, or a transceiver.
class CfgDBLinkSettingsDownstream : public CfgDBTransceiverLink
{
public:
    enum LinkTypes : quint32 { I2CLink = 0, TransceiverLink = 1 };

    CfgDBLinkSettingsDownstream() : CfgDBTransceiverLink({true, false, false, false}) {}

    void Reset() { *this = {}; }

    void SetLinkType(quint32 type) { linkType = type; }
    quint32 LinkType() const { return linkType; }

    // The transceiver link.
    int NrTransceiverLinks() const
    {
        return linkType == TransceiverLink ? std::ranges::count(lanes, true) : 0;
    }
    /// Whether the line rate follows the upstream one.
    void SetSymLink(bool symmetric) { symLink = symmetric; }
    bool SymLink() const { return symLink; }
    /// By how much the line rate is divided against the upstream one.
    void SetPreferredLinkRateDivision(quint32 division) { preferredLinkRateDivision = division; }
    quint32 PreferredLinkRateDivision() const { return preferredLinkRateDivision; }
    void SetLinkRateDivision(quint32 division) { linkRateDivision = division; }
    quint32 LinkRateDivision() const { return linkRateDivision; }
    /// 0 automatic, 1 LPM, 2 DFE.
    void SetEqualization(quint32 mode) { equalization = mode; }
    quint32 Equalization() const { return equalization; }
    AdvancedTransceiverSettings *AdvancedSettings() { return &advanced; }
    const AdvancedTransceiverSettings *AdvancedSettings() const { return &advanced; }

    // The I2C link: its package pins and their I/O standards.
    void SetSclPin(const QString &pin) { sclPin = pin; }
    const QString &SclPin() const { return sclPin; }
    void SetSclType(quint32 standard) { sclType = standard; }
    quint32 SclType() const { return sclType; }
    QString SclTypeName() const { return IOStandardTypeToName(sclType); }
    void SetSdaPin(const QString &pin) { sdaPin = pin; }
    const QString &SdaPin() const { return sdaPin; }
    void SetSdaType(quint32 standard) { sdaType = standard; }
    quint32 SdaType() const { return sdaType; }
    QString SdaTypeName() const { return IOStandardTypeToName(sdaType); }
    static QString IOStandardTypeToName(quint32 standard);

    bool operator==(const CfgDBLinkSettingsDownstream &other) const = default;
    /// Whether a debug core built for the other settings also serves these.
    bool InsertionCompatible(const CfgDBLinkSettingsDownstream &other) const;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element, const CfgDBFpgaType &fpga);

private:
    static void VisitTransceiver(auto attribute, auto &link);
    static void VisitI2C(auto attribute, auto &link);

    quint32 linkType = TransceiverLink;
    bool symLink = true;
    quint32 preferredLinkRateDivision = 1;
    quint32 linkRateDivision = 1;
    quint32 equalization = 0;
    AdvancedTransceiverSettings advanced;
    QString sclPin;
    quint32 sclType = 4;
    QString sdaPin;
    quint32 sdaType = 4;
};
