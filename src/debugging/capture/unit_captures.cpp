#include "debugging/capture/unit_captures.h"

#include "debugging/capture/unit_capture.h"

std::shared_ptr<UnitCapture> UnitCaptures::At(int captureUnitIndex)
{
    std::shared_ptr<UnitCapture> &capture = all[captureUnitIndex];
    if (!capture) {
        capture = std::make_shared<UnitCapture>(*this, cfg, captureUnitIndex);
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

void UnitCaptures::LetGo()
{
    for (const auto &[place, capture] : std::exchange(all, {}))
        capture->LetGo();
}
