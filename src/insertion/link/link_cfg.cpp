// The link page as a whole, and its choice of the FPGA part.
#include "insertion/link/link_cfg.h"

#include "config/main_app_cfg_db.h"
#include "foundation/widgets/look.h"
#include "fpga/catalogue/fpga_db.h"
#include "insertion/link/link_form.h"

#include <QScopedValueRollback>

LinkCfg::LinkCfg(QWidget *parent)
    : QWidget(parent), form(std::make_unique<LinkForm>(this)), clockingLoaded(clocking.Init())
{
    ConnectPart();
    ConnectLanes();
    ConnectI2c();
    ConnectClock();
}

LinkCfg::~LinkCfg() = default;

void LinkCfg::SetCfg(MainAppCfgDB *project)
{
    designsClock.LetGo();
    analysed.reset();
    cfg = project;
    link = cfg->Plan().coreInsertion.LinkSettings();
    const QSignalBlocker quiet(form->search);
    form->search->clear();
    ShowAsWrong(form->search, false);
}

void LinkCfg::UpdateCfg()
{
    if (!link)
        return;
    ReportErrors(clockingLoaded,
                 [this](const QString &text, LogMessage::Type type, bool) { emit Log(text, type, false); });
    // The file of a new project has no link yet. To fill it in is no change of the user's.
    const bool isNew = link->UpstreamSettigs()->TransceiverBank().isEmpty() &&
                       !cfg->ProjectChanged(MainAppCfgDB::MatchSections);
    if (link->FpgaType()->GivenPart().isEmpty()) {
        const auto &families = FpgaDb::GetInstance()->Families();
        const bool anyFamily = link->FpgaType()->Family().isEmpty() && !families.empty();
        if (const FpgaFamily *family = anyFamily ? families.front().get() : Family())
            StorePart(*family, {}, {});
    }
    Refresh();
    if (isNew)
        cfg->TakeAsSaved();
    // Without a platform no project is open. The same finding isn't news at each change of the page.
    if (cfg->TargetPlatform() != MainAppCfgDB::Undefined && analysed != *link)
        analysis.start();
}

void LinkCfg::Refresh()
{
    offer = FitLinkToPart(*link, clocking, cfg->MaxLineRateForTargetPlatform());
    {
        const QScopedValueRollback guard(showing, true);
        ShowPart();
        ShowLanes();
        ShowI2c();
        ShowClock();
    }
    if (!offer.complaint.isEmpty())
        emit Log(offer.complaint, offer.complaintType, false);
}

void LinkCfg::Change(const std::function<void()> &edit)
{
    if (showing || !link)
        return;
    const CfgDBLinkSettings before = *link;
    edit();
    Refresh();
    if (link->FpgaType()->Family() != before.FpgaType()->Family())
        emit DeviceChanged();
    if (link->UpstreamSettigs()->TransceiverEnable() != before.UpstreamSettigs()->TransceiverEnable())
        emit LinkChanged();
    if (GetLineRate() != before.RefClockSettings()->LineRate())
        emit LineRateChanged();
}

void LinkCfg::OnChoice(QComboBox *selector, const std::function<void(int)> &edit)
{
    connect(selector, &QComboBox::currentIndexChanged, this, [this, edit](int index) {
        if (index >= 0)
            Change([&] { edit(index); });
    });
}

const FpgaFamily *LinkCfg::Family() const
{
    return FpgaDb::GetInstance()->FindFamily(link->FpgaType()->Family());
}

/// The first in the database that fits. An empty text stands for any.
void LinkCfg::StorePart(const FpgaFamily &family, const QString &package, const QString &speedGrade)
{
    if (const Fpga *part = family.Fpgas(package, speedGrade).value(0)) {
        link->FpgaType()->SetFamily(family.Name());
        link->FpgaType()->SetPart(part->Part());
    }
}

void LinkCfg::ConnectPart()
{
    OnChoice(form->family, [this](int) {
        if (const FpgaFamily *family = FpgaDb::GetInstance()->FindFamily(GetFamily()))
            StorePart(*family, {}, {});
    });
    for (QComboBox *selector : {form->package, form->speedGrade}) {
        OnChoice(selector, [this](int) {
            if (const FpgaFamily *family = Family()) {
                const QStringList grades = family->SpeedGrades(GetPackage());
                StorePart(*family, GetPackage(),
                          grades.value(grades.indexOf(GetSpeedGrade()), grades.value(0)));
            }
        });
    }
    OnChoice(form->part, [this](int) { link->FpgaType()->SetPart(GetPart()); });
    connect(form->search, &QLineEdit::textChanged, this,
            [this](const QString &text) { ShowAsWrong(form->search, !text.isEmpty() && !SetPart(text)); });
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

    const QString complaint =
        !offer.part                 ? tr("The device database lacks this part. Its link stays as it is.")
        : !offer.HasTransceivers()  ? tr("This part has no transceivers for the link.")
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

bool LinkCfg::SetFamilty(const QString &name) { return ChooseItem(form->family, name); }
bool LinkCfg::SetPackage(const QString &name) { return ChooseItem(form->package, name); }
bool LinkCfg::SetSpeedGrade(const QString &name) { return ChooseItem(form->speedGrade, name); }

bool LinkCfg::SetPart(const QString &beginning)
{
    const FpgaFamily *const family =
        beginning.isEmpty() ? nullptr : FpgaDb::GetInstance()->FindFamilyByPartName(beginning, true);
    if (!family)
        return false;
    Change([&] {
        link->FpgaType()->SetFamily(family->Name());
        link->FpgaType()->SetPart(family->FindFpgaByPartName(beginning, true)->Part());
    });
    return true;
}
