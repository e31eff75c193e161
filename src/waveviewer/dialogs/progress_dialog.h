#pragma once

#include <QProgressDialog>

/// Says what takes long, and how far it is if that is known. It can't be cancelled, and what is over within a
/// quarter of a second never shows it.
class ProgressDialog : public QProgressDialog
{
    Q_OBJECT

public:
    ProgressDialog(const QString &text, QWidget *parent);

    /// In percent; -1 when it isn't known.
    void SetProgress(int percent);
};
