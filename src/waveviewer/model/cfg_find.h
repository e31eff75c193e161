#pragma once

#include <QMutex>
#include <QStringList>

/// What the find dialogs were last asked, while the program runs. In any thread.
class CfgFind
{
public:
    struct FindSignalCfg {
        QStringList names; // searched so far, the newest first
        bool matchWholeWord = false;
        bool matchCase = true;
        bool wrapAround = true;
    };
    struct FindValueCfg {
        QString value;
        bool matchWholeWord = true;
    };

    FindSignalCfg FindSignal() const { return Get(findSignal); }
    void SetFindSignal(const FindSignalCfg &value) { Set(findSignal, value); }
    FindValueCfg FindValue() const { return Get(findValue); }
    void SetFindValue(const FindValueCfg &value) { Set(findValue, value); }

private:
    template <typename T>
    T Get(const T &member) const
    {
        const QMutexLocker lock(&mutex);
        return member;
    }
    template <typename T>
    void Set(T &member, const T &value)
    {
        const QMutexLocker lock(&mutex);
        member = value;
    }

    mutable QMutex mutex;
    FindSignalCfg findSignal;
    FindValueCfg findValue;
};
