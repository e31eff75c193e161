#pragma once

#include "debugging/page/design_debugging.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/wave_viewer_widget.h"
#include "foundation/tests/standins/test_files.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/shell/korvan.h"

#include <QFile>

/// Of the selected capture unit.
inline WavePanel &ShownWaves(DesignDebugging &page)
{
    return *page.GetCaptureUnit()->WaveViewer()->Viewer()->GetWavePanel();
}

/// Of the database that the viewer shows, in hexadecimal. Empty while it shows none.
inline QString ShownSample(WavePanel &waves, const QString &signal, quint64 sample)
{
    const std::lock_guard lock(waves.getRefreshMutex());
    const SdfFile *source = waves.GetSdfIntf()->Source();
    SignalDataBaseDecoder decoder;
    if (waves.SdfFileName().isEmpty() || decoder.Open(source) != 0)
        return {};
    for (const SignalInfo *info : decoder.GetSignalInfoList()) {
        if (info->getName() == signal)
            return decoder.FindSignalValue({info->getId(), sample, 0})->toStr(ValueCurrent, RadixHex);
    }
    return {};
}
