#pragma once

#include <QString>

class CfgDBCaptureUnits;
struct CoreCopy;

/// The texts of the port tags in a Verilog wrapper. Every line ends in a comma, since fixed ports follow.
///
/// The makers take an indentation as those of IPGenVhdl do, but always indent by three.
class IPGenVerilogXil
{
public:
    void SetCfg(const CoreCopy *core);

    // Without the last line end.
    QString MakeTriggerAndDataEntity(int indent) const;
    QString MakeTriggerAndDataInstanceConnections(int indent) const;
    // With it; empty while cross-triggering is off.
    QString MakeCrossTriggerEntity(int indent) const;
    QString MakeCrossTriggerInstanceConnections(int indent) const;

private:
    const CfgDBCaptureUnits *units = nullptr;
};
