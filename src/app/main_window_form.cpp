#include "app/main_window.h"
#include "app/status_indicators.h"
#include "app/web_addresses.h"
#include "app/welcome_pane.h"
#include "foundation/widgets/side_tab_widget.h"
#include "foundation/widgets/zem_log_widget.h"

#include <QMenuBar>
#include <QSplitter>
#include <QStackedWidget>
#include <QStatusBar>
#include <QToolBar>

namespace
{

enum Enabled {
    Always,
    UnlessProbeInUse,
    WithProject,
    WithHardware, // see UpdateButtonsAndMenus
};

struct MenuEntry {
    const char *name;
    const char *title;
    const char *actions; // a bar separates groups
};

// The other actions stand in no bar: commands in the console make projects and bring the pages up.
const MenuEntry menus[] = {
    {"menuFile", "&File",
     "Open_Project Open_Recent_Project Save_Project Save_Project_As | Close_Project | "
     "Project_Archive_Manager | Close"},
    {"menuTools", "&Tools", "Connect_Ruvir | Options Firmware_Update Ibert_Mode"},
    {"menuHelp", "&Help.", "Check_for_updates | Knowledge_Base About"},
};

const char toolBarActions[] =
    "Open_Project Save_Project Save_Project_As | Connect_Ruvir | LogicalUnitMemConfig";

} // namespace

void MainWindow::MakeActions()
{
    struct ActionEntry {
        const char *name;
        const char *text;
        const char *picture;
        Enabled enabled;
        void (MainWindow::*triggered)();
        const char *toolTip = nullptr; // when it isn't the text
    };
    static const ActionEntry actions[] = {
        {"New_Project", "&New Project", "Menu_Toolbar/NewProject", UnlessProbeInUse,
         &MainWindow::on_action_New_Project_triggered},
        {"Open_Project", "&Open Project", "Menu_Toolbar/OpenProject", UnlessProbeInUse,
         &MainWindow::on_action_Open_Project_triggered},
        {"Open_Recent_Project", "Open Recent Project", "", UnlessProbeInUse,
         &MainWindow::on_action_Open_Recent_Project_triggered},
        {"Save_Project", "&Save Project", "Menu_Toolbar/SaveProject", WithProject,
         &MainWindow::on_action_Save_Project_triggered},
        {"Save_Project_As", "Save Project As...", "Menu_Toolbar/SaveAs", WithProject,
         &MainWindow::on_action_Save_Project_As_triggered},
        {"Close_Project", "&Close Project", "", WithProject, &MainWindow::on_action_Close_Project_triggered},
        {"Project_Archive_Manager", "Project Archive Manager", "ram", WithProject,
         &MainWindow::on_action_Project_Archive_Manager_triggered},
        {"Close", "&Close", "", Always, &MainWindow::on_action_Close_triggered},
        {"Connect_Ruvir", "Connect Device", "Menu_Toolbar/ConnectRuvir", WithHardware,
         &MainWindow::on_action_Connect_Ruvir_triggered, "Connect Ruvir"},
        {"Firmware_Update", "Firmware Update", "Menu_Toolbar/cpu", Always,
         &MainWindow::on_action_Firmware_Update_triggered},
        {"Ibert_Mode", "Ibert Mode", "", WithHardware, &MainWindow::on_action_Ibert_Mode_triggered},
        {"Settings", "Administration", "Menu_Toolbar/Settings", WithHardware,
         &MainWindow::on_action_Settings_triggered, "Vantel Administration"},
        {"Browse_Remote_Files", "Browse Remote Files", "Menu_Toolbar/DownloadFile", WithHardware,
         &MainWindow::on_action_Browse_Remote_Files_triggered},
        {"Emergency", "Emergency", "Menu_Toolbar/Emergency", Always,
         &MainWindow::on_action_Emergency_triggered},
        {"Options", "Options...", "", WithProject, &MainWindow::on_action_Options_triggered},
        {"Select_Target_Platform", "Select Target Platform", "", WithProject,
         &MainWindow::on_action_Select_Target_Platform_triggered},
        {"LogicalUnitMemConfig", "Logical Unit Memory Configuration", "ram", WithHardware,
         &MainWindow::on_action_LogicalUnitMemConfig_triggered},
        {"Core_Insertion", "Core Insertion", "Menu_Toolbar/CoreKalvion", WithProject,
         &MainWindow::ShowCoreInsertion},
        {"Design_Debugging", "Design Debugging", "Menu_Toolbar/Analyzer", WithProject,
         &MainWindow::ShowDesignDebugging},
        {"Check_for_updates", "Check for Updates", "", Always,
         &MainWindow::on_action_Check_for_updates_triggered},
        {"Knowledge_Base", "&Knowledge Base", "", Always, &MainWindow::on_action_Knowledge_Base_triggered},
        {"About", "&About", "Welcome/Support", Always, &MainWindow::on_action_About_triggered},
    };

    for (const ActionEntry &entry : actions) {
        auto *action = new QAction(tr(entry.text), this);
        action->setObjectName(QString("action_") + entry.name);
        if (*entry.picture)
            action->setIcon(QIcon(QString(":/images/%1.png").arg(entry.picture)));
        if (entry.toolTip)
            action->setToolTip(tr(entry.toolTip));
        connect(action, &QAction::triggered, this, entry.triggered);
        action->setEnabled(entry.enabled == Always);
        if (entry.enabled == UnlessProbeInUse)
            openActions += action;
        else if (entry.enabled == WithProject)
            projectActions += action;
    }
    for (const char *forDevelopers : {"action_Firmware_Update", "action_Ibert_Mode"})
        findChild<QAction *>(forDevelopers)->setVisible(false);
}

