#include "config/debugging/cfg_db_equation_signal.h"

#include "config/storage/xml_attributes.h"
#include "foundation/text/unit_conv.h"

void CfgDBEquationSignal::SetRuvir(const RuvirPtr &value)
{
    probe.SetRuvir(value);
    if (value) {
        value1 = value2 = QString((value->Width() + 3) / 4, 'X');
        value1Radix = value2Radix = value->Width() == 1 ? "bin" : "hex";
    }
}

QString CfgDBEquationSignal::ValueToBinary(const QString &value, const QString &radix, int width)
{
    if (radix == "bin" || width == 1) // a single bit has the same characters in every radix
        return value;

    QString bits;
    if (radix == "hex") {
        UnitConv().HexToBin(value, bits, width);
    } else if (radix == "dec" || radix == "sdec") {
        if (value == "X" || value == "-") // an empty field of the editor
            return QString(width, 'X');
        if (radix == "dec")
            UnitConv().DecToBin(value, bits, width);
        else if (UnitConv().SigDecToBin(value, bits, width) != UnitConv::Converted)
            return {};
    }
    return bits;
}

/// Files of before may have a first hexadecimal digit that is too large. Its lower bits are what was sent.
static void DropSurplusBits(QString &value, const QString &radix, int width)
{
    const QString bits = radix == "hex" ? CfgDBEquationSignal::ValueToBinary(value, radix, width) : QString();
    if (!bits.isEmpty())
        UnitConv().BinToHex(bits, value, width);
}

void CfgDBEquationSignal::VisitAttributes(auto attribute, auto &condition)
{
    attribute("Enable", condition.enable);
    attribute("Operation", condition.operation);
    attribute("Value1", condition.value1);
    attribute("Value1Radix", condition.value1Radix);
    attribute("Value2", condition.value2);
    attribute("Value2Radix", condition.value2Radix);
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
        value1Radix = value2Radix = "bin";
    DropSurplusBits(value1, value1Radix, Ruvir()->Width());
    DropSurplusBits(value2, value2Radix, Ruvir()->Width());
    // A second value that was never given follows the radix of the first. Files of before have "hex" there.
    if (value2Radix == "hex" && value1Radix != "hex" && value2.count('X') == value2.size()) {
        value2Radix = value1Radix;
        value2 = QString(value1Radix == "bin" ? Ruvir()->Width() : 1, 'X');
    }
}
