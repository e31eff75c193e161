#include "config/main_app_cfg_db.h"
#include "eco/browser/eco_design_browser_widget.h"
#include "eco/flow/bitstream_file.h"
#include "eco/page/eco_table_widget.h"
#include "eco/page/eco_ui.h"
#include "foundation/widgets/circular_progress_indicator.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFileDialog>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSplitter>

namespace
{

template <class Widget>
Widget *Add(QBoxLayout *layout, const char *name, Widget *widget, int stretch = 0)
{
    widget->setObjectName(name);
    layout->addWidget(widget, stretch);
    return widget;
}

/// A row of controls over one large view.
struct Panel {
    Panel(const char *name, const QString &title, QWidget *parent) : box(new QGroupBox(title, parent))
    {
        box->setObjectName(name);
        column->addLayout(row);
    }

    QGroupBox *box;
    QBoxLayout *column = new QVBoxLayout(box);
    QBoxLayout *row = new QHBoxLayout;
};

ZemCircularProgress *AddSpinner(QBoxLayout *layout, const char *name, QWidget *parent, int size)
{
    auto *spinner = Add(layout, name, new ZemCircularProgress(parent));
    spinner->setColor(QColor(255, 192, 0));
    spinner->setFixedSize(size, size); // it keeps its place while it stands still and unseen
    return spinner;
}

void FillKeepingChoice(QComboBox *list, const QStringList &names)
{
    const QSignalBlocker quiet(list);
    const int chosen = list->currentIndex();
    list->clear();
    list->addItems(names);
    if (chosen >= 0 && chosen < names.size())
        list->setCurrentIndex(chosen);
}

} // namespace

void EcoUi::BuildForm()
{
    setObjectName("EcoUi");
    setFocusPolicy(Qt::StrongFocus); // a click in a table brings the keys here
    auto *page = new QVBoxLayout(this);
    page->setContentsMargins({});
    auto *splitter = Add(page, "horizontal_splitter", new QSplitter(this), 1);
    splitter->setChildrenCollapsible(false);
    for (QWidget *panel : {MakeSourcePanel(), MakeEcoPanel(), MakeBrowserPanel()})
        splitter->addWidget(panel);
    splitter->setSizes({3500, 3900, 2600}); // in proportion: the names get the same room in both tables
    page->addLayout(MakeBottomRow());
    ecoTable->SetDragSource(&browser->Model());
    UpdateEcoButtons();
}

QWidget *EcoUi::MakeSourcePanel()
{
    const Panel panel("source_groupBox", tr("Current Probes"), this);
    Add(panel.row, "captureUnit_label", new QLabel(tr("Capture unit"), this));
    captureUnits = Add(panel.row, "captureUnit_comboBox", new QComboBox(this), 1);
    Add(panel.row, "dataGroup_label", new QLabel(tr("Data group"), this));
    dataGroups = Add(panel.row, "dataGroup_comboBox", new QComboBox(this), 1);
    sourceTable = Add(panel.column, "source_tableWidget", new SourceTableWidget(this));
    for (QComboBox *list : {captureUnits, dataGroups}) {
        list->setMinimumWidth(60); // a long name doesn't widen the window
        list->setFixedHeight(QPushButton(tr("Reset")).sizeHint().height()); // both tables begin at one height
    }
    connect(captureUnits, &QComboBox::currentIndexChanged, this, &EcoUi::UpdateDataGroups);
    connect(dataGroups, &QComboBox::currentIndexChanged, this, &EcoUi::UpdateTables);
    return panel.box;
}

QWidget *EcoUi::MakeEcoPanel()
{
    const Panel panel("eco_groupBox", tr("Eco Result"), this);
    const auto addButton = [&](const char *name, const QString &text, EcoOperation::Type type) {
        auto *button = Add(panel.row, name, new QPushButton(text, this));
        connect(button, &QPushButton::clicked, this, [this, type] {
            setFocus(); // the button may be disabled next, and would hand the focus on to any other
            EcoEvent({type, -1, -1, ecoTable->GetState().selected});
        });
        return button;
    };
    addButton("reset_pushButton", tr("Reset"), EcoOperation::ResetDataGroup);
    panel.row->addSpacing(10);
    disconnectButton = addButton("disconnect_pushButton", tr("Disconnect"), EcoOperation::Disconnect);
    consolidateButton = addButton("consolidate_pushButton", tr("Consolidate"), EcoOperation::Consolidate);
    panel.row->addStretch();
    ecoTable = Add(panel.column, "eco_tableWidget", new EcoTableWidget(this));
    connect(ecoTable, &EcoTableWidget::StateChanged, this, &EcoUi::UpdateEcoButtons);
    return ecoPanel = panel.box;
}

