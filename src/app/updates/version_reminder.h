#pragma once

class QDateTime;

/// How often the user wants to hear of the same newer release.
class VersionReminder
{
public:
    /// Whether it is time to mention it again.
    static bool ShowReminder();
    static bool ShowReminder(const QDateTime &now);

    /// The index in reminderIntervals.
    static unsigned int getInterval();
    static void setInterval(unsigned int interval);

    /// The user has just been told.
    static void UpdateTime();
};

struct ReminderInterval {
    const char *name;
    int days;
    int seconds;
};

inline constexpr ReminderInterval reminderIntervals[] = {
    {"always", 0, 0}, {"1 hour", 0, 7200}, {"1 day", 1, 0}, {"1 week", 7, 0}, {"1 month", 30, 0},
};
