#include "insertion/netlist/netlist_explorer.h"

#include "foundation/files/replace_file.h"
#include "foundation/logging/log_message_type.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

#include <QDir>
#include <QTemporaryFile>

namespace
{
using FilterCfg = NetlistExplorer::FilterCfg;
using SearchCfg = NetlistExplorer::SearchCfg;

const QString getCells = "get_cells -filter {IS_PRIMITIVE==false}";

bool IsRegularExpression(const SearchCfg &search)
{
    return search.mode == SearchCfg::RegularExpression || search.mode == SearchCfg::RegularExpressionNoCase;
}

QString NetCommand(const QString &type, const FilterCfg &filter, const SearchCfg &search)
{
    QString expression = "TYPE=~" + type;
    QString matching;
    if (filter.markDebugOnly)
        expression += " && MARK_DEBUG==true";
    if (search.filterEnabled && !search.filter.isEmpty()) {
        expression += " && NAME=~\"" + search.filter + '"';
        if (IsRegularExpression(search))
            matching = search.mode == SearchCfg::RegularExpression ? " -regexp " : " -regexp -nocase";
    }
    const QString options = "-filter " + TclWord(expression) + matching;
    const QString depth = search.hierarchical ? " -hierarchical" : "";
    const QString pattern = ' ' + (search.pattern.isEmpty() ? QString() : TclWord(search.pattern));
    if (!filter.flipFlopsOnly)
        return "get_nets " + options + depth + pattern;
    return "get_nets -of_objects [get_pins -of_objects [get_cells -filter "
           "{PRIMITIVE_GROUP==FLOP_LATCH || PRIMITIVE_GROUP==REGISTER}" +
           depth + "] -filter {NAME=~*/Q}] " + options + pattern;
}

QString NetScript(const QString &path, const QString &command)
{
    QString script = "current_instance\n";
    if (!path.isEmpty())
        script += QString("set cells [get_cells %1]\n"
                          "if {$cells eq \"\"} { return -1 }\n"
                          "select_objects [get_cells %1]\n"
                          "if {[get_selected_objects] eq \"\"} { return -2 }\n"
                          "current_instance [lindex [get_selected_objects] 0]\n")
                      .arg(TclWord(path));
    return script + "\nset nets [" + command + "]\nreturn $nets\n\n";
}
} // namespace

int NetlistExplorer::Send(const QString &command, QString &reply)
{
    return vivadoIntf->SendCmd(command, &reply, VivadoIntf::noLimit);
}

/// One exchange for many commands.
int NetlistExplorer::Source(const QString &script, QString &reply)
{
    QTemporaryFile file(QDir::tempPath() + "/ZembrelRuvirClient");
    // Half a script could answer as if all were well.
    const QByteArray text = script.toUtf8();
    if (!file.open() || file.write(text) != text.size() || !file.flush()) {
        reply = tr("Failed to write a temporary file in %1: %2").arg(QDir::tempPath(), WriteError(file));
        return LinkCode::scriptUnwritable;
    }
    return vivadoIntf->SourceScript(file.fileName(), reply);
}

QString NetlistExplorer::LastFailure() const { return vivadoIntf->GetLastErrorMessage(); }

int NetlistExplorer::GetTop(QString &top)
{
    top.clear();
    separator.clear(); // another design may be open by now
    Separator();
    QString reply;
    if (const int result = Send("get_designs", reply))
        return result;
    const QStringList designs = SplitTclList(reply);
    if (designs.isEmpty())
        return 0;
    const int result = Send("get_property TOP [get_designs " + TclWord(designs.first()) + ']', reply);
    if (result == 0)
        top = reply;
    return result;
}

QString NetlistExplorer::Separator()
{
    if (QString reply; separator.isEmpty() && vivadoIntf->GetSeparator(reply) == 0)
        separator = reply;
    return separator;
}

int NetlistExplorer::CellsLike(const QString &pattern, QStringList &cells)
{
    cells.clear();
    QString reply;
    int result = Send("current_instance", reply);
    if (result == 0)
        result = Send(pattern.isEmpty() ? getCells : getCells + ' ' + TclWord(pattern), reply);
    if (result == 0)
        cells = SplitTclList(reply);
    return result;
}

