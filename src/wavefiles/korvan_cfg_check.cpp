#include "wavefiles/korvan_cfg_check.h"

#include <algorithm>
#include <optional>
#include <QHash>
#include <QSet>
#include <QXmlStreamReader>

namespace KorvanCfgCheck
{

namespace
{

/// The kinds of bus actions in the order of CfgAction::Type, with what is said when an id is missing.
struct ActionKind {
    const char *name;
    const char *missingSource;
    const char *missingResult;
};
constexpr ActionKind actionKinds[] = {
    {"CreateBus", "The bus created with DstId %dst has at least on missing SrcId (%src).",
     "Could not find the wave with DstId %dst for 'CreateBus' action."},
    {"ExpandBus", "Could not find the wave with SrcId %src for 'ExpandBus' action.",
     "The bus expanded with SrcId %src has at least one missing DstId (%dst)."},
    {"SplitBus", "The source bus split with SrcId %src is missing.",
     "The bus split with SrcId %src has at least one missing DstId (%dst)."},
    {"SwapBus", "The source bus swapped with SrcId %src is missing.",
     "The DstId %dst is missing for the bus split with SrcId %src."},
};

/// A row of the configuration.
struct Row {
    quint32 id = 0;
    quint32 width = 1;
    QString name;    // as the user sees it
    QString sdfName; // as the database has it
};

/// Each step returns what is wrong, or an empty text.
class Configuration
{
public:
    QString Read(const QByteArray &content, const QString &fileName);
    QString CheckRows() const;
    QString CheckActions(const WaveList &signalList) const;
    QString CheckSignals(const WaveList &signalList) const;
    QString CheckIds(const WaveList &signalList) const;
    QList<CfgAction> NamedActions() const;

private:
    QString ReadRow(const QXmlStreamAttributes &attributes, bool hidden);
    QString ReadAction(const QXmlStreamAttributes &attributes);

