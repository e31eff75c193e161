#pragma once

#include "vendortool/steps/ip_insert.h"

#include <QStringList>

class VivadoIntf;

/// Puts the debug core into the synthesised design that the engineer has open.
///
/// Each step writes one script into the sub-folder "scripts" and has the engineer's tool source it. What a
/// failed script has changed stays in the design until TakeOut().
class IPInsertXil : public IPInsert
{
public:
    /// The link logs its own failures.
    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }

    /// In the netlist flow also that the design has the nets, the clocks and the implementation run, and a
    /// place for the core, on a part with the same pins.
    int CheckCfg() override;
    /// Takes the netlist of a cached core, or nothing for the one that was just built. Notes the new cell's
    /// index in the project.
    virtual int Start(const QString &netlist);
    /// Takes all that Start() has put into the design out again, also after a cancel. Only pins of the
    /// design's own cells may stay. Returns whether that went well.
    bool TakeOut();

    // The scripts. Each fails by returning a text that begins with "ERROR:".
    QString CheckScript() const;
    /// Returns the index of the new cell.
    QString InsertScript(const QString &netlist) const;
    /// Asks the design whether it shares the reference clock.
    QString ConnectScript() const;
    virtual QString TakeOutScript() const;

protected:
    /// Nets of the design, each with its pin of the core.
    struct Connections {
        QStringList nets;
        QStringList pins;
    };
    struct ProbeConnections {
        Connections data;
        Connections trigger;
    };
    ProbeConnections ProbesByKind() const;
    Connections Clocks() const;
    /// The inside of a Tcl list in braces: " a b[0] {c d} ".
    static QString ListItems(const QStringList &items);
    /// The part of a script that fails when the design has the core already.
    virtual QString FindPlace() const;

    /// Returns 0 or the link's code. Leaves the script's result, or what went wrong, in the reply.
    int Source(const QString &path, QString &reply);

    VivadoIntf *vivadoIntf = nullptr;
    bool designChanged = false; // or may be

private:
    int CheckDesign();
    int CheckFit();
    int CheckImplementation();
    int InsertIp(const QString &netlist, QString &reply);
    int CheckLink(QString &reply);
    int CreateScripteFile(const QString &path, const QString &script);
    int RunScript(const QString &name, const QString &script, int failure, QString &reply);
    int Finish(int code, const QString &toolText);

    QString ConnectMGTs() const;
};
