#pragma once

#include <QDialog>

class CfgFind;
class QCheckBox;
class QComboBox;
class QLabel;
class UserAction;

/// Searches a row by its name. The panel does it, in the way that this dialog stores in the configuration.
class FindSignal : public QDialog
{
    Q_OBJECT

public:
    /// Borrowed.
    explicit FindSignal(CfgFind *cfgFind, QWidget *parent = nullptr);
    ~FindSignal() override;

    /// Of the search asked for last.
    void ShowResult(bool found);

signals:
    void UserActionEvent(UserAction *action);

private:
    void StoreCfg();
    void Search(bool forward);

    CfgFind *cfgFind;
    QComboBox *name;
    QCheckBox *matchWholeWord;
    QCheckBox *matchCase;
    QCheckBox *wrapAround;
    QLabel *message;
};
