#include "insertion/progress/insertion_progress_impl.h"

#include "config/insertion/cfg_db_run_insertion.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/ignoring_wheel.h"
#include "insertion/form_parts.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

#include <QCheckBox>
#include <QComboBox>
#include <QEvent>
#include <QGridLayout>
#include <QProgressBar>

InsertionProgressImpl::InsertionProgressImpl(const QString &title, QWidget *parent)
    : InsertionProgressItem(title, parent), implement(Named<QCheckBox>("implement_checkBox", this)),
      runs(Named<IgnoringWheel<QComboBox>>("implementation_comboBox", this)),
      bitstream(Named<QCheckBox>("bitstream_checkBox", this, tr("Generate bitstream")))
{
    runs->setMinimumContentsLength(20);
    runs->installEventFilter(this);
    grid->addWidget(implement, 0, 0);
    grid->addWidget(runs, 0, 2);
    grid->addWidget(bitstream, 1, 1);

    connect(implement, &QCheckBox::clicked, this, &InsertionProgressImpl::SetImplementDesign);
    connect(bitstream, &QCheckBox::clicked, this, &InsertionProgressImpl::SetGenerateBitstream);
    connect(runs, &QComboBox::currentTextChanged, this,
            [this](const QString &name) { cfg->SetCurrentImplementation(name); });
}

void InsertionProgressImpl::UpdateCfg()
{
    const QSignalBlocker quiet(runs);
    implement->setChecked(cfg->Enable());
    runs->clear();
    runs->addItems(cfg->Implementations());
    runs->setCurrentText(cfg->CurrentImplementation());
    bitstream->setChecked(cfg->RunBitGen());

    implement->setEnabled(!runActive);
    runs->setEnabled(cfg->Enable() && !runActive);
    bitstream->setEnabled(cfg->Enable() && !runActive);
    titleLabel->setEnabled(cfg->Enable());
    statusLabel->setVisible(cfg->Enable());
    progressBar->setVisible(cfg->Enable());
}

void InsertionProgressImpl::SetRunActive(bool active)
{
    runActive = active;
    UpdateCfg();
}

/// The list opens with the runs that the tool has at that moment.
bool InsertionProgressImpl::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress && runs->isEnabled())
        GetVivadoImplementations();
    return false;
}

int InsertionProgressImpl::GetVivadoImplementations(QString *reason)
{
    if (!vivadoIntf || !vivadoIntf->LinkIsUp(true, reason))
        return 0;
    QString reply;
    const int code = vivadoIntf->SendCmd("get_runs -filter {IS_IMPLEMENTATION==1}", &reply);
    if (code == LinkCode::givenUp)
        return code;
    if (code != 0) {
        const QString error = vivadoIntf->GetLastErrorMessage();
        if (reason)
            *reason = error;
        emit Log(tr("Failed to retrieve implementation.\n\n") + error, LogMessage::Error, true);
        return code;
    }

    const QStringList names = reply.isEmpty() ? QStringList{QString()} : SplitTclList(reply);
    cfg->SetImplementations(names);
    cfg->SetCurrentImplementation(names.contains(runs->currentText()) ? runs->currentText() : names.value(0));
    UpdateCfg();
    return 0;
}

bool InsertionProgressImpl::GetImplementDesign() const { return implement->isChecked(); }

void InsertionProgressImpl::SetImplementDesign(bool on)
{
    cfg->SetEnable(on);
    UpdateCfg();
    // A new project knows no run, and would find that out only after the synthesis.
    if (on && runs->currentText().isEmpty() && vivadoIntf && vivadoIntf->IsLinked())
        GetVivadoImplementations();
}

QString InsertionProgressImpl::GetImplementationName() const { return runs->currentText(); }

int InsertionProgressImpl::SetImplementationName(const QString &name, QString *reason)
{
    GetVivadoImplementations(reason);
    if (!cfg->Implementations().contains(name))
        return -1;
    cfg->SetCurrentImplementation(name);
    UpdateCfg();
    return 0;
}

bool InsertionProgressImpl::GetGenerateBitstream() const { return bitstream->isChecked(); }

void InsertionProgressImpl::SetGenerateBitstream(bool on)
{
    cfg->SetRunBitGen(on);
    UpdateCfg();
}
