#include "waveviewer/exchange/import_intf.h"

#include "capturetypes/zem_err_codes.h"
#include "config/capture_files.h"
#include "foundation/files/replace_file.h"
#include "foundation/hand_over.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_progress_dialog.h"
#include "rawcapture/encode_raw_samples.h"
#include "rawcapture/raw_data_info.h"
#include "signaldb/sdf_file.h"
#include "signaldb/signal_data_base_decoder.h"
#include "signaldb/vcd/vcd_reader.h"

#include <cstdio>
#include <QFileDialog>
#include <QFileInfo>
#include <QPushButton>

namespace
{

/// Where the database goes, which may be another place than the proposed one; empty when the import is given
/// up. In the GUI thread.
QString AskForDatabase(const std::stop_token &givenUp, const QString &proposed)
{
    const QString question = QObject::tr("Are you sure you want to overwrite file %1?").arg(proposed);
    if (!QFileInfo::exists(proposed))
        return proposed;
    if (!ZemMsgBox::CanAsk(question))
        return WorkFor::GoesOnUnasked() ? proposed : QString();

    ZemMsgBox box(QMessageBox::Question, QObject::tr("Overwrite File"), question);
    const QAbstractButton *saveAs = box.addButton(QObject::tr("Save As"), QMessageBox::YesRole);
    box.addButton(QMessageBox::No);
    const QAbstractButton *yes = box.addButton(QMessageBox::Yes);
    const std::stop_callback onGivenUp(
        givenUp, [&box] { QMetaObject::invokeMethod(&box, &QDialog::reject, Qt::QueuedConnection); });
    box.exec();
    if (box.clickedButton() == yes)
        return proposed;
    if (box.clickedButton() != saveAs)
        return {};
    const QString chosen =
        QFileDialog::getSaveFileName(nullptr, QObject::tr("Select Signal Database File"), {},
                                     QObject::tr("Signal Database File (*.sdf);;All files (*.*)"));
    // Under another suffix nobody could open the database, and it might be that of the dump itself.
    return chosen.isEmpty() || chosen.endsWith(".sdf") ? chosen : AskForDatabase(givenUp, chosen + ".sdf");
}

/// Lets the user stop the worker.
template <typename Worker>
std::unique_ptr<ZemProgressDialog> MakeCancelDialog(Worker &worker, void (Worker::*cancel)())
{
    auto dialog =
        std::make_unique<ZemProgressDialog>(QObject::tr("Importing file..."), QObject::tr("Cancel"), 0, 100);
    dialog->setWindowModality(Qt::WindowModal);      // the viewer can be closed meanwhile
    dialog->setAttribute(Qt::WA_QuitOnClose, false); // and the program ends then
    dialog->setMinimumDuration(100);
    QObject::connect(dialog.get(), &ZemProgressDialog::canceled, dialog.get(),
                     [&worker, cancel, dialog = dialog.get()] {
                         (worker.*cancel)();
                         worker.disconnect(dialog);
                         dialog->hide(); // a program with an open window doesn't end
                     });
    return dialog;
}

std::unique_ptr<ZemProgressDialog> MakeProgressDialog(VcdReader &reader)
{
    auto dialog = MakeCancelDialog(reader, &VcdReader::Cancel);
    QObject::connect(&reader, &VcdReader::ProgressValue, dialog.get(), &ZemProgressDialog::setValue);
    QObject::connect(&reader, &VcdReader::ProgressText, dialog.get(), &ZemProgressDialog::setLabelText);
    QObject::connect(&reader, &VcdReader::ProgressBusy, dialog.get(), &ZemProgressDialog::setBusy);
    return dialog;
}

std::unique_ptr<ZemProgressDialog> MakeProgressDialog(EncodeRawSamples &encoder)
{
    auto dialog = MakeCancelDialog(encoder, &EncodeRawSamples::RequestAbort);
    QObject::connect(&encoder, &EncodeRawSamples::ProgressChanged, dialog.get(),
                     &ZemProgressDialog::setValue);
    return dialog;
}

/// A capture without signals, or with next to no samples, converts well but gives no database that opens.
bool CanBeOpened(const QString &database)
{
    SdfFileLocal file;
    file.setFileName(database);
    return SignalDataBaseDecoder().Open(&file) == 0;
}

ZemRes NothingToShow(const CaptureConfigVantel &config)
{
    if (config.SignalCount() == 0 || config.getNrOfCaptures() == 0)
        return ZemErrCodes::Failure(ZemErrCodes::RawInfoInvalid);
    return ZemErrCodes::PlainFailure(
        ZemErrCodes::RawSamplesSize,
        QObject::tr("Raw samples file %1 holds too few samples.").arg(config.getRawSamplesFile()));
}

/// Tells the user why a raw import failed, and returns the code.
int Report(const ZemRes &failure)
{
    ZemMsgBox::critical(nullptr, QObject::tr("Syntax Error"), failure.ErrAt(0).getErrMsg());
    return failure.ErrAt(0).getErr();
}

} // namespace

