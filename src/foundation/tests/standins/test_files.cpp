#include "foundation/tests/standins/test_files.h"

// Only this file is compiled with the folders of its clone: a path among a test's own definitions would keep
// the compiler's cache from serving it to any other one.

QString InProject(const QString &path) { return QStringLiteral(PROJECT_FOLDER "/") + path; }
QString InBuild(const QString &path) { return QStringLiteral(BUILD_FOLDER "/") + path; }
