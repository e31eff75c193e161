#pragma once

#include "config/captureunits/cfg_db_capture_units.h"
#include "config/insertion/cfg_db_run_insertion.h"
#include "config/link/cfg_db_link_settings.h"

#include <QUuid>

/// What to do when an engineering change reaches the implemented design.
class CfgDBEcoFlow
{
public:
    bool getGenerateBitstream() const { return generateBitstream; }
    void setGenerateBitstream(bool value) { generateBitstream = value; }
    const QString &getBitstreamFileName() const { return bitstreamFileName; }
    void setBitstreamFileName(const QString &value) { bitstreamFileName = value; }
    bool getEnableDesignCheckpoint() const { return enableDesignCheckpoint; }
    void setEnableDesignCheckpoint(bool value) { enableDesignCheckpoint = value; }

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element);

private:
    bool generateBitstream = true;
    QString bitstreamFileName;
    bool enableDesignCheckpoint = false;
};

/// Tells the debug cores apart, and counts the engineering changes of one. Null before there is any.
struct CoreId {
    QUuid uuid;
    quint16 ecoId = 0;

    bool IsNull() const { return uuid.isNull(); }
    bool operator==(const CoreId &other) const = default;
};

/// The debug core that goes into the engineer's design.
class CfgDBCoreInsertion
{
public:
    enum IpTypes : quint32 { StandardIp = 0, ExtendedWidthIp = 1 };

    CfgDBCoreInsertion() : captureUnits(this) {}
    CfgDBCoreInsertion(const CfgDBCoreInsertion &other) : CfgDBCoreInsertion() { *this = other; }
    /// The options of the ECO flow stay.
    CfgDBCoreInsertion &operator=(const CfgDBCoreInsertion &other) = default;

    /// The UUID and the options of the ECO flow stay.
    void Reset();

    CfgDBLinkSettings *LinkSettings() { return &linkSettings; }
    const CfgDBLinkSettings *LinkSettings() const { return &linkSettings; }
    CfgDBCaptureUnits *CaptureUnits() { return &captureUnits; }
    const CfgDBCaptureUnits *CaptureUnits() const { return &captureUnits; }
    CfgDBRunInsertion *RunInsertion() { return &runInsertion; }
    const CfgDBRunInsertion *RunInsertion() const { return &runInsertion; }
    CfgDBEcoFlow *EcoFlow() { return &*ecoFlow; }
    const CfgDBEcoFlow *EcoFlow() const { return &*ecoFlow; }

    bool Enable() const { return enable; }
    void SetIpType(IpTypes type) { ipType = type; }
    IpTypes IpType() const { return ipType; }
    /// Of the core that was built last.
    CoreId Id() const { return {uuid, ecoId}; }
    void SetUuid(const QUuid &value) { uuid = value; }
    const QUuid &Uuid() const { return uuid; }
    void SetEcoId(quint16 value) { ecoId = value; }
    quint16 EcoId() const { return ecoId; }

    // See CfgDBDataGroup.
    void UpdateProbes(const CfgDBCoreInsertion &other, const CfgDBProbesDictionary &dictionary)
    {
        captureUnits.UpdateProbes(other.captureUnits, dictionary);
    }
    void Relink(const CfgDBProbesDictionary &dictionary) { captureUnits.Relink(dictionary); }

    bool operator==(const CfgDBCoreInsertion &other) const = default;
    /// Whether a debug core built for the other section also serves this one.
    bool InsertionCompatible(const CfgDBCoreInsertion &other) const;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder = {}) const;
    /// Takes the "CoreInsertion" element itself. Reads all of it; returns -1 when it names no FPGA, else 0.
    int DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    bool enable = true;
    CfgDBLinkSettings linkSettings;
    CfgDBCaptureUnits captureUnits;
    CfgDBRunInsertion runInsertion;
    NotCopied<CfgDBEcoFlow> ecoFlow;
    IpTypes ipType = StandardIp;
    QUuid uuid;
    quint16 ecoId = 0;
};
