#include "waveviewer/dialogs/passing_message.h"

#include <QLabel>
#include <QTimer>

void ShowPassingMessage(QLabel *label, const QString &text)
{
    label->setText(text.isEmpty() ? QString() : "<font color='red'>" + text.toHtmlEscaped() + "</font>");
    // A later message restarts the time.
    auto *timer = label->findChild<QTimer *>();
    if (!timer) {
        timer = new QTimer(label);
        timer->setSingleShot(true);
        QObject::connect(timer, &QTimer::timeout, label, &QLabel::clear);
    }
    timer->start(std::chrono::seconds(2));
}
