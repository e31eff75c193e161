/*
 * Produces the four files of a capture: raw samples, their description, the times of the captures
 * and the database encoded from them. They are made in a temporary folder inside the output
 * folder, and config points there from the constructor on. WriteRawFiles comes first, then Encode,
 * and PutInPlace last, which moves the results out by renaming. Lose deletes the files from both
 * folders, and RemoveAbandoned clears away temporary folders whose process no longer runs.
 */
#include "zpserver/capture/capture_files.h"

#include "foundation/files/replace_file.h"
#include "rawcapture/encode_raw_samples.h"
#include "rawcapture/raw_data_info.h"
#include "rawcapture/raw_signals.h"
#include "zpserver/refusal.h"

#include <csignal>
#include <cstdio>
#include <QCoreApplication>
#include <QDirIterator>
#include <QtEndian>
#include <QXmlStreamWriter>

namespace
{
// With the process that writes there: servers on several addresses may share one folder.
constexpr char unfinishedName[] = ".unfinished-%1-%2";

ZemRes NotWritten(QFile &file)
{
    return Refusal(QString("Failed to write file %1: %2.").arg(QFileInfo(file).fileName(), WriteError(file)));
}
} // namespace

// The folder is called, for example, ".unfinished-4711-Ab3dEf": the process id, then letters that
// are filled in to make the name unique. Being inside the output folder, it normally shares its
// file system, which std::rename needs.
CaptureFiles::CaptureFiles(const CaptureDocument &document, quint64 nrOfCaptures, const QString &outputFolder)
    : pattern(document.pattern), outputFolder(outputFolder),
      unfinished(outputFolder + '/' +
                 QString(unfinishedName).arg(QCoreApplication::applicationPid()).arg("XXXXXX")),
      config(document.config)
{
    // The number given here replaces the one in the document, for the description, the samples and
    // the encoder.
    config.setNrOfCaptures(nrOfCaptures);
    config.setSamplesFile(unfinished.path() + '/' + config.getSamplesFile());
}

