#include "waveviewer/shell/main_menu.h"

#include "foundation/widgets/about.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/shell/main_actions.h"

#include <span>

namespace
{

struct Entry {
    const char *text; // null for a line between entries
    UserAction *(*make)();
};
constexpr Entry line = {nullptr, nullptr};

using namespace MainActions;

template <bool forward>
UserAction *FindEdge()
{
    return new UserActionFind(UserActionFind::Target::AnyEdge, forward);
}

constexpr Entry fileEntries[] = {
    {"&Load Signal Database", OfWindow<UserAction::OpenFileDialog>},
    {"&Reload Signal Database", OfWindow<UserAction::ReloadFile>},
    {"&Close Signal Database", OfWindow<UserAction::CloseFile>},
    line,
    {"&Edit settings", OfWindow<UserAction::EditSettings>},
    {"E&xport settings", OfWindow<UserAction::ExportSettings>},
    {"&Import settings", OfWindow<UserAction::ImportSettings>},
    line,
    {"&Exit", OfWindow<UserAction::CloseWindow>},
};

constexpr Entry findEntries[] = {
    {"Find &Next Event", FindEdge<true>},
    {"Find &Previous Event", FindEdge<false>},
    {"Find &Value", OfPanel<UserAction::ShowFindValue>},
    line,
    {"Find &Signal", OfPanel<UserAction::ShowFindSignal>},
    line,
    {"&Go to Sample", OfPanel<UserAction::GoToSample>},
};

constexpr Entry markerEntries[] = {
    {"&Add Marker", OfPanel<UserAction::AddMarker>},
    {"&Remove Marker", OfPanel<UserAction::RemoveMarker>},
    {"&Lock / Unlock Current", OfPanel<UserAction::LockMarker>},
};

constexpr Entry zoomEntries[] = {
    {"Zoom &In", OfPanel<UserAction::ZoomIn>},
    {"Zoom &Out", OfPanel<UserAction::ZoomOut>},
    {"Zoom &Full", OfPanel<UserAction::ZoomFull>},
    {"Zoom &Last", OfPanel<UserAction::ZoomPrevious>},
};

} // namespace

MainMenu::MainMenu(QWidget *parent) : QMenuBar(parent)
{
    const auto fill = [this](QMenu *menu, std::span<const Entry> entries) {
        for (const Entry &entry : entries) {
            if (!entry.text) {
                menu->addSeparator();
                continue;
            }
            menu->addAction(tr(entry.text), this, [this, &entry] { emit UserActionEvent(entry.make()); });
        }
    };
    fill(addMenu(tr("&File")), fileEntries);
    QMenu *tools = addMenu(tr("&Tools"));
    fill(tools->addMenu(tr("&Find")), findEntries);
    fill(tools->addMenu(tr("&Markers")), markerEntries);
    fill(tools->addMenu(tr("&Zoom")), zoomEntries);
    addMenu(tr("&Help"))->addAction(tr("&About Korvan..."), this, [this] {
        auto *about = new About(window());
        about->setAttribute(Qt::WA_DeleteOnClose);
        about->open();
    });
}
