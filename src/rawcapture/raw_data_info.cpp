#include "rawcapture/raw_data_info.h"

#include "capturetypes/zem_err_codes.h"
#include "foundation/text/xml_element.h"

#include <QFile>
#include <QUuid>

ZemRes RawDataInfo::ReadFile(const QString &fileName)
{
    Clear();
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return ZemErrCodes::Failure(ZemErrCodes::RawInfoRead);

    QString problem;
    const XmlElement root = XmlElement::Root(file.readAll(), &problem);
    if (!problem.isEmpty())
        return ZemErrCodes::PlainFailure(ZemErrCodes::RawInfoRead, "Raw data info file error:\n\n" + problem);
    if (QUuid::fromString(root.Attribute("Uuid")) != QUuid(formatId))
        return ZemErrCodes::Failure(ZemErrCodes::RawInfoInvalid);
    for (const XmlElement &part : root.Children()) {
        if (part.Name() == "Signals")
            ReadSignals(part);
        else if (part.Name() == "Capture")
            ReadCapture(part);
    }
    return {};
}

void RawDataInfo::ReadSignals(const XmlElement &list)
{
    for (const XmlElement &signal : list.Children())
        if (signal.Name() == "Signal")
            signalList.append({signal.Attribute("Name"), signal.Attribute("Width").toUInt(), false});
}

void RawDataInfo::ReadCapture(const XmlElement &capture)
{
    nrOfCaptures = capture.Attribute("NrOfCaptures").toULongLong();
    samplesPerCapture = capture.Attribute("SamplesPerCapture").toULongLong();
    triggerPosition = capture.Attribute("TriggerPosition").toULongLong();
    signalPadding = capture.Attribute("SignalPadding").toULongLong();
    samplingFrequency = capture.Attribute("SamplingFrequency").toULongLong();
    crossTriggerFrequency = capture.Attribute("CrossTriggerFrequency").toULongLong();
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
