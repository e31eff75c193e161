#include "waveviewer/settings/settings_archive.h"

#include "foundation/files/replace_file.h"
#include "foundation/files/zem_file.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/signals_of_layout.h"
#include "waveviewer/model/waves_cfg.h"
#include "waveviewer/settings/keyboard_actions_sets.h"

#include <algorithm>
#include <QFileInfo>
#include <QStringDecoder>

namespace
{

// The entries of an archive.
const QString globalEntry =
    QStringLiteral("Global.cfg"); // each key and its value, as QDataStream writes them
const QString wavesEntry = QStringLiteral("WavesConfiguration.cfg");
const QString shortcutsEntry = QStringLiteral("KeyMap.cfg");
const QString noteEntry = QStringLiteral("Note.txt");

int FileError(const QString &text, const QString &name)
{
    ZemMsgBox::information(nullptr, QObject::tr("File Error"), text.arg(name));
    return -1;
}

QByteArray GlobalSettings(const QString &openFile)
{
    const KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    QByteArray content;
    QDataStream stream(&content, QIODevice::WriteOnly);
    for (const QString &key : settings->allKeys())
        if (const QVariant value = settings->value(key); value != QVariant(openFile))
            stream << key << value;
    return content;
}

/// Whether the next value is of a kind that settings have. Another could exhaust the stack, being a list in a
/// list without end, and a list that claims any length the memory.
bool PlainValueFollows(QIODevice &device)
{
    quint32 type = 0;
    qint8 isNull = 0;
    quint32 listLength = 0;
    QDataStream(device.peek(9)) >> type >> isNull >> listLength;
    switch (type) {
    case QMetaType::Bool:
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
    case QMetaType::Double:
    case QMetaType::QString:
    case QMetaType::QByteArray:
        return true;
    case QMetaType::QStringList:
        return listLength <= device.bytesAvailable() / 4; // each text has four bytes at least
    default:
        return false;
    }
}

bool HasWave(const StoredRows &rows)
{
    return std::ranges::any_of(rows, [](const std::shared_ptr<const StoredRow> &row) {
        return (row->type == CfgObject::Wave && row->row.signalId != 0) || HasWave(row->children);
    });
}

} // namespace

int WriteSettingsArchive(const QString &fileName, const ArchivedSettings &chosen, const QString &note,
                         WavesCfg *wavesCfg)
{
    ZipFiles files;
    if (chosen.global) {
        const SdfFile *openFile = wavesCfg->getSdfIntf()->Source();
        files.emplaceBack(globalEntry, GlobalSettings(openFile ? openFile->getFileName() : QString()));
    }
    if (chosen.wavesConfiguration && wavesCfg->getSdfIntf()->IsInitialised())
        files.emplaceBack(wavesEntry, WavesCfgToXml(wavesCfg->Content()));
    if (QFile file(KeyboardActionsSets::CfgFile()); chosen.shortcuts && file.exists()) {
        if (!file.open(QIODevice::ReadOnly))
            return FileError(QObject::tr("Failed to read file %1"), file.fileName());
        files.emplaceBack(shortcutsEntry, file.readAll());
    }
    files.emplaceBack(noteEntry, note.toLatin1());
    if (!WriteZipArchive(fileName, files))
        return FileError(QObject::tr("Failed write to file %1"), fileName);
    return 0;
}

SettingsArchive::SettingsArchive(const QString &fileName, WavesCfg *wavesCfg)
    : fileName(fileName), wavesCfg(wavesCfg), zip(fileName)
{
    if (!IsReadable())
        FileError(QObject::tr("Failed read from file %1"), fileName);
}

bool SettingsArchive::IsReadable() const { return !zip.Entries().isEmpty(); }

ArchivedSettings SettingsArchive::Content() const
{
    ArchivedSettings content;
    for (const ZipArchive::Entry &entry : zip.Entries()) {
        content.global |= entry.name == globalEntry;
        content.wavesConfiguration |= entry.name == wavesEntry;
        content.shortcuts |= entry.name == shortcutsEntry;
    }
    return content;
}

