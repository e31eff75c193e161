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

QSet<int> UnitCaptures::RunningPlaces() const
{
    QSet<int> places;
    for (const auto &[place, capture] : all) {
        if (capture->IsRunning())
            places += place;
    }
    return places;
}

bool UnitCaptures::AnyUnfetched() const
{
    return std::ranges::any_of(all, [](const auto &entry) { return entry.second->IsUnfetched(); });
}

bool UnitCaptures::HasWorkIn(const QString &serialNr, quint32 logicalUnit) const
{
    return std::ranges::any_of(all, [&](const auto &entry) {
        const CaptureTarget target = entry.second->Target();
        return (entry.second->IsRunning() || entry.second->IsUnfetched()) &&
               target.getDeviceSerialNr() == serialNr && target.getLogicalUnit() == logicalUnit;
    });
}

void UnitCaptures::ForgetUnfetched()
{
    for (const auto &[place, capture] : all)
        capture->ForgetUnfetched();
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
