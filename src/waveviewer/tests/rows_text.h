#pragma once

#include "waveviewer/model/waves_cfg.h"

#include <algorithm>

/// The rows as text: "a -b- group(c d) bus[e f]", and folded ones with their insides in {}.
inline QString RowsText(const CfgObject &around)
{
    QStringList rows;
    for (const std::unique_ptr<CfgObject> &row : around.getChildren()) {
        QString text = row->getName();
        if (row->getObjectType() == CfgObject::Separator)
            text = "-" + text + "-";
        const bool isGroup = row->getObjectType() == CfgObject::Group;
        if (isGroup || row->HasChildren()) {
            const char *brackets = !row->getExpanded() ? "{}" : isGroup ? "()" : "[]";
            text += brackets[0] + RowsText(*row) + brackets[1];
        }
        rows.append(text);
    }
    return rows.join(' ');
}

/// The first wave of this name, also inside folded rows, or null.
inline WaveCfg *FindWave(const WavesCfg &cfg, const QString &name)
{
    const QList<WaveCfg *> waves = cfg.AllWaves();
    const auto found = std::ranges::find(waves, name, &WaveCfg::getName);
    return found == waves.end() ? nullptr : *found;
}

/// Everything that the user can see of the rows and of what is hidden.
inline QString LookText(const CfgObject &around, const QString &indent = {})
{
    QString text;
    for (const std::unique_ptr<CfgObject> &row : around.getChildren()) {
        text += indent + QStringLiteral("%1 '%2' %3 px, folded %4, %5")
                             .arg(int(row->getObjectType()))
                             .arg(row->getName())
                             .arg(row->getHeight())
                             .arg(!row->getExpanded())
                             .arg(row->getNameColor().name(QColor::HexArgb));
        if (const auto *wave = AsWave(row.get()))
            text += QStringLiteral(", signal %1 of %2 bits, radix %3, swapped %4, %5")
                        .arg(wave->getSignalId())
                        .arg(wave->getWidthInBits())
                        .arg(wave->getRadix())
                        .arg(wave->getSwappedBus())
                        .arg(wave->getWaveColor().name(QColor::HexArgb));
        text += '\n' + LookText(*row, indent + "  ");
    }
    return text;
}
