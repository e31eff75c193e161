#include "config/link/advanced_transceiver_settings.h"

#include <QStringList>

struct AdvancedTransceiverSettings::SwingTable {
    Series series;
    QStringList mgtTypes;
    int defaultSwing;
    QList<int> swings; // by register code
};

const AdvancedTransceiverSettings::SwingTable *AdvancedTransceiverSettings::FindTable(Series series,
                                                                                      const QString &mgtType)
{
    // clang-format off
    static const SwingTable tables[] = {
        {Series::Seven, {"GTP"}, 959,
         {253, 316, 377, 439, 499, 561, 621, 682, 743, 799, 857, 909, 959, 1002, 1043, 1074}},
        {Series::Seven, {"GTH", "GTX"}, 924,
         {269, 336, 407, 474, 543, 609, 677, 741, 807, 866, 924, 973, 1018, 1056, 1092, 1119}},
        {Series::UltraScale, {"GTH"}, 950,
         {170, 250, 320, 390, 460, 530, 600, 660, 730, 780, 840, 900, 950, 1000, 1040, 1080}},
        {Series::UltraScale, {"GTY"}, 933,
         {191, 223, 254, 286, 315, 347, 378, 408, 439, 470, 499, 529, 556, 585, 613, 640,
          669, 695, 720, 744, 766, 788, 809, 828, 846, 863, 878, 892, 903, 914, 924, 933}},
        {Series::UltraScalePlus, {"GTH"}, 963,
         {134, 199, 265, 330, 396, 460, 523, 587, 647, 707, 765, 822, 873, 921, 963, 1000}},
        {Series::UltraScalePlus, {"GTY"}, 950,
         {390, 430, 450, 470, 490, 530, 550, 570, 590, 630, 650, 670, 690, 730, 740, 760,
          780, 820, 840, 850, 870, 900, 920, 930, 950, 970, 980, 990, 1000, 1020, 1030, 1040}},
        {Series::Versal, {"GTY", "GTYP", "GTM"}, 780,
         {223, 246, 269, 291, 314, 338, 361, 384, 408, 431, 455, 478, 502, 528, 552, 574,
          597, 622, 644, 667, 691, 716, 732, 756, 780, 804, 827, 851, 873, 895, 918, 938}},
    };
    // clang-format on
    for (const SwingTable &table : tables) {
        if (table.series == series && table.mgtTypes.contains(mgtType))
            return &table;
    }
    return nullptr;
}

void AdvancedTransceiverSettings::SelectUltraScaleAndMgt(bool ultraScale, bool ultraScalePlus, bool versal,
                                                         const QString &newType)
{
    const Series newSeries = versal           ? Series::Versal
                             : ultraScalePlus ? Series::UltraScalePlus
                             : ultraScale     ? Series::UltraScale
                                              : Series::Seven;
    if (newSeries == series && newType == mgtType)
        return;
    series = newSeries;
    mgtType = newType;
    table = FindTable(series, mgtType);
    if (table)
        defaultSwing = table->defaultSwing;
    lanes.fill(defaultSwing);
}

void AdvancedTransceiverSettings::SetEnable(bool enable)
{
    enabled = enable;
    if (!enabled)
        lanes.fill(defaultSwing);
}

QList<int> AdvancedTransceiverSettings::GetTxDiffCtrlValues() const
{
    return table ? table->swings : QList<int>();
}

int AdvancedTransceiverSettings::SetTxDiffCtrl(quint8 lane, int swing)
{
    if (!GetTxDiffCtrlValues().contains(swing))
        return -1;
    if (lane >= lanes.size())
        return -2;
    lanes[lane] = swing;
    return 0;
}

QString AdvancedTransceiverSettings::GetTxDiffCtrlEncoded(quint8 lane, int width) const
{
    return lane < lanes.size() ? Encoded(lanes[lane], width) : QString();
}

QString AdvancedTransceiverSettings::Encoded(int swing, int width) const
{
    return QString::number(GetTxDiffCtrlValues().indexOf(swing), 2).rightJustified(width, '0');
}

bool AdvancedTransceiverSettings::operator==(const AdvancedTransceiverSettings &other) const
{
    return enabled == other.enabled &&
           (!enabled || (table == other.table && defaultSwing == other.defaultSwing && lanes == other.lanes));
}
