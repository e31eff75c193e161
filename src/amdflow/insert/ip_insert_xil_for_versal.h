#pragma once

#include "amdflow/insert/ip_insert_xil.h"

/// On Versal the design holds the core's wrapper already. A script of the archive puts the core in the place
/// of the dummy inside it.
class IPInsertXilForVersal : public IPInsertXil
{
public:
    /// Comes after the export: the netlist is always that of the output folder, where the script stays too.
    int Start(const QString &netlist) override;
    /// There is nothing between which it could stop.
    void Cancel(bool) override {}

    /// Only looks whether the dummy is still in its place, since nobody can bring it back.
    QString TakeOutScript() const override { return '\n' + FindPlace() + "return 0"; }

protected:
    QString FindPlace() const override;

private:
    QByteArray ConfigureTemplate(const QByteArray &text) const;
    int StoreScript(const QString &path);
    int RunScript(const QString &path);
};
