#pragma once

#include "config/current_project.h"

class DesignDebugging;
class MainWindow;

/// Saves the project. Under another name its captures go along; where that takes long, a window shows the
/// progress and offers "Abort". Then, and after a failure, which the user is told, all is as before.
int SaveWithCaptures(CurrentProject &project, const QString &path, MainAppCfgDB::ForeignFile foreignFile,
                     DesignDebugging &page, MainWindow *window);
