#include "appliance/connection/vantel_connection_ui.h"

#include "appliance/connection/context_menus.h"
#include "appliance/connection/link_commands.h"
#include "appliance/connection/session_tables.h"
#include "appliance/row_table.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/look.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QSplitter>
#include <QVBoxLayout>

using namespace std::chrono_literals;

enum VantelColumn { State = 2, Online = 5, Connected, SessionId, Menu };

static bool Reachable(const VtCfgLink *link)
{
    return link->getCfgNic()->getOnline() && link->getCfgNic()->getAccessible();
}

/// A table under its title, and what else stands in the title's row.
static QWidget *Titled(const QString &title, QWidget *table, QLayout *besideTitle = nullptr)
{
    auto *part = new QWidget(table->parentWidget());
    auto *titleRow = new QHBoxLayout;
    titleRow->addWidget(Heading(title, part));
    titleRow->addStretch();
    if (besideTitle)
        titleRow->addLayout(besideTitle);
    auto *rows = new QVBoxLayout(part);
    rows->setContentsMargins({});
    rows->addLayout(titleRow);
    rows->addWidget(table);
    return part;
}

VantelConnectionUi::VantelConnectionUi(VantelClient &client, QWidget *parent)
    : QWidget(parent), client(client), watch(client)
{
    setObjectName("VantelConnectionUi");
    BuildForm();
    connect(vantels_tableWidget, &QTableWidget::currentCellChanged, this,
            [this](int row) { SelectLink(displayedLinks.value(row)); });
    connect(vantels_tableWidget, &QTableWidget::cellClicked, this, [this](int row, int column) {
        if (column == Menu && displayedLinks.value(row))
            ShowVantelMenu(displayedLinks[row]);
    });

    updateStateTimer.setSingleShot(true);
    connect(&updateStateTimer, &QTimer::timeout, this, &VantelConnectionUi::UpdateVantelState);
    connect(&client, &VantelClient::DiscoveredServerLink, this, &VantelConnectionUi::Redraw);
    connect(&client, &VantelClient::VantelConnected, this, &VantelConnectionUi::Redraw);
    connect(&watch, &ApplianceWatch::SessionsRead, this, [this] {
        if (isVisible())
            sessionTables->Show(selectedLink);
    });
    connect(&watch, &ApplianceWatch::InitStateRead, this, [this](const VtCfgLink *link) {
        const ApplianceWatch::InitState state = watch.InitStateOf(link);
        requestScanForVantels |= state.text == "?" && state.ok; // nobody is there any more
        ShowInitState(link);
    });
    connect(&watch, &ApplianceWatch::ScanDone, this, [this] {
        ShowScanState();
        Redraw();
        SelectConnectedVantel();
    });
}

void VantelConnectionUi::BuildForm()
{
    vantels_tableWidget = RowTable(this, "vantels_tableWidget",
                                   {{tr("Name"), 100},
                                    {tr("Serial Number"), 120},
                                    {tr("State"), 100},
                                    {tr("NIC"), 50},
                                    {tr("IP Address"), 130},
                                    {tr("Online"), 80, true},
                                    {tr("Connected"), 100, true},
                                    {tr("Session Id"), 40},
                                    {{}, 50, true}});
    sessionTables = new SessionTables(std::bind_front(&VantelConnectionUi::SendFromMenu, this), this);

    auto *splitter = new QSplitter(Qt::Vertical, this);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(Titled(tr("Vantel Connections"), vantels_tableWidget, DetectionRow()));
    splitter->addWidget(Titled(tr("Vantel Sessions"), sessionTables->SessionsTable()));
    splitter->addWidget(Titled(tr("Session Logical Units"), sessionTables->LogicalUnitsTable()));
    splitter->setSizes({400, 380, 220});
    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->addWidget(splitter);
}

