#pragma once

#include <QObject>

/// Turns a file of another kind into a signal database beside it, while a dialog shows the progress.
class ImportIntf : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Fills in the database that was made, or that the user wants to keep. The result is 0, also when there
    /// was nothing to import, and then the name stays as it is; else the user gave up or knows what failed. A
    /// database that is there already stays until the new one is complete. May be called from any thread.
    int Run(const QString &file, QString &database);

signals:
    /// To be emitted, from any thread, to give up the import.
    void Cancel();

private:
    int ImportVcd(const QString &file, QString &database);
    int ImportVantelRawData(const QString &description, QString &database);
};
