#pragma once

#include <mutex>
#include <QHash>
#include <QString>

/// The texts of the appliance client's error codes. The client fills it; results look their codes up here, in
/// any thread.
class ZemErrCodesBase
{
public:
    static ZemErrCodesBase *GetInstance();

    void AddText(qint32 code, const QString &text)
    {
        const std::lock_guard lock(mutex);
        texts.insert(code, text);
    }
    QString Text(qint32 code, const QString &textWhenUnknown) const
    {
        const std::lock_guard lock(mutex);
        return texts.value(code, textWhenUnknown);
    }

private:
    mutable std::mutex mutex;
    QHash<qint32, QString> texts;
};