QString SettingsArchive::Note() const
{
    const QByteArray note = zip.Read(noteEntry).value_or(QByteArray());
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(note);
    return utf8.hasError() ? QString::fromLatin1(note) : text;
}

int SettingsArchive::Import(const ArchivedSettings &chosen)
{
    const struct {
        bool chosen;
        QString entry;
        int (SettingsArchive::*import)(const QByteArray &);
    } steps[] = {
        {chosen.global, globalEntry, &SettingsArchive::ImportGlobal},
        {chosen.wavesConfiguration, wavesEntry, &SettingsArchive::ImportWavesConfiguration},
        {chosen.shortcuts, shortcutsEntry, &SettingsArchive::ImportShortcuts},
    };
    for (const auto &step : steps) {
        if (!step.chosen)
            continue;
        const std::optional<QByteArray> content = zip.Read(step.entry);
        if (!content)
            return FileError(QObject::tr("Failed read from file %1"), fileName);
        if (const int result = (this->*step.import)(*content); result != 0)
            return result;
    }
    return 0;
}

int SettingsArchive::ImportGlobal(const QByteArray &content)
{
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    QDataStream stream(content);
    while (!stream.atEnd()) {
        QString key;
        QVariant value;
        stream >> key;
        if (!PlainValueFollows(*stream.device()))
            break;
        stream >> value;
        if (stream.status() != QDataStream::Ok || key.isEmpty())
            break;
        if (!key.contains("ExportImport")) // the choices for this archive
            settings->setValue(key, value);
    }
    settings->ApplySettings();
    return 0;
}

int SettingsArchive::ImportWavesConfiguration(const QByteArray &content)
{
    SdfIntf *sdfIntf = wavesCfg->getSdfIntf();
    const std::optional<CfgFile> file = sdfIntf->GetCfgFile();
    if (!file) {
        ZemMsgBox::information(
            nullptr, QObject::tr("Waves Configuration"),
            QObject::tr("The waves configuration could not be imported, because no waves are "
                        "durrelty displayed."));
        return 0;
    }
    const QString name = QFileInfo(file->getFileName()).fileName();

    // Judged before the user's own is touched.
    std::optional<WavesCfgContent> configuration = WavesCfgFromXml(content);
    if (configuration && !HasWave(configuration->rows))
        return 0;
    if (configuration)
        FindSignals(*configuration, *sdfIntf);
    if (!configuration || !HasWave(configuration->rows)) {
        ZemMsgBox::information(
            nullptr, QObject::tr("Waves Configuration"),
            QObject::tr("The waves configuration could not be imported, because it doesn't fit "
                        "the displayed waves."));
        return -1;
    }

    wavesCfg->WaitStoreCfgIdle();
    QByteArray backup; // a file of the appliance is overwritten in place
    if (const std::unique_ptr<ZemFile> current = wavesCfg->GetCfgZemFile(); current->exists()) {
        if (!current->open(QIODevice::ReadOnly))
            return FileError(QObject::tr("Failed to read %1 file."), name);
        backup = current->readAll();
        current->close();
    }
    const auto log = [sdfIntf](const QString &text, ZemLog::MessageType type, bool msgBox) {
        emit sdfIntf->Log(text, type, msgBox);
    };
    if (!file->Write(content, log)) {
        FileError(QObject::tr("Failed to create %1 file."), name);
        if (!file->IsLocal() && !backup.isEmpty() && !file->Write(backup, log))
            FileError(QObject::tr("Failed to revert current %1 file."), name);
        return -1;
    }
    wavesCfg->DropPendingStore();
    waveConfigurationChanged = true;
    return 0;
}

int SettingsArchive::ImportShortcuts(const QByteArray &content)
{
    const QString file = KeyboardActionsSets::CfgFile();
    KeepReplacedFile(file);
    if (!ReplaceFile(file, content))
        return FileError(QObject::tr("Failed to create %1 file."), file);
    if (content.isEmpty()) // the other user had no sets
        QFile::remove(file);
    return 0;
}
