#include "config/captureunits/cfg_db_data_group.h"

#include "config/storage/xml_attributes.h"
#include "foundation/text/bus_name.h"

void CfgDBCaptureUnitSignal::VisitAttributes(auto attribute, auto &signal)
{
    attribute("Data", signal.data);
    attribute("Trigger", signal.trigger);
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

QList<const CfgDBCaptureUnitSignal *> CfgDBDataGroup::TriggerProbes() const
{
    QList<const CfgDBCaptureUnitSignal *> triggers = AllProbes();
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
    if (QList<CfgDBRuvir> chosen = *std::exchange(signal->nets, {}); !chosen.isEmpty() || !Nets().isEmpty()) {
        KeepNets();
        if (chosen.isEmpty())
            chosen += *signal->Ruvir();
        const qsizetype place = FirstNetOf(position);
        nets = Nets().first(place) + chosen + Nets().sliced(place);
    }
    return signalList.Insert(position, std::move(signal));
}

std::unique_ptr<CfgDBCaptureUnitSignal> CfgDBDataGroup::SignalListTakeAt(int position)
{
    const qsizetype firstNet = FirstNetOf(position), netsEnd = FirstNetOf(position + 1);
    std::unique_ptr<CfgDBCaptureUnitSignal> signal = signalList.TakeAt(position);
    signal->nets = Nets().sliced(firstNet, netsEnd - firstNet);
    (*nets).remove(firstNet, netsEnd - firstNet);
    Record(*signal, -1);
    return signal;
}

/// The place of the first net that the signal was chosen as. A bus that was split there becomes single bits.
qsizetype CfgDBDataGroup::FirstNetOf(int position)
{
    int bits = 0;
    for (int before = 0; before < position && !Nets().isEmpty(); ++before)
        bits += Ruvir(before)->Ruvir()->Width();
    qsizetype place = 0;
    while (bits > 0 && place < Nets().size()) {
        const CfgDBRuvir net = Nets()[place];
        if (net.Width() <= bits) {
            bits -= net.Width();
            ++place;
            continue;
        }
        QList<CfgDBRuvir> single(net.Width(), net);
        const QStringList names = BitNames(net.Name(), net.Width());
        for (int bit = 0; bit < net.Width(); ++bit) {
            single[bit].SetName(names[bit]);
            single[bit].SetWidth(1);
        }
        nets = Nets().first(place) + single + Nets().sliced(place + 1);
    }
    return place;
}

void CfgDBDataGroup::Regroup(const QList<RuvirPtr> &probes)
{
    QList<CfgDBCaptureUnitSignal> purposes; // of each bit
    for (const auto &signal : signalList)
        purposes.insert(purposes.end(), signal->Ruvir()->Width(), *signal);
    signalList.Clear();
    int bit = 0;
    for (const RuvirPtr &probe : probes) {
        signalList.Add(std::make_unique<CfgDBCaptureUnitSignal>(purposes[bit]))->SetRuvir(probe);
        bit += probe->Width();
    }
    UpdateProbesFromSignalList();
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

int CfgDBDataGroup::Width() const
{
    int width = 0;
    for (const auto &signal : signalList)
        width += signal->Ruvir()->Width();
    return width;
}

void CfgDBDataGroup::KeepNets()
{
    if (!Nets().isEmpty())
        return;
    QList<CfgDBRuvir> chosen;
    for (const auto &signal : signalList)
        chosen += *signal->Ruvir();
    nets = chosen;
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
        attribute("Id", identity->Text(), LeaveOutWhenZero);
        for (const auto &signal : signalList) {
            WriteElement(xml, "Ruvir", [&](auto attribute) {
                attribute("RuvirId", signal->Ruvir()->Id());
                signal->VisitAttributes(attribute, *signal);
            });
        }
        for (const CfgDBRuvir &net : Nets()) { // other readers may pass over them
            WriteElement(xml, "Net", [&](auto attribute) {
                attribute("Name", net.Name());
                attribute("Width", net.Width());
            });
        }
    });
}

void CfgDBDataGroup::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    SetName(element.Attribute("Name"));
    identity = Identity(element.Attribute("Id"));
    QList<CfgDBRuvir> chosen;
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Net") {
            CfgDBRuvir &net = chosen.emplaceBack();
            net.SetName(child.Attribute("Name"));
            net.SetWidth(std::max(1, child.Attribute("Width").toInt()));
        }
        const RuvirPtr probe = dictionary.Ruvir(child.Attribute("RuvirId").toInt());
        if (!probe || !child.Name().contains("Ruvir"))
            continue;
        auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
        signal->SetRuvir(probe);
        ReadAttributes(child, *signal);
        AddRuvir(std::move(signal));
    }
    qint64 width = 0;
    for (const CfgDBRuvir &net : std::as_const(chosen))
        width += net.Width();
    if (width == Width()) // else the file is damaged
        nets = chosen;
}
