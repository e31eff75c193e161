#include "insertion/script/ch_ci_data_group.h"

#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/probes/data_group.h"
#include "insertion/script/form_answers.h"
#include "insertion/script/net_query.h"

namespace
{

struct ProbeAction {
    const char *name;
    int (DataGroup::*act)(const QString &);
    const char *confirmation;
    const char *refusal;
};
constexpr ProbeAction probeActions[] = {
    {"probes.select", &DataGroup::RuvirSetSelect, "Selected probe %1.", "Failed to select probe %1!"},
    {"probes.add", &DataGroup::RuvirAdd, "Added probe %1.", "Failed to add probe %1!"},
    {"probes.remove", &DataGroup::RuvirRemove, "Removed probe %1.", "Failed to remove probe %1!"},
};

ScriptAnswer NoDataGroup() { return ScriptAnswer::Refusal("No data group selected!"); }

ScriptAnswer Failure(const DataGroup &form, const QString &text)
{
    return ScriptAnswer::Refusal(WithReason(text, form.QueryFailure()));
}

ScriptAnswer GetNets(DataGroup &form, const QStringList &options)
{
    const NetQuery query(options);
    if (!query.errors.isEmpty())
        return ScriptAnswer::Refusal(query.errors);
    NetList nets;
    QString failure;
    const auto ask = query.clocks ? &DataGroup::GetClocks : &DataGroup::GetNets;
    if ((form.*ask)(query.cell, query.filter, query.search, nets, &failure) != 0)
        return ScriptAnswer::Refusal(failure.isEmpty() ? "Unable to find nets." : failure);
    QStringList names;
    for (const std::unique_ptr<Net> &net : nets)
        names += net->Name();
    return names.join(' ');
}

} // namespace

chCiDataGroup::chCiDataGroup(CaptureUnits *step) : PanelScriptHandler("data_group")
{
    AddTree(step->GetTree());
    AddProbes(step->GetTree(), step->GetDataGroup());
    AddQueries(step->GetDataGroup());
}

void chCiDataGroup::AddTree(IPTree *tree)
{
    Get("all_names",
        [tree] { return tree->IsCaptureUnitSelected(false) ? tree->GetAllDataGroups() : NoCaptureUnit(); });
    Get("name", [tree] {
        QString name;
        return tree->IsDataGroupSelected(false) && tree->GetDataGroupName(name) == 0 ? name : NoDataGroup();
    });
    const auto rename =
        NameAction(tree, &IPTree::SetDataGroupName, "Set data group name to", "set data group name to");
    Add("set_property", "name",
        [=](const ScriptCmd &cmd) { return tree->IsDataGroupSelected(false) ? rename(cmd) : NoDataGroup(); });
    const auto add = NameAction(tree, &IPTree::AddDataGroup, "Added data group", "add data group");
    Execute("add", [=](const ScriptCmd &cmd) {
        return cmd.Text().isEmpty() ? ScriptAnswer::Refusal("Please specify a probe name.") : add(cmd);
    });
    Execute("remove", NameAction(tree, &IPTree::RemoveDataGroup, "Removed data group", "remove data group"));
    Execute("select", NameAction(tree, &IPTree::SelectDataGroup, "Selected data group", "select data group"));
}

void chCiDataGroup::AddProbes(IPTree *tree, DataGroup *form)
{
    Get("probes.all_names", [=]() -> ScriptAnswer {
        if (!tree->IsDataGroupSelected(false))
            return NoDataGroup();
        const QStringList names = Read(form, &DataGroup::GetAllProbes);
        return names.isEmpty() ? QString() : QString("\"%1\"").arg(names.join("\" \""));
    });
    Get("probes.name", [form] { return Read(form, &DataGroup::RuvirGetSelect); });
    Get("probes.trigger", [form] { return ScriptAnswer::Flag(Read(form, &DataGroup::RuvirGetTrigger)); });
    Set("probes.trigger", CheckBoxSetter(form, &DataGroup::RuvirSetTrigger, "Set trigger to %1."));
    for (const ProbeAction &action : probeActions) {
        Execute(action.name, [=](const ScriptCmd &cmd) -> ScriptAnswer {
            const QString probe = cmd.Text();
            if (const int status = (form->*action.act)(probe); status != 0)
                return ScriptAnswer::Refusal(WithReason(QString(action.refusal).arg(probe), status));
            if (action.act == &DataGroup::RuvirAdd)
                form->RuvirSetSelect(probe);
            return QString(action.confirmation).arg(probe);
        });
    }
}

/// One that finds nothing gives an empty list.
void chCiDataGroup::AddQueries(DataGroup *form)
{
    Execute("cells.get_top", [form](const ScriptCmd &) {
        QString top;
        const bool failed = form->GetTop(top) != 0;
        return failed ? Failure(*form, "Unable to find top cell.") : top;
    });
    Execute("cells.get_cells", [form](const ScriptCmd &cmd) {
        QStringList cells;
        const bool failed = form->GetCells(cmd.Text(), cells) != 0;
        return failed ? Failure(*form, QString("Unable to find cells for path %1.").arg(cmd.getArguments()))
                      : cells.join(' ');
    });
    Execute("cells.get_nets", [form](const ScriptCmd &cmd) { return GetNets(*form, cmd.Words()); });
}