int ImportIntf::Run(const QString &file, QString &database)
{
    const QString suffix = QFileInfo(file).suffix();
    if (suffix == "rawi")
        return ImportVantelRawData(file, database);
    return suffix == "vcd" ? ImportVcd(file, database) : 0;
}

int ImportIntf::ImportVantelRawData(const QString &description, QString &database)
{
    RawDataInfo info;
    if (const ZemRes read = info.ReadFile(description); read.HasError())
        return Report(read);
    const QString target = BehindLink(description.chopped(4) + "sdf"); // the link stays for later captures
    const CaptureConfigVantel config = info.MakeVantelConfig(target);

    EncodeRawSamples encoder;
    const std::stop_callback onGivenUp(givenUp, [&encoder] { encoder.RequestAbort(); });
    std::unique_ptr<ZemProgressDialog> progress;
    RunInGuiThread([&] { progress = MakeProgressDialog(encoder); });
    ZemRes encoded;
    RunBesideGuiThread([&] { encoded = encoder.Encode(0, &config); }, WaitEvents::All);
    RunInGuiThread([&] { progress.reset(); });
    if (encoded.HasError())
        return Report(encoded);

    const QString unfinished = encoder.TemporaryFile();
    if (encoder.getAborted()) { // perhaps only after the last sample
        QFile::remove(unfinished);
        return -1;
    }
    if (!CanBeOpened(unfinished)) {
        QFile::remove(unfinished);
        return Report(NothingToShow(config));
    }
    if (std::rename(QFile::encodeName(unfinished), QFile::encodeName(target)) != 0) {
        QFile::remove(unfinished);
        ZemMsgBox::critical(nullptr, tr("Failed to rename temprary file to .sdf File"),
                            tr("File %1 could not be renamed to %2.").arg(unfinished, target));
        return -11;
    }
    if (const QString warnings = encoded.getErrMsgs(true); !warnings.isEmpty())
        ZemMsgBox::warning(nullptr, tr("Import Warning"), warnings);
    database = target;
    return 0;
}

int ImportIntf::ImportVcd(const QString &file, QString &database)
{
    if (!QFileInfo::exists(file)) {
        ZemMsgBox::information(nullptr, tr("File Error"), tr("File %1 not found.").arg(file));
        return -1;
    }
    QString target;
    RunInGuiThread([&] { target = AskForDatabase(givenUp, file.chopped(3) + "sdf"); });
    if (target.isEmpty())
        return -1;

    const QString unfinished = TemporaryName(target);
    VcdReader reader;
    reader.SetFileNames(file, unfinished);
    const std::stop_callback onGivenUp(givenUp, [&reader] { reader.Cancel(); });
    std::unique_ptr<ZemProgressDialog> progress;
    RunInGuiThread([&] { progress = MakeProgressDialog(reader); });
    bool converted = false;
    RunBesideGuiThread([&] { converted = reader.Run() == 0 && !reader.getCanceled(); }, WaitEvents::All);
    RunInGuiThread([&] { progress.reset(); });

    if (!converted) {
        QFile::remove(unfinished);
        if (!reader.getCanceled())
            ZemMsgBox::critical(nullptr, reader.IsDumpWrong() ? tr("Syntax Error") : tr("File Error"),
                                reader.ErrorMessage());
        return -1;
    }
    if (std::rename(QFile::encodeName(unfinished), QFile::encodeName(target)) != 0) {
        QFile::remove(unfinished);
        ZemMsgBox::critical(nullptr, tr("Failed to Delete File"),
                            tr("File %1 could not be deleted.").arg(target));
        return -1;
    }
    database = target;
    return 0;
}
