#include "insertion/capture/status/status_line.h"

#include "insertion/form_parts.h"

#include <QBoxLayout>
#include <QIcon>

StatusLine::StatusLine(QWidget *parent)
    : QWidget(parent), iconLabel(Named<QLabel>("icon_label", this)),
      textLabel(Named<QLabel>("text_label", this))
{
    setObjectName("StatusLine");
    textLabel->setTextFormat(Qt::PlainText);
    textLabel->setWordWrap(true);
    const int side = textLabel->fontMetrics().height() + 4;
    iconLabel->setFixedSize(side, side);
    iconLabel->setAlignment(Qt::AlignCenter);

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(6);
    row->addWidget(iconLabel, 0, Qt::AlignTop);
    row->addWidget(textLabel, 1);
}

void StatusLine::SetType(StatusType type)
{
    static const char *const pictures[] = {"information_basic_blue", "exclamation-circle_basic_yellow",
                                           "exclamation-circle-frame_basic_red", "light-bulb_basic_yellow"};
    const QIcon icon(QString(":/images/super-mono-basic/%1.png").arg(pictures[type]));
    iconLabel->setPixmap(icon.pixmap(QSize(16, 16), devicePixelRatio()));
}

void StatusLine::SetText(const QString &text) { textLabel->setText(text); }
