#include "debugging/settings/counter_rows.h"

#include "debugging/panel_parts.h"
#include "debugging/settings/number_field.h"
#include "debugging/settings/range_text.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>

using Settings = CfgDBCaptureControlSettings;

struct CounterRows::Accessors {
    bool (Settings::*enable)() const;
    void (Settings::*setEnable)(bool);
    int (Settings::*value)() const;
    void (Settings::*setValue)(int);
    bool (Settings::*contiguous)() const;
    void (Settings::*setContiguous)(bool);

    static const Accessors &Of(Kind kind)
    {
        static const Accessors all[] = {
            {&Settings::TriggerCounterEnable, &Settings::SetTriggerCounterEnable,
             &Settings::TriggerCounterValue, &Settings::SetTriggerCounterValue,
             &Settings::TriggerCounterContiguous, &Settings::SetTriggerCounterContiguous},
            {&Settings::QualificationCounterEnable, &Settings::SetQualificationCounterEnable,
             &Settings::QualificationCounterValue, &Settings::SetQualificationCounterValue,
             &Settings::QualificationCounterContiguous, &Settings::SetQualificationCounterContiguous},
        };
        return all[kind];
    }
};

CounterRows::CounterRows(Kind kind, QFormLayout *form)
    : QObject(form), access(Accessors::Of(kind)), form(form)
{
    QWidget *const parent = form->parentWidget();
    const bool trigger = kind == Trigger;
    const QByteArray name = trigger ? "triggerCounter" : "qualificationCounter";
    label =
        Named<QLabel>(name + "_label", parent, trigger ? tr("Trigger counter") : tr("Qualification counter"));
    label->setIndent(10);
    box = Named<QCheckBox>(name + "_checkBox", parent);
    field = Named<NumberField>(name + "_lineEdit", parent);
    field->setFixedWidth(80);
    range = Named<QLabel>(name + "Range_label", parent, QString("-"));
    range->setProperty("hint", true);
    contiguous = Named<QCheckBox>(
        trigger ? "contiguousTriggerCounter_checkBox" : "contiguousQualificationCounter_checkBox", parent,
        trigger ? tr("Contiguous trigger counter") : tr("Contiguous qualification counter"));

    auto *row = new QHBoxLayout;
    row->setSpacing(6);
    box->setFixedWidth(14);
    row->addWidget(box);
    row->addWidget(field);
    row->addWidget(range, 1);
    form->addRow(label, row);
    form->addRow(QString(), contiguous);

    connect(box, &QCheckBox::clicked, this, &CounterRows::SetEnable);
    connect(field, &QLineEdit::editingFinished, this, [this] { SetValue(field->Value()); });
    connect(contiguous, &QCheckBox::clicked, this, [this](bool checked) {
        const auto set = access.setContiguous; // without the copy GCC 12's sanitizer sees a fault here
        if (settings)
            (settings->*set)(checked);
    });
}

void CounterRows::SetCfg(Settings *newSettings, int highestCount, bool built)
{
    if (std::exchange(settings, newSettings) != newSettings)
        field->setModified(false);
    if (!settings)
        return;
    maximum = built ? highestCount : 0;
    range->setText(!built ? "-" : maximum == 0 ? "- to -" : RangeText(1, maximum));
    Show();
}

void CounterRows::Show()
{
    const bool on = maximum > 0 && (settings->*access.enable)();
    label->setEnabled(maximum > 0);
    box->setEnabled(maximum > 0);
    box->setChecked(on);
    contiguous->setChecked((settings->*access.contiguous)());
    for (QWidget *part : QList<QWidget *>{field, range, contiguous})
        part->setEnabled(on);
    if (maximum > 0)
        field->Refresh(std::clamp((settings->*access.value)(), 1, maximum));
    else
        field->setText({}); // clear() would count as typed
}

void CounterRows::SetVisible(bool visible)
{
    if (label->isHidden() != visible)
        return;
    form->setRowVisible(label, visible);
    form->setRowVisible(contiguous, visible);
}

void CounterRows::SetEnable(bool enable)
{
    if (!settings || maximum == 0)
        return;
    (settings->*access.setEnable)(enable);
    Show();
}

bool CounterRows::Enable() const { return box->isChecked(); }

void CounterRows::SetValue(quint64 count)
{
    if (!settings || maximum == 0)
        return;
    (settings->*access.setValue)(int(std::clamp<quint64>(count, 1, maximum)));
    field->setModified(false);
    Show();
}

int CounterRows::Value() const { return int(field->Value()); }
