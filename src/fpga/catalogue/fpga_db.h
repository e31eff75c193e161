#pragma once

#include "fpga/catalogue/fpga_family.h"

/// The catalogue of the devices that a debug core can go into.
///
/// It is filled once at the start and never changes afterwards, so that every thread may look things up.
/// What it hands out lives as long as the catalogue.
class FpgaDb
{
public:
    /// The catalogue of the program.
    static FpgaDb *GetInstance();

    /// Adds the families and parts of a database. A database that can't be read adds nothing and leaves a
    /// line in the log.
    void ReadFpgaDb(const QString &indexFile);

    /// In the order of their names.
    const std::vector<std::unique_ptr<FpgaFamily>> &Families() const { return families; }
    /// Takes the name that the program shows, or the database's code of the family.
    const FpgaFamily *FindFamily(const QString &name) const;
    /// The first family with a part of this name, or whose name begins with it. Letter case plays no part.
    const FpgaFamily *FindFamilyByPartName(const QString &partName, bool prefix = false) const;

private:
    std::vector<std::unique_ptr<FpgaFamily>> families;
};

/// Where the database's index lies. The file need not exist: see FpgaDbCompressed().
QString FpgaDbIndexFile();
/// Where the packed database lies. When it exists, it is read in place of the index and the files beside it.
QString FpgaDbCompressed();
