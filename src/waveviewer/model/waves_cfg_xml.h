#pragma once

#include "waveviewer/model/cfg_row.h"
#include "waveviewer/model/sdf_action.h"

#include <optional>

/// What the waves configuration file holds.
struct WavesCfgContent {
    bool shortSignalNames = false;
    // The range last shown; a last sample of 0 stands for the end.
    quint64 firstSample = 0;
    quint64 lastSample = 0;
    QString viewerUnit;

    QList<SdfAction> actions;
    StoredRows rows;
    StoredRows hiddenWaves;
    QString captor = {}; // see SdfIntf::Captor()
};

/// An XML document of the type SdbCfg. Bus edits whose results nobody shows or needs are left out.
QByteArray WavesCfgToXml(const WavesCfgContent &content);

/// Nothing when the document is broken. What it doesn't know it skips, and what is missing has its default.
std::optional<WavesCfgContent> WavesCfgFromXml(const QByteArray &document);
