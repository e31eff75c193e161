#include "waveviewer/exchange/rsdf_file.h"

#include "foundation/files/replace_file.h"
#include "foundation/text/xml_element.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QDomDocument>
#include <QUuid>

namespace
{

/// Every reference carries it.
constexpr QUuid formatId(0x2c1a4d14, 0x9391, 0x11eb, 0xa8, 0xb3, 0x02, 0x42, 0xac, 0x13, 0x00, 0x03);

int Refuse(const QString &title, const QString &text, const QString &path)
{
    ZemMsgBox::critical(nullptr, title, text.arg(path));
    return -1;
}

int RefuseFile(const QString &text, const QString &path)
{
    return Refuse(QStringLiteral("File I/O Error"), text, path);
}

} // namespace

int RsdfFile::WriteFile(const QString &path, QString *reason) const
{
    QDomDocument document;
    QDomElement root = document.createElement("Root");
    root.setAttribute("uuid", formatId.toString(QUuid::WithoutBraces));
    document.appendChild(root);
    QDomElement info = document.createElement("fileInfo");
    if (!ipAddress.isNull())
        info.setAttribute("ipAddress", ipAddress.toString());
    if (!userName.isEmpty())
        info.setAttribute("user", userName);
    info.setAttribute("filePath", database.path);
    if (!database.appliance.isEmpty())
        info.setAttribute("serialNr", database.appliance);
    if (!database.capture.isEmpty())
        info.setAttribute("capture", database.capture);
    root.appendChild(info);

    QString problem;
    if (ReplaceFile(path, document.toByteArray(1), &problem))
        return 0;
    if (reason)
        *reason = problem;
    return RefuseFile(QStringLiteral("Failed to write file %1: ") + problem + '.', path);
}

int RsdfFile::ReadFile(const QString &path)
{
    QFile file(path);
    if (!file.exists())
        return RefuseFile(QStringLiteral("File %1 does not exist."), path);
    if (!file.open(QIODevice::ReadOnly))
        return RefuseFile(QStringLiteral("Failed to read file %1."), path);
    database = {};
    const QByteArray content = file.readAll();
    file.close();
    if (file.error() != QFile::NoError)
        return RefuseFile(QStringLiteral("Failed to read file %1."), path);

    QString problem;
    const XmlElement root = XmlElement::Root(content, &problem);
    if (!problem.isEmpty()) {
        SetFileAside(path); // out of the way, but the user may still know what it was
        return RefuseFile(QStringLiteral("File %1 is corrupted."), path);
    }
    if (QUuid(root.Attribute("uuid")) != formatId)
        return Refuse(QStringLiteral("File Format Error"),
                      QStringLiteral("File %1 is not a valid .rsdf file."), path);

    for (const XmlElement &info : root.Children()) {
        if (info.Name() != "fileInfo")
            continue;
        if (info.HasAttribute("ipAddress"))
            ipAddress = QHostAddress(info.Attribute("ipAddress"));
        userName = info.Attribute("user", userName);
        database = {info.Attribute("serialNr"), info.Attribute("filePath"), info.Attribute("capture")};
    }
    return 0;
}