int NetlistExplorer::GetCells(const NetlistItem *item, QStringList &cells)
{
    return CellsLike(item && item->Parent() ? item->Path() + "/*" : QString(), cells);
}

int NetlistExplorer::GetCells(const QString &path, QStringList &cells)
{
    const QString between = Separator();
    QString cell = path;
    while (between.size() == 1 && cell.startsWith(between))
        cell.remove(0, 1);
    while (cell.endsWith('*') || (between.size() == 1 && cell.endsWith(between)))
        cell.chop(1);
    return CellsLike(cell.isEmpty() ? "*" : cell + "/*", cells);
}

int NetlistExplorer::GetCells(const QList<const NetlistItem *> &items, QStringList &cells)
{
    cells.clear();
    if (items.isEmpty())
        return 0;
    QString script = "current_instance\nset module_names { ";
    for (const NetlistItem *item : items)
        script += TclListItem(item->Path()) + ' ';
    script += "}; "
              "if {[info exists res_list]} { unset res_list }; "
              "for {set i 0} {$i < [llength $module_names]} {incr i} { "
              "   set res [list [get_cells -filter {IS_PRIMITIVE==false} [lindex $module_names $i]/*]]; "
              "   append res_list \"$res \" "
              "}; "
              "return $res_list";
    QString reply;
    if (const int result = Source(script, reply))
        return result;
    for (const QString &ofOneItem : SplitTclList(reply))
        cells += SplitTclList(ofOneItem);
    return 0;
}

int NetlistExplorer::GetNets(const QString &path, const FilterCfg &filter, const SearchCfg &search,
                             NetList &nets, QString *error)
{
    emit Status(tr("Finding nets..."));
    return QueryNets(path, NetCommand("SIGNAL", filter, search), nets, error);
}

int NetlistExplorer::GetClocks(const QString &path, const FilterCfg &filter, const SearchCfg &search,
                               NetList &nets, QString *error)
{
    emit Status(tr("Finding clocks..."));
    return QueryNets(path, NetCommand(IsRegularExpression(search) ? ".*CLOCK.*" : "*CLOCK*", filter, search),
                     nets, error);
}

quint64 NetlistExplorer::GetFrequency(const QString &clock)
{
    constexpr char periods[] = R"(apply {net {
        current_instance -quiet
        set nets [get_nets -quiet [list $net]]
        if {[llength $nets] > 0} {
            lsort -unique [lmap clock [get_clocks -quiet -of_objects $nets] {
                get_property PERIOD [get_clocks $clock]
            }]
        }
    }} )";
    QString reply;
    if (!vivadoIntf->IsLinked() || Send(periods + TclWord(clock), reply) != 0)
        return 0;
    const QStringList nanoseconds = SplitTclList(reply); // several for a clock that is switched over
    const double period = nanoseconds.size() == 1 ? nanoseconds.first().toDouble() : 0;
    return period > 0 ? quint64(std::llround(1e9 / period)) : 0;
}

int NetlistExplorer::QueryNets(const QString &path, const QString &command, NetList &nets, QString *error)
{
    nets.clear();
    QString reply;
    QString message;
    int result = Source(NetScript(path, command), reply);
    if (result != 0) {
        message = reply.isEmpty() ? vivadoIntf->GetLastErrorMessage() : reply;
    } else if (reply == "-1") {
        result = CellNotFound;
        message = tr("Failed to find cell %1.").arg(path);
    } else if (reply == "-2") {
        result = CellNotSelectable;
        message = tr("Failed to browse the netlist.\nIs the synthesized design view currently open in %1?")
                      .arg("Vivado");
    } else {
        emit Status(tr("Sorting signals..."));
        nets = MakeBusses(SplitTclList(reply));
    }
    if (error)
        *error = message;
    else if (result != 0)
        emit Log(message, LogMessage::Error, true);
    return result;
}
