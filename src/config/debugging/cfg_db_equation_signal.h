#pragma once

#include "capturetypes/trigger_operation.h"
#include "capturetypes/trigger_radix.h"
#include "config/captureunits/cfg_db_probes_dictionary.h"
#include "config/storage/copy_rules.h"

/// A condition of an equation: compares a probe with one or two values.
///
/// The values are texts, since a bit can also be an edge or don't matter ("X").
class CfgDBEquationSignal
{
public:
    /// Also sets both values to "don't care".
    void SetRuvir(const RuvirPtr &value);
    const RuvirPtr &Ruvir() const { return probe.Ruvir(); }
    /// The values stay: it is the same probe under another name.
    void FollowProbe(const RuvirPtr &successor) { probe.SetRuvir(successor); }
    bool Relink(const CfgDBProbesDictionary &dictionary) { return probe.Relink(dictionary); }

    /// A disabled condition stays in the equation and takes no part.
    void SetEnable(bool value) { enable = value; }
    bool Enable() const { return enable; }
    void SetOperation(TriggerOperation value) { operation = value; }
    TriggerOperation Operation() const { return operation; }
    bool ComparesSizes() const { return RowOf(operation).ComparesSizes(); }
    bool IsRange() const { return RowOf(operation).IsRange(); }
    /// The operations that the editor offers, one bit for each.
    void SetAllowedOperation(int mask) { *allowedOperation = mask; }
    int AllowedOperation() const { return *allowedOperation; }

    void SetValue1(const QString &value) { value1 = value; }
    const QString &Value1() const { return value1; }
    void SetValue1Radix(TriggerRadix radix) { value1Radix = radix; }
    TriggerRadix Value1Radix() const { return value1Radix; }
    void SetValue2(const QString &value) { value2 = value; }
    const QString &Value2() const { return value2; }
    void SetValue2Radix(TriggerRadix radix) { value2Radix = radix; }
    TriggerRadix Value2Radix() const { return value2Radix; }

    /// The values with one character for each bit of the probe. Empty for one that can't be converted.
    QString Value1Binary() const { return ValueToBinary(value1, value1Radix, Ruvir()->Width()); }
    QString Value2Binary() const { return ValueToBinary(value2, value2Radix, Ruvir()->Width()); }
    static QString ValueToBinary(const QString &value, TriggerRadix radix, int width);

    bool operator==(const CfgDBEquationSignal &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    /// Without a probe afterwards when the dictionary has none of that id.
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    static void VisitAttributes(auto attribute, auto &condition);

    ProbeLink probe;
    bool enable = true;
    TriggerOperation operation = TriggerOperation::Equal;
    NotCopied<int> allowedOperation;
    QString value1;
    TriggerRadix value1Radix = TriggerRadix::Hexadecimal;
    QString value2;
    TriggerRadix value2Radix = TriggerRadix::Hexadecimal;
};
