#pragma once

#include "seconds.h"

#include <QCoreApplication>

/// How long the work takes, with the events that it leaves behind.
template <class Work>
double SecondsUntilPainted(Work work)
{
    return Seconds([&] {
        work();
        QCoreApplication::processEvents();
    });
}
