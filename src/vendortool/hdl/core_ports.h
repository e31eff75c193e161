#pragma once

#include "config/captureunits/probe_port_name.h"

#include <QList>
#include <QString>

class CfgDBCaptureUnit;
class CfgDBCaptureUnits;
class CfgDBLinkSettings;
struct CoreCopy;

/// A port of the debug core. Whoever writes HDL for the core, in either language, takes its ports from here.
struct CorePort {
    enum IoDirection { In, Out, InOut };

    QString name;
    IoDirection direction = In;
    int vectorWidth = 0; // 0 for a plain wire; a vector may have a single bit
    QString inside = {}; // of a probe port: the VHDL signal that stands for it in the core's wrapper
};

/// The widths of the two inputs of each data group. Without data-only probes there is no Data input.
int TrigPortWidth(const CfgDBCaptureUnit &unit);
int DataPortWidth(const CfgDBCaptureUnit &unit);
/// An ECO names probes that it ties to 0 after their port: "const0_cu0_dg1_Trig". No design has such nets.
QString GroundedPortName(int unit, int group, bool trigger);
bool IsOnGroundedPort(const QString &net);

/// For each unit: its clock, the inputs of its data groups, and the three event ports.
QList<CorePort> TriggerAndDataPorts(const CfgDBCaptureUnits &units);
/// None while cross-triggering is off.
QList<CorePort> CrossTriggerPorts(const CfgDBCaptureUnits &units);
/// All ports of the wrapper that the engineer's design holds: those above, then the fixed ones.
QList<CorePort> WrapperPorts(const CoreCopy &core);

/// The design's port for a port of the core that goes to a package pin, such as "u0_zmi_top_gt_TX_1_p" for
/// bit 1 of "gt_TX_p". The bit is -1 for a plain wire.
QString DesignPortName(const CoreCopy &core, const QString &corePort, int bit = -1);
/// Whether the port goes to a package pin with this link.
bool GoesToPackagePin(const CfgDBLinkSettings &link, const QString &corePort);
