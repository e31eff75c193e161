// VantelClient.cfg: what each record keeps of itself over a restart.

#include "applianceclient/records/child_elements.h"
#include "applianceclient/records/data_file.h"
#include "applianceclient/records/vt_cfg.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"

#include <algorithm>
#include <QLockFile>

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
    const VtCfgLock lock;
    QDomElement element = AppendElement(document, parent, "Link");
    element.setAttribute("sessionId", getSessionId());
    element.setAttribute("userName", ownLogin ? ownLogin->getUserName() : getUserName());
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

/// The appliances that the file has now, or an error code. A damaged file is set aside before it is replaced.
static int ReadVantels(std::vector<std::unique_ptr<VtCfgVantel>> &vantels)
{
    QFile file(VtCfg::CfgFile());
    if (!file.open(QIODevice::ReadOnly))
        return ZemErrCodes::CfgOpenForRead;
    QDomDocument document;
    if (!document.setContent(&file)) {
        SetFileAside(file.fileName());
        return ZemErrCodes::NetworkCfgRead;
    }
    for (const QDomElement &list : ChildElements(document.documentElement(), "Vantels"))
        for (const QDomElement &element : ChildElements(list, "Vantel"))
            vantels.emplace_back(std::make_unique<VtCfgVantel>())->ReadElements(&element);
    return 0;
}

QSet<QHostAddress> VtCfg::Addresses() const
{
    QList<VtCfgNic *> nics;
    GetNics(nics);
    QSet<QHostAddress> addresses;
    for (const VtCfgNic *nic : nics)
        addresses.insert(nic->getAddress());
    return addresses;
}

/// Whether the file has an appliance from another program. One that this program has had, it has removed.
bool VtCfg::AddedByOthers(const VtCfgVantel &vantel) const
{
    const QList<VtCfgNic *> nics = vantel.getNics();
    const bool known = !vantel.getSerialNr().isEmpty() && GetVantel(vantel.getSerialNr());
    return !known && !nics.isEmpty() && std::ranges::none_of(nics, [this](const VtCfgNic *nic) {
        return filedAddresses.contains(nic->getAddress()) || GetVantel(nic->getAddress());
    });
}

int VtCfg::WriteCfg() const
{
    static std::mutex writing; // so that an older state can't overtake a newer one
    const std::lock_guard oneWriter(writing);
    QLockFile oneProgram(CfgFile() + ".lock");
    oneProgram.tryLock(2000);
    std::vector<std::unique_ptr<VtCfgVantel>> filed;
    ReadVantels(filed);

    QDomDocument document("fc02f160-3875-11eb-adc1-0242ac120002");
    QDomElement root = AppendElement(&document, &document, "Root");
    QDomElement list = AppendElement(&document, &root, "Vantels");
    QSet<QHostAddress> addresses;
    {
        const VtCfgLock lock;
        for (const VtCfgVantel *vantel : vantels.All())
            vantel->StoreElements(&document, &list);
        for (const auto &vantel : filed)
            if (AddedByOthers(*vantel))
                vantel->StoreElements(&document, &list);
        addresses = Addresses();
    }
    if (!ReplaceFile(CfgFile(), document.toByteArray(1)))
        return ZemErrCodes::CfgOpenForWrite;
    filedAddresses = addresses;
    return 0;
}

int VtCfg::ReadCfg()
{
    std::vector<std::unique_ptr<VtCfgVantel>> filed;
    if (const int result = ReadVantels(filed); result != 0)
        return result;
    const VtCfgLock lock;
    vantels.DropAll();
    for (auto &vantel : filed)
        vantels.Append(std::move(vantel));
    filedAddresses = Addresses();
    return 0;
}
