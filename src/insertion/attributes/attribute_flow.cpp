#include "insertion/attributes/attribute_flow.h"

#include "foundation/results/return_messages.h"
#include "foundation/text/natural_sort.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

#include <QRegularExpression>

namespace
{
ZemRes Failure(MessageCode code)
{
    ZemRes result;
    result.AddErr(code, ReturnMessages::GetInstance()->LongMsg(code), ZemResErr::Error, false, false);
    return result;
}

/// An attribute's name, read from the front.
class NameReader
{
public:
    explicit NameReader(const QString &name) : rest(name) {}

    bool Fits(const char *pattern) const { return rest.contains(QRegularExpression(pattern)); }
    /// The number behind ".CU" or ".DG".
    int Number(QLatin1String mark)
    {
        rest.remove(0, rest.indexOf(mark) + mark.size());
        return rest.section('.', 0, 0).toInt();
    }
    /// All that follows the next dot.
    QString Target() const { return rest.mid(rest.indexOf('.') + 1); }

private:
    QString rest;
};

QString ClocksOf(const QString &netQuery, const QString &patterns)
{
    return "get_clocks -of_objects [ all_fanin -flat -startpoints_only [" + netQuery + " [get_nets {" +
           patterns + "}]]]";
}
} // namespace

int AttributeFlow::Ask(const QString &command, QStringList &names)
{
    QString reply;
    const int code = vivadoIntf->SendCmd(command, &reply, VivadoIntf::noLimit);
    names = code == 0 ? SplitTclList(reply) : QStringList();
    return code;
}

ZemRes AttributeFlow::ReadAttributes()
{
    ZemRes result = GetZemAttributes();
    if (attributes.isEmpty())
        return result;
    result += GetAttributeValues();
    if (result.HasError())
        return result;
    PopulateTree();
    for (AttibCU &unit : attributeTree.CaptureUnits()) {
        for (AttibDG &group : unit.dataGroups)
            result += FindClocksForDataGroups(group);
    }
    if (result.HasError())
        return result;
    attributeTree.DistributeProbes(AttributeTree::unassigned);
    result += attributeTree.SplitCaptureUnitsSizeBased();
    attributeTree.ReIndex();
    attributeTree.MakeBusses();
    return result;
}

ZemRes AttributeFlow::GetZemAttributes()
{
    QStringList names;
    if (Ask("list_property -class net -regexp ZEM.*", names) != 0)
        return Failure(MessageCode::AttributesNotListed);
    for (const QString &name : std::as_const(names))
        attributes.insert(name, {});
    return {};
}

ZemRes AttributeFlow::GetAttributeValues()
{
    if (QStringList instance; Ask("current_instance", instance) != 0)
        return Failure(MessageCode::AttributeInstanceNotSet);
    ZemRes result;
    for (auto [name, nets] : attributes.asKeyValueRange()) {
        const QString filter = TclWord(' ' + name + " != \"\" ");
        if (Ask("get_nets -hierarchical -top_net_of_hierarchical_group -filter " + filter, nets) != 0)
            result += Failure(MessageCode::AttributeNetsNotRead);
        std::ranges::sort(nets, SortCriteria::SortByName);
    }
    attributes.removeIf([](const auto &attribute) { return attribute.value().isEmpty(); });
    return result;
}

/// Three walks, since units stand in the order in which they are first met. Other names mean nothing.
void AttributeFlow::PopulateTree()
{
    const auto take = [this](const char *pattern, auto use) {
        for (auto attribute = attributes.begin(); attribute != attributes.end();) {
            NameReader name(attribute.key());
            const bool used = name.Fits(pattern) && use(name, attribute.value());
            attribute = used ? attributes.erase(attribute) : std::next(attribute);
        }
    };
    take("ZEM.CU[0-9]+.DG[0-9]+.", [this](NameReader &name, const QStringList &nets) {
        const int unit = name.Number(QLatin1String(".CU"));
        const int group = name.Number(QLatin1String(".DG"));
        if (name.Target() != "RUVIR")
            return false;
        attributeTree.AddProbes(unit, group, nets);
        return true;
    });
    take("ZEM.CU[0-9]+.", [this](NameReader &name, const QStringList &nets) {
        const int unit = name.Number(QLatin1String(".CU"));
        if (name.Target() != "CLK")
            return false;
        attributeTree.AddClock(unit, nets.first());
        return true;
    });
    take("ZEM..*", [this](NameReader &name, const QStringList &nets) {
        if (name.Target() != "RUVIR")
            return false;
        attributeTree.AddProbes(AttributeTree::unassigned, 0, nets);
        return true;
    });
}

/// One question for the whole group, and one for each probe only where that gives several clocks.
ZemRes AttributeFlow::FindClocksForDataGroups(AttibDG &group)
{
    QString nets;
    for (const AttribRuvir &probe : std::as_const(group.probes))
        nets += ' ' + TclListItem(probe.path);
    QStringList groupClocks;
    if (Ask(ClocksOf("get_nets", nets), groupClocks) != 0)
        return Failure(MessageCode::AttributeClocksNotRead);
    ZemRes result;
    for (AttribRuvir &probe : group.probes) {
        QStringList clocks = groupClocks;
        if (groupClocks.size() > 1)
            result.AddErr(Ask(ClocksOf("get_nets -segments", TclListItem(probe.path)), clocks));
        if (clocks.size() == 1)
            probe.clock = clocks.first();
    }
    return result;
}
