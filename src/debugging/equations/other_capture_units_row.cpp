#include "debugging/equations/other_capture_units_row.h"

#include "config/main_app_cfg_db.h"
#include "debugging/equations/other_capture_units_dialog.h"
#include "debugging/panel_parts.h"
#include "foundation/widgets/clickable_label.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QToolButton>

OtherCaptureUnitsRow::OtherCaptureUnitsRow(QWidget *parent)
    : QWidget(parent),
      use(Named<QCheckBox>("useOtherCaptureUnits_checkBox", this, tr("Use other capture units"))),
      edit(MakeIcon("editOtherCaptureUnits_label", ":/images/momentum/pencil.png", 20,
                    tr("Edit other capture units equation"), this)),
      longNames(Named<QToolButton>("showLongNames_label", this)),
      units(Named<QLabel>("otherCaptureUnits_label", this)), parts(new QGridLayout(this))
{
    use->setToolTip(tr("Use a trigger from another capture unit as a condition for this equation."));
    edit->SetHightlight(true);
    longNames->setIcon(QIcon(":/images/momentum/tag-blue.png"));
    longNames->setToolTip(tr("Toggle between short and long names"));
    longNames->setCheckable(true);
    longNames->setFixedSize(22, 20);
    units->setTextFormat(Qt::RichText);
    units->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    parts->setContentsMargins(5, 2, 5, 2);
    parts->setVerticalSpacing(0);
    parts->addWidget(use, 0, 0);
    parts->addWidget(edit, 0, 1);
    parts->addWidget(longNames, 0, 2);
    parts->setColumnStretch(3, 1);

    connect(use, &QCheckBox::clicked, this, [this](bool checked) {
        if (!others)
            return;
        others->SetEnable(checked);
        UpdateOtherCaptureUnits();
        emit SignalsChanged();
    });
    connect(longNames, &QToolButton::clicked, this, [this](bool show) {
        if (!others)
            return;
        others->SetShowLongNames(show);
        UpdateOtherCaptureUnits();
    });
    connect(edit, &ClickableLabel::Clicked, this, &OtherCaptureUnitsRow::EditOtherEquation);
}

void OtherCaptureUnitsRow::SetCfg(MainAppCfgDB *project, int captureUnitIndex, CfgDBOtherCaptureUnits *record)
{
    if (dialog && record != others)
        dialog->reject();
    cfg = project;
    unitIndex = captureUnitIndex;
    others = record;
    if (others)
        UpdateOtherCaptureUnits();
}

/// The units get a line of their own where they find no room behind the icons.
void OtherCaptureUnitsRow::PlaceUnits()
{
    units->setVisible(!units->text().isEmpty());
    if (longNames->geometry().right() + units->sizeHint().width() + 12 < width())
        parts->addWidget(units, 0, 3);
    else
        parts->addWidget(units, 1, 0, 1, 4);
}

CfgDBCaptureControlSettings &OtherCaptureUnitsRow::ControlSettings() const
{
    return *cfg->DesignDebugging()->CaptureUnitSettingsByIndex(unitIndex)->CaptureControlSettings();
}

void OtherCaptureUnitsRow::UpdateOtherCaptureUnits()
{
    use->setChecked(others->Enable());
    longNames->setChecked(others->ShowLongNames());
    for (QWidget *part : QList<QWidget *>{edit, longNames, units})
        part->setEnabled(others->Enable());
    units->setText(MakeOtherCaptureUnitsString());
    PlaceUnits();
}

QString OtherCaptureUnitsRow::MakeOtherCaptureUnitsString() const
{
    const CfgDBCaptureUnits &all = *cfg->Debugged().coreInsertion.CaptureUnits();
    const bool named = others->ShowLongNames();
    QStringList entries;
    for (int i = 0; i < all.NrOfCaptureUnits(); ++i) {
        const int bit = OtherCaptureUnitsDialog::Bit(i);
        if (i == unitIndex || !(others->CaptureUnitEnable() & bit))
            continue;
        QString entry = named ? '"' + all.CaptureUnitByIndex(i)->Name().toHtmlEscaped() + '"'
                              : QString("CU%1").arg(i + 1);
        if (others->CaptureUnitInvert() & bit)
            entry.prepend(named ? "not " : "!");
        if (others->Enable() && ControlSettings().OtherCaptureUnitsCommonClock() & bit)
            entry = QString("<font color=\"%1\">%2</font>").arg(palette().link().color().name(), entry);
        entries += entry;
    }
    return entries.join(", ");
}

void OtherCaptureUnitsRow::EditOtherEquation()
{
    if (!others)
        return;
    auto *editor = new OtherCaptureUnitsDialog(*cfg->Debugged().coreInsertion.CaptureUnits(), unitIndex,
                                               {others->CaptureUnitEnable(), others->CaptureUnitInvert(),
                                                ControlSettings().OtherCaptureUnitsCommonClock()},
                                               this);
    editor->setAttribute(Qt::WA_DeleteOnClose);
    connect(editor, &QDialog::accepted, this, [this, editor] {
        const OtherCaptureUnitsDialog::Masks masks = editor->Chosen();
        others->SetCaptureUnitEnable(masks.use);
        others->SetCaptureUnitInvert(masks.invert);
        ControlSettings().SetOtherCaptureUnitsCommonClock(masks.commonClock);
        UpdateOtherCaptureUnits();
    });
    dialog = editor;
    dialog->open();
}
