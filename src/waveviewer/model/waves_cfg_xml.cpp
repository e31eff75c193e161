#include "waveviewer/model/waves_cfg_xml.h"

#include "waveviewer/model/cfg_object.h"
#include "waveviewer/model/sdf_action_tree.h"

#include <algorithm>
#include <QSet>
#include <QXmlStreamReader>
#include <tuple>

namespace
{

// What the file calls the rows, the edits and their fields. Reader and writer both follow these tables.

struct RowKind {
    CfgObject::ObjectType type;
    const char *element;
};
constexpr RowKind rowKinds[] = {
    {CfgObject::Wave, "Wave"},
    {CfgObject::Separator, "Separator"},
    {CfgObject::Group, "Group"},
};

template <typename Struct, typename T>
struct Attribute {
    const char *name;
    T Struct::*field;
};
constexpr std::tuple objectAttributes{
    Attribute{"Height", &CfgRow::height},
    Attribute{"Expanded", &CfgRow::expanded},
    Attribute{"NameColor", &CfgRow::nameColor},
};
constexpr std::tuple waveAttributes{
    Attribute{"Width", &CfgRow::widthInBits},     Attribute{"Radix", &CfgRow::radix},
    Attribute{"Analog", &CfgRow::analog},         Attribute{"SwappedBus", &CfgRow::swappedBus},
    Attribute{"ValueColor", &CfgRow::valueColor}, Attribute{"WaveColor", &CfgRow::waveColor},
};
constexpr std::tuple analogAttributes{
    Attribute{"RangeAutomatic", &CfgAnalogWave::rangeAutomatic},
    Attribute{"RangeMinimum", &CfgAnalogWave::rangeMinimum},
    Attribute{"RangeMaximum", &CfgAnalogWave::rangeMaximum},
    Attribute{"Radix", &CfgAnalogWave::radix},
};

struct ActionKind {
    SdfAction::Type type;
    const char *name;
    const char *sources;
    const char *results;
};
constexpr ActionKind actionKinds[] = {
    {SdfAction::CreateBus, "CreateBus", "SrcIds", "DstId"},
    {SdfAction::ExpandBus, "ExpandBus", "SrcId", "DstIds"},
    {SdfAction::SplitBus, "SplitBus", "SrcId", "DstIds"},
    {SdfAction::SwapBus, "SwapBus", "SrcId", "DstId"},
};

/// A file that nests deeper was made by nobody's hands.
constexpr int deepestRow = 500;

// The text form of values. A text that can't be read gives 0.

QString ToText(quint64 value) { return QString::number(value); }
QString ToText(const QColor &value)
{
    return QStringLiteral("%1,%2,%3,%4")
        .arg(value.red())
        .arg(value.green())
        .arg(value.blue())
        .arg(value.alpha());
}

void FromText(QStringView text, bool &value) { value = text.toInt() != 0; }
void FromText(QStringView text, quint32 &value) { value = text.toUInt(); }
void FromText(QStringView text, quint64 &value) { value = text.toULongLong(); }
void FromText(QStringView text, QColor &value)
{
    const QList<QStringView> parts = text.split(u',');
    const auto part = [&](qsizetype i) { return parts.value(i).toInt(); };
    value = QColor(part(0), part(1), part(2), part(3)); // invalid when a part is out of range
}

/// Characters that no XML document may hold would make the whole file unreadable.
QString WithoutForbidden(const QString &text)
{
    QString whole = QString::fromUtf8(text.toUtf8()); // without halves of characters
    return whole.removeIf(
        [](QChar c) { return (c < u' ' && c != u'\t' && c != u'\n' && c != u'\r') || c >= u'\xFFFE'; });
}

template <typename Struct, typename... Attributes>
void WriteAttributes(QXmlStreamWriter &xml, const Struct &values, const Struct &defaults,
                     const std::tuple<Attributes...> &attributes)
{
    const auto write = [&](const auto &attribute) {
        if (values.*attribute.field != defaults.*attribute.field)
            xml.writeAttribute(attribute.name, ToText(values.*attribute.field));
    };
    std::apply([&](const auto &...attribute) { (write(attribute), ...); }, attributes);
}

template <typename Struct, typename... Attributes>
void ReadAttributes(const QXmlStreamAttributes &xml, Struct &values,
                    const std::tuple<Attributes...> &attributes)
{
    const auto read = [&](const auto &attribute) {
        if (xml.hasAttribute(QLatin1StringView(attribute.name)))
            FromText(xml.value(QLatin1StringView(attribute.name)), values.*attribute.field);
    };
    std::apply([&](const auto &...attribute) { (read(attribute), ...); }, attributes);
}

void WriteRows(QXmlStreamWriter &xml, const StoredRows &rows, const CfgRow &fresh)
{
    for (const std::shared_ptr<const StoredRow> &stored : rows) {
        const CfgRow &row = stored->row;
        xml.writeStartElement(std::ranges::find(rowKinds, stored->type, &RowKind::type)->element);
        xml.writeAttribute("Name", WithoutForbidden(row.name));
        WriteAttributes(xml, row, fresh, objectAttributes);
        if (stored->type == CfgObject::Wave) {
            xml.writeAttribute("SignalId", ToText(row.signalId));
            if (!row.sdfName.isEmpty() && row.sdfName != row.name)
                xml.writeAttribute("SdfName", WithoutForbidden(row.sdfName));
            WriteAttributes(xml, row, fresh, waveAttributes);
            if (row.analogWave != fresh.analogWave) {
                xml.writeStartElement("Analog");
                WriteAttributes(xml, row.analogWave, fresh.analogWave, analogAttributes);
                xml.writeEndElement();
            }
        }
        WriteRows(xml, stored->children, fresh);
        xml.writeEndElement();
    }
}

void WriteActions(QXmlStreamWriter &xml, const QList<SdfAction> &actions)
{
    const auto writeIds = [&](const char *name, const QList<int> &ids) {
        QStringList texts;
        for (const int id : ids)
            texts.append(QString::number(id));
        xml.writeAttribute(name, texts.join(','));
    };
    xml.writeStartElement("SdfActionList");
    for (const SdfAction &action : actions) {
        const ActionKind &kind = *std::ranges::find(actionKinds, action.type, &ActionKind::type);
        xml.writeStartElement("SdfAction");
        xml.writeAttribute("Type", kind.name);
        writeIds(kind.sources, action.srcIds);
        writeIds(kind.results, action.dstIds);
        xml.writeEndElement();
    }
    xml.writeEndElement();
}

void CollectSignals(const StoredRows &rows, QSet<int> &ids)
{
    for (const std::shared_ptr<const StoredRow> &stored : rows) {
        if (stored->type == CfgObject::Wave)
            ids.insert(int(stored->row.signalId));
        CollectSignals(stored->children, ids);
    }
}

/// The current element with all that is inside it, or null when it is no row. Inside a wave everything but
/// its analog settings is a bit.
std::shared_ptr<StoredRow> ReadRow(QXmlStreamReader &xml, bool insideWave = false, int depth = 0)
{
    const auto *kind = std::ranges::find_if(rowKinds, [&](const RowKind &kind) {
        return insideWave || xml.name() == QLatin1StringView(kind.element);
    });
    if (depth == deepestRow)
        xml.raiseError("Too many rows inside one another.");
    if (kind == std::end(rowKinds) || xml.hasError()) {
        xml.skipCurrentElement();
        return nullptr;
    }

    auto stored = std::make_shared<StoredRow>();
    stored->type = kind->type;
    CfgRow &row = stored->row;
    const bool isWave = kind->type == CfgObject::Wave;
    const QXmlStreamAttributes attributes = xml.attributes();
    row.name = attributes.value("Name").toString();
    ReadAttributes(attributes, row, objectAttributes);
    if (isWave) {
        row.signalId = attributes.value("SignalId").toUInt();
        row.sdfName = attributes.hasAttribute("SdfName") ? attributes.value("SdfName").toString() : row.name;
        ReadAttributes(attributes, row, waveAttributes);
    }
    while (xml.readNextStartElement()) {
        if (isWave && xml.name() == QLatin1StringView("Analog")) {
            ReadAttributes(xml.attributes(), row.analogWave, analogAttributes);
            xml.skipCurrentElement();
        } else if (const std::shared_ptr<StoredRow> inside = ReadRow(xml, isWave, depth + 1);
                   inside && kind->type != CfgObject::Separator) {
            stored->children.append(inside);
        }
    }
    return stored;
}

StoredRows ReadHiddenWaves(QXmlStreamReader &xml)
{
    StoredRows waves;
    while (xml.readNextStartElement()) {
        const std::shared_ptr<StoredRow> row = ReadRow(xml);
        if (!row || row->type != CfgObject::Wave)
            continue;
        row->children.clear();
        waves.append(row);
    }
    return waves;
}

QList<SdfAction> ReadActions(QXmlStreamReader &xml)
{
    QList<SdfAction> actions;
    while (xml.readNextStartElement()) {
        const QXmlStreamAttributes attributes = xml.attributes();
        const auto readIds = [&](const char *name) {
            QList<int> ids;
            for (const QStringView id :
                 attributes.value(QLatin1StringView(name)).split(u',', Qt::SkipEmptyParts))
                ids.append(id.toInt());
            return ids;
        };
        if (xml.name() == QLatin1StringView("SdfAction"))
            for (const ActionKind &kind : actionKinds)
                if (attributes.value("Type") == QLatin1StringView(kind.name))
                    actions.append({kind.type, readIds(kind.sources), readIds(kind.results)});
        xml.skipCurrentElement();
    }
    return actions;
}

void ReadGlobal(const QXmlStreamAttributes &attributes, WavesCfgContent &content)
{
    constexpr std::tuple globalAttributes{
        Attribute{"ShortSignalNames", &WavesCfgContent::shortSignalNames},
        Attribute{"FirstSample", &WavesCfgContent::firstSample},
        Attribute{"LastSample", &WavesCfgContent::lastSample},
    };
    ReadAttributes(attributes, content, globalAttributes);
    if (attributes.hasAttribute("ViewerUnit"))
        content.viewerUnit = attributes.value("ViewerUnit").toString();
    content.captor = attributes.value("Captor").toString();
}

} // namespace

