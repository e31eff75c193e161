#pragma once

#include <QStringList>
#include <vector>

/// The order of probe names: letter case is ignored, and a number with fewer digits comes first.
class SortCriteria
{
public:
    static bool SortByName(const QString &a, const QString &b);
};

/// The order of design nets: A a B b ..., and numbers by their value.
class StringSortCriteria
{
public:
    static bool Criteria(const QString &a, const QString &b);
    /// The positions of the names in that order. Much faster than comparing them, where they are many.
    static std::vector<qsizetype> Order(const QStringList &names);
};
