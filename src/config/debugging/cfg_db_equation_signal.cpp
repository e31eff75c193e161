#include "config/debugging/cfg_db_equation_signal.h"

#include "config/storage/xml_attributes.h"
#include "foundation/text/unit_conv.h"

const QStringList &CfgDBEquationSignal::OperationSymbols()
{
    static const QStringList symbols = {"==", "!=", " >", " <", ">=", "<=", "[...]", "![...]"};
    return symbols;
}

void CfgDBEquationSignal::SetRuvir(const RuvirPtr &value)
{
    probe.SetRuvir(value);
    if (value) {
        value1 = value2 = QString((value->Width() + 3) / 4, 'X');
        value1Radix = value2Radix = value->Width() == 1 ? "bin" : "hex";
    }
}

QString CfgDBEquationSignal::ValueToBinary(const QString &value, const QString &radix) const
{
    const int width = Ruvir()->Width();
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
    if (Ruvir()->Width() == 1)
        value1Radix = value2Radix = "bin";
}
