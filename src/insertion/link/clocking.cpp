#include "insertion/link/clocking.h"

#include "foundation/files/lab_file.h"
#include "foundation/results/return_messages.h"
#include "foundation/text/xml_element.h"
#include "fpga/catalogue/frequency_units.h"

#include <QFile>

#include <cmath>

namespace
{
constexpr char formatId[] = "cf7ecfc3-854a-4090-8fc0-5199b1edbc6f";

ZemRes Failure(int code)
{
    ZemRes result;
    result.AddErr(code, ReturnMessages::GetInstance()->LongMsg(code), ZemResErr::Error, false, false);
    return result;
}

QList<double> Numbers(const QString &list)
{
    QList<double> numbers;
    for (const QString &item : list.split(',')) {
        bool converted = false;
        if (const double number = item.toDouble(&converted); converted && std::isfinite(number))
            numbers += number;
    }
    return numbers;
}

QList<qint8> Divisions(const QString &list)
{
    QList<qint8> divisions;
    for (const double number : Numbers(list)) {
        if (number > -129 && number < 128)
            divisions += qint8(number);
    }
    std::sort(divisions.begin(), divisions.end());
    return divisions;
}

QList<XmlElement> ChildrenNamed(const XmlElement &parent, const char *name)
{
    QList<XmlElement> children;
    for (const XmlElement &child : parent.Children()) {
        if (child.Name() == name)
            children += child;
    }
    return children;
}
} // namespace

QString Clocking::DefaultFile()
{
    const QString own = LabFile("clocking.cfg");
    return QFile::exists(own) ? own : ":/cfg/clocking.cfg";
}

ZemRes Clocking::Init(const QString &path)
{
    groups.clear();
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Failure(MessageCode::ClockingFileNotFound);
    QString problem;
    const XmlElement root = XmlElement::Root(file.readAll(), &problem);
    if (!problem.isEmpty())
        return Failure(MessageCode::ClockingFileMalformed);
    if (root.Attribute("id") != formatId)
        return Failure(MessageCode::ClockingFileWithWrongUuid);

    for (const XmlElement &block : ChildrenNamed(root, "Default")) {
        for (const XmlElement &clocks : ChildrenNamed(block, "Clocks")) {
            ClkFreqs &group = groups.emplaceBack();
            group.freqs = Numbers(clocks.Attribute("freqs"));
            for (const XmlElement &rates : ChildrenNamed(clocks, "Rates"))
                group.rates +=
                    ClkLineRates{Numbers(rates.Attribute("gbps")), Divisions(rates.Attribute("downDiv"))};
        }
    }
    return {};
}

QList<double> Clocking::refClocks() const
{
    QList<double> all;
    for (const ClkFreqs &group : groups)
        all += group.freqs;
    std::sort(all.begin(), all.end());
    return all;
}

QList<double> Clocking::lineRates(double megahertz, quint64 maximum) const
{
    QList<double> all;
    for (const ClkFreqs &group : groups) {
        if (!group.freqs.contains(megahertz))
            continue;
        for (const ClkLineRates &rates : group.rates)
            all += rates.gbps;
        break;
    }
    all.removeIf([=](double rate) { return WholeBits(rate) > maximum; });
    std::sort(all.begin(), all.end(), std::greater());
    return all;
}

QList<qint8> Clocking::downDiv(double gigabits) const
{
    const auto isIt = [wanted = WholeBits(gigabits)](double rate) { return WholeBits(rate) == wanted; };
    for (const ClkFreqs &group : groups) {
        for (const ClkLineRates &rates : group.rates) {
            if (!rates.downDiv.isEmpty() && std::any_of(rates.gbps.begin(), rates.gbps.end(), isIt))
                return rates.downDiv;
        }
    }
    return {};
}

quint64 Clocking::WholeBits(double gigabits) { return GHzStr2HzUInt(GHzReal2GHzStr(gigabits)); }
