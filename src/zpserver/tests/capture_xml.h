#pragma once

#include <QString>

/// A capture configuration document, put together from the parts that a test cares about.
struct CaptureXml {
    static QString Signal(int offset, const QString &value, int operation = 0, const QString &value2 = {})
    {
        return QString(
                   R"(<Signal name="s" enable="1" offset="%1" width="%2" operation="%3" value1="%4" value2="%5"/>)")
            .arg(offset)
            .arg(value.size())
            .arg(operation)
            .arg(value, value2);
    }
    static QString Equation(const QString &all, const QString &any = {},
                            const QString &output = R"(enableAndInput="1")")
    {
        return QString("<AndEquation>%1</AndEquation><OrEquation>%2</OrEquation><OutputEquation %3/>")
            .arg(all, any, output);
    }

    QString trigger = Equation({});
    QString qualification = {}; // with one, the unit has storage qualification
    QString counters = {};      // attributes of TriggerAndQualification
    quint64 position = 2;
    quint64 size = 32;
    quint64 captures = 1;
    int unit = 0;
    int dataGroup = 0;
    int probes = 32;
    bool streaming = false;

    QByteArray Text() const
    {
        return QString(R"(<CaptureCfg id="f569471c-7a85-11eb-9439-0242ac130002">
            <CaptureUnitConfig index="%1" fifoDepth="1024" nrOfProbes="%2" storageQualification="%3">
            <DataGroupSettings index="%4"><TriggerSettings><TriggerEquation>%5</TriggerEquation>
            <QualificationEquation>%6</QualificationEquation></TriggerSettings></DataGroupSettings>
            <CaptureControlSettings><Data transferMode="%7" nrOfCaptures="%8" samplesPerCapture="%9"/>
            <TriggerAndQualification triggerPosition="%10" %11/></CaptureControlSettings>
            </CaptureUnitConfig></CaptureCfg>)")
            .arg(unit)
            .arg(probes)
            .arg(int(!qualification.isEmpty()))
            .arg(dataGroup)
            .arg(trigger, qualification)
            .arg(streaming ? 2 : 1)
            .arg(captures)
            .arg(size)
            .arg(position)
            .arg(counters)
            .toUtf8();
    }
};
