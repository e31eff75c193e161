#pragma once

#include <memory>
#include <QString>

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

/// A file that is kept on the appliance.
class SdfFileRemote : public SdfFile
{
public:
    std::unique_ptr<SdfFile> New() const override { return std::make_unique<SdfFileRemote>(*this); }

    VantelIntf *getVantelIntf() const { return vantelIntf; }
    void setVantelIntf(VantelIntf *intf) { vantelIntf = intf; }

private:
    VantelIntf *vantelIntf = nullptr; // not owned
};