QHBoxLayout *VantelConnectionUi::DetectionRow()
{
    auto *row = new QHBoxLayout;
    row->setSpacing(10);
    const auto add = [row]<class Widget>(const char *name, Widget *widget) {
        widget->setObjectName(name);
        if constexpr (std::is_same_v<Widget, QPushButton>)
            widget->setAutoDefault(false);
        if constexpr (std::is_same_v<Widget, QCheckBox>)
            widget->setChecked(true);
        row->addWidget(widget);
        return widget;
    };
    circularProgress_widget = add("circularProgress_widget", new ZemCircularProgress(this));
    circularProgress_widget->setColor(QColor(255, 192, 0));
    scanNetworkState_label = add("scanNetworkState_label", new QLabel(tr("Idle"), this));
    row->addSpacing(20);
    autoDetectVantels_checkBox =
        add("autoDetectVantels_checkBox", new QCheckBox(tr("Auto Detect Vantels"), this));
    onlyShowAccessibleVantels_checkBox =
        add("onlyShowAccessibleVantels_checkBox", new QCheckBox(tr("Only show accessible Vantels"), this));
    row->addSpacing(20);
    detectVantels_pushButton = add("detectVantels_pushButton", new QPushButton(tr("Detect Vantels"), this));
    const QPushButton *addVantel = add("addVantel_pushButton", new QPushButton(tr("Add Vantel"), this));

    connect(autoDetectVantels_checkBox, &QCheckBox::toggled, this, &VantelConnectionUi::FollowVantels);
    connect(onlyShowAccessibleVantels_checkBox, &QCheckBox::toggled, this, &VantelConnectionUi::Redraw);
    connect(detectVantels_pushButton, &QPushButton::clicked, this, &VantelConnectionUi::Detect);
    connect(addVantel, &QPushButton::clicked, this, [this] {
        client.VtCmdSlot(
            LinkCommand(nullptr, ZemCmd::GuiThread, &VtCmdVantelAddRemove::setShowAddVantelDialog));
    });
    return row;
}

void VantelConnectionUi::setDefaultZpfFile(const QString &path)
{
    sessionTables->setDefaultProjectFile(path);
    sessionReconnected = false;
}

void VantelConnectionUi::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    Redraw();
    Detect();
    FollowVantels();
}

void VantelConnectionUi::hideEvent(QHideEvent *event)
{
    updateStateTimer.stop();
    watch.Pause();
    QWidget::hideEvent(event);
}

void VantelConnectionUi::Handle(ZemCmd *cmd)
{
    if (cmd->getHandled())
        return;
    if (const auto *login = dynamic_cast<VtCmdVantelConnection *>(cmd); login && login->getUpdateUi()) {
        selectedLink = login->getCfgLink();
        Redraw();
        cmd->setHandled(true);
    } else if (const auto *added = dynamic_cast<VtCmdVantelAddRemove *>(cmd); added && added->getUpdateUi()) {
        Redraw();
        if (added->getScanNetwork())
            Detect();
        cmd->setHandled(true);
    }
}

/// One of another program.
bool VantelConnectionUi::MayClose(const VtCfgSession &session)
{
    const VtCfgSessionState &state = session.getState();
    const QString question =
        tr("Session '%1' is used by %2 on %3. Closing it ends all that it is doing.\n\nClose it?")
            .arg(session.getName(), state.getUser(), state.getClientName());
    return ZemMsgBox::question(this, tr("Close Session"), question, ZemMsgBox::Yes | ZemMsgBox::No,
                               ZemMsgBox::No) == ZemMsgBox::Yes;
}

/// To take a session ends nothing: a login keeps those that it has.
bool VantelConnectionUi::MaySend(const VtCmd &command)
{
    const auto *const login = dynamic_cast<const VtCmdVantelConnection *>(&command);
    const auto *const session = dynamic_cast<const VtCmdSessionConnection *>(&command);
    if (!(login && login->getDisconnectUser()) && !(session && session->getDisconnect()))
        return true;
    const VtCfgLink *const link = login ? login->getCfgLink() : session->getCfgLink();
    const VtCfgVantel &vantel = *link->getCfgVantel();
    QList<quint32> leaving;
    for (const VtCfgSession *left : vantel.getSessions()) {
        if (session && left->getUuid() != session->getUuid())
            continue;
        if (HolderOf(*left, *link) == link)
            leaving += left->getUuid();
        else if (session)
            return MayClose(*left);
    }
    return !mayLeaveSession || mayLeaveSession([&](const CaptureTarget &target) {
        return target.getDeviceSerialNr() == vantel.getSerialNr() && leaving.contains(target.getSession());
    });
}

void VantelConnectionUi::SendFromMenu(VtCmd *command)
{
    if (!MaySend(*command)) {
        delete command;
        return;
    }
    if (const auto *session = dynamic_cast<VtCmdSessionConnection *>(command);
        session && !session->getConnect()) {
        if (session->getReconnect())
            sessionReconnected = true;
        else if (session->getDisconnect() || session->getDisconnectForce())
            sessionReconnected = false;
    }
    client.VtCmdSlot(command);
}

