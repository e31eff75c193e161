#pragma once

#include "foundation/files/zip_archive.h"
#include "foundation/results/zem_res.h"

#include <memory>
#include <vector>

class FpgaFamily;
class FpgaPinList;

/// Reads the files of a device database: an index of all families and parts, and the pins of each part in a
/// file of its own. They lie in a folder or, packed, in the archive "Fpga.db" beside that folder, which goes
/// first.
class XmlReader : public std::enable_shared_from_this<XmlReader>
{
public:
    enum ErrorCode : quint32 { NotRead = 0x80120001, NotWellFormed = 0x80120002 };

    explicit XmlReader(const QString &indexFile);

    /// The families in the order of the index. Their parts read their pins through this reader later.
    ZemRes Read(std::vector<std::unique_ptr<FpgaFamily>> &families) const;
    ZemRes ReadFpgaFile(const QString &partName, FpgaPinList &pins) const;

    /// Puts into the program's log why a file wasn't read. Silent when it was.
    static void Log(ZemRes &failure);

private:
    ZemRes ReadBytes(const QString &fileName, QByteArray &bytes) const;
    QString PathOf(const QString &fileName) const;

    QString folder; // of the index and the pin files; ends in "/" when it isn't empty
    QString indexName;
    QString archivePath; // empty when there is no packed database
    std::optional<ZipArchive> archive;
};
