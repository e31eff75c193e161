#pragma once

#include "vendortool/hdl/core_ports.h"

/// Writes a file into the output folder that helps the engineer to put the core's wrapper into their HDL.
class IPMakeFile
{
public:
    virtual ~IPMakeFile() = default;

    void SetCfg(const CoreCopy *core) { cfg = core; }
    void SetComponentName(const QString &name) { componentName = name; }

    /// Returns 0 or a message code, and logs nothing.
    virtual int Start() = 0;
    /// What the system says of a file that it didn't write.
    const QString &Reason() const { return reason; }

protected:
    bool Write(const QString &fileName, const QString &text);

    const CoreCopy *cfg = nullptr;
    QString componentName;

private:
    QString reason;
};

/// <component>_pkg.vhd: a package that declares the wrapper.
class IPMakeVhdlComponent : public IPMakeFile
{
public:
    int Start() override;
};

/// <component>_module.v: the wrapper as an empty module, which the core's netlist fills.
class IPMakeVerilogModule : public IPMakeFile
{
public:
    int Start() override;
};

/// <component>.<extension>: text to copy into the design. On Versal "_wrapper" is added to the component.
class IPMakeTemplate : public IPMakeFile
{
public:
    void SetFileExtension(const QString &text) { extension = text; }
    int Start() override;

protected:
    /// How the wrapper's ports meet the design.
    struct Wiring {
        QString wrapper;
        QString instance;
        QList<CorePort> designPorts;                    // those that the pinout file places
        QList<CorePort> wires;                          // for all other ports
        QList<std::pair<QString, QString>> connections; // the wrapper's port, and what it hangs on
        struct Lane {
            QString designPort;
            QString wire;
            int bit;
        };
        QList<Lane> lanes;
    };

    virtual QString Text(const Wiring &wiring) const = 0;
    bool IsVersal() const;

private:
    QString extension;
};

class IPMakeVhdlTemplate : public IPMakeTemplate
{
protected:
    QString Text(const Wiring &wiring) const override;
};

class IPMakeVerilogTemplate : public IPMakeTemplate
{
protected:
    QString Text(const Wiring &wiring) const override;
};
