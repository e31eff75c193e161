#include "debugging/capture/unit_captures.h"

#include "debugging/capture/unit_capture.h"

#include <algorithm>

std::shared_ptr<UnitCapture> UnitCaptures::At(int captureUnitIndex)
{
    std::shared_ptr<UnitCapture> &capture = all[captureUnitIndex];
    if (!capture) {
        capture = std::make_shared<UnitCapture>(*this, cfg, captureUnitIndex);
        connect(capture.get(), &UnitCapture::FilesReplaced, this, &UnitCaptures::FilesReplaced);
    }
    return capture;
}

QSet<int> UnitCaptures::RunningPlaces(const CaptureFilter &filter) const
{
    QSet<int> places;
    for (const auto &[place, capture] : all) {
        if (capture->IsRunning() && filter(capture->Target()))
            places += place;
    }
    return places;
}

bool UnitCaptures::AnyUnfetched(const CaptureFilter &filter) const
{
    return std::ranges::any_of(all, [&](const auto &entry) {
        return entry.second->IsUnfetched() && filter(entry.second->Target());
    });
}

void UnitCaptures::ForgetUnfetched(const CaptureFilter &filter)
{
    for (const auto &[place, capture] : all) {
        if (filter(capture->Target()))
            capture->ForgetUnfetched();
    }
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
