#pragma once

#include "capturetypes/remote_path.h"
#include "capturetypes/zem_err_codes.h"

#include <memory>

class VantelIntf;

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
    /// Whose waves are meant: its CaptureMark, or empty when that isn't known.
    void setCapture(const QString &mark) { capture = mark; }
    /// For all calls about the waves.
    QString NameOfCapture() const
    {
        RemotePath file = RemotePath::FromName(getFileName());
        file.capture = capture;
        return file.Name();
    }
    /// The file on this computer that refers to it; empty without one.
    QString getReference() const { return reference; }
    void setReference(const QString &path) { reference = path; }
    /// What a call about the waves has answered. When they are replaced, that is what opening tells.
    ZemRes Told(const ZemRes &answer) const
    {
        return answer.HasError() && answer.ErrAt(0).getErr() == ZemErrCodes::CaptureReplaced
                   ? ZemErrCodes::PlainFailure(ZemErrCodes::CaptureReplaced,
                                               QObject::tr(ZemErrCodes::captureReplaced).arg(reference))
                   : answer;
    }

private:
    VantelIntf *vantelIntf = nullptr; // not owned
    QString capture;
    QString reference;
};
