#pragma once

#include <QCoreApplication>
#include <stop_token>

/// Turns a file of another kind into a signal database beside it, while a dialog shows the progress.
class ImportIntf
{
    Q_DECLARE_TR_FUNCTIONS(ImportIntf)

public:
    /// Given up through the token, an import ends as when the user cancels it.
    explicit ImportIntf(const std::stop_token &givenUp = {}) : givenUp(givenUp) {}

    /// Fills in the database that was made. The result is 0, also when there was nothing to import, and then
    /// the name stays as it is; else the user gave up or knows what failed. A database that is there already
    /// stays until the new one is complete. May be called from any thread.
    int Run(const QString &file, QString &database);

private:
    int ImportVcd(const QString &file, QString &database);
    int ImportVantelRawData(const QString &description, QString &database);

    const std::stop_token givenUp;
};
