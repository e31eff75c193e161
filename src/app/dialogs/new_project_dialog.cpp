#include "app/dialogs/new_project_dialog.h"

#include "app/dialogs/platform_list.h"
#include "app/project_file_name.h"
#include "config/main_app_cfg_db.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/look.h"
#include "foundation/widgets/may_replace_file.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QComboBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

namespace
{

struct ProjectType {
    MainAppCfgDB::FlowTypes flow;
    const char *name;
    const char *hint;
};

const ProjectType projectTypes[] = {
    {MainAppCfgDB::Netlist, "Netlist IP insertion",
     "<p>The Zembrel IP is configured and inserted in the target design netlist.</p>"
     "<p>The target design must be loaded after synthesis in the FPGA vendor tool.</p>"
     "<p>Zembrel Core Kalvion is used to select the nodes to be connected to the Zembrel IP.</p>"
     "<p>Zembrel IP will be generated, synthesized and connected to the target netlist.</p>"
     "<p>Implementation (place & route) and bitstream generation can optionally be started from Zembrel Core "
     "Kalvion.</p>"},
    {MainAppCfgDB::Rtl, "RTL IP insertion",
     "<p>The Zembrel IP is configured and synthesized based on the number of nodes to be connected from the "
     "target FPGA design.</p>"
     "<p>Zembrel IP is synthesized and provided as a netlist and a RTL component / module.</p>"
     "<p>The target RTL code must be manually edited to insert and connect the Zembrel IP.</p>"},
};

} // namespace

NewProjectDialog::NewProjectDialog(MainAppCfgDB *cfg, QWidget *parent)
    : QDialog(parent), cfg(cfg), targetPlatform(PlatformList(this)), projectType(new QComboBox(this)),
      projectName(new QLineEdit("new_project", this)), createIn(new QLineEdit(QDir::homePath(), this))
{
    setWindowTitle(tr("New Project"));
    targetPlatform->setCurrentIndex(MainAppCfgDB::ZpB);
    projectType->setObjectName("projectType_comboBox");
    for (QComboBox *list : {targetPlatform, projectType}) {
        list->setMinimumWidth(200);
        list->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    }
    projectName->setObjectName("projecName_lineEdit");
    projectName->selectAll();
    createIn->setObjectName("createIn_lineEdit");
    createIn->setMinimumWidth(400);

    auto *heading = PageTitle(tr("Create New Project"), this);

    constexpr int hintWidth = 540;
    auto *hints = new QStackedWidget(this);
    hints->setFixedHeight(0);
    for (const ProjectType &type : projectTypes) {
        projectType->addItem(type.name, type.flow);
        auto *hint = new QLabel(type.hint, hints);
        hint->setTextFormat(Qt::RichText);
        hint->setAlignment(Qt::AlignTop);
        hint->setWordWrap(true);
        hint->setContentsMargins(0, 0, 0, 10);
        hints->addWidget(hint);
        // A layout guesses the height of wrapped text, and too low cuts it off.
        hints->setFixedSize(hintWidth, std::max(hints->height(), hint->heightForWidth(hintWidth)));
    }
    connect(projectType, &QComboBox::currentIndexChanged, hints, &QStackedWidget::setCurrentIndex);

    auto *browse = new QPushButton(tr("Browse..."), this);
    browse->setObjectName("browse_pushButton");
    browse->setAutoDefault(false);
    connect(browse, &QPushButton::clicked, this, &NewProjectDialog::Browse);
    auto *folder = new QHBoxLayout;
    folder->addWidget(createIn, 1);
    folder->addWidget(browse);

    auto *form = new QFormLayout;
    form->setContentsMargins(0, 6, 0, 6);
    form->addRow(tr("Target platform"), targetPlatform);
    form->addRow(tr("Type"), projectType);
    form->addRow(QString(), hints);
    form->addRow(tr("Name"), projectName);
    form->addRow(tr("Create in"), folder);

    auto *page = new QVBoxLayout(this);
    page->addWidget(heading);
    page->addLayout(form);
    page->addLayout(DialogButtons(this, "create_pushButton", tr("Create")));
    projectName->setFocus();
}

QString NewProjectDialog::GetProjectFile() const { return createIn->text() + '/' + projectName->text(); }

void NewProjectDialog::Browse()
{
    const QString folder = QFileDialog::getExistingDirectory(this, tr("Select Project Creation Folder"));
    if (!folder.isEmpty())
        createIn->setText(folder);
}

void NewProjectDialog::accept()
{
    if (projectName->text().trimmed().isEmpty()) {
        ZemMsgBox::critical(this, tr("Project Name Missing"), tr("The project needs a name."));
        return;
    }
    const QString folder = createIn->text();
    if (!QFileInfo(folder).isDir()) {
        ZemMsgBox::critical(this, tr("Folder Does Not Exist"),
                            tr("Folder \"%1\" does not exist.").arg(folder));
        return;
    }
    if (!MayReplaceFile(CompleteProjectFileName(GetProjectFile()), this))
        return;

    cfg->SetTargetPlatform(MainAppCfgDB::TargetPlatforms(targetPlatform->currentIndex()));
    cfg->SetFlowType(MainAppCfgDB::FlowTypes(projectType->currentData().toInt()));
    QDialog::accept();
}
