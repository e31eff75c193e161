// VantelClient.cfg: what each record keeps of itself over a restart.

#include "applianceclient/records/child_elements.h"
#include "applianceclient/records/data_file.h"
#include "applianceclient/records/vt_cfg.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"

static QDomElement AppendElement(QDomDocument *document, QDomNode *parent, const QString &name)
{
    return parent->appendChild(document->createElement(name)).toElement();
}

void VtCfgSession::StoreElements(QDomDocument *document, QDomElement *parent) const
{
    AppendElement(document, parent, "Session").setAttribute("uuid", getUuid());
}

void VtCfgSession::ReadElements(const QDomElement *element)
{
    if (element->tagName() == "Session")
        uuid = element->attribute("uuid").toUInt();
}

void VtCfgLink::StoreElements(QDomDocument *document, QDomElement *parent) const
{
    QDomElement element = AppendElement(document, parent, "Link");
    element.setAttribute("sessionId", getSessionId());
    element.setAttribute("userName", getUserName());
    element.setAttribute("autoConnect", int(getAutoConnect()));
}

void VtCfgLink::ReadElements(const QDomElement *element)
{
    if (element->tagName() != "Link")
        return;
    sessionId = element->attribute("sessionId").toUInt();
    userName = element->attribute("userName");
    autoConnect = element->attribute("autoConnect").toInt() != 0;
}

void VtCfgNic::StoreElements(QDomDocument *document, QDomElement *parent) const
{
    QDomElement element = AppendElement(document, parent, "Nic");
    element.setAttribute("name", getName());
    element.setAttribute("address", getAddress().toString());
    element.setAttribute("subnet", getSubnet().toString());
    element.setAttribute("gateway", getGateway().toString());
    element.setAttribute("fixedAddress", getFixedAddress() ? "true" : "false");
    for (const VtCfgLink *link : links.All())
        link->StoreElements(document, &element);
}

void VtCfgNic::ReadElements(const QDomElement *element)
{
    if (element->tagName() != "Nic")
        return;
    name = element->attribute("name");
    address = QHostAddress(element->attribute("address", "0.0.0.0"));
    subnet = QHostAddress(element->attribute("subnet", "255.255.255.0"));
    gateway = QHostAddress(element->attribute("gateway", "0.0.0.0"));
    fixedAddress = element->attribute("fixedAddress") == "true";
    for (const QDomElement &child : ChildElements(*element, "Link"))
        links.Append(std::make_unique<VtCfgLink>(this))->ReadElements(&child);
}

void VtCfgVantel::StoreElements(QDomDocument *document, QDomElement *parent) const
{
    QDomElement element = AppendElement(document, parent, "Vantel");
    element.setAttribute("name", getName());
    element.setAttribute("serialNr", getSerialNr());
    for (const VtCfgNic *nic : nics.All())
        nic->StoreElements(document, &element);
    for (const VtCfgSession *session : sessions.All())
        session->StoreElements(document, &element);
}

void VtCfgVantel::ReadElements(const QDomElement *element)
{
    if (element->tagName() != "Vantel")
        return;
    name = element->attribute("name");
    serialNr = element->attribute("serialNr");
    for (const QDomElement &child : ChildElements(*element, "Nic"))
        nics.Append(std::make_unique<VtCfgNic>(this))->ReadElements(&child);
    for (const QDomElement &child : ChildElements(*element, "Session"))
        sessions.Append(std::make_unique<VtCfgSession>())->ReadElements(&child);
}

QString VtCfg::CfgFile() { return DataFile("VantelClient.cfg"); }

int VtCfg::WriteCfg() const
{
    static std::mutex writing; // so that an older state can't overtake a newer one
    const std::lock_guard oneWriter(writing);

    QDomDocument document("fc02f160-3875-11eb-adc1-0242ac120002");
    QDomElement root = AppendElement(&document, &document, "Root");
    QDomElement list = AppendElement(&document, &root, "Vantels");
    {
        const VtCfgLock lock;
        for (const VtCfgVantel *vantel : vantels.All())
            vantel->StoreElements(&document, &list);
    }
    return ReplaceFile(CfgFile(), document.toByteArray(1)) ? 0 : int(ZemErrCodes::CfgOpenForWrite);
}

int VtCfg::ReadCfg()
{
    QFile file(CfgFile());
    if (!file.open(QIODevice::ReadOnly))
        return ZemErrCodes::CfgOpenForRead;
    QDomDocument document;
    if (!document.setContent(&file))
        return ZemErrCodes::NetworkCfgRead;

    const VtCfgLock lock;
    vantels.DropAll();
    for (const QDomElement &list : ChildElements(document.documentElement(), "Vantels"))
        for (const QDomElement &element : ChildElements(list, "Vantel"))
            vantels.Append(std::make_unique<VtCfgVantel>())->ReadElements(&element);
    return 0;
}
