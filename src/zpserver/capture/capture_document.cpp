/*
 * Reads the XML configuration of a capture unit into a CaptureDocument whose summary is already
 * set. Read checks the summary, then the root of the XML, and then hands the tree to a
 * DocumentReader, which needs the summary's signals to tell which bits a condition may use. The
 * reader doesn't stop at a bad value but puts 0 in its place, so its fault has to be looked at
 * before the values are used. After a refusal the document may be partly filled in.
 */
#include "zpserver/capture/capture_document.h"

#include "rawcapture/raw_signals.h"
#include "zpserver/files/storage.h"
#include "zpserver/refusal.h"

#include <limits>
#include <QDomDocument>
#include <QFileInfo>

namespace
{

constexpr char documentId[] = "f569471c-7a85-11eb-9439-0242ac130002";
// Fits a qint32, so the casts of counts to quint32 and qint32 below lose nothing.
constexpr quint64 largestCount = std::numeric_limits<qint32>::max();
constexpr quint64 largestNumber = std::numeric_limits<quint64>::max();

/// Reads on after a fault, and keeps the first.
class DocumentReader
{
public:
    explicit DocumentReader(CaptureDocument &document) : document(document)
    {
        // Adds up the widths of the trigger signals, the limit for each condition. The summary
        // therefore has to be complete before a reader is made.
        for (const CaptureConfigVantel::Signal &signal : SignalsInSampleOrder(document.config))
            triggerBits += signal.trigger ? signal.width : 0;
    }

    void ReadUnit(const QDomElement &unit);

    QString fault;

private:
    void Complain(const QString &text) { fault = fault.isEmpty() ? text : fault; }
    quint64 Number(const QDomElement &element, const char *name, quint64 largest = largestCount);
    // Takes only 0 and 1; a missing attribute is false, and a word such as "true" is a fault.
    bool Flag(const QDomElement &element, const char *name) { return Number(element, name, 1) != 0; }

    void ReadControl(const QDomElement &control);
    Equation ReadEquation(const QDomElement &element);
    EquationPart ReadPart(const QDomElement &element);
    Condition ReadCondition(const QDomElement &signal);
    QByteArray ReadValue(const QDomElement &signal, const char *name);

