#pragma once

#include "waveviewer/model/sdf_intf.h"

class WavePanel;

/// Sends the progress of a piece of work to the panel ten times a second, from its making to its end. In any
/// thread.
class WavePanelTrackProgress
{
public:
    explicit WavePanelTrackProgress(WavePanel *panel);

    /// Where the work notes how far it is.
    SdfIntf::Percent *Percent() { return percent.get(); }

private:
    std::shared_ptr<SdfIntf::Percent> percent = std::make_shared<SdfIntf::Percent>(qint8(0));
};
