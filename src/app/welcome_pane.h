#pragma once

#include <QWidget>

/// What the window shows while no project is open: the first things that somebody may want to do.
class WelcomePane : public QWidget
{
    Q_OBJECT

public:
    explicit WelcomePane(QWidget *parent = nullptr);

    QSize sizeHint() const override { return {750, 375}; }

signals:
    void OpenProjectFile();
    void OpenRecentProjectFile();
    void GettingsStarted();
    void KnowledgeBase();
};
