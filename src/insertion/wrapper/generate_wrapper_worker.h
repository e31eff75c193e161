#pragma once

#include "vendortool/steps/ip_insert_base.h"

#include <atomic>

struct CoreCopy;

/// Writes the debug core's wrapper for a Versal part into the output folder: its HDL in both languages, the
/// pinout, the scripts that add it to a design, and texts to copy. It needs no vendor tool.
///
/// Its steps report as those of WrapperProgress.
class GenerateWrapperWorker : public IpInsertBase
{
public:
    /// An insertion run has its own closing line.
    GenerateWrapperWorker(CoreCopy *core, bool runByInsertion) : cfg(core), runByInsertion(runByInsertion) {}

    /// In any thread. Returns 0, also when cancelled, or a message code.
    int Run(bool checkUserClock);
    /// As it was logged; empty when there was none.
    const QString &LastError() const { return lastError; }
    /// For any thread: no further step begins.
    void Cancel() { cancelled = true; }

private:
    using Filler = std::function<QByteArray(const QByteArray &)>;

    int CheckConfiguration(bool checkUserClock);
    int ConfigureSourceFiles(const QString &workFolder);
    int GeneratingPinout();
    int GenerateBlockDesignScripts();
    int GenerateProjectScripts();
    int GeneratWrapperFiles();

    /// From the extracted archive to the output folder.
    int Export(const QString &templatePath, const Filler &fill);
    int Complain(int code, const QString &text, const QString &reason = {});
    QString OutputFolder() const;

    CoreCopy *cfg;
    const bool runByInsertion;
    QString lastError;
    QString templates; // the folder of the extracted archive
    std::atomic<bool> cancelled = false;
};