QWidget *EcoUi::MakeBrowserPanel()
{
    const Panel panel("designBrowser_groupBox", tr("Design Browser"), this);
    auto *refresh = Add(panel.row, "refreshBrowser_pushButton", new QPushButton(tr("Refresh"), this));
    auto *filter = Add(panel.row, "browseFilter_lineEdit", new QLineEdit(this), 1);
    filter->setPlaceholderText(tr("Filter"));
    filter->setClearButtonEnabled(true);
    browserSpinner = AddSpinner(panel.row, "fileBrowserBusy_widget", this, 20);
    browser = Add(panel.column, "designBrowser_widget", new EcoDesignBrowserWidget(jobs, this), 1);

    connect(refresh, &QPushButton::clicked, this,
            [this] { jobs.Add([this] { Refresh(ValidVivadoLink()); }); });
    connect(filter, &QLineEdit::textChanged, browser, &EcoDesignBrowserWidget::SetFilter);
    connect(browser, &EcoDesignBrowserWidget::Busy, this, [this](bool busy) { Spin(browserSpinner, busy); });
    return panel.box;
}

/// Whether a bitstream and a checkpoint are written is up to the project file.
QBoxLayout *EcoUi::MakeBottomRow()
{
    auto *row = new QHBoxLayout;
    auto *group = Add(row, "bitstream_groupBox", new QGroupBox(tr("Write Bitstream"), this), 1);
    auto *fileRow = new QHBoxLayout(group);
    bitstreamFile = Add(fileRow, "bitstreamFile_lineEdit", new QLineEdit(group), 1);
    bitstreamFile->setPlaceholderText(tr("Bitstream file"));
    auto *browse = Add(fileRow, "browseBitstream_pushButton", new QPushButton(tr("Browse"), group));
    ecoSpinner = AddSpinner(row, "ecoBusy_widget", this, 36);
    runButton = Add(row, "runEco_pushButton", new QPushButton(tr("Run ECO"), this));
    runButton->setStyleSheet("font-size: 18pt; padding: 10px;");
    row->setAlignment(runButton, Qt::AlignBottom);

    connect(browse, &QPushButton::clicked, this, &EcoUi::BrowseBitstream);
    connect(bitstreamFile, &QLineEdit::textChanged, this, [this](const QString &name) {
        if (cfg)
            cfg->Plan().coreInsertion.EcoFlow()->setBitstreamFileName(name);
    });
    connect(runButton, &QPushButton::clicked, this, [this] {
        setFocus();
        runButton->setEnabled(false); // a second click would queue a second run
        jobs.Add([this] {
            LockEdits(true);
            RunEco();
            LockEdits(false);
        });
    });
    return row;
}

void EcoUi::UpdateLists()
{
    FillKeepingChoice(captureUnits, eco.getEcoRef().GetCaptureUnitNames());
    UpdateDataGroups();
}

void EcoUi::UpdateDataGroups()
{
    FillKeepingChoice(dataGroups, eco.getEcoRef().GetDataGroupNames(captureUnits->currentIndex()));
    UpdateTables();
}

void EcoUi::UpdateTables()
{
    const int cu = captureUnits->currentIndex();
    const int dg = dataGroups->currentIndex();
    sourceTable->ShowProbes(eco.getEcoRef().GetProbes(cu, dg));
    ecoTable->ShowProbes(eco.getEcoItems().GetProbes(cu, dg));
}

void EcoUi::UpdateEcoButtons()
{
    const EcoTableWidget::State state = ecoTable->GetState();
    disconnectButton->setEnabled(state.disconnect);
    consolidateButton->setEnabled(state.consolidate);
}

void EcoUi::ShowOptions()
{
    const QSignalBlocker notWrittenBack(bitstreamFile);
    bitstreamFile->setText(cfg->Plan().coreInsertion.EcoFlow()->getBitstreamFileName());
}

void EcoUi::BrowseBitstream()
{
    // No question about a file that exists: it isn't lost, but set aside.
    const QString name = QFileDialog::getSaveFileName(this, tr("Select bitstream file"),
                                                      BitstreamFile(bitstreamFile->text()).Path(), {},
                                                      nullptr, QFileDialog::DontConfirmOverwrite);
    if (!name.isEmpty())
        bitstreamFile->setText(name);
}

void EcoUi::LockEdits(bool locked)
{
    ecoPanel->setEnabled(!locked);
    runButton->setEnabled(!locked);
}

void EcoUi::Spin(ZemCircularProgress *spinner, bool on)
{
    if (on)
        spinner->startAnimation();
    else
        spinner->stopAnimation();
}
