#include "eco/browser/eco_netlist_explorer.h"

#include "eco/flow/tool_calls.h"
#include "eco/state/eco_error.h"
#include "foundation/results/message_code.h"
#include "foundation/text/natural_sort.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

#include <algorithm>

static constexpr char listMembers[] = R"(apply {{prefixes} {
    current_instance -quiet
    set found {}
    foreach prefix $prefixes {
        lappend found [<query> [list $prefix*]]
    }
    return $found
}} { <prefixes> })";

ZemRes EcoNetlistExplorer::GetTop(QString &top)
{
    top.clear();
    if (link.GetSeparator(separator) != 0)
        return CatalogueError(MessageCode::SeparatorNotRead, std::exchange(separator, {}));
    const ToolReply designs = SendToTool(link, "get_designs");
    if (!designs.ok)
        return CatalogueError(MessageCode::DesignNamesNotRead, designs.text);
    if (designs.text.isEmpty())
        return {};
    const ToolReply name = SendToTool(
        link, QString("get_property TOP [get_designs %1]").arg(TclWord(SplitTclList(designs.text).value(0))));
    if (!name.ok)
        return CatalogueError(MessageCode::TopLevelNameNotRead, name.text);
    top = name.text;
    return {};
}

ZemRes EcoNetlistExplorer::GetContents(const QStringList &paths, QList<EcoCellContents> &contents)
{
    QList<QStringList> cells, nets;
    ZemRes result =
        GetNames("get_cells -quiet -filter {!IS_PRIMITIVE}", MessageCode::CellsNotRead, paths, cells);
    if (!result.HasError())
        result = GetNames("get_nets -quiet -filter {TYPE=~SIGNAL}", MessageCode::NetsNotRead, paths, nets);
    for (qsizetype i = 0; i < nets.size(); ++i)
        contents.append({cells[i], nets[i]});
    return result;
}

ZemRes EcoNetlistExplorer::GetNames(const QString &query, int errorCode, const QStringList &paths,
                                    QList<QStringList> &names)
{
    QStringList prefixes;
    for (const QString &path : paths)
        prefixes += path.isEmpty() ? path : path + separator;
    const ToolReply reply =
        SourceInTool(link, listMembers, {{"query", query}, {"prefixes", TclListItems(prefixes)}});
    const QStringList lists = SplitTclList(reply.text);
    if (!reply.ok || lists.size() != paths.size())
        return CatalogueError(errorCode, reply.ok ? QString() : reply.text);

    for (qsizetype i = 0; i < lists.size(); ++i) {
        QStringList members = SplitTclList(lists[i]);
        for (QString &name : members) {
            if (name.startsWith(prefixes[i]))
                name.remove(0, prefixes[i].size());
        }
        std::stable_sort(members.begin(), members.end(), SortCriteria::SortByName);
        names += members;
    }
    return {};
}
