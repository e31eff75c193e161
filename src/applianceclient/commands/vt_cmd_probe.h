#pragma once

#include "applianceclient/commands/vt_cmd.h"

// The USB probe behind the local probe server. The pointers say where the answers go, and all must be set.

class VtCmdUsbRuvirEventAck : public VtCmdVantel
{
public:
    VtCmdUsbRuvirEventAck() : VtCmdVantel(UsbRuvirEventAck) {}

    bool getAttached() const { return attached; }
    void setAttached(bool value) { attached = value; }
    bool getDetached() const { return detached; }
    void setDetached(bool value) { detached = value; }

private:
    bool attached = false;
    bool detached = false;
};

class VtCmdGetUsbRuvirState : public VtCmdVantel
{
public:
    VtCmdGetUsbRuvirState() : VtCmdVantel(GetUsbRuvirState) {}

    bool *getConnected() const { return connected; }
    void setConnected(bool *value) { connected = value; }
    bool *getInUse() const { return inUse; }
    void setInUse(bool *value) { inUse = value; }
    QString *getName() const { return name; }
    void setName(QString *value) { name = value; }
    quint32 *getVendorId() const { return vendorId; }
    void setVendorId(quint32 *value) { vendorId = value; }
    quint32 *getProductId() const { return productId; }
    void setProductId(quint32 *value) { productId = value; }

private:
    bool *connected = nullptr;
    bool *inUse = nullptr;
    QString *name = nullptr;
    quint32 *vendorId = nullptr;
    quint32 *productId = nullptr;
};

class VtCmdGetUsbRuvirInfo : public VtCmdVantel
{
public:
    VtCmdGetUsbRuvirInfo() : VtCmdVantel(GetUsbRuvirInfo) {}

    QString *getSerialNumber() const { return serialNumber; }
    void setSerialNumber(QString *value) { serialNumber = value; }
    quint32 *getFpgaRevision() const { return fpgaRevision; }
    void setFpgaRevision(quint32 *value) { fpgaRevision = value; }
    quint32 *getFpgaBuild() const { return fpgaBuild; }
    void setFpgaBuild(quint32 *value) { fpgaBuild = value; }
    bool *getIsPageFactory() const { return isPageFactory; }
    void setIsPageFactory(bool *value) { isPageFactory = value; }
    bool *getIsPageGolden() const { return isPageGolden; }
    void setIsPageGolden(bool *value) { isPageGolden = value; }

private:
    QString *serialNumber = nullptr;
    quint32 *fpgaRevision = nullptr;
    quint32 *fpgaBuild = nullptr;
    bool *isPageFactory = nullptr;
    bool *isPageGolden = nullptr;
};

class VtCmdProgramFlash : public VtCmdVantel
{
public:
    VtCmdProgramFlash() : VtCmdVantel(ProgramFlash) {}

    quint32 getTarget() const { return target; }
    void setTarget(quint32 value) { target = value; }
    quint32 getOffset() const { return offset; }
    void setOffset(quint32 value) { offset = value; }
    const QByteArray *getData() const { return &data; }
    void setData(const QByteArray &value) { data = value; }

private:
    quint32 target = 0;
    quint32 offset = 0;
    QByteArray data;
};
