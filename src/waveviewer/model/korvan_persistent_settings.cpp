#include "waveviewer/model/korvan_persistent_settings.h"

#include <algorithm>

KorvanPersistentSettings *KorvanPersistentSettings::GetInstance()
{
    static KorvanPersistentSettings settings;
    return &settings;
}

KorvanPersistentSettings::KorvanPersistentSettings() : QSettings("ZEMBREL Labs", "Korvan v2")
{
    ApplySettings();
}

void KorvanPersistentSettings::ApplySettings()
{
    const QMutexLocker lock(&mutex);
    const auto text = [this](const char *key) { return value(key).toString(); };
    const auto color = [&](const char *key, Qt::GlobalColor otherwise) {
        return contains(key) ? QColor(text(key)) : QColor(otherwise);
    };
    const auto pixels = [this](const char *key, int otherwise) {
        return quint32(std::max(0, value(key, otherwise).toInt()));
    };

    sdfFile = text("Files/Sdf file");
    keyMap = text("Keymap/Shortcuts");

    colorPreset = ColorPreset(value("Color/Preset", CustomColors).toInt());
    customBackGroundColor = color("Custom/BackGround", Qt::black);
    defaultWaveColor = color("Custom/Default Wave Color", Qt::green);
    defaultWaveHeight = pixels("Custom/Default Wave Height", 18);
    waveSpacing = pixels("Custom/Wave Spacing", 4);
    defaultFont = QFont("Arial", 10); // antialiased: else thin letters run together
    if (contains("Font/Font"))
        defaultFont.fromString(text("Font/Font"));

    exportRangeType = text("Export/Range Type");
    exportRange = text("Export/Range");
    exportSignals = text("Export/Signals");
    exportFileName = text("Export/File Name");
    exportFileFormat = text("Export/File Format");
    exportRadix = text("Export/Radix");

    busSignalOrder = BusSignalOrder(value("Bus/SignalOrder", OriginalList).toInt());
    showBusSignalOrderDialog = value("Bus/SignalOrderShowDialog", true).toBool();

    allSignalsNameFilter = text("All Signals/Name Filter");
    allSignalsViewType = value("All Signals/View Type", 0).toInt();
    allSignalsShortNames = text("All Signals/Short Names") == "true";

    exportImportGlobal = value("ExportImport/Global", true).toBool();
    exportImportWaveCfg = value("ExportImport/WaveCfg", true).toBool();
    exportImportShortcuts = value("ExportImport/Shortcuts", true).toBool();
    exportImportFileName = text("ExportImport/FileName");
}

QColor KorvanPersistentSettings::getBackGroundColor() const
{
    const ColorPreset preset = getColorPreset();
    const bool forPrinter = preset == PrinterFriendly || preset == PrinterFriendlyBlackWhite;
    return forPrinter ? QColor(Qt::white) : getCustomBackGroundColor();
}

QColor KorvanPersistentSettings::getWaveColor(const QColor &own) const
{
    const ColorPreset preset = getColorPreset();
    const bool black =
        preset == PrinterFriendlyBlackWhite || (preset == PrinterFriendly && own == QColor(Qt::white));
    return black ? QColor(Qt::black) : own;
}

QColor KorvanPersistentSettings::getPrinterFriendlyBaWColor(const QColor &own) const
{
    return getColorPreset() == PrinterFriendlyBlackWhite ? QColor(Qt::black) : own;
}
