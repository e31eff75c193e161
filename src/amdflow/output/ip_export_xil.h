#pragma once

#include "vendortool/steps/ip_export.h"

/// Exports the core's netlist under the name of the project's instance.
class IPExportXil : public IPExport
{
public:
    IPExportXil();

protected:
    int CopyNetlist(const QString &source) override;

private:
    int CopyIlaFiles();
};
