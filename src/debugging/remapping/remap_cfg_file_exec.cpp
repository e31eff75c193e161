#include "debugging/remapping/data_probes_remapping.h"
#include "debugging/remapping/remap_cfg_file.h"
#include "debugging/remapping/remap_data_group_table.h"
#include "debugging/remapping/remap_errors.h"

using namespace RemapError;

namespace
{

using Action = RemapCfgFile::Action;

/// One run of a file in a dialog.
class Run
{
public:
    explicit Run(DataProbesRemapping &dialog) : dialog(dialog) {}

    ZemRes Exec(const Action &action)
    {
        if (action.kind == Action::SelectCaptureUnit || action.kind == Action::SelectDataGroup) {
            cursor = 0;
            return action.kind == Action::SelectCaptureUnit ? SelectCaptureUnit(action.name)
                                                            : SelectDataGroup(action.name);
        }
        RemapDataGroupTable *const table = dialog.CurrentDataGroupTable();
        if (!table)
            return Refusal(NoDataGroup, false);
        if (action.kind != Action::Reset)
            return action.kind == Action::Rename ? Rename(*table, action) : MakeBus(*table, action);
        table->RestoreAll();
        return {};
    }

private:
    ZemRes SelectCaptureUnit(const QString &name)
    {
        const int index = dialog.CaptureUnits().CaptureUnitIndexByName(name);
        if (index < 0)
            return Failure(CaptureUnitNotFound, QString("Capture unit \"%1\" not found.").arg(name));
        dialog.SetCaptureUnit(index);
        return {};
    }

    /// A file names the capture unit first, so there is one.
    ZemRes SelectDataGroup(const QString &name)
    {
        const CfgDBCaptureUnit &unit = *dialog.CurrentCaptureUnit();
        const int index = unit.DataGroupByName(name);
        if (index < 0)
            return Failure(
                DataGroupNotFound,
                QString("Data group \"%1\" not found for capture unit \"%2\".").arg(name, unit.Name()));
        dialog.SetdataGroup(index);
        return {};
    }

    ZemRes Rename(RemapDataGroupTable &table, const Action &action)
    {
        const RemapDataGroupModel &probes = table.Probes();
        for (int looked = 0; looked < probes.rowCount(); ++looked) {
            if (const int row = NextRow(probes); probes.Name(row) == action.probe)
                return Refusal(table.Rename(row, action.name), false);
        }
        return NotFound(action.probe);
    }

    ZemRes MakeBus(RemapDataGroupTable &table, const Action &action)
    {
        const RemapDataGroupModel &probes = table.Probes();
        int first = -1;
        int last = -1;
        for (int looked = 0; looked < probes.rowCount() && last < 0; ++looked) {
            const int row = NextRow(probes);
            if (probes.Name(row) == action.probe)
                first = row;
            else if (probes.Name(row) == action.lastProbe)
                last = row;
        }
        if (last < 0)
            return NotFound(first < 0 ? action.probe : action.lastProbe);
        if (first < 0 || last < first)
            return Failure(LastBeforeFirst,
                           QString("The last probe \"%1\" was found before the first probe \"%2\" %3.")
                               .arg(action.lastProbe, action.probe, Place()));
        if (probes.Signal(first).IsTrigger() && !probes.Signal(last).IsTrigger())
            return Failure(
                MixedBus,
                QString("Ruvir \"%1\" is a trigger while \"%2\" is a data-only probe. All probes used "
                        "in a bus must either be trigger probes, either data-only probes.")
                    .arg(action.probe, action.lastProbe));
        cursor = first + 1;
        return Refusal(table.MakeBus(first, last - first + 1, action.name), true);
    }

    /// A search goes on where the last one ended, and round the end: a file that follows the order of the
    /// rows finds each probe at once.
    int NextRow(const RemapDataGroupModel &probes)
    {
        if (cursor >= probes.rowCount())
            cursor = 0;
        return cursor++;
    }

    QString Place() const
    {
        return QString("for data group \"%1\" in capture unit \"%2\"")
            .arg(dialog.CurrentDataGroupName(), dialog.CurrentCaptureUnit()->Name());
    }
    ZemRes NotFound(const QString &probe) const
    {
        return Failure(ProbeNotFound, QString("Ruvir '%1' not found %2.").arg(probe, Place()));
    }
    /// Success for the code 0.
    static ZemRes Refusal(int code, bool severalRows) { return Failure(code, Text(code, severalRows)); }

    DataProbesRemapping &dialog;
    int cursor = 0;
};

} // namespace

ZemRes RemapCfgFile::Exec(DataProbesRemapping &dialog) const
{
    Run run(dialog);
    for (const Action &action : actions) {
        if (const ZemRes result = run.Exec(action); result.HasError())
            return result;
    }
    return {};
}
