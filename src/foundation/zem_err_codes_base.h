#pragma once

#include <QHash>
#include <QString>

/// The texts of the appliance client's error codes. The client fills it; results look their codes up here.
class ZemErrCodesBase
{
public:
    static ZemErrCodesBase *GetInstance();

    void AddText(qint32 code, const QString &text) { texts.insert(code, text); }
    QString Text(qint32 code, const QString &textWhenUnknown) const
    {
        return texts.value(code, textWhenUnknown);
    }

private:
    QHash<qint32, QString> texts;
};
