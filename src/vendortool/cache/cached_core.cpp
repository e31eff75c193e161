#include "vendortool/cache/cached_core.h"

#include "config/storage/xml_attributes.h"

#include <QFile>

QByteArray CachedCore::ToXml(const CfgDBProbesDictionary &probes, const CfgDBCoreInsertion &core,
                             const QByteArray &archiveHash)
{
    QByteArray text;
    QXmlStreamWriter xml(&text);
    xml.setAutoFormatting(true);
    xml.setAutoFormattingIndent(1);
    WriteElement(xml, "CachedCore", [&](auto attribute) {
        attribute("Archive", QString(archiveHash));
        probes.CfgToDoc(xml);
        core.CfgToDoc(xml);
    });
    return text.trimmed() + '\n';
}

std::unique_ptr<CachedCore> CachedCore::FromXml(const QByteArray &text)
{
    QString problem;
    const XmlElement root = XmlElement::Root(text, &problem);
    auto cached = std::make_unique<CachedCore>();
    cached->archiveHash = root.Attribute("Archive").toLatin1();
    bool hasCore = false;
    for (const XmlElement &child : root.Children()) {
        if (child.Name() == "ProbesDictionary")
            cached->probes.DocToCfg(child);
        else if (child.Name() == "CoreInsertion")
            hasCore = cached->core.DocToCfg(child, cached->probes) == 0;
    }
    return problem.isEmpty() && hasCore ? std::move(cached) : nullptr;
}

std::unique_ptr<CachedCore> CachedCore::InFolder(const QString &folder)
{
    QFile file(folder + '/' + baseName + ".xml");
    return file.open(QIODevice::ReadOnly) ? FromXml(file.readAll()) : nullptr;
}

bool CachedCore::Serves(const CachedCore &wanted) const
{
    const auto lanes = [](const CachedCore &of) {
        return of.core.LinkSettings()->UpstreamSettings()->TransceiverEnable();
    };
    // The export renames a core of the default name, but not the cells inside a Versal one.
    const QString &name = core.RunInsertion()->IpInstanceName();
    const bool nameFits = name == wanted.core.RunInsertion()->IpInstanceName() ||
                          (name == baseName && !core.LinkSettings()->FpgaType()->IsVersal());
    return nameFits && !archiveHash.isEmpty() && archiveHash == wanted.archiveHash &&
           lanes(*this) == lanes(wanted) && core.InsertionCompatible(wanted.core);
}
