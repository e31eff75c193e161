#pragma once

#include <functional>
#include <QToolBar>

enum class UiFeatures : quint32;
class QComboBox;
class QToolButton;
class UserAction;

/// The tool bar of the viewer window.
class MainToolbar : public QToolBar
{
    Q_OBJECT

public:
    explicit MainToolbar(QWidget *parent);

    /// Disables or enables the button that must rest while the feature is in use.
    void SetLock(UiFeatures feature, bool locked);

signals:
    void UserActionEvent(UserAction *action);

private:
    QToolButton *Button(const QString &icon, const QString &toolTip, std::function<UserAction *()> make);
    UserAction *FindChosenEvent(bool forward) const;

    QToolButton *reload;
    QComboBox *eventType;
};
