#pragma once

#include <QFileInfo>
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
/// The usual name is a link beside the capture, which the next one turns to itself.
inline QString BehindLink(const QString &path)
{
    const QFileInfo target(QFileInfo(path).symLinkTarget());
    return target.exists() && UsualName(target.fileName()) == QFileInfo(path).fileName() ? target.filePath()
                                                                                         : path;
}
inline QString OwnName(QString usual, const QString &time)
{
    const qsizetype dot = usual.lastIndexOf('.');
    return usual.insert(dot < 0 ? usual.size() : dot, '_' + time);
}
