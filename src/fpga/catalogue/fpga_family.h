#pragma once

#include "fpga/catalogue/fpga.h"

/// A family of the device catalogue, with its parts in the order of the database.
class FpgaFamily
{
public:
    /// Takes the database's code of the family, or the name that the program shows.
    explicit FpgaFamily(const QString &name) : name(NameConvert(name)) {}

    const QString &Name() const { return name; }

    void AddFpga(std::unique_ptr<Fpga> part) { parts.push_back(std::move(part)); }

    /// The parts with this package and speed grade. An empty text stands for any.
    QList<const Fpga *> Fpgas(const QString &package = {}, const QString &speedGrade = {}) const;
    /// The names of those parts, sorted.
    QStringList Parts(const QString &package, const QString &speedGrade) const;
    QStringList Packages() const;
    QStringList SpeedGrades(const QString &package) const;

    /// The name of the part with exactly this device, package and speed grade; empty when there is none.
    QString Part(const QString &device, const QString &package, const QString &speedGrade) const;

    /// The first part of this name, or whose name begins with it. Letter case plays no part.
    const Fpga *FindFpgaByPartName(const QString &partName, bool prefix = false) const;

    /// The name to show for a family code such as "kintex7"; every other text stays as it is.
    static QString NameConvert(const QString &name);

private:
    QString name;
    std::vector<std::unique_ptr<Fpga>> parts;
};
