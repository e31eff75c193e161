#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

#include <QSet>

class ProjectSections;
struct DesignCore;

/// One of the project's debug cores, to be found in a design that may hold others too. It keeps nothing of
/// the project, so that any thread may use it.
class KnownCore
{
public:
    explicit KnownCore(const ProjectSections &state);

    /// Null without exactly one such core; then the error names those that there are, or what differs.
    const DesignCore *FindIn(const QList<DesignCore> &design, QString &error) const;

    /// The one that the design has: its cell tells that or, where an insertion hasn't written it there, the
    /// pins. Among those that fit equally well the first counts. Nothing when none fits.
    static std::optional<CoreId> Choose(const QList<KnownCore> &cores, const QList<DesignCore> &design);

private:
    const DesignCore *FindByName(const QList<DesignCore> &design, QString &error) const;
    QString UnknownPin(const DesignCore &core) const;

    CoreId id;
    QString instanceName;
    QString bank;
    QStringList bankPins;
    QSet<QString> probePins;
};
