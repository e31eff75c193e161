#pragma once

#include <QColor>
#include <QFont>
#include <QMutex>
#include <QSettings>

/// What the user chose in the wave viewer, kept from one session to the next.
///
/// Every thread may read it as often as it paints: the values are held in memory. Nobody is told of a change.
class KorvanPersistentSettings : public QSettings
{
public:
    enum ColorPreset : int { CustomColors = 0, PrinterFriendly = 1, PrinterFriendlyBlackWhite = 2 };
    /// How the create-bus dialog lists the signals.
    enum BusSignalOrder : int { OriginalList = 0, SwappedList = 1, BusDetection = 2 };

    static KorvanPersistentSettings *GetInstance();

    /// Takes over what the store holds after it was changed by other means than the setters.
    void ApplySettings();

    // Files and keys.
    QString getSdfFile() const { return Get(sdfFile); }
    void setSdfFile(const QString &value) { Set("Files/Sdf file", sdfFile, value); }
    QString getKeyMap() const { return Get(keyMap); }
    void setKeyMap(const QString &value) { Set("Keymap/Shortcuts", keyMap, value); }

    // Display.
    ColorPreset getColorPreset() const { return Get(colorPreset); }
    void setColorPreset(ColorPreset value) { Set("Color/Preset", colorPreset, value); }
    QColor getCustomBackGroundColor() const { return Get(customBackGroundColor); }
    void setCustomBackGroundColor(const QColor &value)
    {
        Set("Custom/BackGround", customBackGroundColor, value);
    }
    QColor getDefaultWaveColor() const { return Get(defaultWaveColor); }
    void setDefaultWaveColor(const QColor &value)
    {
        Set("Custom/Default Wave Color", defaultWaveColor, value);
    }
    /// The height of a row in pixels, spacing included.
    quint32 getDefaultWaveHeight() const { return Get(defaultWaveHeight); }
    void setDefaultWaveHeight(quint32 value) { Set("Custom/Default Wave Height", defaultWaveHeight, value); }
    /// The pixels left free between two drawings; the margins are its halves.
    quint32 getWaveSpacing() const { return Get(waveSpacing); }
    void setWaveSpacing(quint32 value) { Set("Custom/Wave Spacing", waveSpacing, value); }
    quint32 getWaveMarginTop() const { return (getWaveSpacing() + 1) / 2; }
    quint32 getWaveMarginBottom() const { return getWaveSpacing() / 2; }
    QFont getDefaultFont() const { return Get(defaultFont); }
    void setDefaultFont(const QFont &value) { Set("Font/Font", defaultFont, value); }

    // Colours as the preset shows them.
    QColor getBackGroundColor() const;
    QColor getWaveColor(const QColor &own) const;
    QColor getFontColor(const QColor &own) const { return getWaveColor(own); }
    /// Of markers, rulers and trigger marks.
    QColor getPrinterFriendlyBaWColor(const QColor &own) const;

    // The last choices of the export dialog.
    QString getExportRangeType() const { return Get(exportRangeType); }
    void setExportRangeType(const QString &value) { Set("Export/Range Type", exportRangeType, value); }
    QString getExportRange() const { return Get(exportRange); }
    void setExportRange(const QString &value) { Set("Export/Range", exportRange, value); }
    QString getExportSignals() const { return Get(exportSignals); }
    void setExportSignals(const QString &value) { Set("Export/Signals", exportSignals, value); }
    QString getExportFileName() const { return Get(exportFileName); }
    void setExportFileName(const QString &value) { Set("Export/File Name", exportFileName, value); }
    QString getExportFileFormat() const { return Get(exportFileFormat); }
    void setExportFileFormat(const QString &value) { Set("Export/File Format", exportFileFormat, value); }
    QString getExportRadix() const { return Get(exportRadix); }
    void setExportRadix(const QString &value) { Set("Export/Radix", exportRadix, value); }

    // The create-bus dialog.
    BusSignalOrder getBusSignalOrder() const { return Get(busSignalOrder); }
    void setBusSignalOrder(BusSignalOrder value) { Set("Bus/SignalOrder", busSignalOrder, value); }
    bool getShowBusSignalOrderDialog() const { return Get(showBusSignalOrderDialog); }
    void setShowBusSignalOrderDialog(bool value)
    {
        Set("Bus/SignalOrderShowDialog", showBusSignalOrderDialog, value);
    }

    // The all-signals dialog.
    QString getAllSignalsNameFilter() const { return Get(allSignalsNameFilter); }
    void setAllSignalsNameFilter(const QString &value)
    {
        Set("All Signals/Name Filter", allSignalsNameFilter, value);
    }
    /// 0 for the tree, 1 for the list.
    int getAllSignalsViewType() const { return Get(allSignalsViewType); }
    void setAllSignalsViewType(int value) { Set("All Signals/View Type", allSignalsViewType, value); }
    bool getAllSignalsShortNames() const { return Get(allSignalsShortNames); }
    void setAllSignalsShortNames(bool value) { Set("All Signals/Short Names", allSignalsShortNames, value); }

    // What a settings archive holds, and its last file.
    bool getExportImportGlobal() const { return Get(exportImportGlobal); }
    void setExportImportGlobal(bool value) { Set("ExportImport/Global", exportImportGlobal, value); }
    bool getExportImportWaveCfg() const { return Get(exportImportWaveCfg); }
    void setExportImportWaveCfg(bool value) { Set("ExportImport/WaveCfg", exportImportWaveCfg, value); }
    bool getExportImportShortcuts() const { return Get(exportImportShortcuts); }
    void setExportImportShortcuts(bool value) { Set("ExportImport/Shortcuts", exportImportShortcuts, value); }
    QString getExportImportFileName() const { return Get(exportImportFileName); }
    void setExportImportFileName(const QString &value)
    {
        Set("ExportImport/FileName", exportImportFileName, value);
    }

private:
    KorvanPersistentSettings();

    template <typename T>
    T Get(const T &member) const
    {
        const QMutexLocker lock(&mutex);
        return member;
    }
    template <typename T>
    void Set(const char *key, T &member, const T &value)
    {
        const QMutexLocker lock(&mutex);
        member = value;
        setValue(key, Stored(value));
    }
    /// The form in which the store keeps a value.
    template <typename T>
    static QVariant Stored(const T &value)
    {
        return value;
    }
    static QVariant Stored(const QColor &value) { return value.name(); }
    static QVariant Stored(const QFont &value) { return value.toString(); }
    static QVariant Stored(ColorPreset value) { return int(value); }
    static QVariant Stored(BusSignalOrder value) { return int(value); }

    mutable QMutex mutex;

    QString sdfFile, keyMap;
    ColorPreset colorPreset;
    QColor customBackGroundColor, defaultWaveColor;
    quint32 defaultWaveHeight, waveSpacing;
    QFont defaultFont;
    QString exportRangeType, exportRange, exportSignals, exportFileName, exportFileFormat, exportRadix;
    BusSignalOrder busSignalOrder;
    bool showBusSignalOrderDialog;
    QString allSignalsNameFilter;
    int allSignalsViewType;
    bool allSignalsShortNames;
    bool exportImportGlobal, exportImportWaveCfg, exportImportShortcuts;
    QString exportImportFileName;
};
