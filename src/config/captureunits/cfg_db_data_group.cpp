#include "config/captureunits/cfg_db_data_group.h"

#include "config/storage/xml_attributes.h"

void CfgDBCaptureUnitSignal::VisitAttributes(auto attribute, auto &signal)
{
    attribute("Data", signal.data);
    attribute("Trigger", signal.trigger);
    // Only behind buses that were joined or split, in the netlist flow. Other readers may pass over it.
    attribute("ChosenBits", signal.chosenBits, Optional);
}

QStringList CfgDBCaptureUnitSignal::ChosenBits() const
{
    QStringList bits = chosenBits.split(' ', Qt::SkipEmptyParts);
    if (bits.size() == Ruvir()->Width())
        return bits;
    bits.clear();
    for (int bit = 0; bit < Ruvir()->Width(); ++bit)
        bits += QString::number(Ruvir()->Id()) + ':' + QString::number(bit);
    return bits;
}

void CfgDBDataGroup::SetId(int value)
{
    id = value;
    if (name.isEmpty())
        SetName({});
}

void CfgDBDataGroup::SetName(const QString &value)
{
    name = value.isEmpty() ? QString("Data Group %1").arg(Id()) : value;
}

QList<CfgDBCaptureUnitSignal *> CfgDBDataGroup::AllProbes() const
{
    QList<CfgDBCaptureUnitSignal *> all;
    for (const auto &signal : signalList)
        all.append(signal.get());
    return all;
}

QList<CfgDBCaptureUnitSignal *> CfgDBDataGroup::TriggerProbes() const
{
    QList<CfgDBCaptureUnitSignal *> triggers = AllProbes();
    triggers.removeIf([](const CfgDBCaptureUnitSignal *signal) { return !signal->IsTrigger(); });
    return triggers;
}

bool CfgDBDataGroup::ContainsRuvir(const CfgDBRuvir &probe) const
{
    return signalList.IndexOf([&](auto &signal) { return *signal.Ruvir() == probe; }) >= 0;
}

int CfgDBDataGroup::RuvirOffset(int probeId) const
{
    int offset = 0;
    for (const auto &signal : signalList) {
        if (signal->Ruvir()->Id() == probeId)
            return offset;
        offset += signal->Ruvir()->Width();
    }
    return -1;
}

void CfgDBDataGroup::AllRuvirIds(QList<int> &ids) const
{
    const QSet<int> before(ids.begin(), ids.end());
    for (const auto &signal : signalList) {
        if (!before.contains(signal->Ruvir()->Id()))
            ids.append(signal->Ruvir()->Id());
    }
}

CfgDBCaptureUnitSignal *CfgDBDataGroup::AddRuvir(std::unique_ptr<CfgDBCaptureUnitSignal> signal)
{
    return InsertRuvir(NrOfProbes(), std::move(signal));
}

CfgDBCaptureUnitSignal *CfgDBDataGroup::InsertRuvir(int position,
                                                    std::unique_ptr<CfgDBCaptureUnitSignal> signal)
{
    Record(*signal, 1);
    return signalList.Insert(position, std::move(signal));
}

std::unique_ptr<CfgDBCaptureUnitSignal> CfgDBDataGroup::SignalListTakeAt(int position)
{
    std::unique_ptr<CfgDBCaptureUnitSignal> signal = signalList.TakeAt(position);
    Record(*signal, -1);
    return signal;
}

void CfgDBDataGroup::UpdateProbesFromSignalList()
{
    dataWidth = triggerWidth = 0;
    for (const auto &signal : signalList)
        Record(*signal, 1);
}

void CfgDBDataGroup::Record(const CfgDBCaptureUnitSignal &signal, int sign)
{
    const int width = sign * signal.Ruvir()->Width();
    dataWidth += signal.IsData() ? width : 0;
    triggerWidth += signal.IsTrigger() ? width : 0;
}

void CfgDBDataGroup::UpdateProbes(const CfgDBDataGroup &other, const CfgDBProbesDictionary &dictionary)
{
    signalList = other.signalList;
    Relink(dictionary);
    UpdateProbesFromSignalList();
}

void CfgDBDataGroup::Relink(const CfgDBProbesDictionary &dictionary)
{
    for (int position = NrOfProbes() - 1; position >= 0; --position) {
        if (!Ruvir(position)->Relink(dictionary))
            RemoveRuvir(position);
    }
}

bool CfgDBDataGroup::InsertionCompatible(const CfgDBDataGroup &other) const
{
    return dataWidth == other.dataWidth && triggerWidth == other.triggerWidth;
}

void CfgDBDataGroup::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "DataGroup", [&](auto attribute) {
        attribute("Name", name);
        for (const auto &signal : signalList) {
            WriteElement(xml, "Ruvir", [&](auto attribute) {
                attribute("RuvirId", signal->Ruvir()->Id());
                signal->VisitAttributes(attribute, *signal);
            });
        }
    });
}

void CfgDBDataGroup::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    SetName(element.Attribute("Name"));
    for (const XmlElement &child : element.Children()) {
        const RuvirPtr probe = dictionary.Ruvir(child.Attribute("RuvirId").toInt());
        if (!probe || !child.Name().contains("Ruvir"))
            continue;
        auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
        signal->SetRuvir(probe);
        ReadAttributes(child, *signal);
        AddRuvir(std::move(signal));
    }
}
