#pragma once

#include <QString>

/// Finds the errors in the log of a synthesis run.
class SynthLogParser
{
public:
    /// Reads the whole log. Returns 0 or a message code.
    int SetLogfile(const QString &path);
    /// Fills both texts anew, a line for each error. The ignored ones do the debug core no harm.
    bool HasErrors(QString &errors, QString &ignored) const;

private:
    QString log;
};
