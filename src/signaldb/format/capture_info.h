#pragma once

#include <optional>
#include <QList>

class QIODevice;

/// A counter that stopped counting when it was full.
template <typename T>
struct CaptureCounter {
    bool overflow = false;
    T counter = 0;
};
using CiTimeStamp = CaptureCounter<quint64>;
using CiLostTriggers = CaptureCounter<quint32>;

/// What is known of one capture of a file.
struct CiListItem {
    std::optional<CiTimeStamp> timeStamp;
    std::optional<CiLostTriggers> lostTriggers;
};
using CiList = QList<CiListItem>;

/// Writes the record of a file's captures.
class RuvirCaptureInfo
{
public:
    /// The list stays with the caller.
    void setItems(const CiList *list) { items = list; }

    /// 0, or -1 without a list or when not all was written.
    int WriteToFile(QIODevice *file) const;

private:
    const CiList *items = nullptr;
};
