#pragma once

#include <QString>

#include <memory>

class QLineEdit;
class QProgressDialog;
class QPushButton;
class QWidget;

// What the pages that run a job have in common.

inline constexpr char startJobIcon[] = ":/images/CoreInsertion/RunCoreInsertion.png";

/// The large button that starts the job.
QPushButton *JobButton(const char *name, QWidget *parent, const QString &text);

/// A folder's name with the button that opens a chooser.
struct FolderField {
    /// The name begins those of the two widgets.
    FolderField(const QByteArray &name, QWidget *parent);

    QWidget *row;
    QLineEdit *text;
    QPushButton *button;
};

/// The box "Progress" around a list of steps.
QWidget *ProgressGroup(QWidget *steps);

/// It has no button, and blocks nothing.
std::unique_ptr<QProgressDialog> ShowBusyDialog(const QString &text, QWidget *parent);
