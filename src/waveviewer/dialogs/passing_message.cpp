#include "waveviewer/dialogs/passing_message.h"

#include "foundation/widgets/look.h"

#include <QLabel>
#include <QTimer>

void ShowPassingMessage(QLabel *label, const QString &text)
{
    ShowAsWrong(label);
    label->setText(text);
    // A later message restarts the time.
    auto *timer = label->findChild<QTimer *>();
    if (!timer) {
        timer = new QTimer(label);
        timer->setSingleShot(true);
        QObject::connect(timer, &QTimer::timeout, label, &QLabel::clear);
    }
    timer->start(std::chrono::seconds(2));
}
