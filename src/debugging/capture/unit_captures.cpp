#include "debugging/capture/unit_captures.h"

#include "debugging/capture/unit_capture.h"

void UnitCaptures::SetProject(MainAppCfgDB *newProject)
{
    for (const auto &[place, capture] : std::exchange(all, {}))
        capture->LetGo();
    project = newProject;
}

std::shared_ptr<UnitCapture> UnitCaptures::At(int captureUnitIndex)
{
    if (!project)
        return nullptr;
    std::shared_ptr<UnitCapture> &capture = all[captureUnitIndex];
    if (!capture) {
        capture = std::make_shared<UnitCapture>(project, captureUnitIndex);
        connect(capture.get(), &UnitCapture::DeleteCapture, this, &UnitCaptures::DeleteCapture);
        connect(capture.get(), &UnitCapture::Log, this, &UnitCaptures::Log);
        connect(capture.get(), &UnitCapture::FilesReplaced, this, &UnitCaptures::FilesReplaced);
    }
    return capture;
}

QSet<int> UnitCaptures::RunningPlaces() const
{
    QSet<int> places;
    for (const auto &[place, capture] : all) {
        if (capture->IsRunning())
            places += place;
    }
    return places;
}

void UnitCaptures::EndLateOnes()
{
    for (const auto &[place, capture] : std::map(all)) // the project may go meanwhile
        capture->EndLateCapture();
}
