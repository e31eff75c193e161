#pragma once

#include "config/plan_and_cores.h"

/// The captures of a project on their way into a copy of it, which is about to be saved.
class CapturesForCopy
{
public:
    CapturesForCopy(const QString &project, const QString &copy);
    /// Removes what hasn't come to its place.
    ~CapturesForCopy();
    Q_DISABLE_COPY_MOVE(CapturesForCopy)

    /// For a thread of its own. Ends early when its work is given up. Gives what went wrong.
    QString Copy(const std::function<void(int percent)> &showProgress);
    /// From now on these states name the files of the copy.
    void Rename(PlanAndCores &states);
    void RenameBack(PlanAndCores &states) const;
    /// What lies under the copy's name: captures of another project, or of this one, whose file was copied.
    enum class Present { Remove, SetAside, BelongsToCopy };
    /// Whether the states refer to captures there, as a copy of that project's file does.
    static bool AreReferredTo(const PlanAndCores &states, const QString &project);
    /// The copy's file is there. Gives what went wrong.
    QString PutInPlace(Present present);

private:
    struct Staged {
        QDateTime modified; // the original
        QString name;
    };

    QStringList Missing() const;

    const QString project;
    const QString copy;
    QMap<QString, Staged> staged;      // by the original
    QMap<QString, QString> formerName; // by that in the copy
};
