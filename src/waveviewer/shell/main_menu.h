#pragma once

#include <QMenuBar>

enum class UiFeatures : quint32;
class UserAction;

/// The menus of the viewer window.
class MainMenu : public QMenuBar
{
    Q_OBJECT

public:
    explicit MainMenu(QWidget *parent);

    /// Disables or enables the entry that must rest while the feature is in use.
    void SetLock(UiFeatures feature, bool locked);

signals:
    void UserActionEvent(UserAction *action);

private:
    QAction *reload = nullptr;
};