    QList<Row> rows;                    // in the order of the file, nested ones too
    QHash<quint32, qsizetype> firstRow; // by signal id
    QSet<quint32> hiddenIds;            // of the rows under HiddenWaves
    QSet<quint32> namelessIds;          // of rows that can't be compared
    QList<CfgAction> actions;
};

std::optional<quint32> ReadNumber(QStringView text)
{
    bool ok = false;
    const quint32 number = text.toUInt(&ok);
    return ok ? std::optional(number) : std::nullopt;
}

QString Configuration::Read(const QByteArray &content, const QString &fileName)
{
    QXmlStreamReader xml(content);
    const auto nextToken = [&xml] {
        do
            xml.readNext();
        while (xml.isWhitespace() || xml.isComment());
        return xml.tokenType();
    };
    if (nextToken() != QXmlStreamReader::StartDocument)
        return QStringLiteral("File '%1' is empty.").arg(fileName);
    if (nextToken() != QXmlStreamReader::DTD)
        return QStringLiteral("No document type section found in file '%1' is empty.").arg(fileName);
    if (!xml.dtdName().contains(QLatin1StringView("SdbCfg")))
        return "Document type is not SdbCfg.";
    if (nextToken() != QXmlStreamReader::StartElement || xml.name() != QLatin1StringView("Root"))
        return QStringLiteral("No Root element found in file '%1' is empty.").arg(fileName);

    bool hidden = false;
    while (!xml.atEnd()) {
        const QXmlStreamReader::TokenType token = xml.readNext();
        QString error;
        if (xml.name() == QLatin1StringView("HiddenWaves"))
            hidden = token == QXmlStreamReader::StartElement;
        else if (token == QXmlStreamReader::StartElement && xml.name() == QLatin1StringView("Wave"))
            error = ReadRow(xml.attributes(), hidden);
        else if (token == QXmlStreamReader::StartElement && xml.name() == QLatin1StringView("SdfAction"))
            error = ReadAction(xml.attributes());
        if (!error.isEmpty())
            return error;
    }
    return {};
}

QString Configuration::ReadRow(const QXmlStreamAttributes &attributes, bool hidden)
{
    Row row;
    if (attributes.hasAttribute("SignalId")) {
        const std::optional<quint32> id = ReadNumber(attributes.value("SignalId"));
        if (!id)
            return QStringLiteral("Invalid SignalId '%1' in Wave.").arg(attributes.value("SignalId"));
        row.id = *id;
    }
    if (const QStringView text = attributes.value("Width"); !text.isEmpty()) {
        const std::optional<quint32> width = ReadNumber(text);
        if (!width)
            return QStringLiteral("Invalid Width '%1' in Wave.").arg(text);
        row.width = *width;
    }
    row.name = attributes.value("Name").toString();
    row.sdfName = attributes.hasAttribute("SdfName") ? attributes.value("SdfName").toString() : row.name;
    if (row.sdfName.isEmpty()) {
        namelessIds.insert(row.id);
        return {};
    }

    if (!firstRow.contains(row.id))
        firstRow.insert(row.id, rows.size());
    if (hidden)
        hiddenIds.insert(row.id);
    rows.append(row);
    return {};
}

QString Configuration::ReadAction(const QXmlStreamAttributes &attributes)
{
    CfgAction action;
    const struct {
        QLatin1StringView name;
        QList<quint32> &ids;
    } sides[] = {{QLatin1StringView("SrcId"), action.srcIds}, {QLatin1StringView("DstId"), action.dstIds}};
    for (const auto &[name, ids] : sides) {
        const QString listName = name + QLatin1Char('s');
        const QStringView text = attributes.value(attributes.hasAttribute(name) ? QString(name) : listName);
        if (text.isEmpty())
            continue;
        for (const QStringView part : text.split(u',')) {
            const std::optional<quint32> id = ReadNumber(part);
            if (!id)
                return QStringLiteral("Invalid %1 '%2' in SdfAction.").arg(name, part);
            ids.append(*id);
        }
    }
    if (attributes.hasAttribute("Type")) {
        const QStringView type = attributes.value("Type");
        const auto *kind = std::ranges::find_if(
            actionKinds, [&](const ActionKind &kind) { return type == QLatin1StringView(kind.name); });
        if (kind == std::end(actionKinds))
            return QStringLiteral("Invalid action '%1' for SdfACtion.").arg(type);
        action.type = CfgAction::Type(kind - actionKinds + 1);
    }
    if (!action.srcIds.isEmpty() && !action.dstIds.isEmpty())
        actions.append(action);
    return {};
}

QString Configuration::CheckRows() const
{
    for (const Row &row : rows) {
        const Row &first = rows[firstRow[row.id]];
        QString error;
        if (row.sdfName != first.sdfName)
            error = QStringLiteral(
                        "SignalId %1 found multiple times with different signal names ('%2' and '%3').")
                        .arg(QString::number(row.id), row.sdfName, first.sdfName);
        if (row.width != first.width)
            error +=
                QStringLiteral("SignalId %1 found multiple times with different signal widths (%2 and %3).")
                    .arg(row.id)
                    .arg(row.width)
                    .arg(first.width);
        if (!error.isEmpty())
            return error;
    }
    return {};
}

QString Configuration::CheckActions(const WaveList &signalList) const
{
    QSet<quint32> known = namelessIds;
    for (const CfgWave &signal : signalList)
        known.insert(signal.id);
    for (const Row &row : rows)
        known.insert(row.id);
    QSet<quint32> made = known;
    QSet<quint32> used = known;
    for (const CfgAction &action : actions) {
        made.unite(QSet(action.dstIds.begin(), action.dstIds.end()));
        used.unite(QSet(action.srcIds.begin(), action.srcIds.end()));
    }

    for (const CfgAction &action : actions) {
        if (action.type == CfgAction::None)
            continue;
        const quint32 bus =
            action.type == CfgAction::CreateBus ? action.dstIds.first() : action.srcIds.first();
        // The bits of a hidden bus aren't written.
        if (action.type <= CfgAction::ExpandBus && hiddenIds.contains(bus))
            continue;
        const ActionKind &kind = actionKinds[action.type - 1];
        const auto describe = [](const char *text, quint32 source, quint32 result) {
            return QString(text)
                .replace("%src", QString::number(source))
                .replace("%dst", QString::number(result));
        };
        for (const quint32 source : action.srcIds)
            if (!made.contains(source))
                return describe(kind.missingSource, source, action.dstIds.first());
        if (std::ranges::none_of(action.dstIds, [&](quint32 result) { return used.contains(result); }))
            return describe(kind.missingResult, action.srcIds.first(), action.dstIds.first());
    }
    return {};
}

QString Configuration::CheckSignals(const WaveList &signalList) const
{
    for (const CfgWave &signal : signalList) {
        const auto found = firstRow.find(signal.id);
        if (found == firstRow.end())
            continue;
        const Row &row = rows[*found];
        if (signal.captured && row.sdfName != signal.name)
            return QStringLiteral("The names of wave with Id %1 do not match ('%2' vs '%3').")
                .arg(QString::number(signal.id), signal.name, row.sdfName);
        if (row.width != signal.width)
            return QStringLiteral("The widths of wave with Id %1 do not match ('%2' vs '%3').")
                .arg(signal.id)
                .arg(signal.width)
                .arg(row.width);
    }
    return {};
}

QString Configuration::CheckIds(const WaveList &signalList) const
{
    QSet<quint32> known;
    for (const CfgWave &signal : signalList)
        known.insert(signal.id);
    for (const CfgAction &action : actions)
        known.unite(QSet(action.dstIds.begin(), action.dstIds.end()));
    for (const Row &row : rows)
        if (!known.contains(row.id))
            return QStringLiteral("The configuration file defines a wave with unknown ID %1.").arg(row.id);
    return {};
}

QList<CfgAction> Configuration::NamedActions() const
{
    QList<CfgAction> named = actions;
    for (CfgAction &action : named) {
        if (action.type != CfgAction::CreateBus)
            continue;
        const quint32 bus = action.dstIds.first();
        if (firstRow.contains(bus))
            action.newBusName = rows[firstRow[bus]].name;
        // The row of a bus that other actions still need may be gone.
        if (action.newBusName.isEmpty())
            action.newBusName = QStringLiteral("bus%1").arg(bus);
    }
    return named;
}

} // namespace

bool CfgCheck::ValidCfg(const WaveList &signalList, const QByteArray &content, const QString &fileName,
                        QString *errorText)
{
    actionList.clear();
    Configuration configuration;
    QString error = configuration.Read(content, fileName);
    if (error.isEmpty())
        error = configuration.CheckRows();
    if (error.isEmpty())
        error = configuration.CheckActions(signalList);
    if (error.isEmpty())
        error = configuration.CheckSignals(signalList);
    if (error.isEmpty())
        error = configuration.CheckIds(signalList);
    if (errorText)
        *errorText = error;
    if (error.isEmpty())
        actionList = configuration.NamedActions();
    return error.isEmpty();
}

} // namespace KorvanCfgCheck