QByteArray WavesCfgToXml(const WavesCfgContent &content)
{
    QByteArray document;
    QXmlStreamWriter xml(&document);
    xml.setAutoFormatting(true);
    xml.setAutoFormattingIndent(1);
    xml.writeStartElement("Root");

    xml.writeStartElement("Global");
    xml.writeAttribute("ShortSignalNames", ToText(content.shortSignalNames));
    if (content.firstSample != 0)
        xml.writeAttribute("FirstSample", ToText(content.firstSample));
    if (content.lastSample != 0)
        xml.writeAttribute("LastSample", ToText(content.lastSample));
    if (!content.viewerUnit.isEmpty())
        xml.writeAttribute("ViewerUnit", WithoutForbidden(content.viewerUnit));
    if (!content.captor.isEmpty())
        xml.writeAttribute("Captor", content.captor);
    xml.writeEndElement();

    QSet<int> ids;
    CollectSignals(content.rows, ids);
    CollectSignals(content.hiddenWaves, ids);
    const QList<SdfAction> actions = NeededActions(content.actions, [&](int id) { return ids.contains(id); });
    if (!actions.isEmpty())
        WriteActions(xml, actions);

    const CfgRow fresh; // with the user's defaults of now, which the reader takes for what is missing
    WriteRows(xml, content.rows, fresh);
    if (!content.hiddenWaves.isEmpty()) {
        xml.writeStartElement("HiddenWaves");
        WriteRows(xml, content.hiddenWaves, fresh);
        xml.writeEndElement();
    }
    xml.writeEndElement();
    xml.writeEndDocument();
    return "<!DOCTYPE SdbCfg>" + document; // which begins with a line break
}

std::optional<WavesCfgContent> WavesCfgFromXml(const QByteArray &document)
{
    QXmlStreamReader xml(document);
    WavesCfgContent content;
    xml.readNextStartElement(); // the root, whatever its name
    while (xml.readNextStartElement()) {
        if (xml.name() == QLatin1StringView("Global")) {
            ReadGlobal(xml.attributes(), content);
            xml.skipCurrentElement();
        } else if (xml.name() == QLatin1StringView("SdfActionList")) {
            content.actions += ReadActions(xml);
        } else if (xml.name() == QLatin1StringView("HiddenWaves")) {
            content.hiddenWaves = ReadHiddenWaves(xml);
        } else if (const std::shared_ptr<StoredRow> row = ReadRow(xml)) {
            content.rows.append(row);
        }
    }
    while (!xml.atEnd())
        xml.readNext();
    return xml.hasError() ? std::nullopt : std::optional(content);
}
