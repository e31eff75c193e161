#include "waveviewer/shell/main_toolbar.h"

#include "waveviewer/actions/ui_locker.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/shell/main_actions.h"

#include <QComboBox>
#include <QToolButton>

using namespace MainActions;
using Target = UserActionFind::Target;

MainToolbar::MainToolbar(QWidget *parent) : QToolBar(parent)
{
    setObjectName("mainToolBar");
    setWindowTitle(tr("Tool Bar"));
    setMovable(false);

    Button("Load", tr("Load signal database"), OfWindow<UserAction::OpenFileDialog>);
    reload = Button("Reload", tr("Reload signal database"), OfWindow<UserAction::ReloadFile>);
    addSeparator();
    Button("SaveFormatting", tr("Export settings"), OfWindow<UserAction::ExportSettings>);
    Button("LoadFormatting", tr("Import settings"), OfWindow<UserAction::ImportSettings>);
    addSeparator();
    Button("Export", tr("Export waves"), OfWindow<UserAction::ExportWaves>);
    addSeparator();
    Button("SelectSignals", tr("Open all signals dialog"), OfPanel<UserAction::ToggleAllSignals>);
    addSeparator();
    Button("ZoomFull", tr("Zoom full"), OfPanel<UserAction::ZoomFull>);
    Button("ZoomIn", tr("Zoom in"), OfPanel<UserAction::ZoomIn>);
    Button("ZoomOut", tr("Zoom out"), OfPanel<UserAction::ZoomOut>);
    Button("ZoomLast", tr("Zoom Last"), OfPanel<UserAction::ZoomPrevious>);
    addSeparator();
    Button("AddCursor", tr("Add marker"), OfPanel<UserAction::AddMarker>);
    Button("RemoveCursor", tr("Remove current marker"), OfPanel<UserAction::RemoveMarker>);
    Button("LockCursor", tr("Lock/unlock current marker"), OfPanel<UserAction::LockMarker>);
    addSeparator();
    QToolButton *snap = Button("Magnet", tr("Snap to transition"), OfPanel<UserAction::ToggleSnap>);
    snap->setCheckable(true);
    snap->setChecked(true);
    addSeparator();
    Button("SearchSignal", tr("Find signal"), OfPanel<UserAction::ShowFindSignal>);
    Button("SearchValue", tr("Find value"), OfPanel<UserAction::ShowFindValue>);
    addSeparator();
    Button("GoToSignal", tr("Go to sample"), OfPanel<UserAction::GoToSample>);
    addSeparator();
    Button("BackwardSearch", tr("Find previous event"), [this] { return FindChosenEvent(false); });
    Button("ForwardSearch", tr("Find next event"), [this] { return FindChosenEvent(true); });

    eventType = new QComboBox(this);
    eventType->setToolTip(tr("Event type"));
    eventType->setFocusPolicy(Qt::NoFocus); // the keys stay with the waves
    eventType->addItem(tr("Any transition"), int(Target::AnyEdge));
    eventType->addItem(tr("Rising edge"), int(Target::RisingEdge));
    eventType->addItem(tr("Falling edge"), int(Target::FallingEdge));
    eventType->insertSeparator(eventType->count());
    eventType->addItem(tr("Trigger"), int(Target::Trigger));
    eventType->insertSeparator(eventType->count());
    eventType->addItem(tr("Marker"), int(Target::Marker));
    addWidget(eventType);

    addSeparator();
    Button("Settings", tr("Edit Settings"), OfWindow<UserAction::EditSettings>);
}

QToolButton *MainToolbar::Button(const QString &icon, const QString &toolTip,
                                 std::function<UserAction *()> make)
{
    auto *button = new QToolButton(this);
    button->setIcon(QIcon(":/images/icons/" + icon + ".png"));
    button->setToolTip(toolTip);
    connect(button, &QToolButton::clicked, this, [this, make] { emit UserActionEvent(make()); });
    addWidget(button);
    return button;
}

UserAction *MainToolbar::FindChosenEvent(bool forward) const
{
    return new UserActionFind(Target(eventType->currentData().toInt()), forward);
}

void MainToolbar::SetLock(UiFeatures feature, bool locked)
{
    if (feature == UiFeatures::Edit)
        reload->setDisabled(locked);
}
