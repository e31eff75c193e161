#include "config/debugging/cfg_db_equation_signal.h"

#include "config/storage/xml_attributes.h"

using enum TriggerRadix;

void CfgDBEquationSignal::SetRuvir(const RuvirPtr &value)
{
    probe.SetRuvir(value);
    if (value) {
        value1 = value2 = QString((value->Width() + 3) / 4, 'X');
        value1Radix = value2Radix = value->Width() == 1 ? Binary : Hexadecimal;
    }
}

QString CfgDBEquationSignal::ValueToBinary(const QString &value, TriggerRadix radix, int width)
{
    const TriggerRadixRow &row = RowOf(radix);
    if (!row.toBits || width == 1) // a single bit has the same characters in every radix
        return value;
    if (row.IsNumber() && (value == "X" || value == "-")) // an empty field of the editor
        return QString(width, 'X');
    QString bits;
    const int result = (UnitConv().*row.toBits)(value, bits, width, nullptr);
    return result == UnitConv::Converted ? bits : QString();
}

/// Files of before may have a first hexadecimal digit that is too large. Its lower bits are what was sent.
static void DropSurplusBits(QString &value, TriggerRadix radix, int width)
{
    const QString bits =
        radix == Hexadecimal ? CfgDBEquationSignal::ValueToBinary(value, radix, width) : QString();
    if (!bits.isEmpty())
        UnitConv().BinToHex(bits, value, width);
}

static void VisitRadix(const AttributeWriter &attribute, const QString &name, TriggerRadix radix)
{
    attribute(name, QString(RowOf(radix).word));
}

static void VisitRadix(const AttributeReader &attribute, const QString &name, TriggerRadix &radix)
{
    QString word;
    attribute(name, word);
    radix = TriggerRadixOf(word).value_or(Hexadecimal); // a later program knows more
}

void CfgDBEquationSignal::VisitAttributes(auto attribute, auto &condition)
{
    attribute("Enable", condition.enable);
    attribute("Operation", condition.operation);
    attribute("Value1", condition.value1);
    VisitRadix(attribute, "Value1Radix", condition.value1Radix);
    attribute("Value2", condition.value2);
    VisitRadix(attribute, "Value2Radix", condition.value2Radix);
}

void CfgDBEquationSignal::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "Signal", [&](auto attribute) {
        attribute("RuvirId", Ruvir()->Id());
        VisitAttributes(attribute, *this);
    });
}

void CfgDBEquationSignal::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    probe.SetRuvir(dictionary.Ruvir(element.Attribute("RuvirId").toInt()));
    if (!Ruvir())
        return;
    VisitAttributes(AttributeReader(element), *this);
    if (size_t(operation) >= std::size(triggerOperations)) // a later program knows more
        operation = TriggerOperation::Equal;
    if (Ruvir()->Width() == 1)
        value1Radix = value2Radix = Binary;
    DropSurplusBits(value1, value1Radix, Ruvir()->Width());
    DropSurplusBits(value2, value2Radix, Ruvir()->Width());
    // A second value that was never given follows the radix of the first. Files of before have "hex" there.
    if (value2Radix == Hexadecimal && value1Radix != Hexadecimal && value2.count('X') == value2.size()) {
        value2Radix = value1Radix;
        value2 = QString(value1Radix == Binary ? Ruvir()->Width() : 1, 'X');
    }
}