void CaptureFiles::RemoveAbandoned(const QString &folder)
{
    // The names start with a dot, so the folders are found only with QDir::Hidden.
    QDirIterator found(folder, {QString(unfinishedName).arg("*", "*")},
                       QDir::Dirs | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (found.hasNext()) {
        QDir abandoned(found.next());
        // The part between the hyphens, 4711 in ".unfinished-4711-Ab3dEf", or 0 if it is no
        // number. The check for 0 matters, because kill would take it for the caller's own process
        // group.
        const pid_t writer = found.fileName().section('-', 1, 1).toInt();
        // Signal 0 sends nothing and only asks whether the process exists. Other errors, such as
        // EPERM for another user's process, mean that it may be running, and the folder stays.
        if (writer > 0 && kill(writer, 0) != 0 && errno == ESRCH)
            abandoned.removeRecursively();
    }
}

/// Raw samples, their description, their times, database.
QStringList CaptureFiles::Names() const
{
    const QFileInfo database(config.getSamplesFile());
    // Drops only the last suffix, so "a.b.db" gives "a.b". WriteRawFiles picks names from the list
    // by index, so its order must stay.
    const QString name = database.completeBaseName();
    return {name + ".rawd", name + ".rawi", name + ".rawt", database.fileName()};
}

QByteArray CaptureFiles::Description() const
{
    QByteArray text;
    QXmlStreamWriter xml(&text);
    xml.setAutoFormatting(true);
    xml.writeStartDocument();
    xml.writeStartElement("RawDataInfo");
    xml.writeAttribute("Uuid", RawDataInfo::formatId);
    xml.writeStartElement("Signals");
    // No offsets are written, so the order alone tells where a signal lies in a sample.
    for (const CaptureConfigVantel::Signal &signal : SignalsInSampleOrder(config)) {
        xml.writeEmptyElement("Signal");
        xml.writeAttribute("Name", signal.name);
        xml.writeAttribute("Width", QString::number(signal.width));
    }
    xml.writeEndElement();
    xml.writeEmptyElement("Capture");
    const std::pair<const char *, quint64> numbers[] = {
        {"NrOfCaptures", config.getNrOfCaptures()},
        {"SamplesPerCapture", config.getSamplesPerCapture()},
        {"TriggerPosition", config.getTriggerPosition()},
        {"SignalPadding", config.getDataPadding()},
        {"SamplingFrequency", config.getSamplingFrequency()},
        {"CrossTriggerFrequency", config.getCrossTriggeringFrequency()},
        {"TriggerLatency", config.getTriggeringLatency()},
    };
    for (const auto &[name, number] : numbers)
        xml.writeAttribute(name, QString::number(number));
    // Also closes RawDataInfo, which is still open.
    xml.writeEndDocument();
    return text;
}

// When progress returns false, the loop ends early and the result is no error; the caller has to
// remember that it stopped.
ZemRes CaptureFiles::WriteRawFiles(Sampler &sampler, const Progress &progress)
{
    if (!unfinished.isValid())
        return Refusal(QString("Failed to write to the output folder: %1.").arg(unfinished.errorString()));
    // Unbuffered, so that a failed write shows at once in the number of bytes returned. The times
    // keep their buffer, as they come in pieces of 8 bytes.
    constexpr auto mode = QIODevice::WriteOnly | QIODevice::Unbuffered;
    QFile description(unfinished.filePath(Names()[1]));
    if (const QByteArray text = Description();
        !description.open(mode) || description.write(text) != text.size())
        return NotWritten(description);
    QFile raw(config.getRawSamplesFile());
    if (!raw.open(mode))
        return NotWritten(raw);
    QFile times(unfinished.filePath(Names()[2])); // the cycle of each capture's first sample
    if (!times.open(QIODevice::WriteOnly))
        return NotWritten(times);

    // The width is in bytes and the block in 16-bit words. Samples of 3 words give 65536 / 3 =
    // 21845 rows a block; the widest that CaptureDocument::Read names, 524288 bits or 32768 words,
    // still give 2.
    const quint32 words = *RawSampleWidth(config) / 2;
    const quint64 rowsPerBlock = 65536 / words;
    std::vector<quint16> block(rowsPerBlock * words);
    const quint64 total = config.getNrOfCaptures() * config.getSamplesPerCapture();
    const Pattern source = pattern;
    sampler.Rewind();
    // Lives outside the loop, as a capture may go on over several blocks. It is 0 just before the
    // first sample of each capture, which is when a time is written: three captures make 24 bytes.
    quint64 leftOfCapture = 0;
    // Without samples the first test fails, so the division by total isn't reached.
    for (quint64 done = 0; done < total && progress(int(100 * done / total)); done += rowsPerBlock) {
        quint16 *next = block.data();
        for (quint64 rows = std::min(rowsPerBlock, total - done); rows > 0; --rows) {
            const quint64 cycle = sampler.Next();
            if (leftOfCapture == 0) {
                const quint64 time = qToLittleEndian(cycle);
                times.write(reinterpret_cast<const char *>(&time), sizeof time);
                leftOfCapture = config.getSamplesPerCapture();
            }
            --leftOfCapture;
            for (quint32 word = 0; word < words; ++word)
                *next++ = qToLittleEndian(source.Word(cycle, word));
        }
        // In bytes, and only for the rows filled in, as the last block may be shorter.
        const qint64 length = 2 * (next - block.data());
        if (raw.write(reinterpret_cast<const char *>(block.data()), length) != length)
            return NotWritten(raw);
    }
    // Writes what is still in the buffer, so that a failure to do so is reported.
    return times.flush() ? ZemRes() : NotWritten(times);
}

ZemRes CaptureFiles::Encode(const Progress &progress)
{
    EncodeRawSamples encoder;
    // Progress can't stop the encoder by its return value, so a false is turned into a request to
    // abort. The captured references are good for as long as the encoder lives, which is within
    // this call.
    QObject::connect(&encoder, &EncodeRawSamples::ProgressChanged, [&](int percent) {
        if (!progress(percent))
            encoder.RequestAbort();
    });
    const ZemRes result = encoder.Encode(pattern.unit, &config);
    QFile database(encoder.TemporaryFile());
    // The rename is tried only after a run that neither failed nor was aborted. An aborted run
    // returns the encoder's own result.
    if (result.HasError() || encoder.getAborted() || database.rename(config.getSamplesFile()))
        return result;
    return NotWritten(database);
}

ZemRes CaptureFiles::PutInPlace()
{
    for (const QString &name : Names()) {
        const QString made = unfinished.filePath(name);
        const QString target = outputFolder + '/' + name;
        // A file that wasn't made this time also goes from the output folder, so that no old one
        // is left beside the new ones.
        if (!QFile::exists(made))
            QFile::remove(target);
        else if (std::rename(QFile::encodeName(made), QFile::encodeName(target)) != 0)
            return Refusal(QString("Failed to replace file %1.").arg(name));
    }
    return {};
}

void CaptureFiles::Lose()
{
    // Files that don't exist are passed over, so this works at any stage, before or after
    // PutInPlace.
    for (const QString &name : Names()) {
        QFile::remove(unfinished.filePath(name));
        QFile::remove(outputFolder + '/' + name);
    }
}
