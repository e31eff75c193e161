#pragma once

#include <QRegularExpression>
#include <QString>

/// What the files of a capture are called on the appliance, without their extensions.
inline QString CaptureBaseName(int captureUnit, int dataGroup)
{
    return QString("cu%1_dg%2").arg(captureUnit).arg(dataGroup);
}

/// In a project each capture has its time behind that. Without it, this is where people and scripts look for
/// the last one.
inline QString UsualName(QString capture)
{
    static const QRegularExpression time(R"((_cu\d+_dg\d+)_\d{17}(?=\.|$))");
    return capture.replace(time, R"(\1)");
}
inline QString OwnName(QString usual, const QString &time)
{
    const qsizetype dot = usual.lastIndexOf('.');
    return usual.insert(dot < 0 ? usual.size() : dot, '_' + time);
}
/// The base name that such a file had on the appliance. Empty for other files.
inline QString PlaceOf(const QString &capture)
{
    static const QRegularExpression place(R"(_(cu\d+_dg\d+)(_\d{17})?\.\w+$)");
    return place.match(capture).captured(1);
}
