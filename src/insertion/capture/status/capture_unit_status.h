#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

#include <QWidget>

class PerformanceTable;

/// Tells whether a capture unit can stream over the link, and how well its data groups use its width.
class CaptureUnitStatus : public QWidget
{
    Q_OBJECT

public:
    explicit CaptureUnitStatus(QWidget *parent = nullptr);

    /// Works the limits out anew. A unit whose configuration can't stream is offered the next one that can,
    /// through VsEsfrChanged().
    void UpdateStatus(const CfgDBLinkSettings *link, CfgDBCaptureUnit *unit);
    /// Lets go of the unit.
    void ResetCfg() { unit = nullptr; }
    /// The extended-width core has neither the table nor several data groups.
    void UpdateWidgets(CfgDBCoreInsertion::IpTypes type);
    void UpdateSamplingClock();
    /// Picks the column of the unit's configuration, after a pick that the unit didn't take.
    void ShowUnitConfig();

    // The picked column.
    bool ExtendedSamplingFrequency() const { return PickedConfig().extendedSamplingFrequency; }
    bool LinkBandwidthOptimization() const { return PickedConfig().linkBandwidthOptimization; }

    qint64 MaxProbesForStreaming() const;
    /// With precision 0 in whole megahertz.
    static QString MakeMaxUserClockString(qint64 hertz, quint8 precision);

signals:
    /// Another configuration was picked.
    void VsEsfrChanged();

private:
    CfgDBStreaming::Config UnitConfig() const;
    CfgDBStreaming::Config PickedConfig() const;
    int ValidColumn(int column) const;
    void UpdatePerformanceTable();
    void UpdateDataGroupEfficiency();

    const CfgDBLinkSettings *link = nullptr;
    CfgDBCaptureUnit *unit = nullptr;

    PerformanceTable *table;
    QWidget *samplingClockFrame;
    QWidget *dataGroupsFrame;
    QWidgetList standardIpOnly;
};
