#pragma once

#include <functional>
#include <QAbstractButton>
#include <QApplication>
#include <QTimer>

/// Waits for the next modal dialog or menu of this class, and works it as the user would. Once.
template <typename Window>
class DialogUser
{
public:
    explicit DialogUser(const std::function<void(Window &)> &work)
    {
        QObject::connect(&timer, &QTimer::timeout, &timer, [this, work] {
            QWidget *const popup = QApplication::activePopupWidget();
            auto *window = qobject_cast<Window *>(popup ? popup : QApplication::activeModalWidget());
            if (!window || !window->isVisible())
                return;
            timer.stop();
            work(*window);
        });
        timer.start(1);
    }

    bool Came() const { return !timer.isActive(); }

private:
    QTimer timer;
};

inline void Click(const QWidget &window, const char *button)
{
    window.findChild<QAbstractButton *>(button)->click();
}
