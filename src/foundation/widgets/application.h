#pragma once

#include <QApplication>

/// Tells for whom the work of each event is done, see WorkFor.
class Application : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override;
};
