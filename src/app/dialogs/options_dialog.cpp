#include "app/dialogs/options_dialog.h"

#include "applianceclient/records/vt_cfg.h"
#include "config/main_app_cfg_db.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/system/vivado_features.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/look.h"
#include "vendortool/vivado_timeouts.h"

#include <algorithm>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace
{

enum Section { Vivado, CaptureUnits, ApplicationClose, Transceivers, MiscSettings };

struct SectionOfForm {
    const char *title;
    // A hidden one keeps its values: OK stores them as they were.
    bool shown;
};

// In the order of Section.
constexpr SectionOfForm sections[] = {
    {"Vivado", false},       {"Capture Units Definition", false}, {"On Application Close", true},
    {"Transceivers", false}, {"Miscellaneous Settings", true},
};

struct Switch {
    Section section;
    const char *key;
    bool preset; // when the user never chose
    const char *name;
    const char *label;
};

constexpr char deleteRemoteProject[] = "OnClose/DeleteRemoteProject";

constexpr Switch switchTable[] = {
    {CaptureUnits, "CoreInsertion/CaptureUnit/ConfirmRemove", true, "confirmRemovingCaptureUnit_checkBox",
     "Confirm removing capture unit"},
    {CaptureUnits, "CoreInsertion/DataGroup/ConfirmRemove", true, "confirmRemovingDataGroup_checkBox",
     "Confirm removing data group"},
    {ApplicationClose, "OnClose/Confirm", true, "confirmClose_checkBox", "Confirm close"},
    {ApplicationClose, "OnClose/SaveProject", false, "saveProjectFile_checkBox", "Save project file"},
    {ApplicationClose, deleteRemoteProject, true, "deleteRemoteProjectFile_checkBox",
     "Delete remote project file"},
};

constexpr char timeoutKey[] = "VivadoInt/DefaultTimeout";
constexpr int presetTimeout = 900'000;
constexpr int restoredTimeout = 60'000;

constexpr char digitGroupingKey[] = "Settings/DigitGrouping";

::AdvancedTransceiverSettings *AdvancedSettingsOf(MainAppCfgDB *cfg)
{
    return cfg->Plan().coreInsertion.LinkSettings()->UpstreamSettings()->AdvancedSettings();
}

} // namespace

OptionsDialog::OptionsDialog(MainAppCfgDB *cfg, VtCfg *vtCfg, QWidget *parent)
    : QDialog(parent), cfg(cfg), vtCfg(vtCfg), linkTimeout(new QComboBox(this)),
      maxThreadCount(new QLineEdit(this)), advancedTransceivers(new QCheckBox(this)),
      digitGrouping(new QComboBox(this))
{
    setWindowTitle(tr("Options"));
    setMinimumWidth(372);
    const AppPersistentSettings settings;

    auto *page = new QVBoxLayout(this);
    page->setSpacing(12);
    QList<QFormLayout *> forms;
    for (const SectionOfForm &section : sections) {
        auto *widget = new QWidget(this);
        widget->setVisible(section.shown);
        page->addWidget(widget);

        auto *form = new QFormLayout(widget);
        form->setContentsMargins({});
        form->addRow(SectionHeading(section.title, widget));
        forms += form;
    }

    linkTimeout->setObjectName("vivadoLinkTimeout_comboBox");
    for (const VivadoTimeout &timeout : vivadoTimeouts)
        linkTimeout->addItem(timeout.name, timeout.milliseconds);
    linkTimeout->setCurrentIndex(linkTimeout->findData(presetTimeout));
    if (const int stored = linkTimeout->findData(settings.value(timeoutKey, presetTimeout).toInt());
        stored >= 0)
        linkTimeout->setCurrentIndex(stored);
    forms[Vivado]->addRow(tr("Link with AMD Vivado Timeout"), linkTimeout);

    maxThreadCount->setObjectName("vivadoMaxThreadCount_lineEdit");
    maxThreadCount->setValidator(new QRegularExpressionValidator(QRegularExpression("\\d*"), this));
    maxThreadCount->setText(QString::number(VivadoFeatures().MaxThreadCount()));
    forms[Vivado]->addRow(tr("Vivado maximum thread count"), maxThreadCount);

    for (const Switch &option : switchTable) {
        auto *box = new QCheckBox(this);
        box->setObjectName(option.name);
        box->setChecked(settings.value(option.key, option.preset).toBool());
        forms[option.section]->addRow(option.label, box);
        switches += box;
    }

    advancedTransceivers->setObjectName("transceivers_advanced_settings_checkBox");
    advancedTransceivers->setChecked(AdvancedSettingsOf(cfg)->Enabled());
    forms[Transceivers]->addRow(tr("Advanced settings"), advancedTransceivers);

    digitGrouping->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    digitGrouping->setObjectName("digitGrouping_comboBox");
    digitGrouping->addItems({",", "."});
    digitGrouping->setCurrentText(settings.value(digitGroupingKey).toString());
    forms[MiscSettings]->addRow(tr("Digit grouping"), digitGrouping);

    // The fields of all sections stand below each other.
    const QList<QLabel *> labels = findChildren<QLabel *>();
    const auto width = [](const QLabel *label) { return label->sizeHint().width(); };
    const int widest = width(*std::ranges::max_element(labels, {}, width));
    for (QLabel *label : labels)
        label->setMinimumWidth(widest);

    QHBoxLayout *buttons = DialogButtons(this, "ok_pushButton", tr("OK"));
    auto *restoreDefaults = new QPushButton(tr("Restore Defaults"), this);
    restoreDefaults->setObjectName("restoreDefaults_pushButton");
    restoreDefaults->setAutoDefault(false);
    connect(restoreDefaults, &QPushButton::clicked, this, &OptionsDialog::RestoreDefaults);
    buttons->insertWidget(0, restoreDefaults);
    page->addLayout(buttons);
}

void OptionsDialog::RestoreDefaults()
{
    linkTimeout->setCurrentIndex(linkTimeout->findData(restoredTimeout));
    for (QCheckBox *box : switches)
        box->setChecked(true);
}

void OptionsDialog::accept()
{
    AppPersistentSettings settings;
    const int timeout = linkTimeout->currentData().toInt();
    settings.setValue(timeoutKey, timeout);
    emit VivadoLinkTimeoutChanged(timeout);

    settings.setValue("Vivado/MaxThreadCount", maxThreadCount->text().toUInt());
    for (int i = 0; i < switches.size(); ++i)
        settings.setValue(switchTable[i].key, switches[i]->isChecked());
    if (vtCfg)
        vtCfg->setDeleteVpfFileOnClose(settings.value(deleteRemoteProject).toBool());

    const bool advanced = advancedTransceivers->isChecked();
    AdvancedSettingsOf(cfg)->SetEnable(advanced);
    emit AdvancedTransceiverSettings(advanced);

    settings.setValue(digitGroupingKey, digitGrouping->currentText());
    QDialog::accept();
}
