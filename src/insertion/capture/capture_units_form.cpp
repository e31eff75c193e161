#include "config/main_app_cfg_db.h"
#include "foundation/widgets/look.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/capture/capture_unit.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/form_parts.h"
#include "insertion/probes/data_group.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QSplitter>
#include <QStackedWidget>

// What the page shows.

CaptureUnits::CaptureUnits(QWidget *parent) : QWidget(parent)
{
    setObjectName("CaptureUnits");
    auto *page = new QVBoxLayout(this);
    page->setContentsMargins(0, 0, 0, 0);
    page->addWidget(BuildIpType());

    auto *splitter = Named<QSplitter>("splitter", this);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(BuildList());
    // Only the unit's form scrolls. The group's fills the page, and its list scrolls by itself.
    forms = Named<QStackedWidget>("stackedWidget", splitter);
    auto *scrollArea = Named<QScrollArea>("captureUnit_scrollArea", forms);
    scrollArea->setWidgetResizable(true);
    scrollArea->setWidget(unitForm = Named<CaptureUnit>("CaptureUnit_page", scrollArea));
    forms->addWidget(scrollArea);
    forms->addWidget(groupForm = Named<DataGroup>("DataGroup_page", forms));
    splitter->setStretchFactor(0, 1);
    splitter->setStretchFactor(1, 2);
    splitter->setSizes({270, 900});
    page->addWidget(splitter, 1);

    ConnectParts();
    UpdateGui();
}

QWidget *CaptureUnits::BuildIpType()
{
    auto *box = Named<QGroupBox>("ipType_groupBox", this);
    standardIp = Named<QRadioButton>("standardIp_radioButton", box, tr("Standard IP"));
    extendedWidthIp = Named<QRadioButton>("extendedWidthIp_radioButton", box, tr("Extended Width IP"));
    standardIp->setChecked(true);

    auto *row = new QHBoxLayout(box);
    row->setContentsMargins(6, 6, 6, 6);
    row->addStretch();
    row->addWidget(standardIp);
    row->addSpacing(60);
    row->addWidget(extendedWidthIp);
    row->addStretch();
    return box;
}

QWidget *CaptureUnits::BuildList()
{
    auto *list = new QWidget(this);
    nrOfUnits = Named<QLabel>("nrCaptureUnits_label", list);
    nrOfUnits->setProperty("hint", true);
    auto *readAttributes = Named<QPushButton>("readBdAttributes_pushButton", list, tr("Read BD Attributes"));
    readAttributes->hide();
    connect(readAttributes, &QPushButton::clicked, this,
            &CaptureUnits::on_readBdAttributes_pushButton_clicked);
    auto *heading = new QHBoxLayout;
    heading->addStretch();
    heading->addWidget(Heading(tr("Capture units"), list, "title_label"));
    heading->addWidget(nrOfUnits);
    heading->addStretch();
    heading->addWidget(readAttributes);

    tree = Named<IPTree>("IPTree_widget", list);
    tree->setMinimumWidth(250);

    auto *column = new QVBoxLayout(list);
    column->setContentsMargins(0, 2, 0, 0);
    column->addLayout(heading);
    column->addWidget(tree, 1);
    column->addWidget(BuildCrossTriggering());
    return list;
}

QWidget *CaptureUnits::BuildCrossTriggering()
{
    crossTriggering = new QWidget(this);
    auto *frame = Named<QGroupBox>("crossTriggering_frame", crossTriggering);
    crossTriggeringEnable = Named<QCheckBox>("crossTriggeringEnable_checkBox", frame);
    counterFrequencyLabel =
        Named<QLabel>("crossTriggeringCounterFreq_label", frame, tr("Counter frequency (MHz)"));
    counterFrequency = MegahertzField("crossTriggeringCounterFreq_lineEdit", frame);
    auto *rows = new QFormLayout(frame);
    rows->addRow(tr("Enable"), crossTriggeringEnable);
    rows->addRow(counterFrequencyLabel, counterFrequency);

    auto *column = new QVBoxLayout(crossTriggering);
    column->setContentsMargins(0, 4, 0, 0);
    column->addWidget(Heading(tr("Cross Triggering"), crossTriggering, "crossTriggeringTitle_label"), 0,
                      Qt::AlignHCenter);
    column->addWidget(frame);
    return crossTriggering;
}

/// Shows the settings that the page itself holds.
void CaptureUnits::UpdateGui()
{
    if (cfg) {
        const bool extended = cfg->Plan().coreInsertion.IpType() == CfgDBCoreInsertion::ExtendedWidthIp;
        (extended ? extendedWidthIp : standardIp)->setChecked(true);
        nrOfUnits->setVisible(!extended);
        crossTriggering->setVisible(cfg->FlowType() != MainAppCfgDB::Netlist &&
                                    cfg->TargetPlatform() == MainAppCfgDB::Vantel);
        crossTriggeringEnable->setChecked(Units()->CrossTriggeringEnable());
        counterFrequency->setText(HzUInt2MHzStr(Units()->CrossTriggeringFrequency()));
    }
    counterFrequencyLabel->setEnabled(crossTriggeringEnable->isChecked());
    counterFrequency->setEnabled(crossTriggeringEnable->isChecked());
}
