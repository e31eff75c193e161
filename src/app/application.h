#pragma once

#include <QApplication>

/// Knows when somebody clicks or types: what that causes asks them, see WorkFor.
class Application : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override;
};
