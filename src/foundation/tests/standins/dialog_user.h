#pragma once

#include <functional>
#include <QAbstractButton>
#include <QApplication>
#include <QTimer>

enum class Works { Once, EachTime };

/// Waits for a modal dialog or menu of this class, and works it as the user would.
template <typename Window>
class DialogUser
{
public:
    explicit DialogUser(const std::function<void(Window &)> &work, Works how = Works::Once)
    {
        QObject::connect(&timer, &QTimer::timeout, &timer, [this, work, how] {
            QWidget *const popup = QApplication::activePopupWidget();
            auto *window = qobject_cast<Window *>(popup ? popup : QApplication::activeModalWidget());
            if (!window || !window->isVisible())
                return;
            came = true;
            if (how == Works::Once)
                timer.stop();
            work(*window);
        });
        timer.start(1);
    }

    bool Came() const { return came; }

private:
    QTimer timer;
    bool came = false;
};

inline void Click(const QWidget &window, const char *button)
{
    window.findChild<QAbstractButton *>(button)->click();
}
