#include "appliance/probeserver/firmware_update_test_dialog.h"

#include "applianceclient/commands/vt_cmd_probe.h"
#include "applianceclient/records/vt_cfg_nic.h"
#include "foundation/results/return_messages.h"
#include "foundation/system/probe_server.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QComboBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>

static constexpr qsizetype sliceSize = 32768;

FirmwareUpdateTestDialog::FirmwareUpdateTestDialog(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : QDialog(parent), send(send), link(link), choices(new QWidget(this)),
      target_comboBox(new QComboBox(choices)), file_lineEdit(new QLineEdit(choices)),
      progressBar(new QProgressBar(this))
{
    setWindowTitle(tr("Firmware Update Test"));
    target_comboBox->setObjectName("target_comboBox");
    target_comboBox->addItems({"Golden", "User", "Params"}); // in the order of their numbers
    target_comboBox->setCurrentText("User");                 // the golden image is the way back
    file_lineEdit->setObjectName("file_lineEdit");
    auto *select = new QPushButton(tr("Select..."), choices);
    connect(select, &QPushButton::clicked, this, &FirmwareUpdateTestDialog::SelectFile);
    progressBar->setValue(0);

    auto *file = new QHBoxLayout;
    file->addWidget(file_lineEdit);
    file->addWidget(select);
    auto *form = new QFormLayout(choices);
    form->setContentsMargins({});
    form->addRow(tr("Target"), target_comboBox);
    form->addRow(tr("File"), file);
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(choices);
    rows->addWidget(progressBar);
    rows->addLayout(DialogButtons(this, "update_pushButton", tr("Update")));
    setMinimumWidth(520);

    update_pushButton = findChild<QPushButton *>("update_pushButton");
    update_pushButton->disconnect(this); // the dialog stays open
    connect(update_pushButton, &QPushButton::clicked, this, &FirmwareUpdateTestDialog::Update);
}

void FirmwareUpdateTestDialog::reject()
{
    if (updating)
        cancelled = true;
    else
        QDialog::reject();
}

void FirmwareUpdateTestDialog::SelectFile()
{
    const QString path =
        QFileDialog::getOpenFileName(this, tr("Select Firmware File"), file_lineEdit->text());
    if (!path.isEmpty())
        file_lineEdit->setText(path);
}

void FirmwareUpdateTestDialog::Update()
{
    const QString target = target_comboBox->currentText();
    QFile file(file_lineEdit->text());
    const QByteArray image = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    int result = MessageCode::FirmwareFileNotRead;
    if (!image.isEmpty()) {
        const QString question =
            tr("Overwrite the %1 area of the probe's flash with \"%2\"?").arg(target, file.fileName());
        if (ZemMsgBox::question(this, windowTitle(), question, ZemMsgBox::Yes | ZemMsgBox::No,
                                ZemMsgBox::No) != ZemMsgBox::Yes)
            return;
        const auto setUpdating = [this](bool runs) {
            updating = runs;
            cancelled = false;
            choices->setEnabled(!runs);
            update_pushButton->setEnabled(!runs);
        };
        setUpdating(true);
        result = Program(image);
        setUpdating(false);
    }
    if (result == 0)
        emit Log(tr("The %1 area of the probe's flash has been programmed.").arg(target), ZemLog::Info, true);
    else
        emit Log(ReturnMessages::GetInstance()->LongMsg(result), ZemLog::Error, true);
}

int FirmwareUpdateTestDialog::Program(const QByteArray &image)
{
    // Colleagues may use an appliance where no session is held. The local server has the user's own probe.
    const bool isLocal = link && link->getCfgNic()->getAddress() == QHostAddress(ProbeServer::Address());
    if (!link || !(isLocal ? link->getVantelConnected() : link->getSessionConnected()))
        return MessageCode::VantelNotConnected;

    for (qsizetype offset = 0; offset < image.size(); offset += sliceSize) {
        progressBar->setValue(int(100 * offset / image.size()));
        if (cancelled)
            return MessageCode::FirmwareUpdateAborted;
        ZemRes result;
        const HandOver done;
        auto *slice = new VtCmdProgramFlash;
        slice->setCfgLink(link);
        slice->setTarget(quint32(target_comboBox->currentIndex()));
        slice->setOffset(quint32(offset));
        slice->setData(image.mid(offset, sliceSize));
        slice->setIssuerRes(&result);
        slice->setDone(done);
        send(slice);
        done.Wait(WaitEvents::All);
        if (result.HasError())
            return MessageCode::FirmwareUpdateFailed;
    }
    progressBar->setValue(100);
    return 0;
}
