#pragma once

#include "vendortool/hdl/ip_gen_vhdl.h"

class CfgDBLinkSettings;
class ShellIntf;
class VivadoIntf;
struct LinkPll;

/// Fills the debug core's HDL for the family of the project's part.
class IPGenVhdlXil : public IPGenVhdl
{
public:
    /// The shell only tells the tool's version. It may be null, and so may the link.
    explicit IPGenVhdlXil(ShellIntf *shell = nullptr) : shell(shell) {}
    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }

    /// With reuse the same files are made, but the row shows the step as skipped.
    int Generate(bool reuse);

    /// The lines that keep the synthesis from giving the ports buffers, without the last line end.
    QString MakeBufferAttributes(int indent) override;
    /// The name of that attribute in a version of the tool, such as "2017.1".
    static QString BufferAttributeOf(const QString &version);

protected:
    void SetLinkParameters(TagValues &package) override;

private:
    CfgDBLinkSettings &Link() const;
    QString DeviceFolder() const;
    QString GetBufferAttribute() const;
    int SelectVhdlFiles() const;
    int ConfigVhdlFiles();
    void DeleteUnwantedFiles() const;

    // In transceiver_hdl.cpp.
    int ConfigVhdlGtPackageFiles(const LinkPll &pll);
    int ConfigVhdlGtCommonPackageFiles(const LinkPll &pll);
    int ConfigVhdlGtFamilyPackageFile(const LinkPll &pll);
    int ConfigVhdlGtWrapperFile(const QString &path);
    int ConfigureGtRxTx(const LinkPll &pll);
    int ConfigureGtUsrClk(const QString &path);

    ShellIntf *shell;
    VivadoIntf *vivadoIntf = nullptr;
};
