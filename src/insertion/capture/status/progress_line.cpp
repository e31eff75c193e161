#include "insertion/capture/status/progress_line.h"

#include "insertion/form_parts.h"

#include <QBoxLayout>
#include <QProgressBar>

ProgressLine::ProgressLine(QWidget *parent)
    : QWidget(parent), leftLabel(Named<QLabel>("left_label", this)),
      progressBar(Named<QProgressBar>("progressBar", this)), rightLabel(Named<QLabel>("right_label", this))
{
    setObjectName("ProgressLine");
    leftLabel->setTextFormat(Qt::PlainText);
    progressBar->setValue(0);
    progressBar->setFixedHeight(fontMetrics().height() + 2);
    // As wide in every line, so that the bars also end under each other.
    rightLabel->setMinimumWidth(fontMetrics().horizontalAdvance("(00000 / 00000)"));

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 1, 0, 1);
    row->setSpacing(10);
    row->addWidget(leftLabel);
    row->addWidget(progressBar, 1);
    row->addWidget(rightLabel);
}

void ProgressLine::SetLeftText(const QString &text)
{
    const QString shown = leftLabel->fontMetrics().elidedText(text, Qt::ElideMiddle, 240);
    leftLabel->setText(shown);
    leftLabel->setToolTip(shown == text ? QString() : text);
}

void ProgressLine::SetRightText(const QString &text) { rightLabel->setText(text); }

// A range of 0 to 0 would draw a busy bar.
void ProgressLine::SetRange(int minimum, int maximum) { progressBar->setRange(minimum, qMax(1, maximum)); }

void ProgressLine::SetValue(int value) { progressBar->setValue(value); }

int ProgressLine::TextWidth() const { return leftLabel->sizeHint().width(); }

void ProgressLine::SetTextWidth(int width) { leftLabel->setMinimumWidth(width); }