void VantelConnectionUi::FollowVantels()
{
    if (autoDetectVantels_checkBox->isChecked())
        updateStateTimer.start(1s);
    else
        updateStateTimer.stop();
}

/// Appliances that answer are asked for their state, and who uses them. A scan is for when none does, or one
/// has gone.
void VantelConnectionUi::UpdateVantelState()
{
    const bool scan =
        std::exchange(requestScanForVantels, false) || std::ranges::none_of(displayedLinks, Reachable);
    if (!scan) {
        Redraw();
        watch.ReadUse();
    } else if (!watch.Scanning()) {
        Detect();
    }
    updateStateTimer.start(scan ? 3s : 1s);
}

void VantelConnectionUi::Detect()
{
    if (!isVisible())
        return;
    watch.Scan();
    ShowScanState();
}

void VantelConnectionUi::ShowScanState()
{
    detectVantels_pushButton->setEnabled(!watch.Scanning());
    scanNetworkState_label->setText(watch.Scanning() ? tr("Detecting Vantels...") : QString());
    if (watch.Scanning())
        circularProgress_widget->startAnimation();
    else
        circularProgress_widget->stopAnimation();
}

void VantelConnectionUi::Redraw()
{
    if (!isVisible())
        return;
    displayedLinks.clear();
    client.getVtCfg()->GetLinks(displayedLinks);
    if (onlyShowAccessibleVantels_checkBox->isChecked())
        displayedLinks.removeIf(std::not_fn(Reachable));

    const QSignalBlocker notByTheUser(vantels_tableWidget);
    vantels_tableWidget->setRowCount(int(displayedLinks.size()));
    for (int row = 0; row < displayedLinks.size(); ++row) {
        SetVantelTableItem(row, *displayedLinks[row]);
        watch.AskInitState(displayedLinks[row]);
    }
    SelectLink(selectedLink);
}

void VantelConnectionUi::SetVantelTableItem(int row, const VtCfgLink &link)
{
    ZemTableWidget &table = *vantels_tableWidget;
    const VtCfgNic &nic = *link.getCfgNic();
    QString address = nic.getAddress().toString();
    if (link.getVantelConnected() && link.getServerCapturePortNr() != 0)
        address += ':' + QString::number(link.getServerCapturePortNr());
    SetTexts(table, row,
             {nic.getCfgVantel()->getName(), nic.getCfgVantel()->getSerialNr(), {}, nic.getName(), address});
    ShowInitState(&link);

    const auto showOnline = [&](Lamp lamp, const QString &toolTip) {
        SetLamp(table, row, Online, lamp);
        table.SetTooltip(row, Online, toolTip);
    };
    if (!nic.getOnline())
        showOnline(Lamp::Red, tr("Not online, or not detectable."));
    else if (nic.getAccessible())
        showOnline(Lamp::Green, tr("Online."));
    else
        showOnline(Lamp::Orange, tr("Online but not accessible."));
    SetLamp(table, row, Connected, GreenIf(link.getVantelConnected()));
    table.SetText(row, SessionId, link.getSessionConnected() ? QString::number(link.getSessionId()) : "-");
    SetGear(table, row);
}

void VantelConnectionUi::ShowInitState(const VtCfgLink *link)
{
    if (const int row = int(displayedLinks.indexOf(link)); row >= 0)
        vantels_tableWidget->SetText(row, State, watch.InitStateOf(link).text);
}

void VantelConnectionUi::SelectLink(VtCfgLink *link)
{
    const int row = int(displayedLinks.indexOf(link));
    selectedLink = displayedLinks.value(row);
    const QSignalBlocker notByTheUser(vantels_tableWidget);
    SelectRow(*vantels_tableWidget, row);
    sessionTables->Show(selectedLink);
}

/// Unless the user is looking at another one that is logged in.
void VantelConnectionUi::SelectConnectedVantel()
{
    if (selectedLink && selectedLink->getVantelConnected())
        return;
    if (VtCfgLink *link = client.CurrentLink())
        SelectLink(link);
}

void VantelConnectionUi::ShowVantelMenu(VtCfgLink *link)
{
    // One that doesn't know the question counts as started.
    const ApplianceWatch::InitState state = watch.InitStateOf(link);
    const bool started = !state.ok || state.text.contains("up and running", Qt::CaseInsensitive);
    VantelConnectionContextMenu menu(std::bind_front(&VantelConnectionUi::SendFromMenu, this), link, started,
                                     this);
    menu.exec(QCursor::pos());
}
