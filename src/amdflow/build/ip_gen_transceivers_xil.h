#pragma once

#include "vendortool/hdl/template_text.h"
#include "vendortool/steps/ip_insert_base.h"

class CfgDBLinkSettings;
struct CoreCopy;
class ShellIntf;
struct LinkPll;

/// Fills the scripts that have the vendor's wizard make the transceivers.
class IPGenTransceiversXil : public IpInsertBase
{
public:
    /// Without a shell only the getters work.
    explicit IPGenTransceiversXil(ShellIntf *shell = nullptr) : shell(shell) {}
    void SetCfg(CoreCopy *core) { cfg = core; }
    /// The templates lie in its sub-folder "src".
    void SetTempDir(const QString &path) { folder = path; }

    /// Asks the shell's open project where the enabled lanes lie on the die, and notes that in the settings.
    int GetSites();
    int Generate();

    // These only read the link settings. Rates are in Gb/s, frequencies in MHz.
    QString MgtType() const;
    QString TxLineRate() const;
    QString RxLineRate() const;
    QString RefClockFreq() const;
    int TxDataWidth() const;
    int RxDataWidth() const;
    int TxInternalDataWidth() const;
    int RxInternalDataWidth() const;
    QString FreeRunFreq() const;
    /// Each site with its reference clock: "X0Y4 clk0-1 X0Y5 clk0-1".
    QString RefClockSites(const QStringList &sites) const;

private:
    CfgDBLinkSettings &Link() const;
    int ReadSites();
    int Ask(const QString &command, QString &reply);
    int GenerateTransceiver();
    int ConfigVioTxDiffCtrl();
    QString PllName(const LinkPll &pll) const;
    TagValues SeriesSevenValues(const LinkPll &pll) const;
    TagValues UltraScaleValues(const LinkPll &pll) const;
    int FillScript(const QString &name, int unreadable, int unwritable, const TagValues &values);

    ShellIntf *shell;
    CoreCopy *cfg = nullptr;
};
