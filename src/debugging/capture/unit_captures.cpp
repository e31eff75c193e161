#include "debugging/capture/unit_captures.h"

#include "config/main_app_cfg_db.h"
#include "debugging/capture/unit_capture.h"

void UnitCaptures::SetProject(MainAppCfgDB *newProject)
{
    for (const auto &[unitId, capture] : std::exchange(all, {}))
        capture->LetGo();
    project = newProject;
}

std::shared_ptr<UnitCapture> UnitCaptures::Of(const CfgDBCaptureUnit &unit)
{
    for (const auto &[unitId, capture] : all) {
        if (capture->IsRunning() && capture->Place() == unit.Index() &&
            !project->CoreInsertion()->CaptureUnits()->CaptureUnitById(unitId))
            return capture;
    }
    std::shared_ptr<UnitCapture> &capture = all[unit.Id()];
    if (!capture) {
        capture = std::make_shared<UnitCapture>(project, unit.Id());
        connect(capture.get(), &UnitCapture::DeleteCapture, this, &UnitCaptures::DeleteCapture);
        connect(capture.get(), &UnitCapture::Log, this, &UnitCaptures::Log);
    }
    return capture;
}

std::shared_ptr<UnitCapture> UnitCaptures::At(int captureUnitIndex)
{
    // What runs may belong to a unit that has another place in the project by now, or none.
    for (const auto &[unitId, capture] : all) {
        if (capture->IsRunning() && capture->Place() == captureUnitIndex)
            return capture;
    }
    const CfgDBCaptureUnit *const unit =
        project ? project->CoreInsertion()->CaptureUnits()->CaptureUnitByIndex(captureUnitIndex) : nullptr;
    return unit ? Of(*unit) : nullptr;
}

QSet<int> UnitCaptures::RunningPlaces() const
{
    QSet<int> places;
    for (const auto &[unitId, capture] : all) {
        if (capture->IsRunning())
            places += capture->Place();
    }
    return places;
}

void UnitCaptures::EndLateOnes()
{
    for (const auto &[unitId, capture] : std::map(all)) // the project may go meanwhile
        capture->EndLateCapture();
}
