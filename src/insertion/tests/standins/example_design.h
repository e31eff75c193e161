#pragma once

#include "insertion/netlist/netlist_explorer.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

/// The example design in the stand-in for the vendor tool, with a link and an explorer.
struct ExampleDesign {
    /// The Tcl runs when the design is open: to add to it, or to make the tool fail.
    explicit ExampleDesign(const QString &changes = {})
    {
        if (!tool.Link(link) || Ask(changes + "; list ready") != "ready")
            qFatal("The design isn't open: %s", qPrintable(link.GetLastErrorMessage()));
    }
    QString Ask(const QString &command) { return ::Ask(link, command); }

    VivadoStandIn tool;
    VivadoIntf link;
    NetlistExplorer explorer{&link};
};
