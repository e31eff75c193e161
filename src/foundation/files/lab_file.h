#pragma once

#include <QString>

/// A file that the program comes with, its path counted from the program's folder; or a lab's own one of the
/// same name, which takes its place. That lies where the settings lie, for one user or for all, and outlives
/// a build.
QString LabFile(const QString &path);
