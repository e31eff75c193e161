/*
 * Reads a device database from loose files or from one packed archive, whichever the constructor
 * finds, and turns the XML into families or pins. Read handles the index and hands each part a
 * shared pointer to this reader; ReadFpgaFile fetches the pins of one part later. Both parse into
 * a local result and pass it on only when the whole file was well-formed, so a failure leaves the
 * caller's data as it was.
 */
#include "fpga/catalogue/xml_reader.h"

#include "foundation/logging/user_feedback.h"
#include "fpga/catalogue/fpga_family.h"

#include <algorithm>
#include <QDir>
#include <QXmlStreamReader>

namespace
{

ZemRes Failure(XmlReader::ErrorCode code, const QString &path, const QString &reason)
{
    ZemRes result;
    result.AddErr(int(code), QString("The device database file \"%1\" can't be read: %2.").arg(path, reason),
                  ZemResErr::Error, false, false);
    return result;
}

/// Of parts whose names begin otherwise, the GTM pins are left out.
bool HasGtmPins(const QString &partName)
{
    static constexpr const char *beginnings[] = {"xcv", "xqvc", "xqrvc", "xave", "xqvp", "xqvm"};
    return std::any_of(std::begin(beginnings), std::end(beginnings),
                       [&](const char *beginning) { return partName.startsWith(QLatin1String(beginning)); });
}

/// The file counts only as a whole: what follows the database's own elements must be well-formed too.
bool ReadToEnd(QXmlStreamReader &xml)
{
    // atEnd is also true after an error, so the loop ends there.
    while (!xml.atEnd())
        xml.readNext();
    return !xml.hasError();
}

} // namespace

// For "x/FpgaDb/FpgaDb.xml" the folder is "x/FpgaDb/" and the archive "x/Fpga.db". The class has
// to declare folder before indexName, since its length cuts the name out; without a slash it is
// empty.
XmlReader::XmlReader(const QString &indexFile)
    : folder(indexFile.left(indexFile.lastIndexOf(u'/') + 1)), indexName(indexFile.mid(folder.size()))
{
    QDir above(folder.isEmpty() ? QString(".") : folder);
    if (above.cdUp() && above.exists("Fpga.db")) {
        archivePath = above.filePath("Fpga.db");
        archive.emplace(archivePath);
    }
}

ZemRes XmlReader::Read(std::vector<std::unique_ptr<FpgaFamily>> &families) const
{
    QByteArray bytes;
    if (ZemRes read = ReadBytes(indexName, bytes); read.HasError())
        return read;

    std::vector<std::unique_ptr<FpgaFamily>> found;
    QXmlStreamReader xml(bytes);
    // Enters the root element, whatever its name.
    xml.readNextStartElement();
    while (xml.readNextStartElement()) {
        const QString name = xml.attributes().value("Name").toString();
        if (name.contains("Spartan-7")) {
            // Without this the loop would go on into the family's parts and take them for
            // families.
            xml.skipCurrentElement();
            continue;
        }
        found.push_back(std::make_unique<FpgaFamily>(name));
        while (xml.readNextStartElement()) {
            const QXmlStreamAttributes part = xml.attributes();
            // shared_from_this throws unless a shared_ptr already owns the reader.
            found.back()->AddFpga(
                std::make_unique<Fpga>(Fpga::Names{.device = part.value("Device").toString(),
                                                   .package = part.value("Package").toString(),
                                                   .speedGrade = part.value("SpeedGrade").toString(),
                                                   .tileType = part.value("TileType").toString(),
                                                   .part = part.value("Part").toString()},
                                       shared_from_this()));
            // Moves to the end of the part. Otherwise the next call would meet that end and take
            // it for the end of the family.
            xml.skipCurrentElement();
        }
    }
    if (!ReadToEnd(xml))
        return Failure(NotWellFormed, PathOf(indexName), xml.errorString());

    // Appends, so families already in the caller's list stay.
    std::move(found.begin(), found.end(), std::back_inserter(families));
    return {};
}

ZemRes XmlReader::ReadFpgaFile(const QString &partName, FpgaPinList &pins) const
{
    const QString fileName = partName + ".xml";
    QByteArray bytes;
    if (ZemRes read = ReadBytes(fileName, bytes); read.HasError())
        return read;

    const bool withGtm = HasGtmPins(partName);
    FpgaPinList found;
    QXmlStreamReader xml(bytes);
    xml.readNextStartElement();
    // The skip stands in the loop head so that a continue goes through it too.
    for (; xml.readNextStartElement(); xml.skipCurrentElement()) {
        const QXmlStreamAttributes pin = xml.attributes();
        if (!withGtm && pin.value("Name").startsWith(QLatin1String("GTM_")))
            continue;

        FpgaPin::Names names{.location = pin.value("Location").toString(),
                             .name = pin.value("Name").toString(),
                             .bank = pin.value("Bank").toString(),
                             .slr = pin.value("SLR").toString(),
                             .ioType = pin.value("IoType").toString()};
        // The presence of the attribute decides, not its value. toInt turns an empty, missing or
        // too large number into 0.
        if (pin.hasAttribute("MgtPinType")) {
            const FpgaPinMgt::Role role{.type = pin.value("MgtPinType").toInt(),
                                        .index = pin.value("MgtPinIndex").toInt(),
                                        .polarity = pin.value("Polarity").toInt()};
            found.AddPin(std::make_unique<FpgaPinMgt>(std::move(names), role));
        } else {
            found.AddPin(std::make_unique<FpgaPin>(std::move(names)));
        }
    }
    if (!ReadToEnd(xml))
        return Failure(NotWellFormed, PathOf(fileName), xml.errorString());

    // The list's own pointers to its pins survive the move, because the pin objects stay where
    // they are.
    pins = std::move(found);
    return {};
}

void XmlReader::Log(ZemRes &failure)
{
    ReportErrors(failure, [](const QString &text, LogMessage::Type type, bool) {
        emit UserFeedback::GetInstance()->ShowLogMessage(text, type);
    });
}

ZemRes XmlReader::ReadBytes(const QString &fileName, QByteArray &bytes) const
{
    if (!archive) {
        QFile file(PathOf(fileName));
        if (!file.open(QIODevice::ReadOnly))
            return Failure(NotRead, file.fileName(), file.errorString());
        bytes = file.readAll();
        return {};
    }

    // A missing entry and an empty one both count as not read, and the folder isn't tried instead.
    bytes = archive->Read(fileName).value_or(QByteArray());
    if (bytes.isEmpty())
        return Failure(NotRead, archivePath, QString("it holds no \"%1\"").arg(fileName));
    return {};
}

QString XmlReader::PathOf(const QString &fileName) const
{
    // With an archive this is only a name for messages, such as "x/Fpga.db/FpgaDb.xml".
    return archivePath.isEmpty() ? folder + fileName : archivePath + '/' + fileName;
}
