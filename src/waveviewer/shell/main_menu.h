#pragma once

#include <QMenuBar>

class UserAction;

/// The menus of the viewer window.
class MainMenu : public QMenuBar
{
    Q_OBJECT

public:
    explicit MainMenu(QWidget *parent);

signals:
    void UserActionEvent(UserAction *action);
};
