#pragma once

#include "zpserver/capture/sampler.h"

#include <functional>
#include <QTemporaryDir>

/// The files of a capture while they are made. They replace older ones only when all are whole.
class CaptureFiles
{
public:
    /// Is told the percentage that is done. False gives the work up, which is no error.
    using Progress = std::function<bool(int percent)>;

    CaptureFiles(const CaptureDocument &document, quint64 nrOfCaptures, const QString &outputFolder);

    /// Removes what servers that were killed have left unfinished, anywhere below a folder.
    static void RemoveAbandoned(const QString &folder);

    ZemRes WriteRawFiles(Sampler &sampler, const Progress &progress);
    ZemRes Encode(const Progress &progress);
    /// Also removes an older file of a kind that wasn't made.
    ZemRes PutInPlace();
    /// Neither these files nor older ones remain.
    void Lose();

private:
    QStringList Names() const;
    QByteArray Description() const;

    const Pattern pattern;
    const QString outputFolder;
    const QTemporaryDir unfinished;
    CaptureConfigVantel config;
};
