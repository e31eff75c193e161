// The link page as a whole.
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
    choices.reset();
    beforeSearch.reset();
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
    const bool isNew = link->UpstreamSettings()->TransceiverBank().isEmpty() &&
                       !cfg->ProjectChanged(MainAppCfgDB::MatchSections);
    if (link->FpgaType()->GivenPart().isEmpty()) {
        const auto &families = FpgaDb::GetInstance()->Families();
        const bool anyFamily = link->FpgaType()->Family().isEmpty() && !families.empty();
        const FpgaFamily *const family = anyFamily ? families.front().get() : Family();
        if (family && !family->Fpgas().isEmpty()) {
            link->FpgaType()->SetFamily(family->Name());
            link->FpgaType()->SetPart(family->Fpgas().first()->Part());
        }
    }
    Refresh();
    LogComplaint();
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
}

void LinkCfg::LogComplaint()
{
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
    if (!beforeSearch)
        TellChanges(before);
}

void LinkCfg::TellChanges(const CfgDBLinkSettings &before)
{
    LogComplaint();
    if (link->FpgaType()->Family() != before.FpgaType()->Family())
        emit DeviceChanged();
    if (link->UpstreamSettings()->TransceiverEnable() != before.UpstreamSettings()->TransceiverEnable())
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
