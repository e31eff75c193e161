#pragma once

#include <array>
#include <QList>
#include <QString>

/// The swing of the transmitter on each lane of a link, in millivolts.
///
/// Each kind of transceiver has its table of allowed swings; the place in the table is the register code.
/// While the settings are off, every lane has the kind's default.
class AdvancedTransceiverSettings
{
public:
    /// Chooses the table. The lanes go back to the default when the series or the type has changed.
    void SelectUltraScaleAndMgt(bool ultraScale, bool ultraScalePlus, bool versal, const QString &mgtType);

    /// Switching off puts every lane back to the default.
    void SetEnable(bool enable);
    bool Enabled() const { return enabled; }

    /// The allowed swings, by register code. Empty for a type that the series doesn't have.
    QList<int> GetTxDiffCtrlValues() const;
    int TxDiffCtrlDefault() const { return defaultSwing; }

    /// 0, or -1 for a swing that isn't in the table, or -2 for a lane that doesn't exist.
    int SetTxDiffCtrl(quint8 lane, int swing);
    /// -1 for a lane that doesn't exist.
    int GetTxDiffCtrl(quint8 lane) const { return lane < lanes.size() ? lanes[lane] : -1; }

    /// The register codes in binary digits, filled up with zeros to the width.
    QString GetTxDiffCtrlEncoded(quint8 lane, int width) const;
    QString TxDiffCtrlDefaultEncoded(int width) const { return Encoded(defaultSwing, width); }

    /// While both are off, their lanes don't matter.
    bool operator==(const AdvancedTransceiverSettings &other) const;

private:
    enum class Series { Seven, UltraScale, UltraScalePlus, Versal };
    struct SwingTable;
    static const SwingTable *FindTable(Series series, const QString &mgtType);
    QString Encoded(int swing, int width) const;

    bool enabled = false;
    Series series = Series::Seven;
    QString mgtType;
    const SwingTable *table = nullptr; // one of the fixed tables, or none
    int defaultSwing = 0;
    std::array<int, 4> lanes{};
};

class AdvancedTransceiverSettingsUpstream : public AdvancedTransceiverSettings
{
public:
    /// Whether the swing inputs of the debug core get a virtual I/O core while the settings are on.
    bool getInsertVio() const { return insertVio; }
    void setInsertVio(bool insert) { insertVio = insert; }

    bool operator==(const AdvancedTransceiverSettingsUpstream &other) const = default;

private:
    bool insertVio = false;
};
