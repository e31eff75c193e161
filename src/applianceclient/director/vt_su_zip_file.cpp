#include "applianceclient/director/vt_su_zip_file.h"

#include "capturetypes/zem_err_codes.h"
#include "foundation/files/zip_archive.h"
#include "foundation/text/xml_element.h"

#include <QFile>

namespace
{

constexpr char packageFormat[] = "4b3bb829-802d-4248-8343-4945deb7faf2";
constexpr char indexEntry[] = "index.xml";

} // namespace

ZemRes VtSuZipFile::Decode(const QString &fileName)
{
    *this = {};
    const auto failure = [&](ZemErrCodes::Code code, const QString &text) {
        return ZemErrCodes::PlainFailure(code, text.arg(fileName));
    };
    QFile file(fileName);
    if (!file.exists())
        return failure(ZemErrCodes::UpdateFileMissing, QObject::tr("System update file \"%1\" not found."));
    if (!file.open(QIODevice::ReadOnly))
        return failure(ZemErrCodes::UpdateFileUnreadable,
                       QObject::tr("System update file \"%1\" is not readable."));

    QString problem;
    const XmlElement root =
        XmlElement::Root(ZipArchive(fileName).Read(indexEntry).value_or(QByteArray()), &problem);
    if (!problem.isEmpty())
        return failure(ZemErrCodes::UpdateFileUnreadable,
                       QObject::tr("System update file \"%1\" is corrupted."));
    if (root.Attribute("Id") != packageFormat)
        return failure(ZemErrCodes::UpdateFileUnreadable,
                       QObject::tr("File \"%1\" is not a valid system update file."));
    version = root.Attribute("Version");
    type = root.Attribute("Type");
    info = root.Attribute("Info");
    return {};
}
