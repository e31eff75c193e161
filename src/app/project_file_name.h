#pragma once

#include <QString>

/// Appends ".vpf" unless the name ends in exactly that.
QString CompleteProjectFileName(const QString &fileName);
