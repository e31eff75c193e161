#include "rawcapture/raw_data_info.h"

#include "capturetypes/zem_err_codes.h"

#include <QDomDocument>
#include <QFile>
#include <QUuid>

ZemRes RawDataInfo::ReadFile(const QString &fileName)
{
    Clear();
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return ZemErrCodes::Failure(ZemErrCodes::RawInfoRead);

    QDomDocument document;
    QString fault;
    int line = 0;
    int column = 0;
    if (!document.setContent(&file, &fault, &line, &column))
        return ZemErrCodes::PlainFailure(
            ZemErrCodes::RawInfoRead, QString("Raw data info file error:\n\n%1\n\nLine : %2\nColumn : %3\n")
                                          .arg(fault, QString::number(line), QString::number(column)));

    const QDomElement root = document.documentElement();
    if (QUuid::fromString(root.attribute("Uuid")) != QUuid(formatId))
        return ZemErrCodes::Failure(ZemErrCodes::RawInfoInvalid);
    for (QDomElement part = root.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        if (part.tagName() == "Signals")
            ReadSignals(part);
        else if (part.tagName() == "Capture")
            ReadCapture(part);
    }
    return {};
}

void RawDataInfo::ReadSignals(const QDomElement &list)
{
    for (QDomElement signal = list.firstChildElement("Signal"); !signal.isNull();
         signal = signal.nextSiblingElement("Signal"))
        signalList.append({signal.attribute("Name"), signal.attribute("Width").toUInt(), false});
}

void RawDataInfo::ReadCapture(const QDomElement &capture)
{
    nrOfCaptures = capture.attribute("NrOfCaptures").toULongLong();
    samplesPerCapture = capture.attribute("SamplesPerCapture").toULongLong();
    triggerPosition = capture.attribute("TriggerPosition").toULongLong();
    signalPadding = capture.attribute("SignalPadding").toULongLong();
    samplingFrequency = capture.attribute("SamplingFrequency").toULongLong();
    crossTriggerFrequency = capture.attribute("CrossTriggerFrequency").toULongLong();
}

CaptureConfigVantel RawDataInfo::MakeVantelConfig(const QString &samplesFile) const
{
    CaptureConfigVantel config;
    config.setSamplesFile(samplesFile);
    for (const CaptureConfigVantel::Signal &signal : signalList)
        config.AddSignal(signal);
    config.setNrOfCaptures(nrOfCaptures);
    config.setSamplesPerCapture(samplesPerCapture);
    config.setTriggerPosition(qint64(triggerPosition));
    // Cut off, too large a number could pass for a small one.
    config.setDataPadding(quint32(std::min<quint64>(signalPadding, ~0U)));
    config.setSamplingFrequency(samplingFrequency);
    config.setCrossTriggeringFrequency(crossTriggerFrequency);
    return config;
}