void MainWindow::MakeBars()
{
    const auto addActions = [this](QWidget *bar, const QString &names) {
        for (const QString &name : names.split(' ')) {
            auto *action = name == "|" ? new QAction(bar) : findChild<QAction *>("action_" + name);
            if (name == "|")
                action->setSeparator(true);
            bar->addAction(action);
        }
    };
    for (const MenuEntry &entry : menus) {
        QMenu *menu = menuBar()->addMenu(tr(entry.title));
        menu->setObjectName(entry.name);
        addActions(menu, entry.actions);
    }
    auto *toolBar = new QToolBar(this);
    toolBar->setObjectName("mainToolBar");
    toolBar->setIconSize({24, 24});
    toolBar->setMovable(false);
    addActions(toolBar, toolBarActions);
    addToolBar(toolBar);

    statusIndicators = new StatusIndicators;
    statusBar()->addWidget(statusIndicators);
    connect(statusIndicators, &StatusIndicators::ReconnectFpga, this, &MainWindow::ReconnectFpga);
    statusIndicators->SetIpRemark([this] { return coreInFpga.Mismatch() + coreInFpga.UnknownEco(); });
}

void MainWindow::BuildForm()
{
    setObjectName("MainWindow");
    setContextMenuPolicy(Qt::PreventContextMenu); // it would hide the tool bar for good
    resize(1200, 800);
    setMinimumWidth(860); // room for all of the status bar, which a QMainWindow doesn't count in
    MakeActions();
    MakeBars();

    stackedWidget = new QStackedWidget;
    stackedWidget->setObjectName("stackedWidget");
    auto *welcomePane = new WelcomePane;
    stackedWidget->addWidget(welcomePane);
    connect(welcomePane, &WelcomePane::OpenProjectFile, this, &MainWindow::on_action_Open_Project_triggered);
    connect(welcomePane, &WelcomePane::OpenRecentProjectFile, this,
            &MainWindow::on_action_Open_Recent_Project_triggered);
    connect(welcomePane, &WelcomePane::GettingsStarted, this, [] { gettingStartedPage.Open(); });
    connect(welcomePane, &WelcomePane::KnowledgeBase, this, &MainWindow::on_action_Knowledge_Base_triggered);

    stackedWidget->addWidget(&neighbours.coreInsertion);
    stackedWidget->addWidget(&neighbours.designDebugging);

    auto *tabWidget = new SideTabWidget;
    tabWidget->setObjectName("tabWidget");
    logWidget = new ZemLogWidget;
    tabWidget->addTab(logWidget, tr("Logging"));
    tabWidget->addTab(&neighbours.tclConsole, tr("Console"));
    const auto focusTab = [tabWidget](int index) {
        if (QWidget *tab = tabWidget->widget(index))
            tab->setFocus(Qt::OtherFocusReason);
    };
    connect(tabWidget, &QTabWidget::currentChanged, this, focusTab);
    connect(tabWidget, &QTabWidget::tabBarClicked, this, focusTab); // the current one changes nothing

    auto *splitter = new QSplitter(Qt::Vertical, this);
    splitter->setObjectName("splitter");
    splitter->addWidget(stackedWidget);
    splitter->addWidget(tabWidget);
    splitter->setStretchFactor(0, 1);
    splitter->setStretchFactor(1, 0);
    splitter->setSizes({568, 142}); // 8 : 2 of what the bars leave
    setCentralWidget(splitter);
}
