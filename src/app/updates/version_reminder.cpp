#include "app/updates/version_reminder.h"

#include "foundation/settings/app_persistent_settings.h"

#include <iterator>
#include <QDateTime>

static constexpr char lastKey[] = "Version/Reminder/Last";
static constexpr char intervalKey[] = "Version/Reminder/Interval";
static constexpr char timeFormat[] = "dd MMM yyyy - hh:mm:ss";

bool VersionReminder::ShowReminder() { return ShowReminder(QDateTime::currentDateTime()); }

bool VersionReminder::ShowReminder(const QDateTime &now)
{
    const QString stored = AppPersistentSettings().value(lastKey).toString();
    const QDateTime last = QDateTime::fromString(stored, timeFormat);
    const unsigned int interval = getInterval();
    // A time still to come was stored by a clock that went wrong.
    if (!last.isValid() || last > now || interval >= std::size(reminderIntervals))
        return true;
    const auto &[name, days, seconds] = reminderIntervals[interval];
    return last.daysTo(now) >= days && last.secsTo(now) >= seconds;
}

unsigned int VersionReminder::getInterval() { return AppPersistentSettings().value(intervalKey, 3).toUInt(); }

void VersionReminder::setInterval(unsigned int interval)
{
    AppPersistentSettings().setValue(intervalKey, interval);
}

void VersionReminder::UpdateTime()
{
    AppPersistentSettings().setValue(lastKey, QDateTime::currentDateTime().toString(timeFormat));
}
