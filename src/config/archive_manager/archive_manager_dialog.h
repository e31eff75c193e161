#pragma once

#include "foundation/logging/zem_log.h"

#include <QDialog>

class MainAppCfgArchive;
class MainAppCfgDB;
class QTreeWidget;

/// Shows the archives of a project: to make, name, delete and restore them.
class ArchiveManagerDialog : public QDialog
{
    Q_OBJECT

public:
    enum Mode {
        ManageArchives,
        ChooseMatchingArchive, // one of those that fit the debug core in the FPGA
    };

    ArchiveManagerDialog(MainAppCfgDB *project, QWidget *parent);

    /// Call before exec(). The list is the choice of the second mode.
    void SetMode(Mode newMode, const QList<MainAppCfgArchive *> &matchingArchives = {});

signals:
    /// The project is another one now.
    void UpdateCfg();
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void MakeList();
    void ArchiveCurrent();
    void DeleteArchives();
    void RestoreArchive();

    MainAppCfgDB &project;
    Mode mode = ManageArchives;
    QList<MainAppCfgArchive *> archives; // one for each row

    QWidget *hint;
    QTreeWidget *tree;
    QAction *editName;
    QWidget *archiveCurrent;
    QWidget *deleteArchive;
};
