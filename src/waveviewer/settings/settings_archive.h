#pragma once

#include "foundation/files/zip_archive.h"

#include <optional>
#include <QByteArray>
#include <QString>

class WavesCfg;

/// The kinds of settings that an archive may hold.
struct ArchivedSettings {
    bool global = false;             // the viewer's own
    bool wavesConfiguration = false; // of the open database
    bool shortcuts = false;          // the user's shortcut sets
};

/// Writes a settings archive: a zip file that brings the user's settings to another machine. Failures are
/// shown, and an archive that was there before stays. 0 or -1.
int WriteSettingsArchive(const QString &fileName, const ArchivedSettings &chosen, const QString &note,
                         WavesCfg *wavesCfg);

/// Takes settings out of an archive. Failures are shown, and what the user had stays.
class SettingsArchive
{
public:
    /// The configuration is borrowed.
    SettingsArchive(const QString &fileName, WavesCfg *wavesCfg);

    bool IsReadable() const;
    ArchivedSettings Content() const;
    QString Note() const;

    /// 0, or -1 when something chosen couldn't be imported.
    int Import(const ArchivedSettings &chosen);
    /// Whether the file of the waves configuration was replaced: it is to be read again.
    bool getWaveConfigurationChanged() const { return waveConfigurationChanged; }

private:
    int ImportGlobal(const QByteArray &content);
    int ImportWavesConfiguration(const QByteArray &content);
    int ImportShortcuts(const QByteArray &content);

    QString fileName;
    WavesCfg *wavesCfg;
    ZipArchive zip;
    bool waveConfigurationChanged = false;
};
