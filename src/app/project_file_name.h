#pragma once

#include <QString>

class QWidget;

/// Appends ".vpf" unless the name ends in exactly that.
QString CompleteProjectFileName(const QString &fileName);

/// True when there is no such file, or when the user allows it to be replaced.
bool MayReplaceFile(const QString &fileName, QWidget *parent);
