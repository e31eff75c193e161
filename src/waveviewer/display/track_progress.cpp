#include "waveviewer/display/track_progress.h"

#include "waveviewer/display/wave_panel.h"

#include <QTimer>

WavePanelTrackProgress::WavePanelTrackProgress(WavePanel *panel)
{
    QMetaObject::invokeMethod(panel, [panel, watched = std::weak_ptr(percent)] {
        auto *timer = new QTimer(panel);
        QObject::connect(timer, &QTimer::timeout, panel, [panel, timer, watched] {
            if (const std::shared_ptr<SdfIntf::Percent> now = watched.lock())
                emit panel->UpdateProgress(*now);
            else
                timer->deleteLater();
        });
        timer->start(std::chrono::milliseconds(100));
    });
}
