#include "appliance/remotefiles/remote_file_dialogs.h"

#include "appliance/form_parts.h"
#include "foundation/widgets/dialog_buttons.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>

static QProgressBar *Bar(QWidget *parent, const char *name, const QString &format)
{
    auto *bar = Named(new QProgressBar(parent), name);
    bar->setFormat(format);
    bar->setValue(0);
    return bar;
}

/// A long path doesn't widen its window.
static QLabel *StatusLabel(QWidget *parent)
{
    QLabel *label = PlainLabel(parent, "status_label");
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    return label;
}

static void ShowStatus(QLabel &label, const QString &text)
{
    label.setText(label.fontMetrics().elidedText(text, Qt::ElideMiddle, label.width()));
}

RemoteFileSelectionDialog::RemoteFileSelectionDialog(QWidget *parent)
    : QDialog(parent), description_label(PlainLabel(this, "description_label")),
      fileList_textEdit(Named(new QPlainTextEdit(this), "fileList_textEdit"))
{
    setObjectName("RemoteFileSelectionDialog");
    fileList_textEdit->setReadOnly(true);
    fileList_textEdit->setFocusPolicy(Qt::NoFocus);
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(description_label);
    rows->addWidget(fileList_textEdit);
    rows->addLayout(DialogButtons(this, "continue_pushButton", tr("Continue")));
    ResizeWithinScreen(*this, {800, 400});
}

void RemoteFileSelectionDialog::setDescription(const QString &text) { description_label->setText(text); }

void RemoteFileSelectionDialog::setFileList(const QStringList &paths)
{
    fileList_textEdit->setPlainText(paths.join('\n'));
}

RemoteFileDownloadProgressDialog::RemoteFileDownloadProgressDialog(QWidget *parent)
    : QDialog(parent), overall_label(PlainLabel(this, "overall_label", tr("Overall"))),
      overall_progressBar(Bar(this, "overall_progressBar", "%v/%m")),
      file_progressBar(Bar(this, "file_progressBar", "%p%")), status_label(StatusLabel(this))
{
    setObjectName("RemoteFileDownloadProgressDialog");
    setWindowTitle(tr("Downloading Files"));
    auto *grid = new QGridLayout;
    grid->setHorizontalSpacing(12);
    grid->setColumnStretch(1, 1);
    grid->addWidget(overall_label, 0, 0);
    grid->addWidget(overall_progressBar, 0, 1);
    grid->addWidget(new QLabel(tr("File"), this), 1, 0);
    grid->addWidget(file_progressBar, 1, 1);
    grid->addWidget(new QLabel(tr("Downloading"), this), 2, 0);
    grid->addWidget(status_label, 2, 1);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    AddButton(buttons, this, "cancel_pushButton", tr("Cancel"), [this] { reject(); });
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(grid);
    rows->addLayout(buttons);
    ResizeWithinScreen(*this, {700, 144});
}

void RemoteFileDownloadProgressDialog::setStatus(const QString &text) { ShowStatus(*status_label, text); }

void RemoteFileDownloadProgressDialog::setOverallProgressRange(int minimum, int maximum)
{
    overall_progressBar->setRange(minimum, maximum);
    overall_label->setVisible(maximum > 1);
    overall_progressBar->setVisible(maximum > 1);
}

void RemoteFileDownloadProgressDialog::setOverallProgress(int files) { overall_progressBar->setValue(files); }

void RemoteFileDownloadProgressDialog::setFileProgress(int percent) { file_progressBar->setValue(percent); }

RemoteFileDeleteProgressDialog::RemoteFileDeleteProgressDialog(QWidget *parent)
    : QDialog(parent), progressBar(Bar(this, "progressBar", "%v/%m")), status_label(StatusLabel(this))
{
    setObjectName("RemoteFileDeleteProgressDialog");
    setWindowTitle(tr("Deleting Files"));
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(progressBar);
    rows->addWidget(status_label);
    ResizeWithinScreen(*this, {700, 72});
}

void RemoteFileDeleteProgressDialog::setStatus(const QString &text) { ShowStatus(*status_label, text); }

void RemoteFileDeleteProgressDialog::setProgressRange(int minimum, int maximum)
{
    progressBar->setRange(minimum, maximum);
}

void RemoteFileDeleteProgressDialog::setProgress(int paths) { progressBar->setValue(paths); }
