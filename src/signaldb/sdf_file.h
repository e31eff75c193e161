#pragma once

#include "capturetypes/remote_capture.h"
#include "foundation/results/zem_res.h"

/// Names a signal database file; its class tells where the file lies.
class SdfFile
{
public:
    virtual ~SdfFile() = default;
    virtual std::unique_ptr<SdfFile> New() const = 0;

    QString getFileName() const { return fileName; }
    void setFileName(const QString &name) { fileName = name; }

protected:
    SdfFile() = default;
    SdfFile(const SdfFile &) = default;
    SdfFile &operator=(const SdfFile &) = default;

private:
    QString fileName;
};

class SdfFileLocal : public SdfFile
{
public:
    std::unique_ptr<SdfFile> New() const override { return std::make_unique<SdfFileLocal>(*this); }
};

/// A file that is kept on the appliance, until a later capture takes its place.
class SdfFileRemote : public SdfFile
{
public:
    std::unique_ptr<SdfFile> New() const override { return std::make_unique<SdfFileRemote>(*this); }

    VantelIntf *getVantelIntf() const { return vantelIntf; }
    void setVantelIntf(VantelIntf *intf) { vantelIntf = intf; }
    /// None when it isn't known.
    void setCapture(const std::optional<RemoteCapture> &value) { capture = value; }

    /// Fails when the appliance has another capture there by now. Whoever has it do something with the file
    /// asks first.
    ZemRes CheckCapture() const;
    static constexpr char replaced[] =
        QT_TR_NOOP("The waves of '%1' are gone: a later capture has replaced them.");
    /// The file on this computer that refers to it; empty without one.
    QString getReference() const { return reference; }
    void setReference(const QString &path) { reference = path; }

private:
    VantelIntf *vantelIntf = nullptr; // not owned
    std::optional<RemoteCapture> capture;
    QString reference;
};