    CaptureDocument &document;
    quint64 triggerBits = 0;
};

/// 0 when the attribute is missing.
quint64 DocumentReader::Number(const QDomElement &element, const char *name, quint64 largest)
{
    bool isNumber = false;
    // Only a missing attribute becomes 0. One that is there but empty is no number, and so a
    // fault.
    const QString text = element.attribute(name, "0");
    const quint64 number = text.toULongLong(&isNumber);
    if (isNumber && number <= largest)
        return number;
    Complain(QString("%1 is '%2', and not a number from 0 to %3.").arg(name, text, QString::number(largest)));
    return 0;
}

void DocumentReader::ReadUnit(const QDomElement &unit)
{
    // A missing element gives a null one, whose attributes and children are missing as well.
    // Everything under it then reads as 0 or false, without a fault of its own.
    const QDomElement group = unit.firstChildElement("DataGroupSettings");
    const QDomElement equations = group.firstChildElement("TriggerSettings");
    document.pattern = {quint32(Number(unit, "index")), quint32(Number(group, "index"))};
    document.storageQualification = Flag(unit, "storageQualification");
    document.fifoDepth = quint32(Number(unit, "fifoDepth"));
    document.nrOfProbes = quint32(Number(unit, "nrOfProbes"));
    document.trigger = ReadEquation(equations.firstChildElement("TriggerEquation"));
    document.qualification = ReadEquation(equations.firstChildElement("QualificationEquation"));
    ReadControl(unit.firstChildElement("CaptureControlSettings"));
}

void DocumentReader::ReadControl(const QDomElement &control)
{
    CaptureConfigVantel &config = document.config;
    const QDomElement data = control.firstChildElement("Data");
    // The limit of 2 applies before the cast to the enum. A 3 is already a fault in Number, and
    // the complaint below then changes nothing, as the first one is kept.
    config.setTransferMode(CaptureConfigVantel::TransferMode(Number(data, "transferMode", 2)));
    if (config.getTransferMode() == CaptureConfigVantel::UnknownMode)
        Complain("transferMode is neither 1 nor 2.");
    config.setNrOfCaptures(Number(data, "nrOfCaptures", largestNumber));
    config.setSamplesPerCapture(Number(data, "samplesPerCapture", largestNumber));

    const QDomElement counters = control.firstChildElement("TriggerAndQualification");
    // Half of the largest quint64, rounded down, is the largest qint64, so the cast can't turn
    // negative.
    config.setTriggerPosition(qint64(Number(counters, "triggerPosition", largestNumber / 2)));
    config.setTriggerCounterEnable(Flag(counters, "triggerCounterEnable"));
    config.setTriggerCounterValue(qint32(Number(counters, "triggerCounterValue")));
    config.setTriggerCounterContiguous(Flag(counters, "triggerCounterContiguous"));
    config.setQualificationCounterEnable(Flag(counters, "qualificationCounterEnable"));
    config.setQualificationCounterValue(qint32(Number(counters, "qualificationCounterValue")));
    config.setQualificationCounterContiguous(Flag(counters, "qualificationCounterContiguous"));
    document.triggerDelay = quint32(Number(counters, "triggerDelay"));
}

Equation DocumentReader::ReadEquation(const QDomElement &element)
{
    const QDomElement output = element.firstChildElement("OutputEquation");
    Equation equation;
    // The flags of a part stand in OutputEquation, not in the part's own element. They are set
    // after ReadPart, whose result replaces the whole part.
    equation.andPart = ReadPart(element.firstChildElement("AndEquation"));
    equation.andPart.enabled = Flag(output, "enableAndInput");
    equation.andPart.inverted = Flag(output, "invertAndInput");
    equation.orPart = ReadPart(element.firstChildElement("OrEquation"));
    equation.orPart.enabled = Flag(output, "enableOrInput");
    equation.orPart.inverted = Flag(output, "invertOrInput");
    equation.combineWithAnd = Flag(output, "combineWithAnd");
    equation.inverted = Flag(output, "invertCombined");
    equation.maskWithQualification = Flag(output, "maskWithQualification");
    return equation;
}

EquationPart DocumentReader::ReadPart(const QDomElement &element)
{
    EquationPart part;
    // A signal that isn't enabled is passed over unread, so bad values in it are no fault.
    for (QDomElement signal = element.firstChildElement("Signal"); !signal.isNull();
         signal = signal.nextSiblingElement("Signal"))
        if (Flag(signal, "enable"))
            part.conditions.append(ReadCondition(signal));
    if (const QDomElement others = element.firstChildElement("OtherCaptureUnits"); Flag(others, "enable")) {
        // One bit for each unit: 5 names units 0 and 2. Both masks stay 0 when the element is
        // missing or not enabled.
        part.otherUnits = Number(others, "use", largestNumber);
        part.invertedUnits = Number(others, "invert", largestNumber);
    }
    return part;
}

Condition DocumentReader::ReadCondition(const QDomElement &signal)
{
    Condition condition;
    condition.offset = quint32(Number(signal, "offset"));
    // The limit is the last index of triggerOperations, so the number is below the table's size
    // before it is cast.
    condition.operation = TriggerOperation(Number(signal, "operation", std::size(triggerOperations) - 1));
    const quint64 width = Number(signal, "width");
    // With 8 trigger bits, offset 6 and width 2 just fit, and width 3 is refused. The sum has 64
    // bits and both numbers are below 2^31, so it can't wrap.
    if (width == 0 || condition.offset + width > triggerBits)
        Complain(
            QString("The condition on '%1' lies outside the trigger signals.").arg(signal.attribute("name")));
    condition.value1 = ReadValue(signal, "value1");
    // For other operations value2 stays empty, and the attribute isn't looked at.
    if (RowOf(condition.operation).IsRange())
        condition.value2 = ReadValue(signal, "value2");
    return condition;
}

QByteArray DocumentReader::ReadValue(const QDomElement &signal, const char *name)
{
    const QByteArray value = signal.attribute(name).toLatin1();
    const auto isKnown = [](char bit) {
        return std::string_view("01XRFBN").find(bit) != std::string_view::npos;
    };
    // A width of 4 takes "01X1" but neither "01" nor "01x1". If the width itself is bad, Number
    // has already complained in ReadCondition, and that fault is the one reported.
    if (quint64(value.size()) != Number(signal, "width") || !std::ranges::all_of(value, isKnown))
        Complain(QString("%1 of '%2' doesn't have one of 0, 1, X, R, F, B and N for each bit.")
                     .arg(name, signal.attribute("name")));
    return value;
}

ZemRes Invalid(const QString &fault) { return Refusal("The capture configuration is not valid: " + fault); }

} // namespace

ZemRes CaptureDocument::Read(const QByteArray &xml, quint32 unitIndex)
{
    // CaptureFiles puts the raw files beside the database under the same base name. A database
    // called "a.rawd" would be the same file as its own raw samples, so these suffixes are
    // refused.
    const QString samplesFile = config.getSamplesFile();
    const bool isRaw = QStringList{"rawd", "rawi", "rawt"}.contains(QFileInfo(samplesFile).suffix());
    if (!Storage::IsPlainName(samplesFile) || isRaw)
        return Invalid(QString("samplesFile '%1' is no plain name for a database.").arg(samplesFile));
    // Unsigned, a difference such as 0 - 1 wraps to a huge number. It is taken for no padding
    // instead of being refused.
    if (config.getDataPadding() > largestCount) // the program subtracts without a sign
        config.setDataPadding(0);
    // A width that can't be told and one of 0 are refused alike. CaptureFiles::WriteRawFiles
    // counts on this, as it divides by a number derived from the width.
    if (RawSampleWidth(config).value_or(0) == 0)
        return Invalid("Each signal needs a bit, and a sample from 1 to 524288 of them.");

    QDomDocument tree;
    QString fault;
    if (!tree.setContent(xml, &fault))
        return Invalid(QString("It is not well-formed (%1).").arg(fault));
    // With another root element this is null and has no id, so the check below refuses that too.
    const QDomElement root = tree.firstChildElement("CaptureCfg");
    if (root.attribute("id") != documentId)
        return Invalid("Its id is that of another kind of document.");

    DocumentReader reader(*this);
    reader.ReadUnit(root.firstChildElement("CaptureUnitConfig"));
    if (!reader.fault.isEmpty())
        return Invalid(reader.fault);
    // Comes after the faults, because an unreadable index has become 0 and would pass for unit 0.
    if (pattern.unit != unitIndex)
        return Invalid(QString("Its index is %1, and not %2.").arg(pattern.unit).arg(unitIndex));
    return {};
}
