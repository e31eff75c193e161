#pragma once

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>

/// Waits for message boxes and answers each as the user would, with a click.
class BoxAnswer
{
public:
    explicit BoxAnswer(QMessageBox::StandardButton answer)
    {
        QObject::connect(&timer, &QTimer::timeout, &timer, [this, answer] {
            auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            if (!box || !box->isVisible())
                return;
            ++count;
            title = box->windowTitle();
            text = box->text();
            icon = box->icon();
            box->button(answer)->click();
        });
        timer.start(1);
    }

    int count = 0;
    QString title;
    QString text;
    QMessageBox::Icon icon = QMessageBox::NoIcon;

private:
    QTimer timer;
};
