#pragma once

#include "foundation/logging/zem_log.h"
#include "foundation/widgets/key_safe_dialog.h"

class CurrentProject;
class MainAppCfgArchive;
class QComboBox;
class QLabel;
class QTreeWidget;

/// Shows the archives of the project: to make, name, delete and restore them. Follows whoever else changes
/// the list, and closes with the project.
class ArchiveManagerDialog : public KeySafeDialog
{
    Q_OBJECT

public:
    enum Mode {
        ManageArchives,
        ChooseMatchingArchive, // one of those that fit the debug core in the FPGA
    };

    /// What is archived is what the window shows: the plan, or what is debugged.
    ArchiveManagerDialog(CurrentProject &project, QWidget *parent, bool planIsShown = false);

    /// Call before exec(). The list is the choice of the second mode.
    void SetMode(Mode newMode, const QList<MainAppCfgArchive *> &matchingArchives = {});

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void UpdateList();
    void Show(const MainAppCfgArchive &archive, int row);
    void RemoveRows(qsizetype first, qsizetype end);
    void UpdateActions();
    QList<const MainAppCfgArchive *> Selected() const;
    void ArchiveCurrent();
    void DeleteArchives();
    void RestoreArchive();

    CurrentProject &project;
    const bool planIsShown;
    Mode mode = ManageArchives;
    QList<MainAppCfgArchive *> choice;   // of the second mode
    QList<MainAppCfgArchive *> archives; // one for each row

    QLabel *hint;
    QTreeWidget *tree;
    QComboBox *maxArchives;
    QAction *editName;
    QWidget *archiveCurrent;
    QWidget *deleteArchive;
};
