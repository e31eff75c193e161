// The link page's choice of the FPGA part.
#include "insertion/link/link_cfg.h"

#include "config/link/cfg_db_link_settings.h"
#include "foundation/widgets/look.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/transceivers/mgt_xil.h"
#include "insertion/link/link_form.h"

#include <algorithm>

const FpgaFamily *LinkCfg::Family() const
{
    return FpgaDb::GetInstance()->FindFamily(link->FpgaType()->Family());
}

void LinkCfg::ConnectPart()
{
    const auto onChoice = [this](QComboBox *selector, const std::function<void()> &choose) {
        connect(selector, &QComboBox::currentIndexChanged, this, [this, choose](int index) {
            if (index >= 0 && !showing && link)
                choose();
        });
    };
    onChoice(form->family, [this] { ChooseFamily(); });
    onChoice(form->package, [this] { ChoosePackageOrSpeedGrade(); });
    onChoice(form->speedGrade, [this] { ChoosePackageOrSpeedGrade(); });
    onChoice(form->part, [this] { ChoosePart(link->FpgaType()->Family(), GetPart()); });
    connect(form->search, &QLineEdit::textChanged, this, &LinkCfg::Search);
    connect(form->search, &QLineEdit::editingFinished, this, &LinkCfg::EndSearch);
}

LinkCfg::PartChoices &LinkCfg::ChoicesInARow()
{
    if (!choices || choices->after != *link)
        choices = {*link, *link, offer.part};
    return *choices;
}

void LinkCfg::ChoosePart(const QString &family, const QString &part)
{
    PartChoices &row = ChoicesInARow();
    Change([&] {
        *link = row.before;
        link->FpgaType()->SetFamily(family);
        link->FpgaType()->SetPart(part);
    });
    row.after = *link;
    row.wanted = offer.part;
}

void LinkCfg::ChooseFamily()
{
    const FpgaFamily *const family = FpgaDb::GetInstance()->FindFamily(GetFamily());
    if (family && !family->Fpgas().isEmpty())
        ChoosePart(family->Name(), family->Fpgas().first()->Part());
}

/// The device stays where it exists so.
void LinkCfg::ChoosePackageOrSpeedGrade()
{
    const FpgaFamily *const family = Family();
    if (!family)
        return;
    const QStringList grades = family->SpeedGrades(GetPackage());
    const QString grade = grades.value(grades.indexOf(GetSpeedGrade()), grades.value(0));
    const QList<const Fpga *> parts = family->Fpgas(GetPackage(), grade);
    const Fpga *const wanted = ChoicesInARow().wanted;
    const auto nearness = [wanted](const Fpga *part) {
        return part == wanted ? 2 : wanted && part->Device() == wanted->Device() ? 1 : 0;
    };
    if (const auto nearest = std::ranges::max_element(parts, {}, nearness); nearest != parts.end()) {
        ChoosePart(family->Name(), (*nearest)->Part());
        choices->wanted = wanted;
    }
}

/// What is found is shown at once, and counts when the field is left.
void LinkCfg::Search(const QString &text)
{
    if (link && !beforeSearch)
        beforeSearch = *link;
    ShowAsWrong(form->search, !SetPart(text));
}

void LinkCfg::EndSearch()
{
    if (const auto before = std::exchange(beforeSearch, std::nullopt); before && *before != *link)
        TellChanges(*before);
}

void LinkCfg::ShowPart()
{
    // A name that the database lacks is an item for as long as the project holds it.
    const auto show = [](QComboBox *selector, QStringList items, const QString &stored) {
        if (!stored.isEmpty() && !items.contains(stored))
            items += stored;
        ShowItems(selector, items, items.indexOf(stored));
    };
    const CfgDBFpgaType &fpga = *link->FpgaType();
    const FpgaFamily *const family = Family();
    QStringList families;
    for (const auto &known : FpgaDb::GetInstance()->Families())
        families += known->Name();
    show(form->family, families, family ? family->Name() : fpga.Family());
    show(form->package, family ? family->Packages() : QStringList(), fpga.Package());
    show(form->speedGrade, family ? family->SpeedGrades(fpga.Package()) : QStringList(), fpga.SpeedGrade());
    show(form->part, family ? family->Parts(fpga.Package(), fpga.SpeedGrade()) : QStringList(),
         offer.part ? offer.part->Part() : fpga.GivenPart());

    const QString clockProblem = RefClockProblem(*link);
    const QString complaint =
        !offer.part                 ? tr("The device database lacks this part. Its link stays as it is.")
        : !offer.HasTransceivers()  ? tr("This part has no transceivers for the link.")
        : !clockProblem.isEmpty()   ? clockProblem
        : offer.lineRates.isEmpty() ? tr("No line rate fits this part and this reference clock.")
                                    : QString();
    form->unknownPart->setText(complaint);
    form->unknownPart->setVisible(!complaint.isEmpty() && !fpga.GivenPart().isEmpty());
    for (QGroupBox *group : {form->upstreamGroup, form->clockGroup, form->downstreamGroup})
        group->setEnabled(offer.HasTransceivers());
}

QString LinkCfg::GetFamily() const { return form->family->currentText(); }
QString LinkCfg::GetPackage() const { return form->package->currentText(); }
QString LinkCfg::GetSpeedGrade() const { return form->speedGrade->currentText(); }
QString LinkCfg::GetPart() const { return form->part->currentText(); }

bool LinkCfg::SetFamily(const QString &name) { return ChooseItem(form->family, name); }
bool LinkCfg::SetPackage(const QString &name) { return ChooseItem(form->package, name); }
bool LinkCfg::SetSpeedGrade(const QString &name) { return ChooseItem(form->speedGrade, name); }

bool LinkCfg::SetPart(const QString &beginning)
{
    const FpgaFamily *const family = FpgaDb::GetInstance()->FindFamilyByPartName(beginning, true);
    if (family && link)
        ChoosePart(family->Name(), family->FindFpgaByPartName(beginning, true)->Part());
    return family;
}
