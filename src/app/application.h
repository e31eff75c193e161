#pragma once

#include <QApplication>

/// Knows when somebody clicks or types: what that causes asks them, see WorkFor.
class Application : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override;

    /// Grows with each key and each click, and with nothing that a script or client does.
    static quint64 Inputs() { return inputs; }

private:
    static inline quint64 inputs = 0;
};
