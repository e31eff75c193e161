#include "insertion/progress/insertion_progress_item.h"

#include "foundation/widgets/look.h"
#include "insertion/form_parts.h"
#include "vendortool/steps/ip_insert_base.h"

#include <QGridLayout>
#include <QProgressBar>

InsertionProgressItem::InsertionProgressItem(const QString &title, QWidget *parent)
    : QWidget(parent), grid(new QGridLayout(this)), titleLabel(Named<QLabel>("step_label", this, title)),
      statusLabel(Named<QLabel>("status_label", this)), progressBar(Named<QProgressBar>("progressBar", this))
{
    setMinimumWidth(400);
    statusLabel->setMinimumWidth(150);
    statusLabel->setAlignment(Qt::AlignCenter);
    statusLabel->setTextFormat(Qt::PlainText);
    progressBar->setFixedSize(150, 16);
    progressBar->setTextVisible(false);

    grid->setContentsMargins(5, 1, 5, 1);
    grid->setVerticalSpacing(2);
    grid->addWidget(titleLabel, 0, 1);
    grid->setColumnStretch(3, 1);
    grid->addWidget(statusLabel, 0, 4);
    grid->addWidget(progressBar, 0, 5);
    Reset();
}

QString InsertionProgressItem::Title() const { return titleLabel->text(); }

QString InsertionProgressItem::Status() const { return statusLabel->text(); }

void InsertionProgressItem::Reset()
{
    ProgressUpdate(IpInsertBase::Reset);
    progressBar->setValue(0);
    statusLabel->setText("-");
    ShowAsWrong(statusLabel, false);
    ShowAsWrong(progressBar, false);
}

void InsertionProgressItem::ProgressUpdate(int mode, std::optional<quint32> first,
                                           std::optional<quint32> second)
{
    switch (mode) {
    case IpInsertBase::Reset:
        maximum = first && second ? int(*second) : 100;
        progressBar->setRange(first && second ? int(*first) : 0, maximum);
        break;
    case IpInsertBase::Busy:
        progressBar->setRange(0, 0);
        break;
    case IpInsertBase::Value:
        progressBar->setValue(int(first.value_or(0)));
        break;
    case IpInsertBase::Failed:
    case IpInsertBase::Full:
        progressBar->setMaximum(maximum);
        progressBar->setValue(mode == IpInsertBase::Full ? maximum : maximum / 2);
        break;
    }
}

void InsertionProgressItem::StatusUpdate(const QString &status)
{
    // At the end only: a message before it may name any file.
    static const QRegularExpression ended(R"((^| - )(Done|Error|Cancelled|Skipped)( [(:].*)?$)");
    if (ended.match(Status()).hasMatch())
        return;
    statusLabel->setText(status);
    if (ended.match(status).captured(2) == "Error") {
        ShowAsWrong(statusLabel);
        ShowAsWrong(progressBar);
    }
}
